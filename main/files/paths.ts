import nativePath, { type PlatformPath } from 'node:path';

/**
 * Whether a path is a folder or lies in it, by whole names: "/home/ann" does not hold "/home/anna". File systems give
 * names back in another Unicode form than they were written in, which makes no difference here.
 */
export function isWithin(
  folder: string,
  path: string,
  { relative, isAbsolute, sep }: PlatformPath = nativePath,
): boolean {
  const way = relative(folder.normalize(), path.normalize());
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}

/** The same for all names that one file can have on most systems. */
export const looseName = (path: string) => path.normalize().toLowerCase();

/**
 * The same for all paths by which a program may know one file. On most drives of Macs and Windows these differ in their
 * capitals as well, as when the user has only changed those of a folder.
 */
export const fileKey = (path: string, platform = process.platform) =>
  platform === 'linux' ? path.normalize() : looseName(path);
