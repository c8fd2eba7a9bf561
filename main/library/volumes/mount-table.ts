import { execFile } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import { promisify } from 'node:util';
import { askDrive } from '../../files/drive-calls';

/** A line of the system's mount table. */
export interface Mount {
  /** The device or the network address that is mounted. */
  source: string;
  mountPath: string;
  /** The kind of file system; on macOS with the mount's other options. */
  options: string;
}

const MOUNT_COMMAND_LIMIT_MS = 15_000;

/** What is mounted now. Fails when that cannot be found out, which says nothing about any drive. */
export async function readMountTable(platform = process.platform): Promise<Mount[]> {
  if (platform === 'win32') return findWindowsDrives();
  // This file is made of memory. Read in another way, it would wait for the threads that drives without an answer hold.
  if (platform === 'linux') return parseLinuxMounts(readFileSync('/proc/mounts', 'utf8'));
  const { stdout } = await promisify(execFile)('/sbin/mount', [], { env: {}, timeout: MOUNT_COMMAND_LIMIT_MS });
  const mounts = parseMacMounts(stdout);
  if (!mounts.some(({ mountPath }) => mountPath === '/')) throw new Error('Root volume not detected');
  return mounts;
}

/** Lines such as "/dev/disk4s1 on /Volumes/Backup (2TB) (exfat, local, noowners)". */
export function parseMacMounts(table: string): Mount[] {
  return table.split('\n').flatMap((line) => {
    const [, source, mountPath, options] = /^(.+?) on (.+) \(([^()]*)\)$/.exec(line.trim()) ?? [];
    return source && mountPath && options ? [{ source, mountPath, options }] : [];
  });
}

/** Lines such as "/dev/sdb1 /media/ann/My\040Drive exfat rw 0 0". Of several mounts at one path, the last is seen. */
export function parseLinuxMounts(table: string): Mount[] {
  const mounts = new Map<string, Mount>();
  for (const line of table.split('\n')) {
    const [source, mountPath, options] = line.split(/\s+/).map(decodeField);
    if (source && mountPath && options) mounts.set(mountPath, { source, mountPath, options });
  }
  return [...mounts.values()];
}

/** The characters that part the fields are written by their octal codes. */
function decodeField(field: string): string {
  return field.replace(/\\([0-7]{3})/g, (_code, digits) => String.fromCharCode(Number.parseInt(digits, 8)));
}

async function findWindowsDrives(): Promise<Mount[]> {
  const letters = [...'CDEFGHIJKLMNOPQRSTUVWXYZ'];
  const roots = letters.map((letter) => `${letter}:\\`);
  // A drive without a disk in it cannot be asked, which is as good as no drive.
  const areThere = await Promise.all(roots.map((root) => askDrive(root, () => stat(root)).catch(() => undefined)));
  const mounted = roots.filter((_root, index) => areThere[index]);
  return mounted.map((root) => ({ source: root, mountPath: root, options: '' }));
}
