import { asc, eq, ne } from 'drizzle-orm';
import { AppDataSource, type DataSource } from '../../database/data-source';
import { type Folder, folders, volumes } from '../../database/tables/library';
import { logger } from '../../logger';
import type { TrackRepository } from '../tracks/track-repository';

/**
 * The path of the one row among the folders that is none. Songs that were deleted from a folder hang on it when that
 * folder has left the library, so that they can still be restored.
 */
export const FORMER_FOLDERS = '';

export type FolderWithVolume = Folder & { isVolumeOnline: boolean };

/** The rows of the music folders that make up the library. */
export class FolderRepository {
  readonly #tracks: Pick<TrackRepository, 'migrateTracksToFolder'>;
  readonly #db: DataSource;

  constructor(tracks: Pick<TrackRepository, 'migrateTracksToFolder'>, db: DataSource = AppDataSource) {
    this.#tracks = tracks;
    this.#db = db;
  }

  /** By path. */
  getAllFolders(): FolderWithVolume[] {
    return this.#findFolders(folders.path);
  }

  getFoldersByAddedOrder(): FolderWithVolume[] {
    return this.#findFolders(folders.id);
  }

  getFolderById(id: number): Folder | undefined {
    return this.#db.orm.select().from(folders).where(eq(folders.id, id)).get();
  }

  /** Saves a new folder, which takes in those that lie within it. */
  addFolder(path: string, volumeId: number | undefined, children: Folder[]): Folder {
    return this.#db.transaction(() => {
      const folder = this.#db.orm.insert(folders).values({ path, volumeId }).returning().get();
      for (const child of children) this.foldInto(child, folder);
      return folder;
    });
  }

  /** Gives the tracks of a folder to another one that holds it. */
  foldInto(child: Folder, parent: Folder): void {
    logger.info(`Migrating tracks from nested folder ${child.path} → ${parent.path}`);
    this.#db.transaction(() => {
      this.#tracks.migrateTracksToFolder(child.id, parent.id);
      this.#db.run('DELETE FROM folders WHERE id = ?', [child.id]);
    });
  }

  /** False when there is no such folder. Its deleted tracks stay, so that they can be restored. */
  removeFolder(id: number): boolean {
    return this.#db.transaction(() => {
      this.#keepDeletedTracks(id);
      return this.#db.run('DELETE FROM folders WHERE id = ?', [id]).changes > 0;
    });
  }

  #keepDeletedTracks(folderId: number): void {
    const deleted = 'folderId = ? AND id IN (SELECT trackId FROM deleted_files)';
    if (this.#db.query(`SELECT 1 FROM tracks WHERE ${deleted} LIMIT 1`, [folderId]).length === 0) return;
    this.#db.run('INSERT OR IGNORE INTO folders (path) VALUES (?)', [FORMER_FOLDERS]);
    const move = `UPDATE tracks SET isDeleted = 1, folderId = (SELECT id FROM folders WHERE path = ?) WHERE ${deleted}`;
    this.#db.run(move, [FORMER_FOLDERS, folderId]);
  }

  #findFolders(order: typeof folders.path | typeof folders.id): FolderWithVolume[] {
    const rows = this.#db.orm
      .select({ folder: folders, isOnline: volumes.isOnline })
      .from(folders)
      .leftJoin(volumes, eq(volumes.id, folders.volumeId))
      .where(ne(folders.path, FORMER_FOLDERS))
      .orderBy(asc(order))
      .all();
    return rows.map(({ folder, isOnline }) => ({ ...folder, isVolumeOnline: isOnline ?? true }));
  }
}
