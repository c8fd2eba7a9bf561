import { JsonList } from '../../../platform/desktop-shell';
import type { DataSource } from '../../database/data-source';
import { runInWorker } from '../../in-worker';
import { jobs } from '../../jobs';
import { logger } from '../../logger';
import type { PreviewRequest } from './find-changes';

export interface PreviewStart extends PreviewRequest {
  dbPath: string;
}

/** All that a text tool would change. Found on a thread of its own, from where it goes to the window unread. */
export async function previewTextTool(db: DataSource, request: PreviewRequest): Promise<JsonList> {
  const { operation, fields } = request;
  logger.info(`[TEXT-TOOLS IPC] Preview: operation=${operation.type}, fields=[${fields.join(',')}]`);
  const data: PreviewStart = { dbPath: db.path, operation, fields };
  const parts: Uint8Array[] = [];
  const onReport = (part: Uint8Array) => parts.push(part);
  const count = await jobs.run((signal) =>
    runInWorker<number, Uint8Array>({ script: 'text-tool-preview', data, signal, onReport }),
  );
  logger.info(`[TEXT-TOOLS IPC] Preview complete: ${count} changes found`);
  return new JsonList(parts);
}
