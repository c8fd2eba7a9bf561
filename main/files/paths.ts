import nativePath, { type PlatformPath } from 'node:path';

/** Whether a path is a folder or lies in it, by whole names: "/home/ann" does not hold "/home/anna". */
export function isWithin(
  folder: string,
  path: string,
  { relative, isAbsolute, sep }: PlatformPath = nativePath,
): boolean {
  const way = relative(folder, path);
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way);
}
