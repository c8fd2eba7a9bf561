import type { Stats } from 'node:fs';
import { stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { parse } from 'node:path';
import { askDrive } from './drive-calls';

/**
 * Whether iCloud, OneDrive, Dropbox or the like keep a file online only: it has a size and takes up no room. Not every
 * drive tells how much room a file takes, but the one that holds the user's own files does.
 */
export function isOnlineOnly(
  path: string,
  { size, blocks }: Pick<Stats, 'size' | 'blocks'>,
  platform = process.platform,
): boolean {
  if (platform === 'linux' || size === 0 || blocks > 0) return false;
  return platform === 'win32' ? isOnOwnDrive(path) : !path.startsWith('/Volumes/');
}

/** Users with a small disk have OneDrive keep its folder on another one. */
function isOnOwnDrive(path: string): boolean {
  const { OneDrive, OneDriveConsumer, OneDriveCommercial } = process.env;
  const rootOf = (folder = '') => parse(folder).root.toLowerCase();
  return [homedir(), OneDrive, OneDriveConsumer, OneDriveCommercial].some((own) => rootOf(own) === rootOf(path));
}

/** Whether reading a file would download it. To be asked before work that the user has not asked for. */
export async function needsDownload(path: string): Promise<boolean> {
  if (process.platform === 'linux') return false;
  const status = await askDrive(path, () => stat(path)).catch(() => undefined);
  return status !== undefined && isOnlineOnly(path, status);
}
