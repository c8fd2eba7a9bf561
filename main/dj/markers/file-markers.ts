import { stat } from 'node:fs/promises';
import type { DataSource } from '../../database/data-source';
import { fromStoredTime } from '../../database/stored-time';
import { askDrive } from '../../files/drive-calls';
import type { TagReaders } from '../../library/tags/tag-readers';
import type { TrackRepository } from '../../library/tracks/track-repository';
import { logger } from '../../logger';
import type { SeratoMarkersData } from '../markers';
import { addFileMarkers, hasUnwrittenEdits, storeSeratoMarkers } from '../serato/marker-store';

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

  /** The same, but only for a track that Serato is known to hold something for. */
  async takeInKnown(trackId: number): Promise<void> {
    const sql =
      "SELECT 1 FROM dj_track_data WHERE trackId = ? AND djAppId = (SELECT id FROM dj_apps WHERE slug = 'serato')";
    if (this.#db.query(sql, [trackId]).length > 0) await this.takeIn(trackId);
  }

  /** For a track that was edited while its file could not be read. Fails when it still cannot. */
  async addMissing(trackId: number, dataId: number): Promise<void> {
    const found = await this.#read(trackId);
    if (!found) throw new Error('The markers that the file has cannot be read');
    if (found.markers) addFileMarkers(this.#db, dataId, found.markers);
  }

  async #hasNews(trackId: number): Promise<boolean> {
    const [track] = this.#db.query<{ filePath: string; lastSyncedAt: string | null }>(
      `SELECT filePath, lastSyncedAt FROM tracks LEFT JOIN dj_track_data ON trackId = tracks.id
        AND djAppId = (SELECT id FROM dj_apps WHERE slug = 'serato')
      WHERE tracks.id = ?`,
      [trackId],
    );
    if (!track) return false;
    if (!track.lastSyncedAt) return true;
    const modifiedAt = await modifiedTime(track.filePath);
    return modifiedAt !== undefined && modifiedAt > fromStoredTime(track.lastSyncedAt);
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

/** None when the file cannot be asked for. */
export async function modifiedTime(path: string): Promise<Date | undefined> {
  return askDrive(path, () => stat(path)).then(
    ({ mtime }) => mtime,
    () => undefined,
  );
}
