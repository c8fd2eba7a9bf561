import type { Database } from 'better-sqlite3';
import type { VolumeType } from '../../../common/library';
import { logger } from '../../logger';

interface MountPoint {
  mountPath: string;
  volumeName: string;
  volumeType: VolumeType;
}

/** Guesses the volume that holds a folder from the folder's path alone: the volume itself may be away. */
export function extractMountPoint(path: string, platform: NodeJS.Platform): MountPoint | undefined {
  const [, second, third] = path.split('/').filter((segment) => segment !== '');
  const removable = (volumeName: string, ...parents: string[]): MountPoint => ({
    mountPath: ['', ...parents, volumeName].join('/'),
    volumeName,
    volumeType: 'removable',
  });

  if (platform === 'darwin') {
    if (path.startsWith('/Volumes/') && second) return removable(second, 'Volumes');
    if (isWithin(path, '/Users/', '/System/')) {
      return { mountPath: '/', volumeName: 'Macintosh HD', volumeType: 'local' };
    }
  }
  if (platform === 'win32') {
    const drive = /^[a-z]:/i.exec(path)?.[0].toUpperCase();
    if (drive) {
      const volumeType = drive === 'C:' ? 'local' : 'removable';
      return { mountPath: `${drive}\\`, volumeName: `Drive ${drive}`, volumeType };
    }
  }
  if (platform === 'linux') {
    if (path.startsWith('/mnt/') && second) return removable(second, 'mnt');
    if (path.startsWith('/media/') && second && third) return removable(third, 'media', second);
    if (isWithin(path, '/home/', '/usr/')) return { mountPath: '/', volumeName: 'Root', volumeType: 'local' };
  }
  return undefined;
}

function isWithin(path: string, ...parents: string[]): boolean {
  return path === '/' || parents.some((parent) => path.startsWith(parent));
}

/** Makes the volumes of the folders that are there and links the two. A failure leaves folders without a volume. */
export function deriveVolumes(connection: Database, platform = process.platform): void {
  try {
    const folders = connection
      .prepare<[], { id: number; path: string }>('SELECT id, path FROM folders ORDER BY id')
      .all();
    if (folders.length === 0) {
      logger.info('📊 No existing folders found - skipping volume auto-detection');
      return;
    }
    const volumes = createVolumes(connection, folders, platform);
    const linked = linkFolders(connection, folders);
    logger.info('📊 Volume Auto-Detection Summary:');
    logger.info(`   ✅ Detected ${volumes} volumes`);
    logger.info(`   ✅ Associated ${linked} folders`);
    const orphans = folders.length - linked;
    if (orphans > 0) logger.warn(`   ⚠️  ${orphans} orphaned folders (no volume detected)`);
  } catch (error) {
    logger.error('⚠️  Volume auto-detection failed (non-blocking):', error);
  }
}

function createVolumes(connection: Database, folders: { path: string }[], platform: NodeJS.Platform): number {
  logger.info(`🔍 Analyzing ${folders.length} folders for volume detection...`);
  const volumes = new Map<string, MountPoint>();
  for (const { path } of folders) {
    const volume = extractMountPoint(path, platform);
    if (volume && !volumes.has(volume.mountPath)) volumes.set(volume.mountPath, volume);
  }
  logger.info(`📍 Detected ${volumes.size} unique mount points`);

  const now = new Date().toISOString();
  const insert = connection.prepare(
    `INSERT INTO volumes (mountPath, volumeName, volumeType, isOnline, lastSeenAt, createdAt, updatedAt)
     VALUES (@mountPath, @volumeName, @volumeType, 1, @now, @now, @now)`,
  );
  for (const volume of volumes.values()) insert.run({ ...volume, now });
  logger.info(`✅ Created ${volumes.size} volume records`);
  return volumes.size;
}

function linkFolders(connection: Database, folders: { id: number; path: string }[]): number {
  const volumes = connection
    .prepare<[], { id: number; mountPath: string }>(
      'SELECT id, mountPath FROM volumes ORDER BY length(mountPath) DESC, id',
    )
    .all();
  const link = connection.prepare('UPDATE folders SET volumeId = ? WHERE id = ?');
  let linked = 0;
  for (const { id, path } of folders) {
    const volume = volumes.find(({ mountPath }) => path.startsWith(mountPath));
    if (!volume) continue;
    link.run(volume.id, id);
    linked += 1;
  }
  return linked;
}
