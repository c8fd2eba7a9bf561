import { execFile } from 'node:child_process';
import { readFile, stat } from 'node:fs/promises';
import { posix } from 'node:path';
import { promisify } from 'node:util';
import type { VolumeType } from '../../../common/library';
import { isWithin } from '../../files/paths';
import { logger } from '../../logger';

export interface DetectedVolume {
  mountPath: string;
  volumeName: string;
  volumeType: VolumeType;
}

const MOUNT_TIME_LIMIT = 15_000;

/** The volumes that are mounted now. Nothing when that could not be found out, which says nothing about any of them. */
export async function detectVolumes(platform = process.platform): Promise<DetectedVolume[] | undefined> {
  try {
    if (platform === 'win32') return await findWindowsDrives();
    if (platform === 'linux') return parseLinuxMounts(await readFile('/proc/mounts', 'utf8'));
    const { stdout } = await promisify(execFile)('/sbin/mount', [], { env: {}, timeout: MOUNT_TIME_LIMIT });
    const volumes = parseMacMounts(stdout);
    if (volumes.some(({ mountPath }) => mountPath === '/')) return volumes;
    logger.warn('Root volume not detected — treating as detection failure');
  } catch (error) {
    logger.error('Error detecting volumes:', error);
  }
  return undefined;
}

/** Lines such as "/dev/disk4s1 on /Volumes/Backup (2TB) (exfat, local, noowners)". */
export function parseMacMounts(table: string): DetectedVolume[] {
  return table.split('\n').flatMap((line): DetectedVolume[] => {
    const [, mountPath, options] = /^.+? on (.+) \(([^()]*)\)$/.exec(line.trim()) ?? [];
    if (!mountPath || !options || !(mountPath === '/' || mountPath.startsWith('/Volumes/'))) return [];
    const volumeName = mountPath === '/' ? 'Macintosh HD' : posix.basename(mountPath);
    if (/smbfs|nfs|afp/.test(options)) return [{ mountPath, volumeName, volumeType: 'network' }];
    return [{ mountPath, volumeName, volumeType: options.includes('external') ? 'removable' : 'local' }];
  });
}

const LINUX_SYSTEM_MOUNTS = ['/boot', '/proc', '/sys', '/dev', '/run', '/tmp', '/var'];
/** Distributions differ in where they mount the drives of a user. */
const LINUX_DRIVE_MOUNTS = ['/mnt', '/media', '/run/media'];
const LINUX_NETWORK_TYPES = ['cifs', 'nfs', 'nfs4', 'smbfs'];

/** Lines such as "/dev/sdb1 /media/ann/My\040Drive exfat rw 0 0". */
export function parseLinuxMounts(table: string): DetectedVolume[] {
  return table.split('\n').flatMap((line): DetectedVolume[] => {
    const [, mountField, fileSystem] = line.split(/\s+/);
    if (!mountField || !fileSystem) return [];
    // The characters that part the fields are written by their octal codes.
    const mountPath = mountField.replace(/\\([0-7]{3})/g, (_code, digits) =>
      String.fromCharCode(Number.parseInt(digits, 8)),
    );
    const isIn = (folder: string) => isWithin(folder, mountPath, posix);
    const isDrive = LINUX_DRIVE_MOUNTS.some(isIn);
    if (!isDrive && LINUX_SYSTEM_MOUNTS.some(isIn)) return [];
    const volumeName = posix.basename(mountPath) || mountPath;
    if (LINUX_NETWORK_TYPES.includes(fileSystem)) return [{ mountPath, volumeName, volumeType: 'network' }];
    return [{ mountPath, volumeName, volumeType: isDrive ? 'removable' : 'local' }];
  });
}

async function findWindowsDrives(): Promise<DetectedVolume[]> {
  const letters = [...'CDEFGHIJKLMNOPQRSTUVWXYZ'];
  // A drive without a disk in it cannot be asked, which is as good as no drive.
  const areThere = await Promise.all(letters.map((letter) => stat(`${letter}:\\`).catch(() => undefined)));
  return letters.filter((_letter, index) => areThere[index]).map(windowsDrive);
}

export function windowsDrive(letter: string): DetectedVolume {
  const mountPath = `${letter}:\\`;
  if (letter === 'C') return { mountPath, volumeName: 'Local Disk (C:)', volumeType: 'local' };
  if ('XYZ'.includes(letter)) return { mountPath, volumeName: `Network (${letter}:)`, volumeType: 'network' };
  return { mountPath, volumeName: `Removable Disk (${letter}:)`, volumeType: 'removable' };
}
