import { asc, eq } from 'drizzle-orm';
import type { VolumeInfo } from '../../../common/library';
import { AppDataSource, type DataSource } from '../../database/data-source';
import { folders, type Volume, volumes } from '../../database/tables/library';
import { exists } from '../../files/not-found';
import { isWithin } from '../../files/paths';
import { logger } from '../../logger';
import { attempt } from '../attempt';
import type { DetectedVolume } from './mounted-volumes';

/** The drives that the library has seen, one row a mount path. */
export class VolumeRepository {
  constructor(private readonly db: DataSource = AppDataSource) {}

  getAllVolumes(): VolumeInfo[] {
    return attempt('Error getting all volumes:', [], () => {
      const rows = this.db.orm.select().from(volumes).orderBy(asc(volumes.volumeName)).all();
      return rows.map(({ createdAt, updatedAt, ...volume }) => ({
        ...volume,
        lastSeenAt: volume.lastSeenAt.toISOString(),
      }));
    });
  }

  findVolumeByMountPath(mountPath: string): Volume | undefined {
    return attempt(`Error finding volume by mount path ${mountPath}:`, undefined, () =>
      this.db.orm.select().from(volumes).where(eq(volumes.mountPath, mountPath)).get(),
    );
  }

  /** The volume that holds a path: the innermost one, since volumes are mounted within others. */
  findVolumeOf(path: string): Volume | undefined {
    return attempt(`Error finding the volume of ${path}:`, undefined, () => {
      const holders = this.db.orm
        .select()
        .from(volumes)
        .all()
        .filter(({ mountPath }) => isWithin(mountPath, path));
      return holders.sort((one, other) => other.mountPath.length - one.mountPath.length)[0];
    });
  }

  /** Whether nothing stands at a path, and its drive is there to tell. The drive can return between the looks. */
  async isGone(path: string): Promise<boolean> {
    return !(await exists(path)) && !(await this.isAway(path)) && !(await exists(path));
  }

  async isAway(path: string): Promise<boolean> {
    const volume = this.findVolumeOf(path);
    return volume !== undefined && !(volume.isOnline && (await exists(volume.mountPath).catch(() => false)));
  }

  /** Records a volume that is mounted now. */
  createOrUpdateVolume({ mountPath, volumeName, volumeType }: DetectedVolume): Volume | undefined {
    return attempt(`Error creating/updating volume ${mountPath}:`, undefined, () => {
      const state = { mountPath, volumeName, volumeType, isOnline: true, lastSeenAt: new Date() };
      const known = this.db.orm.update(volumes).set(state).where(eq(volumes.mountPath, mountPath)).returning().get();
      if (known) return known;
      logger.info(`Created new volume: ${volumeName} (${mountPath})`);
      return this.db.orm.insert(volumes).values(state).returning().get();
    });
  }

  markVolumeOffline(mountPath: string): void {
    attempt(`Error marking volume ${mountPath} offline:`, undefined, () => {
      const state = { isOnline: false, lastSeenAt: new Date() };
      this.db.orm.update(volumes).set(state).where(eq(volumes.mountPath, mountPath)).run();
    });
  }

  getFolderIds(volumeId: number): number[] {
    return attempt(`Error getting folders for volume ${volumeId}:`, [], () => {
      const rows = this.db.orm.select({ id: folders.id }).from(folders).where(eq(folders.volumeId, volumeId)).all();
      return rows.map(({ id }) => id);
    });
  }
}
