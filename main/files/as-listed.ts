import { readdir } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { askDrive } from './drive-calls';
import { looseName } from './paths';

/**
 * A path as the file system writes it. On most systems a folder answers to its name with any capitals, so that a user can
 * type it in another way than it is listed.
 */
export async function asListed(path: string): Promise<string> {
  const parent = dirname(path);
  if (parent === path) return path.replace(/^[a-z](?=:)/, (drive) => drive.toUpperCase());
  const folder = await asListed(parent);
  const name = basename(path);
  // A folder that cannot be listed can still be passed through.
  const names = await askDrive(folder, () => readdir(folder)).catch((): string[] => []);
  const listed = names.includes(name) ? name : names.find((other) => looseName(other) === looseName(name));
  return join(folder, listed ?? name);
}
