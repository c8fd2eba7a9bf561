/*
 * Takes the pending changes of one track through a single attempt at writing them into its file,
 * and answers with what became of it. It first makes sure that the right file is within reach,
 * then claims the rows as being written, merges them into one set of values and hands these to the
 * tag writer. Each row must leave the claimed state again, as written, skipped, failed or pending.
 * The queue decides by the answer whether the track waits, is looked up anew or is tried again.
 */
import { type Failure, failureOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import type { TagValues } from '../../../common/tags';
import type { DjHandOver } from '../../dj/hand-over/dj-hand-over';
import { unlessSilent } from '../../files/drive-calls';
import type { TrackRepository } from '../../library/tracks/track-repository';
import type { Drives } from '../../library/volumes/drives';
import { logger } from '../../logger';
import { findFile } from '../find-files';
import { type WriteResult, writeMetadata } from '../writer/metadata-writer';
import { mergeChanges } from './merge-changes';
import type { QueuedChange, QueuedChanges } from './queued-changes';

type Written = Extract<WriteResult, { success: true }>;

/**
 * "away": the file's drive is not there, and the changes wait for it. "moved": so did the file meanwhile, be it into the
 * Deleted folder. "gone": nobody knows where it is, and the changes are lost with it.
 */
type TrackOutcome = 'done' | 'away' | 'moved' | 'gone' | Failure;

interface Collaborators {
  changes: QueuedChanges;
  handOver: Pick<DjHandOver, 'addTags'>;
  tracks: Pick<TrackRepository, 'getTrackById' | 'noteRewriting'>;
  drives: Pick<Drives, 'find' | 'isReplaced'>;
}

/** Brings all changes of one track into its file. */
export class TrackWriter {
  readonly #changes: QueuedChanges;
  readonly #handOver: Collaborators['handOver'];
  readonly #tracks: Collaborators['tracks'];
  readonly #drives: Collaborators['drives'];

  constructor({ changes, handOver, tracks, drives }: Collaborators) {
    this.#changes = changes;
    this.#handOver = handOver;
    this.#tracks = tracks;
    this.#drives = drives;
  }

  async write(trackId: number, filePath: string, changes: QueuedChange[]): Promise<TrackOutcome> {
    const ids = changes.map(({ id }) => id);
    const place = await findFile(filePath, this.#drives);
    // Sticks are often named alike, and have songs at the same paths.
    if (place === 'away' || (place === 'there' && (await this.#drives.isReplaced(filePath)))) return 'away';
    // Has to come before the rows are claimed: they stay pending, so that the next turn can read
    // the track's new path.
    if (place === 'gone' && this.#hasMoved(trackId, filePath)) return 'moved';
    // All later marks touch only rows that are in this state. Without it none of them would take
    // effect.
    this.#changes.markWriting(ids);
    if (place === 'gone') {
      logger.warn(`[MetadataQueue] File not found, skipping: ${filePath}`);
      this.#changes.markSkipped(ids, failureOf(new Refusal('file-not-found')));
      return 'gone';
    }
    const { values, unreadable } = mergeChanges(changes);
    for (const { id } of unreadable) logger.error(`[MetadataQueue] Failed to parse newValue for row ${id}`);
    // These rows leave the claimed state here, while the readable ones go on into the file.
    this.#changes.markFailed(
      unreadable.map(({ id }) => id),
      failureOf(new Refusal('value-unreadable')),
    );
    logger.debug(`[MetadataQueue] Writing ${ids.length} field(s) to file: ${filePath}`);
    const result = await this.#writeFile(filePath, values);
    if (result.success) {
      this.#settle(trackId, changes, result);
      this.#handOver.addTags(trackId, Object.keys(values));
      // Takes all ids, yet changes only rows still being written, so it must follow the marks for
      // exceptions. Of the rows 4, 5 and 6, with 5 unreadable and 6 without a place in the file,
      // only 4 becomes written.
      this.#changes.markWritten(ids, new Date());
      logger.info(`[MetadataQueue] File write complete (${ids.length} changes): ${filePath}`);
      return 'done';
    }
    // The drive may have been pulled during the write. That is not the file's fault, so the
    // attempt isn't counted.
    if ((await findFile(filePath, this.#drives)) === 'away') {
      this.#changes.putBack(ids);
      return 'away';
    }
    logger.error(`[MetadataQueue] File write failed for ${filePath}: ${result.error}`);
    // A row that already had four attempts reaches five here and fails for good. Others become
    // pending again.
    this.#changes.countFailure(ids, failureOf(result));
    return failureOf(result);
  }

  #hasMoved(trackId: number, filePath: string): boolean {
    const track = this.#tracks.getTrackById(trackId);
    return !track || track.isDeleted || track.filePath !== filePath;
  }

  /**
   * Turns a thrown error into an unsuccessful result, so that both kinds of failure take the same
   * way through the drive check and the counting.
   */
  async #writeFile(filePath: string, values: TagValues): Promise<WriteResult> {
    try {
      return await unlessSilent([filePath], () => writeMetadata(filePath, values));
    } catch (error) {
      return { success: false, filePath, ...failureOf(error) };
    }
  }

  #settle(trackId: number, changes: QueuedChange[], { fieldsWritten, rewriting }: Written): void {
    // Goes by field, not by row: if a title was changed twice, both rows count as written, though
    // only the later value is in the file.
    const homeless = changes.filter(({ field }) => !fieldsWritten.some((written) => written === field));
    this.#changes.markSkipped(
      homeless.map(({ id }) => id),
      failureOf(new Refusal('no-place-for-it')),
    );
    if (rewriting) this.#tracks.noteRewriting(trackId, rewriting);
  }
}
