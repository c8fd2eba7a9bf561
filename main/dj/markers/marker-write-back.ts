import { access } from 'node:fs/promises';
import { isRefusal } from '../../../common/failures';
import type { DataSource } from '../../database/data-source';
import { fromStoredTime } from '../../database/stored-time';
import type { DjCuePoint, DjLoop } from '../../database/tables/dj-programs';
import { askDrive } from '../../files/drive-calls';
import { isWithin } from '../../files/paths';
import { inBackground } from '../../in-background';
import { logger } from '../../logger';
import { markWritten, noteFileMarkers } from '../serato/markers/marker-store';
import { SeratoMarkers2Writer } from '../serato/markers/markers2-writer';
import { type FileMarkers, modifiedTime } from './file-markers';

/** Edits come in bursts: a key press sets or moves one cue point. */
const DEBOUNCE_MS = 100;
/** A full drive can have room again. Each further try takes twice as long to come, since it copies the whole file. */
const RETRY_DELAY_MS = 60_000;
const MOST_TRIES = 5;

/** A track whose markers are to be written, or are being written now. */
interface DjWriteBackState {
  inFlight: boolean;
  /** It was edited again while it was being written. */
  dirty: boolean;
  djAppSlug: string;
  timerId?: NodeJS.Timeout;
}

interface StoredData {
  id: number;
  trackColor: string | null;
  bpmLock: number;
  lastSyncedAt: string | null;
}

/** Carries the cue points, loops and colour of an edited track into its file, for the programs that keep them there. */
export class MarkerWriteBack {
  readonly writeBackStates = new Map<number, DjWriteBackState>();
  readonly #db: DataSource;
  readonly #fileMarkers: Pick<FileMarkers, 'addMissing' | 'compare'>;
  readonly #writer = new SeratoMarkers2Writer(logger);
  readonly #writes = new Set<Promise<void>>();
  #retryTimer: NodeJS.Timeout | undefined;
  #retryDelayMs = RETRY_DELAY_MS;

  constructor(fileMarkers: Pick<FileMarkers, 'addMissing' | 'compare'>, db: DataSource) {
    this.#fileMarkers = fileMarkers;
    this.#db = db;
  }

  /** To be called once an edit is stored. */
  scheduleWriteBack(trackId: number, djAppSlug: string): void {
    if (djAppSlug !== 'serato') {
      logger.debug(`No markers are written for ${djAppSlug}: the edit of track ${trackId} stays in the library`);
      return;
    }
    const state = this.writeBackStates.get(trackId);
    if (state?.inFlight) {
      Object.assign(state, { dirty: true, djAppSlug });
      return;
    }
    clearTimeout(state?.timerId);
    const timerId = setTimeout(() => this.#start(trackId), DEBOUNCE_MS);
    this.writeBackStates.set(trackId, { inFlight: false, dirty: false, djAppSlug, timerId });
  }

  /**
   * Tries again what could not be written, as on a drive that was away. A file whose markers were changed elsewhere keeps
   * what it has, and so does that of another drive at the same place.
   */
  async repeatFailed(folder?: string): Promise<void> {
    const edited = this.#db.query<{ trackId: number; filePath: string; unwrittenSince: string }>(
      `SELECT trackId, filePath, unwrittenSince FROM dj_track_data JOIN tracks ON tracks.id = trackId
      WHERE unwrittenSince IS NOT NULL AND isDeleted = 0
        AND djAppId = (SELECT id FROM dj_apps WHERE slug = 'serato')`,
    );
    for (const { trackId, filePath, unwrittenSince } of edited) {
      if (folder && !isWithin(folder, filePath)) continue;
      const modifiedAt = await modifiedTime(filePath);
      if (!modifiedAt) continue;
      // One that cannot be read has its turn the next time.
      const state = await this.#fileMarkers.compare(trackId).catch(() => 'other');
      const isOlder = modifiedAt <= fromStoredTime(unwrittenSince);
      if (state === 'same' || (state === 'unknown' && isOlder)) this.scheduleWriteBack(trackId, 'serato');
    }
    await this.flush();
  }

  /** Writes at once what is still to be written. */
  async flush(): Promise<void> {
    for (const [trackId, { timerId }] of this.writeBackStates) {
      if (timerId) this.#start(trackId);
    }
    await Promise.all(this.#writes);
  }

  /** Writes what is still to be written, and tries nothing again: the next start does. */
  async stop(): Promise<void> {
    await this.flush();
    clearTimeout(this.#retryTimer);
  }

  #retryLater(): void {
    this.#retryTimer ??= setTimeout(
      () => inBackground('writing markers that could not be written before', () => this.#retry()),
      this.#retryDelayMs,
    ).unref();
  }

  async #retry(): Promise<void> {
    this.#retryTimer = undefined;
    this.#retryDelayMs *= 2;
    await this.repeatFailed();
    if (!this.#retryTimer) this.#retryDelayMs = RETRY_DELAY_MS;
  }

  #start(trackId: number): void {
    const write = this.doWriteBack(trackId);
    this.#writes.add(write);
    inBackground('writing markers back', () => write.finally(() => this.#writes.delete(write)));
  }

  /** Never fails. What was edited meanwhile is written right after. */
  async doWriteBack(trackId: number): Promise<void> {
    const state = this.writeBackStates.get(trackId);
    if (!state) return;
    clearTimeout(state.timerId);
    Object.assign(state, { timerId: undefined, inFlight: true });
    let triesLeft = MOST_TRIES;
    do {
      state.dirty = false;
      try {
        await this.#write(trackId, state);
      } catch (error) {
        triesLeft -= 1;
        // Serato has written the file at the same moment: what it put there joins in.
        if (isRefusal(error, 'changed-meanwhile') && triesLeft > 0) {
          state.dirty = true;
          continue;
        }
        logger.error(`writeBackSeratoMarkers: Failed for track ${trackId}:`, error);
        this.#retryLater();
      }
    } while (state.dirty);
    this.writeBackStates.delete(trackId);
  }

  async #write(trackId: number, state: DjWriteBackState): Promise<void> {
    const slug = state.djAppSlug;
    const skip = (reason: string) => logger.warn(`writeBackSeratoMarkers: ${reason}`);
    const [track] = this.#db.query<{ filePath: string }>('SELECT filePath FROM tracks WHERE id = ?', [trackId]);
    if (!track?.filePath) return skip(`Track ${trackId} not found, skipping`);
    const { filePath } = track;
    const problem = await problemWith(filePath);
    if (problem) return skip(`Cannot access file (${problem}): ${filePath}`);
    const [program] = this.#db.query<{ id: number }>('SELECT id FROM dj_apps WHERE slug = ?', [slug]);
    if (!program) return skip(`DjApp '${slug}' not found, skipping`);
    const find = () => this.#findData(trackId, program.id);
    const stored = find();
    if (stored) await this.#fileMarkers.addMissing(trackId, stored.id);
    // The track can have left the library meanwhile. Without its markers, those in the file would be wiped out.
    const data = find();
    if (!data || data.id !== stored?.id)
      return skip(`No DjTrackData for track ${trackId} / app ${program.id}, skipping`);
    const cuePoints = this.#db.query<DjCuePoint>('SELECT * FROM dj_cue_points WHERE djTrackDataId = ?', [data.id]);
    const loops = this.#findLoops(data.id);
    const markers = SeratoMarkers2Writer.fromDjTrackData({ ...data, bpmLock: data.bpmLock !== 0 }, cuePoints, loops);
    const isWritten = await this.#writer.writeToFile(filePath, markers);
    if (isWritten) noteFileMarkers(this.#db, data.id, markers);
    if (!state.dirty) markWritten(this.#db, data.id);
    if (!isWritten) return;
    logger.info(`writeBackSeratoMarkers: Wrote ${cuePoints.length} cues + ${loops.length} loops to ${filePath}`);
  }

  #findData(trackId: number, djAppId: number): StoredData | undefined {
    const sql = 'SELECT * FROM dj_track_data WHERE trackId = ? AND djAppId = ?';
    return this.#db.query<StoredData>(sql, [trackId, djAppId])[0];
  }

  #findLoops(dataId: number): DjLoop[] {
    const rows = this.#db.query<DjLoop>('SELECT * FROM dj_loops WHERE djTrackDataId = ?', [dataId]);
    return rows.map((loop) => ({ ...loop, isLocked: Boolean(loop.isLocked), isActive: Boolean(loop.isActive) }));
  }
}

/** What keeps a file from being reached, as the system calls it. */
async function problemWith(path: string): Promise<string | undefined> {
  try {
    await askDrive(path, () => access(path));
    return undefined;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code ?? 'unknown';
  }
}
