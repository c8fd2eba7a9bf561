import { join, relative } from 'node:path';
import { and, asc, eq, inArray, ne } from 'drizzle-orm';
import type { VolumeInfo } from '../../../common/library';
import { AppDataSource, type DataSource } from '../../database/data-source';
import { folders, type Volume, volumes } from '../../database/tables/library';
import { isWithin } from '../../files/paths';
import { logger } from '../../logger';
import { FORMER_FOLDERS } from '../folders/folder-repository';
import type { DetectedVolume } from './mounted-volumes';

/** The drives that the library has seen, one row a mount path. */
export class VolumeRepository {
  readonly #db: DataSource;

  constructor(db: DataSource = AppDataSource) {
    this.#db = db;
  }

  getAllVolumes(): VolumeInfo[] {
    const rows = this.#db.orm.select().from(volumes).orderBy(asc(volumes.volumeName)).all();
    return rows.map(({ id, mountPath, volumeName, volumeType, isOnline, lastSeenAt }) => ({
      id,
      mountPath,
      volumeName,
      volumeType,
      isOnline,
      lastSeenAt: lastSeenAt.toISOString(),
    }));
  }

  findVolumeByMountPath(mountPath: string): Volume | undefined {
    return this.#db.orm.select().from(volumes).where(eq(volumes.mountPath, mountPath)).get();
  }

  /** The volume that holds a path: the innermost one, since volumes are mounted within others. */
  findVolumeOf(path: string): Volume | undefined {
    return innermost(this.#db.orm.select().from(volumes).all(), path);
  }

  /** The other paths that a file has had: a drive does not always come back to the same place. */
  findOtherPaths(path: string): string[] {
    const own = this.findVolumeOf(path);
    if (!own?.fileSystemId) return [];
    const isSameDrive = and(eq(volumes.fileSystemId, own.fileSystemId), ne(volumes.id, own.id));
    const others = this.#db.orm.select().from(volumes).where(isSameDrive).all();
    return others.map(({ mountPath }) => join(mountPath, relative(own.mountPath, path)));
  }

  /** Records a volume that is mounted now. */
  createOrUpdateVolume({ fileSystemId, ...volume }: DetectedVolume): Volume {
    const state = { ...volume, fileSystemId: fileSystemId ?? null, isOnline: true, lastSeenAt: new Date() };
    const known = this.#db.orm
      .update(volumes)
      .set(state)
      .where(eq(volumes.mountPath, volume.mountPath))
      .returning()
      .get();
    if (known) return known;
    return this.#db.transaction(() => {
      const created = this.#db.orm.insert(volumes).values(state).returning().get();
      this.#linkFolders();
      logger.info(`Created new volume: ${volume.volumeName} (${volume.mountPath})`);
      return created;
    });
  }

  markVolumeOffline(mountPath: string): void {
    const state = { isOnline: false, lastSeenAt: new Date() };
    this.#db.orm.update(volumes).set(state).where(eq(volumes.mountPath, mountPath)).run();
  }

  /** The folders of these drives belong to whichever holds them now. */
  forgetVolumes(ids: number[]): void {
    this.#db.transaction(() => {
      this.#db.orm.delete(volumes).where(inArray(volumes.id, ids)).run();
      this.#linkFolders();
    });
  }

  getFolderIds(volumeId: number): number[] {
    const rows = this.#db.orm.select({ id: folders.id }).from(folders).where(eq(folders.volumeId, volumeId)).all();
    return rows.map(({ id }) => id);
  }

  #linkFolders(): void {
    const stored = this.#db.orm.select().from(volumes).all();
    for (const { id, path, volumeId } of this.#db.orm
      .select()
      .from(folders)
      .where(ne(folders.path, FORMER_FOLDERS))
      .all()) {
      const holder = innermost(stored, path)?.id ?? null;
      if (holder !== volumeId) this.#db.orm.update(folders).set({ volumeId: holder }).where(eq(folders.id, id)).run();
    }
  }
}

export function innermost<Drive extends { mountPath: string }>(drives: Drive[], path: string): Drive | undefined {
  const holders = drives.filter(({ mountPath }) => isWithin(mountPath, path));
  return holders.sort((one, other) => other.mountPath.length - one.mountPath.length)[0];
}
