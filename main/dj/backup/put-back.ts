import { randomUUID } from 'node:crypto';
import { copyFile, mkdir, realpath, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { exists } from '../../files/not-found';
import { isWithin } from '../../files/paths';
import { flush } from '../../files/rewrite-file';
import { inTurn } from '../../files/turns';
import { logger } from '../../logger';
import type { BackupFile } from './backup-copy';

/** Copies the files of a backup to their places below a folder. Answers how many; those that fail are logged. */
export async function putBack(files: readonly BackupFile[], backup: string, folder: string): Promise<number> {
  let restored = 0;
  for (const { relativePath } of files) {
    const source = join(backup, relativePath);
    const target = join(folder, relativePath);
    if (!isWithin(backup, source)) {
      logger.warn(`Path traversal attempt detected in backup source: ${relativePath}`);
    } else if (!isWithin(folder, target)) {
      logger.warn(`Path traversal attempt detected in restore destination: ${relativePath}`);
    } else {
      try {
        await inTurn(target, () => replace(target, source));
        restored += 1;
      } catch (error) {
        logger.error(`Failed to restore ${relativePath}: ${(error as Error).message}`);
      }
    }
  }
  return restored;
}

/** Whatever happens meanwhile, the old file or the restored one is there, whole. */
async function replace(target: string, source: string): Promise<void> {
  await mkdir(dirname(target), { recursive: true });
  // A link stays a link: the file behind it is replaced.
  const place = (await exists(target)) ? await realpath(target) : target;
  const copy = join(dirname(place), `.harbenlow-${randomUUID()}.tmp`);
  try {
    await copyFile(source, copy);
    await flush(copy);
    // The latest changes of a database stand beside it. Left there, they would be applied to the restored one.
    for (const ending of ['-wal', '-shm']) await rm(place + ending, { force: true });
    await rename(copy, place);
  } catch (error) {
    await rm(copy, { force: true });
    throw error;
  }
}
