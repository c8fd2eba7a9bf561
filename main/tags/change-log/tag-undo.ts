/*
 * Turns changes recorded in the log into edits that restore the older values, and has the tag
 * editor run them. The methods first collect the open changes, but each edit's plan reads its
 * change again when the editor runs it, so a change that was closed in between is skipped. The
 * plan also marks the change, within the editor's transaction for the new values. Cancelling does
 * all this while the file queue is paused, so that no write begins halfway through.
 */
import { Refusal } from '../../../common/refusal';
import type { TagEditAnswer, TagValues } from '../../../common/tags';
import { logger } from '../../logger';
import type { ChangeLogRepository, StoredChange } from './change-log-repository';
import type { EditPlan, TagEditor, TrackEdit } from './tag-editor';

interface Collaborators {
  log: ChangeLogRepository;
  editor: Pick<TagEditor, 'undo'>;
  queue: {
    /** Lets the file that is being written be finished, and keeps others from being begun until the work is done. */
    whilePaused<Result>(work: () => Promise<Result>): Promise<Result>;
  };
}

/** Takes tag changes back: in the library at once, in the files through the same queue as every other change. */
export class TagUndo {
  readonly #log: ChangeLogRepository;
  readonly #editor: Collaborators['editor'];
  readonly #queue: Collaborators['queue'];

  constructor({ log, editor, queue }: Collaborators) {
    this.#log = log;
    this.#editor = editor;
    this.#queue = queue;
  }

  async revertChange(id: number): Promise<TagEditAnswer> {
    const change = this.#log.getOpenChange(id);
    if (!change) throw new Refusal(this.#log.has(id) ? 'reverted-already' : 'change-gone');
    await this.#editor.undo([this.#reverting(change)]);
    logger.info(`[MetadataQueue] Reverted change ${id} on track ${change.trackId}`);
    return { success: true };
  }

  async revertBatch(batchId: string): Promise<TagEditAnswer> {
    const changes = this.#log.getOpenChanges(batchId);
    // A batch with nothing open counts as done, so asking twice does no harm.
    if (changes.length === 0) return { success: true };
    await this.#editor.undo(changes.map((change) => this.#reverting(change)));
    logger.info(`[MetadataQueue] Reverted batch ${batchId}: ${changes.length} changes`);
    return { success: true };
  }

  /** Keeps a batch from getting any further. Unlike an undo, it leaves alone what was changed again since. */
  async cancelBatch(batchId: string): Promise<TagEditAnswer> {
    return this.#queue.whilePaused(async () => {
      const changes = this.#log.getOpenChanges(batchId);
      if (changes.length === 0) return { success: true };
      await this.#editor.undo(changes.map((change) => this.#cancelling(change)));
      logger.info(`[MetadataQueue] Cancelled batch ${batchId}: ${changes.length} changes`);
      return { success: true };
    });
  }

  #reverting({ id, trackId }: Pick<StoredChange, 'id' | 'trackId'>): TrackEdit {
    const plan = (): EditPlan | undefined => {
      const change = this.#log.getOpenChange(id);
      if (!change) return undefined;
      this.#log.markReverted(id);
      return { values: valuesBefore(change), revertsChangeId: id };
    };
    return { trackId, plan };
  }

  #cancelling({ id, trackId }: Pick<StoredChange, 'id' | 'trackId'>): TrackEdit {
    const plan = (): EditPlan | undefined => {
      const change = this.#log.getOpenChange(id);
      if (!change) return undefined;
      const isPending = change.fileWriteStatus === 'pending';
      this.#log.markReverted(id, isPending ? 'cancelled' : undefined);
      // Comes after the mark on purpose: an outdated change is closed too, while the newer value
      // stays in the library.
      if (this.#log.isOutdated(change)) return undefined;
      // If the write is still pending and the file still has the old value, only the library goes
      // back, and the editor logs no new change. In every other case the file needs a write of its
      // own.
      const isForFile = !isPending || !this.#log.isFileAsBefore(change);
      return { values: valuesBefore(change), isForFile, revertsChangeId: id };
    };
    return { trackId, plan };
  }
}

function valuesBefore({ field, oldValue }: StoredChange): TagValues {
  // The log keeps values as JSON, and null for a field that was not set; null makes the editor
  // remove the field again.
  return { [field]: oldValue === null ? null : JSON.parse(oldValue) };
}
