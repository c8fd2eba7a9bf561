import { dirname } from 'node:path';
import { and, asc, count, desc, eq, getTableColumns, like, or } from 'drizzle-orm';
import type { DeletedFilesQuery, DeletionSource } from '../../../common/library';
import { AppDataSource, type DataSource } from '../../database/data-source';
import {
  type DeletedFile,
  deletedFiles,
  folders,
  pendingFileDeletions,
  type Track,
  tracks,
  volumes,
} from '../../database/tables/library';
import type { TrackRepository } from '../tracks/track-repository';
import type { BackupDatabaseService, MirroredRow } from './backup-database-service';

export interface PlannedDeletion {
  deletedPath: string;
  deletionSource: DeletionSource;
  deletedAt: Date;
  /** The file cannot be moved now, since it was not found. */
  isFileMissing: boolean;
}

/**
 * The record of deleted files: where each one was, where it is, and which of them still have to be moved there. What is
 * recorded here decides where the user's files are looked for.
 */
export class DeletedFileRepository {
  constructor(
    private readonly tracks: TrackRepository,
    private readonly mirror: BackupDatabaseService,
    private readonly db: DataSource = AppDataSource,
  ) {}

  openMirror(): void {
    this.mirror.initialize(this.db.query<MirroredRow>('SELECT * FROM deleted_files'));
  }

  findById(id: number): DeletedFile | undefined {
    return this.db.orm.select().from(deletedFiles).where(eq(deletedFiles.id, id)).get();
  }

  /** Those that lie directly in a folder. */
  findInFolder(folder: string): DeletedFile[] {
    const rows = this.db.orm.select().from(deletedFiles).all();
    return rows.filter(({ deletedPath }) => dirname(deletedPath) === folder);
  }

  findWithPagination({ page = 1, limit = 50, search = '', sortBy = '', sortOrder, source }: DeletedFilesQuery) {
    const text = `%${search.trim()}%`;
    const matches = and(
      or(like(deletedFiles.originalPath, text), like(deletedFiles.deletedPath, text)),
      source && eq(deletedFiles.deletionSource, source),
    );
    const columns = getTableColumns(deletedFiles);
    const column = Object.hasOwn(columns, sortBy) ? columns[sortBy as keyof typeof columns] : columns.deletedAt;
    const direction = sortOrder === 'asc' ? asc : desc;
    const items = this.db.orm
      .select({ deletion: deletedFiles, tags: tracks.tags, isVolumeOnline: volumes.isOnline })
      .from(deletedFiles)
      .innerJoin(tracks, eq(tracks.id, deletedFiles.trackId))
      .leftJoin(folders, eq(folders.id, tracks.folderId))
      .leftJoin(volumes, eq(volumes.id, folders.volumeId))
      .where(matches)
      .orderBy(direction(column), direction(deletedFiles.id))
      .limit(limit)
      .offset((page - 1) * limit)
      .all();
    const total = this.db.orm.select({ total: count() }).from(deletedFiles).where(matches).get()?.total ?? 0;
    return { items, total, page, limit };
  }

  /**
   * Marks a track as deleted before its file is moved, so that the file is found whatever happens then. Nothing when
   * another deletion has the same place in mind.
   */
  plan({ id: trackId, filePath: originalPath }: Track, deletion: PlannedDeletion): DeletedFile | undefined {
    const { deletedPath, isFileMissing } = deletion;
    const planned = this.#commit(() => {
      if (this.#isPlanned(deletedPath)) return undefined;
      this.db.run('UPDATE tracks SET isDeleted = 1 WHERE id = ?', [trackId]);
      const row = this.db.orm
        .insert(deletedFiles)
        .values({ ...deletion, trackId, originalPath })
        .returning()
        .get();
      const status = isFileMissing ? 'pending' : 'processing';
      const move = { trackId, deletedFileId: row.id, originalPath, deletedPath, status } as const;
      this.db.orm.insert(pendingFileDeletions).values(move).run();
      return row;
    });
    if (planned) this.#mirrorRow(planned.id);
    return planned;
  }

  /** Gives a deletion another place in the Deleted folder. Nothing when that one is planned for another file. */
  changeDeletedPath(id: number, deletedPath: string): DeletedFile | undefined {
    const changed = this.#commit(() => {
      if (this.#isPlanned(deletedPath)) return undefined;
      this.db.run('UPDATE pending_file_deletions SET deletedPath = ? WHERE deletedFileId = ?', [deletedPath, id]);
      return this.db.orm.update(deletedFiles).set({ deletedPath }).where(eq(deletedFiles.id, id)).returning().get();
    });
    if (changed) this.#mirrorRow(id);
    return changed;
  }

  /** The deletion never happened. */
  withdraw({ id, trackId }: DeletedFile): void {
    this.#commit(() => {
      this.db.run('UPDATE tracks SET isDeleted = 0 WHERE id = ?', [trackId]);
      this.db.run('DELETE FROM deleted_files WHERE id = ?', [id]);
    });
    this.mirror.syncDelete(id);
  }

  /** The track is in the library again. Its file is read anew when another one may stand there now. */
  bringBack({ id, trackId }: DeletedFile, { isMissing = false, mayDiffer = false } = {}): void {
    this.#commit(() => {
      const unread = mayDiffer ? ', scannedAt = NULL' : '';
      this.db.run(`UPDATE tracks SET isDeleted = 0, isMissing = ?${unread} WHERE id = ?`, [isMissing, trackId]);
      this.db.run('DELETE FROM deleted_files WHERE id = ?', [id]);
      // A move that still waits would take the file away again.
      this.db.run("DELETE FROM pending_file_deletions WHERE trackId = ? AND status <> 'completed'", [trackId]);
      // Pairs that were settled with this track gone are open again.
      const reopen = "UPDATE duplicate_groups SET status = 'pending' WHERE status = 'resolved'";
      this.db.run(`${reopen} AND (track1Id = ? OR track2Id = ?)`, [trackId, trackId]);
    });
    this.mirror.syncDelete(id);
  }

  /**
   * The copy in the Deleted folder is gone for good, and its track with it: unless the song has come back to its old
   * place since, or was deleted once more after that.
   */
  discard({ id, trackId }: DeletedFile): 'track' | 'record' {
    const [remainder] = this.db.query(
      `SELECT 1 FROM tracks t WHERE t.id = ? AND (t.isDeleted = 0 OR EXISTS (
        SELECT 1 FROM deleted_files d WHERE d.trackId = t.id AND d.id <> ?))`,
      [trackId, id],
    );
    if (remainder) this.db.run('DELETE FROM deleted_files WHERE id = ?', [id]);
    else if (!this.tracks.deleteTrack(trackId)) throw new Error(`Track ${trackId} could not be removed`);
    this.mirror.syncDelete(id);
    return remainder ? 'record' : 'track';
  }

  #isPlanned(deletedPath: string): boolean {
    return this.db.query('SELECT 1 FROM deleted_files WHERE deletedPath = ?', [deletedPath]).length > 0;
  }

  #mirrorRow(id: number): void {
    this.mirror.syncWrite(this.db.query<MirroredRow>('SELECT * FROM deleted_files WHERE id = ?', [id]));
  }

  /** Files are moved on the word of these rows, so they have to outlast a power cut. */
  #commit<Result>(work: () => Result): Result {
    this.db.handle.pragma('synchronous = FULL');
    try {
      return this.db.transaction(work);
    } finally {
      this.db.handle.pragma('synchronous = NORMAL');
    }
  }
}
