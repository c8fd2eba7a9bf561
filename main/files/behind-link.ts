import { lstat, realpath } from 'node:fs/promises';

/**
 * The file that is to change when a path is a link: the link stays one. Any other path is left as it is, since Windows
 * has no real path for what lies on some drives, such as those made of memory.
 */
export async function behindLink(path: string): Promise<string> {
  return (await lstat(path)).isSymbolicLink() ? realpath(path) : path;
}
