import { execFile } from 'node:child_process';
import { readdirSync, realpathSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { askDrive } from '../../files/drive-calls';
import type { Mount } from './mount-table';

const run = promisify(execFile);
const COMMAND_LIMIT_MS = 5000;
const LINUX_IDS = '/dev/disk/by-uuid';

/** What `diskutil` said of the disks that are mounted: it takes a good part of a second. */
const macIds = new Map<string, string>();
/** The drives are looked at every few seconds. After a longer pause the computer has slept. */
const LONGEST_PAUSE_MS = 10_000;
let lastLookMs = 0;

/**
 * Tells a file system from every other one that may be mounted at the same path another time. Undefined where the
 * system has no name for it.
 */
export async function findFileSystemId(mount: Mount, platform = process.platform): Promise<string | undefined> {
  if (platform === 'win32') return findSerialNumber(mount.mountPath);
  if (!mount.source.startsWith('/dev/')) return nameOfShare(mount);
  try {
    return await (platform === 'darwin' ? findMacId(mount) : findLinuxId(mount.source));
  } catch {
    return undefined;
  }
}

/**
 * Forgets the disks that are gone. Another one may get the same device and the same path, also while the computer sleeps
 * and nobody sees the first one go.
 */
export function forgetUnmounted(mounts: Mount[]): void {
  const now = Date.now();
  if (Math.abs(now - lastLookMs) > LONGEST_PAUSE_MS) macIds.clear();
  lastLookMs = now;
  const keys = new Set(mounts.map(keyOf));
  for (const key of macIds.keys()) if (!keys.has(key)) macIds.delete(key);
}

const keyOf = ({ source, mountPath }: Mount) => `${source} ${mountPath}`;

/** Only its lower half is the same in all versions of Node.js. */
async function findSerialNumber(root: string): Promise<string | undefined> {
  const status = await askDrive(root, () => stat(root, { bigint: true })).catch(() => undefined);
  const serialNumber = BigInt.asUintN(32, status?.dev ?? 0n);
  return serialNumber === 0n ? undefined : serialNumber.toString(16);
}

/** Users and file managers write the name of one server in several ways. */
async function nameOfShare({ source, mountPath, options }: Mount): Promise<string | undefined> {
  if (options.startsWith('autofs')) return undefined;
  // What is made of memory has no name, and is made anew each time.
  if (options === 'tmpfs') return `tmpfs ${(await stat(mountPath)).birthtimeMs}`;
  return source
    .replace(/^\/\/[^/@]*@/, '//')
    .replace(/(\._\w+\._tcp)?\.local\b/, '')
    .toLowerCase();
}

async function findMacId(mount: Mount): Promise<string | undefined> {
  const known = macIds.get(keyOf(mount));
  if (known) return known;
  const { stdout } = await run('/usr/sbin/diskutil', ['info', '-plist', mount.source], { timeout: COMMAND_LIMIT_MS });
  const id = /<key>VolumeUUID<\/key>\s*<string>([^<]+)</.exec(stdout)?.[1];
  if (id) macIds.set(keyOf(mount), id);
  return id;
}

async function findLinuxId(source: string): Promise<string | undefined> {
  const device = realpathSync(source);
  try {
    return readdirSync(LINUX_IDS).find((id) => realpathSync(join(LINUX_IDS, id)) === device);
  } catch {
    // Some systems keep no such list, and the disk itself has to be read. The tool's own memory is of an earlier disk.
    const { stdout } = await run('/sbin/blkid', ['-p', '-s', 'UUID', '-o', 'value', device], {
      timeout: COMMAND_LIMIT_MS,
    });
    return stdout.trim() || undefined;
  }
}
