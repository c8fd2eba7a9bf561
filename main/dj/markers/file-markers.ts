import { stat } from 'node:fs/promises';
import { Refusal } from '../../../common/refusal';
import type { DataSource } from '../../database/data-source';
import { fromStoredTime, toStoredTime } from '../../database/stored-time';
import { askDrive } from '../../files/drive-calls';
import type { TagReaders } from '../../library/tags/tag-readers';
import type { TrackRepository } from '../../library/tracks/track-repository';
import { logger } from '../../logger';
import type { SeratoMarkersData } from '../program-markers';
import {
  addFileMarkers,
  compareFileMarkers,
  hasUnwrittenEdits,
  storeSeratoMarkers,
} from '../serato/markers/marker-store';

interface Collaborators {
  tracks: Pick<TrackRepository, 'getTrackFile'>;
  tagReaders: Pick<TagReaders, 'read'>;
}

/** Every write gives a file all the markers that the library knows. So the library first learns what the file has. */
export class FileMarkers {
  readonly #library: Collaborators;
  readonly #db: DataSource;

  constructor(library: Collaborators, db: DataSource) {
    this.#library = library;
    this.#db = db;
  }

  /**
   * Takes in what Serato has done to a track since its file was last read. What was changed here since then counts
   * more. A file that cannot be read now is read before it is written.
   */
  async takeIn(trackId: number): Promise<void> {
    if (hasUnwrittenEdits(this.#db, trackId) || !(await this.#hasNews(trackId))) return;
    const readAt = new Date();
    const found = await this.#read(trackId);
    if (found) storeSeratoMarkers(this.#db, [{ trackId, readAt, ...found }]);
  }

  /** Takes in the markers only of a track that Serato is known to hold something for. */
  async takeInKnown(trackId: number): Promise<void> {
    const sql =
      "SELECT 1 FROM dj_track_data WHERE trackId = ? AND djAppId = (SELECT id FROM dj_apps WHERE slug = 'serato')";
    if (this.#db.query(sql, [trackId]).length > 0) await this.takeIn(trackId);
  }

  /**
   * Adds what the file has and the library never saw: the track was edited while its file could not be read, or Serato
   * has changed it since. Fails when it cannot be read now.
   */
  async addMissing(trackId: number, dataId: number): Promise<void> {
    const { markers } = await this.#readNow(trackId);
    const [row] = this.#db.query('SELECT 1 FROM dj_track_data WHERE id = ? AND lastSyncedAt IS NOT NULL', [dataId]);
    if (markers && (!row || compareFileMarkers(this.#db, trackId, markers) === 'other'))
      addFileMarkers(this.#db, dataId, markers);
  }

  /** Whether nobody else has changed the markers in the file since it was last read or written. */
  async compare(trackId: number): Promise<ReturnType<typeof compareFileMarkers>> {
    const { markers } = await this.#readNow(trackId);
    return compareFileMarkers(this.#db, trackId, markers);
  }

  async #readNow(trackId: number): Promise<{ markers?: SeratoMarkersData }> {
    const found = await this.#read(trackId);
    if (!found) throw new Refusal('markers-unread');
    return found;
  }

  async #hasNews(trackId: number): Promise<boolean> {
    const [track] = this.#db.query<{ filePath: string } & Record<'fileModifiedAt' | 'lastSyncedAt', string | null>>(
      `SELECT filePath, fileModifiedAt, lastSyncedAt FROM tracks LEFT JOIN dj_track_data ON trackId = tracks.id
        AND djAppId = (SELECT id FROM dj_apps WHERE slug = 'serato')
      WHERE tracks.id = ?`,
      [trackId],
    );
    if (!track) return false;
    if (!track.lastSyncedAt) return true;
    const modifiedAt = await modifiedTime(track.filePath);
    if (!modifiedAt) return false;
    // A copy that comes from another computer keeps its time, which can be an older one.
    return toStoredTime(modifiedAt) !== track.fileModifiedAt || modifiedAt > fromStoredTime(track.lastSyncedAt);
  }

  async #read(trackId: number): Promise<{ markers?: SeratoMarkersData } | undefined> {
    const file = this.#library.tracks.getTrackFile(trackId);
    if (!file) return undefined;
    const reading = await this.#library.tagReaders.read(file);
    if (reading.state === 'read') return { markers: reading.seratoMarkers };
    logger.warn(`Cannot read the Serato markers of ${file.filePath}: ${reading.state}`);
    return undefined;
  }
}

/** Undefined when the file cannot be asked for. */
export async function modifiedTime(path: string): Promise<Date | undefined> {
  return askDrive(path, () => stat(path)).then(
    ({ mtime }) => mtime,
    () => undefined,
  );
}
