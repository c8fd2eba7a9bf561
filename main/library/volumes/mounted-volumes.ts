import { homedir } from 'node:os';
import nativePath, { posix } from 'node:path';
import type { VolumeType } from '../../../common/library';
import { noteMounts } from '../../files/drive-calls';
import { isWithin } from '../../files/paths';
import { findFileSystemId, forgetUnmounted } from './file-system-id';
import { type Mount, readMountTable } from './mount-table';

export interface DetectedVolume {
  mountPath: string;
  volumeName: string;
  volumeType: VolumeType;
  /** Drives that hold the system and the user's own files need none: no other ever takes their place. */
  fileSystemId?: string;
}

/** The volumes that are mounted now. Fails when that cannot be found out, which says nothing about any of them. */
export async function detectVolumes(platform = process.platform): Promise<DetectedVolume[]> {
  const mounts = await readMountTable(platform);
  noteMounts(mounts.map(({ mountPath }) => mountPath));
  forgetUnmounted(mounts);
  const volumes = mounts.map(async (mount) => {
    const volume = toVolume(mount, platform);
    if (!volume || isOfSystem(mount.mountPath)) return volume;
    return { ...volume, fileSystemId: await findFileSystemId(mount, platform) };
  });
  return (await Promise.all(volumes)).filter((volume) => volume !== undefined);
}

/** Disks are named by numbers; shares by their address, and what is made of memory by its time. */
const DISK_ID = /^[0-9a-f-]+$/i;

/** The name by which a drive is known wherever it is mounted. Others are only what their paths say. */
export function driveIdOf({ volumeType, fileSystemId }: { volumeType: VolumeType; fileSystemId?: string | null }) {
  return fileSystemId && volumeType !== 'network' && DISK_ID.test(fileSystemId) ? fileSystemId : undefined;
}

/** Passes over the mounts that users know nothing of. */
export function toVolume(mount: Mount, platform: NodeJS.Platform): DetectedVolume | undefined {
  if (platform === 'win32') return toWindowsVolume(mount);
  return platform === 'linux' ? toLinuxVolume(mount) : toMacVolume(mount);
}

function isOfSystem(mountPath: string): boolean {
  return mountPath === '/' || isWithin(mountPath, homedir(), nativePath);
}

/** Time Machine mounts each of its backups there, every hour another one. */
const MAC_BACKUP = /^\/Volumes\/(\.|com\.apple\.)/;

function toMacVolume({ mountPath, options }: Mount): DetectedVolume | undefined {
  if (mountPath !== '/' && !mountPath.startsWith('/Volumes/')) return undefined;
  if (MAC_BACKUP.test(mountPath)) return undefined;
  const volumeName = mountPath === '/' ? 'Macintosh HD' : posix.basename(mountPath);
  if (/smbfs|nfs|afp/.test(options)) return { mountPath, volumeName, volumeType: 'network' };
  return { mountPath, volumeName, volumeType: options.includes('external') ? 'removable' : 'local' };
}

const LINUX_SYSTEM_MOUNTS = ['/boot', '/proc', '/sys', '/dev', '/run', '/tmp', '/var'];
/** Distributions differ in where they mount the drives of a user. */
const LINUX_DRIVE_MOUNTS = ['/mnt', '/media', '/run/media'];
const LINUX_NETWORK_TYPES = ['cifs', 'nfs', 'nfs4', 'smbfs'];

function toLinuxVolume({ mountPath, options }: Mount): DetectedVolume | undefined {
  const isIn = (folder: string) => isWithin(folder, mountPath, posix);
  const isDrive = LINUX_DRIVE_MOUNTS.some(isIn);
  if (!isDrive && LINUX_SYSTEM_MOUNTS.some(isIn)) return undefined;
  const volumeName = posix.basename(mountPath) || mountPath;
  if (LINUX_NETWORK_TYPES.includes(options)) return { mountPath, volumeName, volumeType: 'network' };
  return { mountPath, volumeName, volumeType: isDrive ? 'removable' : 'local' };
}

function toWindowsVolume({ mountPath }: Mount): DetectedVolume {
  const letter = mountPath.charAt(0);
  if (letter === 'C') return { mountPath, volumeName: 'Local Disk (C:)', volumeType: 'local' };
  if ('XYZ'.includes(letter)) return { mountPath, volumeName: `Network (${letter}:)`, volumeType: 'network' };
  return { mountPath, volumeName: `Removable Disk (${letter}:)`, volumeType: 'removable' };
}
