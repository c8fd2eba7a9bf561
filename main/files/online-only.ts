import type { Stats } from 'node:fs';

/**
 * Whether iCloud, OneDrive, Dropbox or the like keep a file online only: it has a size and takes up no room. Reading it
 * would download it. Other drives than a Mac's own do not all tell how much room a file takes.
 */
export function isOnlineOnly(
  path: string,
  { size, blocks }: Pick<Stats, 'size' | 'blocks'>,
  platform = process.platform,
): boolean {
  const isTold =
    platform === 'win32' ? !path.startsWith('\\\\') : platform === 'darwin' && !path.startsWith('/Volumes/');
  return isTold && size > 0 && blocks === 0;
}
