/*
 * Connects the window's requests to the tag queue, the change log and the undo, all through
 * handleWithAuth. Pausing and resuming answer with plain success, and the queries hand back what
 * the queue or the log returns. The requests that take changes back also bring a failure text and
 * an answer for that case.
 */
import { handleWithAuth, unsuccessful } from '../../shell/requests';
import type { MetadataQueueProcessor } from '../queue/metadata-queue-processor';
import type { ChangeLogRepository } from './change-log-repository';
import type { TagUndo } from './tag-undo';

const RECENT_CHANGES = 50;

interface Services {
  queue: MetadataQueueProcessor;
  log: ChangeLogRepository;
  undo: TagUndo;
}

export function setupMetadataQueueHandlers({ queue, log, undo }: Services): void {
  handleWithAuth('metadata-queue:pause', () => {
    queue.pause();
    return { success: true };
  });
  handleWithAuth('metadata-queue:resume', () => {
    queue.resume();
    return { success: true };
  });
  handleWithAuth('metadata-queue:status', () => queue.getQueueStatus());
  handleWithAuth('metadata-queue:cancel-batch', (_request, batchId) => undo.cancelBatch(batchId), {
    failure: '[MetadataQueue] Cancel batch failed:',
    toFailedAnswer: unsuccessful,
  });

  // The defaults replace only undefined, not null. Pages count from 1, as the log skips (page - 1)
  // * limit rows: page 3 of 50 skips 100.
  handleWithAuth('metadata-change-log:get-recent', (_request, page = 1, limit = RECENT_CHANGES) =>
    log.getRecent(page, limit),
  );
  handleWithAuth('metadata-change-log:get-track', (_request, trackId) => log.getByTrack(trackId));
  handleWithAuth('metadata-change-log:revert', (_request, id) => undo.revertChange(id), {
    failure: '[MetadataQueue] Revert failed:',
    toFailedAnswer: unsuccessful,
  });
  handleWithAuth('metadata-change-log:revert-batch', (_request, batchId) => undo.revertBatch(batchId), {
    failure: '[MetadataQueue] Revert batch failed:',
    toFailedAnswer: unsuccessful,
  });
}
