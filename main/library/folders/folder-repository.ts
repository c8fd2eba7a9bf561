import { resolve } from 'node:path';
import { asc, eq, ne } from 'drizzle-orm';
import { AppDataSource, type DataSource } from '../../database/data-source';
import { type Folder, folders, type Volume, volumes } from '../../database/tables/library';
import { isWithin } from '../../files/paths';
import { logger } from '../../logger';
import { attempt } from '../attempt';
import type { TrackRepository } from '../tracks/track-repository';
import type { VolumeDetectionService } from '../volumes/volume-detection-service';

/**
 * The path of the one row among the folders that is none. Songs that were deleted from a folder hang on it when that
 * folder has left the library, so that they can still be restored.
 */
export const FORMER_FOLDERS = '';

export type FolderWithVolume = Folder & { isVolumeOnline: boolean };

/** What happens to a new folder. */
export interface FolderReaders {
  scanFolder(folderId: number, folderPath: string): Promise<unknown>;
  /** Does nothing while tags are being read already. */
  readTags(): void;
}

/** The music folders that make up the library. None of them lies within another. */
export class FolderRepository {
  /** A big folder takes seconds to go. Whoever adds it again meanwhile waits for that. */
  #removals: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly tracks: TrackRepository,
    private readonly volumeDetection: Pick<VolumeDetectionService, 'findVolumeOf'>,
    private readonly readers: FolderReaders,
    private readonly db: DataSource = AppDataSource,
  ) {}

  /** One after the other, so that each sees those before it. Folders within one that is in the library are left out. */
  async addFolders(paths: string[]): Promise<FolderWithVolume[]> {
    const added: FolderWithVolume[] = [];
    for (const path of deduplicateNestedPaths(paths)) {
      const folder = await this.addFolder(path);
      if (folder) added.push(folder);
    }
    return added;
  }

  /** Adds a folder with its files, and takes in the library's folders that lie within it. */
  async addFolder(path: string): Promise<FolderWithVolume | null> {
    const folderPath = resolve(path);
    const start = Date.now();
    try {
      await this.#removals;
      const volume = await this.volumeDetection.findVolumeOf(folderPath);
      const stored = this.getAllFolders();
      const known = stored.find((folder) => folder.path === folderPath);
      if (known) return known;
      const parent = stored.find((folder) => isChildPath(folderPath, folder.path));
      if (parent) {
        logger.info(`Skipping ${folderPath} — parent folder already exists: ${parent.path}`);
        return null;
      }
      const children = stored.filter((child) => isChildPath(child.path, folderPath));
      const folder = this.#save(folderPath, volume, children);
      await this.#discoverTracks(folder);
      this.readers.readTags();
      logger.info(`⏱ addFolder COMPLETE: ${Date.now() - start}ms total — ${folderPath}`);
      return folder;
    } catch (error) {
      logger.error('Error adding folder to database:', error);
      return null;
    }
  }

  /** Libraries of earlier versions can hold folders within folders. Yields the paths that were folded away. */
  removeNestedFolders(): string[] {
    return attempt('Failed to migrate nested folders:', [], () => {
      const stored = this.getAllFolders();
      const nested = stored.flatMap((folder) => {
        const parents = stored.filter(({ path }) => isChildPath(folder.path, path));
        const outermost = parents.sort((one, other) => one.path.length - other.path.length)[0];
        return outermost ? [{ folder, outermost }] : [];
      });
      if (nested.length === 0) return [];
      this.db.transaction(() => {
        for (const { folder, outermost } of nested) this.#fold(folder, outermost);
      });
      const paths = nested.map(({ folder }) => folder.path);
      logger.info(`Removed ${paths.length} nested folder(s): ${paths.join(', ')}`);
      return paths;
    });
  }

  getAllFolders(): FolderWithVolume[] {
    return attempt('Error getting folders from database:', [], () => this.#findFolders(folders.path));
  }

  getFoldersByAddedOrder(): FolderWithVolume[] {
    return attempt('Error getting folders (by added order) from database:', [], () => this.#findFolders(folders.id));
  }

  /** Takes a folder and its tracks out of the library. The files stay, and deleted ones can still be restored. */
  removeFolder(id: number): Promise<boolean> {
    const removal = this.#remove(id);
    this.#removals = Promise.all([this.#removals, removal]);
    return removal;
  }

  async #remove(id: number): Promise<boolean> {
    await this.tracks.removeTracksByFolder(id);
    return attempt('Error removing folder from database:', false, () =>
      this.db.transaction(() => {
        this.#keepDeletedTracks(id);
        return this.db.run('DELETE FROM folders WHERE id = ?', [id]).changes > 0;
      }),
    );
  }

  #keepDeletedTracks(folderId: number): void {
    const deleted = 'folderId = ? AND id IN (SELECT trackId FROM deleted_files)';
    if (this.db.query(`SELECT 1 FROM tracks WHERE ${deleted} LIMIT 1`, [folderId]).length === 0) return;
    this.db.run('INSERT OR IGNORE INTO folders (path) VALUES (?)', [FORMER_FOLDERS]);
    const move = `UPDATE tracks SET isDeleted = 1, folderId = (SELECT id FROM folders WHERE path = ?) WHERE ${deleted}`;
    this.db.run(move, [FORMER_FOLDERS, folderId]);
  }

  #findFolders(order: typeof folders.path | typeof folders.id): FolderWithVolume[] {
    const rows = this.db.orm
      .select({ folder: folders, isOnline: volumes.isOnline })
      .from(folders)
      .leftJoin(volumes, eq(volumes.id, folders.volumeId))
      .where(ne(folders.path, FORMER_FOLDERS))
      .orderBy(asc(order))
      .all();
    return rows.map(({ folder, isOnline }) => ({ ...folder, isVolumeOnline: isOnline ?? true }));
  }

  #save(path: string, volume: Volume | undefined, children: Folder[]): FolderWithVolume {
    if (volume) logger.info(`Linking folder to volume: ${path} -> ${volume.volumeName} (${volume.mountPath})`);
    const folder = this.db.transaction(() => {
      const saved = this.db.orm.insert(folders).values({ path, volumeId: volume?.id }).returning().get();
      for (const child of children) this.#fold(child, saved);
      return saved;
    });
    return { ...folder, isVolumeOnline: volume?.isOnline ?? true };
  }

  #fold(child: Folder, parent: Folder): void {
    logger.info(`Migrating tracks from nested folder ${child.path} → ${parent.path}`);
    this.tracks.migrateTracksToFolder(child.id, parent.id);
    this.db.run('DELETE FROM folders WHERE id = ?', [child.id]);
  }

  async #discoverTracks({ id, path }: Folder): Promise<void> {
    try {
      await this.readers.scanFolder(id, path);
    } catch (error) {
      logger.error(`Error discovering tracks in ${path}:`, error);
    }
  }
}

/** The paths that lie in none of the others. */
export function deduplicateNestedPaths(paths: string[]): string[] {
  const kept: string[] = [];
  for (const path of [...paths].sort((one, other) => one.length - other.length)) {
    if (!kept.some((parent) => isWithin(parent, path))) kept.push(path);
  }
  return kept;
}

const isChildPath = (child: string, parent: string) => child !== parent && isWithin(parent, child);
