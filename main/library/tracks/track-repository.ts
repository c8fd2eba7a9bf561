import { existsSync, statSync } from 'node:fs';
import { eq, sql } from 'drizzle-orm';
import type { FolderTrackCount, TrackCounts, TrackTags } from '../../../common/library';
import { AppDataSource, type DataSource } from '../../database/data-source';
import { writeFtsEntries } from '../../database/full-text/fts-index';
import { LISTED } from '../../database/listed';
import { fromStoredTime } from '../../database/stored-time';
import { type Track, tracks } from '../../database/tables/library';
import type { Rewriting } from '../../files/rewrite-file';
import { logger } from '../../logger';
import { giveWay, inGroups } from '../../long-work';
import type { TrackFile } from '../tags/file-reading';
import { closeEdits, findLibraryTags, findUnwrittenEdits } from '../tags/unwritten-edits';
import { isLibraryFile, isVideoFile } from './file-types';
import { renameInPairs } from './pairs-of-paths';
import { ALL_PAIRS, removeTracks } from './remove-tracks';

/** What a folder scan compares with the disk. */
export type TrackScanInfo = Pick<Track, 'id' | 'filePath' | 'isMissing' | 'fileModifiedAt'>;

export interface UnreadTrack extends TrackFile {
  id: number;
  /** The file's time when it was last read, as it is stored. */
  fileModifiedAt: string | null;
}

export interface TrackTagsUpdate {
  id: number;
  /** Replaces the whole tag set. Without a `color` entry, even an undefined one, the track keeps its colour. */
  tags: TrackTags;
  /** The tags are only guessed: a track that has tags keeps them. */
  isGuess?: boolean;
  /** When the reading of the file began. */
  readAt?: Date;
  fileModifiedAt?: Date;
}

const ADD_TRACKS_BATCH_SIZE = 100;
const BULK_UPDATE_BATCH_SIZE = 500;
const MOST_IDS = 500;
const ID_RANGE = 5000;
const SCAN_INFO_PAGE = 2000;

/** The plus keeps SQLite from the index over this column, which nearly all tracks share. */
const LIVE = '+isDeleted = 0';
/** Never read, read before modification times were kept, or changed since. A file that is gone can wait. */
const UNREAD = `(t.scannedAt IS NULL
  OR t.isMissing = 0 AND (t.fileModifiedAt IS NULL OR t.fileModifiedAt > t.scannedAt))`;
/** A deletion whose file still stands at its old place, since its drive was away or the move failed. */
const AWAITS_MOVE =
  "EXISTS (SELECT 1 FROM pending_file_deletions p WHERE p.trackId = t.id AND p.status <> 'completed')";

interface ReturnedFile {
  id: number;
  filePath: string;
  /** Where its last deletion has put the file. */
  deletedPath: string | null;
  fileSize: number | null;
}

/** The rows of all tracks. */
export class TrackRepository {
  readonly #db: DataSource;

  constructor(db: DataSource = AppDataSource) {
    this.#db = db;
  }

  /** The track of a file, which is added when the library does not know it. */
  addTrack(filePath: string, folderId: number): Track | null {
    this.#addGroup([filePath], folderId);
    return this.#db.orm.select().from(tracks).where(eq(tracks.filePath, filePath)).get() ?? null;
  }

  /** Adds the files that the library does not know yet. Yields how many there were. */
  async addTracks(filePaths: string[], folderId: number, signal?: AbortSignal): Promise<number> {
    let added = 0;
    for (const group of inGroups(filePaths.filter(isLibraryFile), ADD_TRACKS_BATCH_SIZE)) {
      signal?.throwIfAborted();
      added += this.#addGroup(group, folderId);
      await giveWay();
    }
    return added;
  }

  getTrackById(id: number): Track | null {
    return this.#db.orm.select().from(tracks).where(eq(tracks.id, id)).get() ?? null;
  }

  /** Whether one of these files is in the library. */
  hasAnyOf(filePaths: string[]): boolean {
    const statement = `SELECT 1 FROM tracks WHERE filePath IN ${LISTED} AND ${LIVE} AND isMissing = 0 LIMIT 1`;
    return this.#db.query(statement, [JSON.stringify(filePaths)]).length > 0;
  }

  /** Deleted tracks too. */
  getTracksByIds(ids: number[]): Track[] {
    return this.#db.orm
      .select()
      .from(tracks)
      .where(sql`${tracks.id} IN (SELECT value FROM json_each(${JSON.stringify(ids)}))`)
      .all();
  }

  /** Where the files of these tracks should be: of those that are neither deleted nor known to be missing. */
  getFilePaths(ids: number[]): string[] {
    const rows = this.#db.query<{ filePath: string }>(
      `SELECT filePath FROM tracks WHERE id IN ${LISTED} AND ${LIVE} AND +isMissing = 0`,
      [JSON.stringify(ids)],
    );
    return rows.map(({ filePath }) => filePath);
  }

  async getTracksScanInfo(folderId: number): Promise<TrackScanInfo[]> {
    const ids = this.#db.query<{ id: number }>(`SELECT id FROM tracks WHERE folderId = ? AND ${LIVE}`, [folderId]);
    const infos: TrackScanInfo[] = [];
    for (const group of inGroups(ids, SCAN_INFO_PAGE)) {
      const rows = this.#db.query<Record<'id' | 'isMissing', number> & Record<'filePath' | 'fileModifiedAt', string>>(
        `SELECT id, filePath, isMissing, fileModifiedAt FROM tracks WHERE id IN ${LISTED}`,
        [JSON.stringify(group.map(({ id }) => id))],
      );
      for (const { id, filePath, isMissing, fileModifiedAt } of rows) {
        const modified = fileModifiedAt ? fromStoredTime(fileModifiedAt) : null;
        infos.push({ id, filePath, isMissing: isMissing === 1, fileModifiedAt: modified });
      }
      await giveWay();
    }
    return infos;
  }

  /** Tracks whose files have to be read, by ascending id. Those on a drive that is away wait until it is back. */
  getUnscannedTracks(afterId: number, limit: number): UnreadTrack[] {
    // There are few, mostly none: without this index, which answers only this very condition, every track would be read.
    return this.#findTracks(UNREAD, afterId, limit, 'INDEXED BY idx_tracks_unread');
  }

  /** Tracks that were read before the library kept technical data such as the sample rate. */
  getTracksNeedingSecondaryMetadata(afterId: number, limit: number): UnreadTrack[] {
    // Quotes within a value are escaped, so this text is always the entry's name.
    return this.#findTracks(`t.scannedAt IS NOT NULL AND instr(t.tags, '"sampleRate":') = 0`, afterId, limit);
  }

  /** Keeps the search for such tracks from finding them again. */
  markWithoutSampleRate(ids: number[]): void {
    const statement = `UPDATE tracks SET tags = json_set(coalesce(tags, '{}'), '$.sampleRate', 0) WHERE id IN ${LISTED}`;
    this.#db.run(statement, [JSON.stringify(ids)]);
  }

  getTrackFile(id: number): UnreadTrack | undefined {
    const statement = `SELECT t.id, t.filePath, t.fileModifiedAt, f.path AS folderPath FROM tracks t
      JOIN folders f ON f.id = t.folderId WHERE t.id = ?`;
    return this.#db.query<UnreadTrack>(statement, [id])[0];
  }

  getTrackCounts(): TrackCounts {
    const counts = this.#db.query<TrackCounts>(
      `SELECT count(*) AS total, count(scannedAt) AS scanned FROM tracks WHERE ${LIVE}`,
    );
    return counts[0] ?? { total: 0, scanned: 0 };
  }

  /** Folders without tracks are left out. */
  getCountsByFolder(): FolderTrackCount[] {
    return this.#db
      .query<FolderTrackCount>(
        `SELECT folderId, count(*) AS count, max(scannedAt) AS lastUpdated FROM tracks WHERE ${LIVE} GROUP BY folderId`,
      )
      .map((row) => ({ ...row, lastUpdated: row.lastUpdated && fromStoredTime(row.lastUpdated).toISOString() }));
  }

  /** Replaces the tags of one track. Yields the track as it is then, or null when there is none. */
  updateTrackTags(id: number, tags: TrackTags): Track | null {
    this.#db.transaction(() => {
      const update = 'UPDATE tracks SET tags = ?, scannedAt = ? WHERE id = ?';
      const { changes } = this.#db.run(update, [JSON.stringify(tags), new Date(), id]);
      if (changes > 0) writeFtsEntries(this.#db.handle, [{ id, tags }]);
    });
    return this.getTrackById(id);
  }

  /**
   * Stores tags that were changed in the library, with their entries in the text index. The file counts as read when it
   * was. Belongs into a transaction.
   */
  storeEditedTags(edited: { id: number; tags: TrackTags }[]): void {
    for (const { id, tags } of edited)
      this.#db.run('UPDATE tracks SET tags = ? WHERE id = ?', [JSON.stringify(tags), id]);
    writeFtsEntries(this.#db.handle, edited);
  }

  /**
   * The application has written tags into a file, which need not be read for that. When another program had changed the
   * file before, nobody knows yet what it did there: then it is read.
   */
  noteRewriting(id: number, { modifiedBefore, modifiedAfter }: Rewriting): void {
    const now = new Date();
    const isKnown = 'scannedAt IS NOT NULL AND fileModifiedAt = ?';
    this.#db.run(
      `UPDATE tracks SET scannedAt = iif(${isKnown}, ?, NULL), fileModifiedAt = iif(${isKnown}, ?, fileModifiedAt)
      WHERE id = ?`,
      [modifiedBefore, modifiedAfter > now ? modifiedAfter : now, modifiedBefore, modifiedAfter, id],
    );
  }

  /** Stores what was read from files that are there. Groups that were stored stay so when a later one fails. */
  async bulkUpdateTrackTags(updates: TrackTagsUpdate[]): Promise<void> {
    for (const group of inGroups(updates, BULK_UPDATE_BATCH_SIZE)) {
      this.#db.transaction(() => this.#storeTags(group));
      await giveWay();
    }
  }

  async updateTracksMissingBulk(ids: number[], isMissing: boolean): Promise<void> {
    const now = new Date();
    for (const group of inGroups(ids, MOST_IDS)) {
      const statement = `UPDATE tracks SET isMissing = ?, scannedAt = ? WHERE id IN ${LISTED}`;
      this.#db.run(statement, [isMissing, now, JSON.stringify(group)]);
      await giveWay();
    }
  }

  /** For files whose names were changed. Each keeps its track; one that a scan has added under the new name goes. */
  async renameTracks(renamed: { id: number; filePath: string }[]): Promise<void> {
    for (const group of inGroups(renamed, ADD_TRACKS_BATCH_SIZE)) {
      this.#db.transaction(() => {
        for (const { id, filePath } of group) {
          const [twin] = this.#db.query<{ id: number }>('SELECT id FROM tracks WHERE filePath = ?', [filePath]);
          if (twin) removeTracks(this.#db, [twin.id]);
          this.#db.run('UPDATE OR IGNORE tracks SET filePath = ? WHERE id = ?', [filePath, id]);
          renameInPairs(this.#db, id, filePath);
        }
      });
      await giveWay();
    }
  }

  /** Has these files read again. */
  async markUnread(ids: number[]): Promise<void> {
    for (const group of inGroups(ids, MOST_IDS)) {
      this.#db.run(`UPDATE tracks SET scannedAt = NULL WHERE id IN ${LISTED}`, [JSON.stringify(group)]);
      await giveWay();
    }
  }

  /** Has the files of these folders read again, or all files, but for those that were read since then. Yields their number. */
  async resetScannedAt(folderIds: number[] = [], since = new Date()): Promise<number> {
    const [range] = this.#db.query<{ first: number; last: number }>(
      'SELECT min(id) AS first, max(id) AS last FROM tracks',
    );
    const ofFolders = folderIds.length > 0 ? `AND folderId IN ${LISTED}` : '';
    const folders = folderIds.length > 0 ? [JSON.stringify(folderIds)] : [];
    // A file whose time lies in the future counts as read at that time.
    const recent = 'coalesce(scannedAt > ? AND scannedAt <= ?, 0)';
    const statement = `UPDATE tracks SET scannedAt = NULL
      WHERE id BETWEEN ? AND ? AND ${LIVE} AND NOT ${recent} ${ofFolders}`;
    let count = 0;
    for (let id = range?.first ?? 1; id <= (range?.last ?? 0); id += ID_RANGE) {
      count += this.#db.run(statement, [id, id + ID_RANGE - 1, since, new Date(), ...folders]).changes;
      await giveWay();
    }
    return count;
  }

  /** Takes a track out of the library. Its file stays. False when there is no such track. */
  deleteTrack(id: number): boolean {
    return removeTracks(this.#db, [id]) > 0;
  }

  async removeTracksByFolder(folderId: number): Promise<void> {
    const ids = this.#db.query<{ id: number }>('SELECT id FROM tracks WHERE folderId = ?', [folderId]);
    let count = 0;
    for (const group of inGroups(ids, ADD_TRACKS_BATCH_SIZE)) {
      const inGroup = group.map(({ id }) => id);
      count += removeTracks(this.#db, inGroup, ALL_PAIRS);
      await giveWay();
    }
    if (count > 0) logger.info(`Deleted ${count} tracks from folder ${folderId}`);
  }

  migrateTracksToFolder(fromFolderId: number, toFolderId: number): number {
    const { changes } = this.#db.run('UPDATE tracks SET folderId = ? WHERE folderId = ?', [toFolderId, fromFolderId]);
    if (changes > 0) logger.info(`Migrated ${changes} tracks from folder ${fromFolderId} to ${toFolderId}`);
    return changes;
  }

  #addGroup(filePaths: string[], folderId: number): number {
    const deleted = this.#returnedFiles(filePaths);
    const replaced = deleted.filter((file) => !isMovedBack(file)).map(({ id }) => id);
    const live = 'isDeleted = 0, isMissing = 0, scannedAt = NULL';
    const insert = 'INSERT INTO tracks (filePath, isVideo, folderId) VALUES (?, ?, ?) ON CONFLICT DO NOTHING';
    return this.#db.transaction(() => {
      closeEdits(this.#db, replaced);
      for (const { id } of deleted)
        this.#db.run(`UPDATE tracks SET ${live}, folderId = ? WHERE id = ?`, [folderId, id]);
      const added = filePaths.map((path) => this.#db.run(insert, [path, isVideoFile(path), folderId]).changes);
      return deleted.length + added.reduce((sum, count) => sum + count, 0);
    });
  }

  /**
   * A deleted song that stands at its old place again, because it was downloaded once more, is a new track under the
   * old row. The deleted copy stays in the Deleted folder and can be restored from there.
   */
  #returnedFiles(filePaths: string[]): ReturnedFile[] {
    const deleted = this.#db.query<ReturnedFile>(
      `SELECT t.id, filePath, deletedPath, fileSize, max(d.id) FROM tracks t LEFT JOIN deleted_files d ON trackId = t.id
      WHERE filePath IN ${LISTED} AND isDeleted = 1 AND NOT ${AWAITS_MOVE} GROUP BY t.id`,
      [JSON.stringify(filePaths)],
    );
    // It may have been deleted a moment ago, after the scan had found it.
    return deleted.filter(({ filePath }) => existsSync(filePath));
  }

  #findTracks(condition: string, afterId: number, limit: number, index = ''): UnreadTrack[] {
    return this.#db.query<UnreadTrack>(
      `SELECT t.id, t.filePath, t.fileModifiedAt, f.path AS folderPath FROM tracks t ${index}
      JOIN folders f ON f.id = t.folderId LEFT JOIN volumes v ON v.id = f.volumeId
      WHERE t.id > ? AND +t.isDeleted = 0 AND v.isOnline IS NOT 0 AND ${condition} ORDER BY t.id LIMIT ?`,
      [afterId, limit],
    );
  }

  #storeTags(updates: TrackTagsUpdate[]): void {
    const now = new Date();
    const ids = JSON.stringify(updates.map(({ id }) => id));
    const rows = this.#db.query<{ id: number; hasTags: number; color: string | null }>(
      `SELECT id, tags IS NOT NULL AS hasTags, tags ->> '$.color' AS color FROM tracks WHERE id IN ${LISTED}`,
      [ids],
    );
    const stored = new Map(rows.map((row) => [row.id, row]));
    const edits = findUnwrittenEdits(this.#db, updates);
    const libraryTags = findLibraryTags(this.#db, updates);
    const written: Pick<TrackTagsUpdate, 'id' | 'tags'>[] = [];
    for (const { id, tags: inFile, isGuess, fileModifiedAt } of updates) {
      const previous = stored.get(id);
      // A track can leave the library while its file is being read.
      if (!previous) continue;
      const known = libraryTags.get(id);
      const read = known ? { ...known, ...technicalData(inFile) } : { ...inFile, ...edits.get(id) };
      const tags = 'color' in read || !previous.color ? read : { ...read, color: previous.color };
      const isKept = isGuess && previous.hasTags === 1;
      if (!isKept) written.push({ id, tags });
      // A file from the future would otherwise count as changed for as long as its time has not come.
      const scannedAt = fileModifiedAt && fileModifiedAt > now ? fileModifiedAt : now;
      this.#db.run(
        `UPDATE tracks SET tags = coalesce(?, tags), scannedAt = ?, fileModifiedAt = coalesce(?, fileModifiedAt)
        WHERE id = ?`,
        [isKept ? null : JSON.stringify(tags), scannedAt, fileModifiedAt ?? null, id],
      );
    }
    // Apart from the rest, since it would have the index over this column written anew for every track.
    this.#db.run(`UPDATE tracks SET isMissing = 0 WHERE isMissing = 1 AND id IN ${LISTED}`, [ids]);
    writeFtsEntries(this.#db.handle, written);
  }
}

function technicalData({ sampleRate, bitrate, duration, fileSize }: TrackTags): TrackTags {
  return { sampleRate, bitrate, duration, fileSize };
}

/** Whether the user has taken the very file out of the Deleted folder by hand. */
function isMovedBack({ filePath, deletedPath, fileSize }: ReturnedFile): boolean {
  return (
    deletedPath !== null && !existsSync(deletedPath) && statSync(filePath, { throwIfNoEntry: false })?.size === fileSize
  );
}
