import { lstat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { isRefusal } from '../../../common/failures';
import type { AskDrive } from '../../files/drive-calls';
import { isOwnCopy, removeLeftover } from '../../files/leftovers';
import { type FolderEntry, listFolder } from '../../files/list-folder';
import { isNotFound } from '../../files/not-found';
import { logger } from '../../logger';
import { isLibraryFile } from '../tracks/file-types';
import { shouldSkipDirectory } from './skipped-directories';

const WALKERS = 6;

export interface FileTaker {
  accept(path: string): Promise<void> | void;
  /** A name that is no text in UTF-8. It cannot be asked for by the text that stands for it. */
  refuse(path: string): void;
}

/**
 * Hands on every library file below a folder. Several directories are read at once; links are not followed. Copies that
 * the application left behind when it was killed are removed on the way.
 */
export async function walkDirectoryTree(
  root: string,
  files: FileTaker,
  { signal, ask }: { signal: AbortSignal; ask: AskDrive },
): Promise<void> {
  const directories = [root];
  let busy = 0;
  let waiting: (() => void)[] = [];
  let failure: unknown;
  const isStopped = () => signal.aborted || failure !== undefined;
  const wakeOthers = () => {
    for (const wake of waiting) wake();
    waiting = [];
  };

  const visit = async (directory: string) => {
    for (const entry of await entriesOf(directory, ask)) {
      if (isStopped()) return;
      const path = join(directory, entry.name);
      if (isOwnCopy(entry.name)) await ask(() => removeLeftover(path));
      if (entry.name.startsWith('.')) continue;
      const isMusic = entry.isFile() && isLibraryFile(path);
      const isFolder = entry.isDirectory() && !shouldSkipDirectory(entry.name, basename(directory));
      if (!isMusic && !isFolder) continue;
      if (await isMisread(path, ask)) files.refuse(path);
      else if (isFolder) directories.push(path);
      else await files.accept(path);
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
  signal.throwIfAborted();
  if (failure !== undefined) throw failure;
}

/** A directory that cannot be read is passed over. */
async function entriesOf(directory: string, ask: AskDrive): Promise<FolderEntry[]> {
  try {
    return await ask(() => listFolder(directory));
  } catch (error) {
    if (isRefusal(error, 'drive-silent')) throw error;
    logger.warn(`Could not read directory ${directory}:`, error);
    return [];
  }
}

/** Bytes that are no UTF-8 are read as this character, which nearly no name holds itself. */
async function isMisread(path: string, ask: AskDrive): Promise<boolean> {
  if (!path.includes('\ufffd')) return false;
  return ask(() => lstat(path)).then(() => false, isNotFound);
}
