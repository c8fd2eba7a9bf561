import { dirname } from 'node:path';
import { and, asc, count, desc, eq, getTableColumns, inArray, sql } from 'drizzle-orm';
import type { DeletedFilesQuery, DeletionSource } from '../../../common/library';
import { Refusal } from '../../../common/refusal';
import { toSearchText } from '../../../common/search-text';
import { AppDataSource, type DataSource } from '../../database/data-source';
import {
  type DeletedFile,
  deletedFiles,
  type Folder,
  folders,
  pendingFileDeletions,
  type Track,
} from '../../database/tables/library';
import { isWithin } from '../../files/paths';
import { FORMER_FOLDERS } from '../folders/folder-repository';
import type { TrackRepository } from '../tracks/track-repository';
import type { BackupDatabaseService, MirroredRow } from './backup-database-service';

export type DeletedPaths = Pick<DeletedFile, 'id' | 'trackId' | 'originalPath' | 'deletedPath'>;

interface PlannedDeletion extends Pick<DeletedFile, 'fileSize' | 'fileSystemId' | 'deletedFileSystemId'> {
  deletedPath: string;
  deletionSource: DeletionSource;
  deletedAt: Date;
  /** The file cannot be moved now, since it was not found. */
  isFileMissing: boolean;
}

/** What the mirror keeps of a row. */
const MIRRORED =
  'SELECT id, trackId, originalPath, deletedPath, deletionSource, deletedAt, createdAt FROM deleted_files';

/**
 * The record of deleted files: where each one was, where it is, and which of them still have to be moved there. What is
 * recorded here decides where the user's files are looked for.
 */
export class DeletedFileRepository {
  readonly #tracks: TrackRepository;
  readonly #mirror: BackupDatabaseService;
  readonly #db: DataSource;

  constructor(tracks: TrackRepository, mirror: BackupDatabaseService, db: DataSource = AppDataSource) {
    this.#tracks = tracks;
    this.#mirror = mirror;
    this.#db = db;
  }

  openMirror(): void {
    this.#mirror.initialize(this.#db.query<MirroredRow>(MIRRORED));
  }

  findById(id: number): DeletedFile | undefined {
    return this.#db.orm.select().from(deletedFiles).where(eq(deletedFiles.id, id)).get();
  }

  /** Whether the same track was deleted another time, too. */
  hasOther({ id, trackId }: DeletedFile): boolean {
    return this.#db.query('SELECT 1 FROM deleted_files WHERE trackId = ? AND id <> ?', [trackId, id]).length > 0;
  }

  /** The deleted files that lie directly in a folder. */
  findInFolder(folder: string): DeletedPaths[] {
    const rows = this.#db.query<DeletedPaths>('SELECT id, trackId, originalPath, deletedPath FROM deleted_files');
    return rows.filter(({ deletedPath }) => dirname(deletedPath) === folder);
  }

  /** All folders that hold deleted files. */
  findFolders(): string[] {
    const rows = this.#db.query<DeletedPaths>('SELECT deletedPath FROM deleted_files');
    return [...new Set(rows.map(({ deletedPath }) => dirname(deletedPath)))];
  }

  findWithPagination({ page = 1, limit = 50, search = '', sortBy = '', sortOrder, source }: DeletedFilesQuery) {
    const matches = and(
      search.trim() ? inArray(deletedFiles.id, this.#findByText(search.trim())) : undefined,
      source && eq(deletedFiles.deletionSource, source),
    );
    const columns = getTableColumns(deletedFiles);
    const column = Object.hasOwn(columns, sortBy) ? columns[sortBy as keyof typeof columns] : columns.deletedAt;
    const direction = sortOrder === 'asc' ? asc : desc;
    const items = this.#db.orm
      .select()
      .from(deletedFiles)
      .where(matches)
      .orderBy(direction(column), direction(deletedFiles.id))
      .limit(limit)
      .offset((page - 1) * limit)
      .all();
    const total = this.#db.orm.select({ total: count() }).from(deletedFiles).where(matches).get()?.total ?? 0;
    return { items, total, page, limit };
  }

  /** As in all other lists, without regard to capitals and accents. */
  #findByText(search: string) {
    const text = toSearchText(search);
    const rows = this.#db.query<DeletedPaths>('SELECT id, originalPath, deletedPath FROM deleted_files');
    const found = rows.filter((row) => toSearchText(`${row.originalPath}\n${row.deletedPath}`).includes(text));
    return sql`(SELECT value FROM json_each(${JSON.stringify(found.map(({ id }) => id))}))`;
  }

  /**
   * Marks a track as deleted before its file is moved, so that the file is found whatever happens then. Nothing when
   * another deletion has the same place in mind.
   */
  plan(track: Track, { isFileMissing, ...deletion }: PlannedDeletion): DeletedFile | undefined {
    const { id: trackId, filePath: originalPath, tags } = track;
    const { deletedPath } = deletion;
    const song = { title: tags?.title, artist: tags?.artist, duration: tags?.duration };
    const planned = this.#commit(() => {
      if (this.#isPlanned(deletedPath)) return undefined;
      this.#db.run('UPDATE tracks SET isDeleted = 1 WHERE id = ?', [trackId]);
      const row = this.#db.orm
        .insert(deletedFiles)
        .values({ ...deletion, ...song, trackId, originalPath })
        .returning()
        .get();
      const status = isFileMissing ? 'pending' : 'processing';
      const move = { trackId, deletedFileId: row.id, originalPath, deletedPath, status } as const;
      this.#db.orm.insert(pendingFileDeletions).values(move).run();
      return row;
    });
    if (planned) this.#mirrorRow(planned.id);
    return planned;
  }

  /** Gives a deletion another place in the Deleted folder. Nothing when that one is planned for another file. */
  changeDeletedPath(id: number, deletedPath: string): DeletedFile | undefined {
    const changed = this.#commit(() => {
      if (this.#isPlanned(deletedPath)) return undefined;
      this.#db.run('UPDATE pending_file_deletions SET deletedPath = ? WHERE deletedFileId = ?', [deletedPath, id]);
      return this.#db.orm.update(deletedFiles).set({ deletedPath }).where(eq(deletedFiles.id, id)).returning().get();
    });
    if (changed) this.#mirrorRow(id);
    return changed;
  }

  noteDrives(id: number, drives: Pick<DeletedFile, 'fileSystemId' | 'deletedFileSystemId'>): void {
    this.#db.orm.update(deletedFiles).set(drives).where(eq(deletedFiles.id, id)).run();
  }

  /** The deletion never happened. */
  withdraw({ id, trackId }: DeletedFile): void {
    this.#commit(() => {
      this.#db.run('UPDATE tracks SET isDeleted = 0 WHERE id = ?', [trackId]);
      this.#db.run('DELETE FROM deleted_files WHERE id = ?', [id]);
    });
    this.#mirror.syncDelete(id);
  }

  /**
   * The track is in the library again, unless its folder has left it. Its file is read anew. Another file than the
   * deleted one may stand at its place, unless that is known.
   */
  bringBack(deletion: DeletedFile, { isMissing = false, isSameSong = false } = {}): void {
    const { id, trackId } = deletion;
    const folderId = this.#findFolder(deletion);
    if (folderId === undefined) {
      this.discard(deletion);
      return;
    }
    this.#commit(() => {
      if (isSameSong) this.#nameTrack(deletion);
      const live = 'isDeleted = 0, isMissing = ?, folderId = ?, scannedAt = NULL';
      this.#db.run(`UPDATE tracks SET ${live} WHERE id = ?`, [isMissing, folderId, trackId]);
      this.#db.run('DELETE FROM deleted_files WHERE id = ?', [id]);
      // A move that still waits would take the file away again.
      this.#db.run("DELETE FROM pending_file_deletions WHERE trackId = ? AND status <> 'completed'", [trackId]);
      // Pairs that were settled with this track gone are open again, but for those of which both were kept.
      this.#db.run(
        `UPDATE duplicate_groups SET status = 'pending' WHERE status = 'resolved' AND (track1Id = ? OR track2Id = ?)
        AND (track1Path, track2Path) NOT IN (SELECT track1Path, track2Path FROM duplicate_hidden)`,
        [trackId, trackId],
      );
    });
    this.#mirror.syncDelete(id);
  }

  /**
   * The copy in the Deleted folder is gone for good, and its track with it: unless the song has come back to its old
   * place since, or was deleted once more after that.
   */
  discard({ id, trackId }: DeletedFile): 'track' | 'record' {
    const isLast = 'isDeleted = 1 AND id NOT IN (SELECT trackId FROM deleted_files)';
    const gone = this.#db.transaction(() => {
      this.#db.run('DELETE FROM deleted_files WHERE id = ?', [id]);
      if (this.#db.query(`SELECT 1 FROM tracks WHERE id = ? AND ${isLast}`, [trackId]).length === 0) return 'record';
      if (!this.#tracks.deleteTrack(trackId)) throw new Refusal('track-not-removed', { id: trackId });
      return 'track';
    });
    this.#mirror.syncDelete(id);
    return gone;
  }

  /** The track may have stood for another song since. It says what is known of this one until the file is read. */
  #nameTrack({ trackId, title, artist, duration }: DeletedFile): void {
    const tags = this.#tracks.getTrackById(trackId)?.tags;
    if (!tags || (tags.title ?? null) === title) return;
    const song = { title: title ?? undefined, artist: artist ?? undefined, duration: duration ?? undefined };
    this.#tracks.updateTrackTags(trackId, { ...song, color: tags.color });
  }

  /** The song's folder may have left the library since, and may have come back under another id. */
  #findFolder({ trackId, originalPath }: DeletedFile): number | undefined {
    const ofTrack = 'SELECT f.id, f.path FROM folders f JOIN tracks t ON t.folderId = f.id WHERE t.id = ?';
    const [own] = this.#db.query<Pick<Folder, 'id' | 'path'>>(ofTrack, [trackId]);
    if (own?.path !== FORMER_FOLDERS) return own?.id;
    const all = this.#db.orm.select().from(folders).all();
    return all.find(({ path }) => path !== FORMER_FOLDERS && isWithin(path, originalPath))?.id;
  }

  /** Few file systems of portable drives tell capitals from small letters. */
  #isPlanned(deletedPath: string): boolean {
    const statement = 'SELECT 1 FROM deleted_files WHERE deletedPath = ? COLLATE NOCASE';
    return this.#db.query(statement, [deletedPath]).length > 0;
  }

  #mirrorRow(id: number): void {
    this.#mirror.syncWrite(this.#db.query<MirroredRow>(`${MIRRORED} WHERE id = ?`, [id]));
  }

  /** Files are moved on the word of these rows, so they have to outlast a power cut. */
  #commit<Result>(work: () => Result): Result {
    this.#db.handle.pragma('synchronous = FULL');
    try {
      return this.#db.transaction(work);
    } finally {
      this.#db.handle.pragma('synchronous = NORMAL');
    }
  }
}
