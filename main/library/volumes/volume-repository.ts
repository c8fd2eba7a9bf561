import { join, relative } from 'node:path';
import { and, asc, eq, inArray, ne } from 'drizzle-orm';
import type { VolumeInfo } from '../../../common/library';
import { AppDataSource, type DataSource } from '../../database/data-source';
import { folders, type Volume, volumes } from '../../database/tables/library';
import { isWithin } from '../../files/paths';
import { logger } from '../../logger';
import { FORMER_FOLDERS } from '../folders/folder-repository';
import { closeEdits } from '../tags/unwritten-edits';
import { exchangeDrivePaths, moveFolderPaths } from './drive-paths';
import { type DetectedVolume, driveIdOf } from './mounted-volumes';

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

  /**
   * Records a volume that is mounted now. A drive with library folders is known by its file system: what the library has
   * of it follows to the path where it is. Nothing when such a drive has its place at this path and another one is there.
   */
  createOrUpdateVolume(volume: DetectedVolume, mounted: DetectedVolume[] = [volume]): Volume | undefined {
    return this.#db.transaction(() => {
      this.#followDrive(volume, mounted);
      const known = this.findVolumeByMountPath(volume.mountPath);
      if (known && this.isOtherDrive(known, volume)) {
        this.#setOffline(known.id);
        return undefined;
      }
      // One that does not tell its name now may do so the next time.
      const state = toRow({ ...volume, fileSystemId: volume.fileSystemId ?? known?.fileSystemId ?? undefined });
      if (known) return this.#db.orm.update(volumes).set(state).where(eq(volumes.id, known.id)).returning().get();
      const created = this.#db.orm.insert(volumes).values(state).returning().get();
      this.#linkFolders();
      logger.info(`Created new volume: ${volume.volumeName} (${volume.mountPath})`);
      return created;
    });
  }

  /** What is stored of a volume that is mounted or was until now. */
  findMounted(volume: DetectedVolume): Volume | undefined {
    const known = this.findVolumeByMountPath(volume.mountPath);
    return known && !this.isOtherDrive(known, volume) ? known : undefined;
  }

  /** Whether another drive is mounted where one with library folders has its place. */
  isOtherDrive(known: Volume, { mountPath, ...mounted }: DetectedVolume): boolean {
    const [knownId, mountedId] = [driveIdOf(known), driveIdOf(mounted)];
    const areTold = known.mountPath === mountPath && knownId !== undefined && mountedId !== undefined;
    return areTold && knownId !== mountedId && this.getFolderIds(known.id).length > 0;
  }

  /**
   * The user adds a folder of a drive that is mounted where another one has its place. That one gets the path which the
   * system would give it beside this drive. A folder that it has at the very same path belongs to this drive from now
   * on: sticks are replaced and formatted.
   */
  takePlace(volume: DetectedVolume, folderPath: string, mounted: DetectedVolume[]): void {
    this.#db.transaction(() => {
      const known = this.findVolumeByMountPath(volume.mountPath);
      if (!known) {
        this.createOrUpdateVolume(volume, mounted);
        return;
      }
      const owned = this.#db.orm.select().from(folders).where(eq(folders.volumeId, known.id)).all();
      const given = owned.find(({ path }) => path.normalize() === folderPath.normalize());
      if (owned.length > (given ? 1 : 0)) {
        const place = this.#findFreePlace(known.mountPath, mounted);
        logger.info(`Keeping what is known of another drive at ${known.mountPath} for ${place}`);
        exchangeDrivePaths(this.#db, known, { mountPath: place, fileSystemId: null });
        this.#db.orm.update(volumes).set({ mountPath: place, isOnline: false }).where(eq(volumes.id, known.id)).run();
        if (given) moveFolderPaths(this.#db, join(place, relative(known.mountPath, given.path)), given.path);
        this.#db.orm.insert(volumes).values(toRow(volume)).run();
      } else {
        this.#db.orm.update(volumes).set(toRow(volume)).where(eq(volumes.id, known.id)).run();
      }
      this.#linkFolders();
      if (given) this.#forgetFiles(given.id);
    });
  }

  markVolumeOffline(mountPath: string): void {
    const known = this.findVolumeByMountPath(mountPath);
    if (known) this.#setOffline(known.id);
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

  #setOffline(id: number): void {
    const state = { isOnline: false, lastSeenAt: new Date() };
    this.#db.orm.update(volumes).set(state).where(eq(volumes.id, id)).run();
  }

  /** Where a drive with library folders was mounted before, and is no more. */
  #followDrive({ mountPath, ...volume }: DetectedVolume, mounted: DetectedVolume[]): void {
    const driveId = driveIdOf(volume);
    if (!driveId) return;
    const known = this.#db.orm.select().from(volumes).where(eq(volumes.fileSystemId, driveId)).all();
    const isThere = (drive: Volume) =>
      drive.mountPath === mountPath ||
      mounted.some((other) => other.mountPath === drive.mountPath && driveIdOf(other) === driveId);
    // One file system can be mounted at several paths at once, each with folders of its own.
    const moved = known.find((drive) => !isThere(drive) && this.getFolderIds(drive.id).length > 0);
    const taken = this.findVolumeByMountPath(mountPath);
    if (!moved || (taken && driveIdOf(taken) === driveId && this.getFolderIds(taken.id).length > 0)) return;
    logger.info(`${moved.volumeName} has moved from ${moved.mountPath} to ${mountPath}`);
    exchangeDrivePaths(this.#db, moved, taken ?? { mountPath, fileSystemId: null });
    this.#db.orm.update(volumes).set({ mountPath }).where(eq(volumes.id, moved.id)).run();
    const left = { mountPath: moved.mountPath, isOnline: false };
    if (taken) this.#db.orm.update(volumes).set(left).where(eq(volumes.id, taken.id)).run();
  }

  /** As the system names the second of two drives that are named alike. */
  #findFreePlace(mountPath: string, mounted: DetectedVolume[]): string {
    const taken = new Set([...this.#db.orm.select().from(volumes).all(), ...mounted].map((drive) => drive.mountPath));
    if (process.platform === 'win32')
      return [...'WVUTSRQPONMLKJIHGFED'].map((letter) => `${letter}:\\`).find((root) => !taken.has(root)) ?? 'A:\\';
    const blank = process.platform === 'darwin' ? ' ' : '';
    for (let number = 1; ; number += 1) {
      const place = `${mountPath}${blank}${number}`;
      if (!taken.has(place)) return place;
    }
  }

  /** Other files stand at their places. What was edited in the old ones is not for these. */
  #forgetFiles(folderId: number): void {
    const tracks = this.#db.query<{ id: number }>('SELECT id FROM tracks WHERE folderId = ?', [folderId]);
    const ids = tracks.map(({ id }) => id);
    closeEdits(this.#db, ids);
    this.#db.run('UPDATE tracks SET scannedAt = NULL, fileModifiedAt = NULL WHERE folderId = ?', [folderId]);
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

function toRow({ fileSystemId, ...volume }: DetectedVolume) {
  return { ...volume, fileSystemId: fileSystemId ?? null, isOnline: true, lastSeenAt: new Date() };
}

export function innermost<Drive extends { mountPath: string }>(drives: Drive[], path: string): Drive | undefined {
  const holders = drives.filter(({ mountPath }) => isWithin(mountPath, path));
  return holders.sort((one, other) => other.mountPath.length - one.mountPath.length)[0];
}
