import type { Dirent } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { logger } from '../../logger';
import { isLibraryFile } from '../tracks/file-types';
import type { ScanCancelToken } from '../tracks/track-repository';
import { shouldSkipDirectory } from './skipped-directories';

const WALKERS = 6;

/** Hands on every library file below a folder. Several directories are read at once; links are not followed. */
export async function walkDirectoryTree(
  root: string,
  acceptFile: (path: string) => Promise<void> | void,
  cancelToken?: ScanCancelToken,
): Promise<void> {
  const directories = [root];
  let busy = 0;
  let waiting: (() => void)[] = [];
  let failure: unknown;
  const isStopped = () => cancelToken?.cancelled || failure !== undefined;
  const wakeOthers = () => {
    for (const wake of waiting) wake();
    waiting = [];
  };

  const visit = async (directory: string) => {
    for (const entry of await entriesOf(directory)) {
      if (isStopped()) return;
      if (entry.name.startsWith('.')) continue;
      const path = join(directory, entry.name);
      if (entry.isDirectory() && !shouldSkipDirectory(entry.name, basename(directory))) directories.push(path);
      if (entry.isFile() && isLibraryFile(path)) await acceptFile(path);
    }
  };
  const walk = async () => {
    while (!isStopped()) {
      const directory = directories.pop();
      if (directory === undefined) {
        if (busy === 0) return;
        await new Promise<void>((wake) => waiting.push(wake));
        continue;
      }
      busy += 1;
      try {
        await visit(directory);
      } catch (error) {
        failure ??= error;
      }
      busy -= 1;
      wakeOthers();
    }
  };
  await Promise.all(Array.from({ length: WALKERS }, walk));
  if (failure !== undefined) throw failure;
}

/** A directory that cannot be read is passed over. */
async function entriesOf(directory: string): Promise<Dirent[]> {
  try {
    return await readdir(directory, { withFileTypes: true });
  } catch (error) {
    logger.warn(`Could not read directory ${directory}:`, error);
    return [];
  }
}
