import { randomUUID } from 'node:crypto';
import type { TrackTags } from '../../../common/library';
import { Refusal } from '../../../common/refusal';
import type { ChangeSource, TagValues } from '../../../common/tags';
import type { DataSource } from '../../database/data-source';
import type { Track } from '../../database/tables/library';
import { jobs } from '../../jobs';
import { isSupported } from '../../library/tracks/file-types';
import type { TrackRepository } from '../../library/tracks/track-repository';
import { logger } from '../../logger';
import { giveWay } from '../../long-work';
import { WRITABLE_FIELDS } from '../writer/field-texts';
import type { ChangeLogRepository } from './change-log-repository';
import { cleanValues, withValues } from './tag-values';

export type EditedTrack = Track & { tags: TrackTags };

export interface TrackEdit {
  trackId: number;
  /**
   * Tells what the track gets, from what it is now; nothing when it stays so. Runs within the transaction that stores it,
   * and not at all for a track that is gone.
   */
  plan(track: EditedTrack): EditPlan | undefined;
}

export interface EditPlan {
  values: TagValues;
  /** False when the file has these values, or is to keep its own. */
  isForFile?: boolean;
  /** On an undo, the change that it takes back. */
  revertsChangeId?: number;
}

interface EditOptions {
  source: ChangeSource;
  /** Told how many edits are done. */
  onProgress?(done: number): void;
}

interface Batch extends EditOptions {
  batchId: string;
  /** Collects what would take the batch back. */
  inverse?: TrackEdit[];
}

interface Collaborators {
  tracks: Pick<TrackRepository, 'getTracksByIds' | 'storeEditedTags'>;
  log: ChangeLogRepository;
  /** Called whenever tags were changed. */
  onEdited(): void;
}

const TRACKS_AT_ONCE = 50;

/** An edit has failed midway, and what it had changed by then stays changed. */
export class PartlyEditedError extends Refusal<'partly-edited'> {
  constructor(
    readonly changed: number,
    total: number,
    cause: Error,
  ) {
    super('partly-edited', { changed, total, unchanged: total - changed, reason: cause });
  }
}

/**
 * The one road for every change of tags: the library has it at once, the log remembers it, and the file gets it as soon
 * as its turn comes.
 */
export class TagEditor {
  readonly #tracks: Collaborators['tracks'];
  readonly #log: ChangeLogRepository;
  readonly #onEdited: () => void;
  readonly #db: DataSource;

  constructor({ tracks, log, onEdited }: Collaborators, db: DataSource) {
    this.#tracks = tracks;
    this.#log = log;
    this.#onEdited = onEdited;
    this.#db = db;
  }

  /**
   * One action of the user: all of its changes share a batch. When one fails, the others are taken back. On a full disk
   * that can fail too, which a `PartlyEditedError` tells.
   */
  async edit(edits: TrackEdit[], options: EditOptions): Promise<void> {
    const batchId = randomUUID();
    const inverse: TrackEdit[] = [];
    try {
      await this.#run(edits, { ...options, batchId, inverse });
    } catch (error) {
      const changed = await this.#takeBack(inverse, batchId);
      throw changed > 0 ? new PartlyEditedError(changed, edits.length, error as Error) : error;
    }
  }

  /** Yields how many edits had to stay. */
  async #takeBack(inverse: TrackEdit[], batchId: string): Promise<number> {
    let left = inverse.length;
    if (left === 0) return 0;
    const onProgress = (done: number) => {
      left = inverse.length - done;
    };
    try {
      await this.#run(inverse.reverse(), { source: 'undo', batchId: randomUUID(), onProgress });
      this.#log.markBatchReverted(batchId);
    } catch (error) {
      logger.error('[TagEditor] Failed to take changes back:', error);
    }
    return left;
  }

  /** Edits that have nothing to do with each other: what was done before one fails stays, as `onProgress` has told. */
  async editEach(edits: TrackEdit[], options: EditOptions): Promise<void> {
    await this.#run(edits, { ...options, batchId: randomUUID() });
  }

  /** Takes changes back. Those that were taken back before one fails stay so: the rest can be tried again. */
  async undo(edits: TrackEdit[]): Promise<void> {
    await this.#run(edits, { source: 'undo', batchId: randomUUID() });
  }

  /** Is never torn off: whoever wants everything to stand still waits the few seconds that it takes. */
  #run(edits: TrackEdit[], batch: Batch): Promise<void> {
    return jobs.run(async () => {
      let done = 0;
      try {
        for (const group of inGroupsOfTracks(edits)) {
          const inverse = this.#db.transaction(() => this.#editTracks(group, batch));
          batch.inverse?.push(...inverse);
          done += group.length;
          batch.onProgress?.(done);
          await giveWay();
        }
      } finally {
        this.#onEdited();
      }
    });
  }

  /** Yields what would take it back. */
  #editTracks(edits: TrackEdit[], batch: Batch): TrackEdit[] {
    const inverse: TrackEdit[] = [];
    const edited = new Map<number, EditedTrack>();
    const stored = this.#tracks.getTracksByIds(edits.map(({ trackId }) => trackId));
    const tracks = new Map(stored.map((track) => [track.id, { ...track, tags: track.tags ?? {} }]));
    for (const { trackId, plan } of edits) {
      const track = edited.get(trackId) ?? tracks.get(trackId);
      const planned = track && plan(track);
      if (!planned) continue;
      const values = cleanValues(planned.values);
      if (planned.isForFile !== false) this.#logChanges(track, values, planned, batch);
      const before = Object.keys(values).map((field) => [field, track.tags[field as keyof TrackTags] ?? null]);
      const inversePlan = { values: Object.fromEntries(before), isForFile: planned.isForFile };
      inverse.push({ trackId, plan: () => inversePlan });
      edited.set(trackId, { ...track, tags: withValues(track.tags, values) });
    }
    this.#tracks.storeEditedTags([...edited.values()]);
    return inverse;
  }

  /** A change that has no place in the file is none of the log's business. */
  #logChanges(track: EditedTrack, values: TagValues, { revertsChangeId }: EditPlan, { batchId, source }: Batch): void {
    if (!isSupported(track.filePath)) return;
    const { id: trackId, filePath, tags } = track;
    for (const field of WRITABLE_FIELDS.filter((field) => field in values)) {
      const oldValue = tags[field] === undefined ? null : JSON.stringify(tags[field]);
      const newValue = JSON.stringify(values[field]);
      this.#log.append({ trackId, filePath, field, oldValue, newValue, batchId, source, revertsChangeId });
    }
  }
}

/** The edits of one track that follow each other stay together. */
function* inGroupsOfTracks(edits: TrackEdit[]): Generator<TrackEdit[]> {
  let group: TrackEdit[] = [];
  let trackCount = 0;
  for (const edit of edits) {
    const isNext = edit.trackId !== group.at(-1)?.trackId;
    if (isNext && trackCount === TRACKS_AT_ONCE) {
      yield group;
      group = [];
      trackCount = 0;
    }
    if (isNext) trackCount += 1;
    group.push(edit);
  }
  if (group.length > 0) yield group;
}
