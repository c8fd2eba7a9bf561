import { mkdir } from 'node:fs/promises';
import { dirname } from 'node:path';

/** Makes a folder with those around it. Yields the first that was made. Windows refuses to make the root of a drive. */
export async function makeFolder(path: string): Promise<string | undefined> {
  return dirname(path) === path ? undefined : mkdir(path, { recursive: true });
}
