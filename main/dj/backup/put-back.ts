import { randomUUID } from 'node:crypto';
import { copyFile, mkdir, readFile, rename, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { behindLink } from '../../files/behind-link';
import { editFile } from '../../files/edit-file';
import { exists, isNotFound } from '../../files/not-found';
import { isWithin } from '../../files/paths';
import { flush } from '../../files/rewrite-file';
import { inTurn } from '../../files/turns';
import { whenReleased } from '../../files/when-released';
import { logger } from '../../logger';

/** Which files of a backup go to which folder. */
export interface Restoration {
  backupId: string;
  folder: string;
  files: readonly { relativePath: string }[];
}

/** A copy that stands beside the file whose place it is to take. */
interface WaitingCopy {
  relativePath: string;
  target: string;
  copy: string;
  /** When that file was last changed, and its size. None when there is no file. */
  replaces: string | null;
}

/** What stands on disk while files are being replaced. */
interface Note extends Restoration {
  files: Pick<WaitingCopy, 'relativePath' | 'replaces'>[];
}

/**
 * Copies the files of a backup to their places below a folder. Answers how many; those that fail are logged. All copies are
 * made before the first takes its place, so that a full disk changes nothing. When the process ends after that, the note
 * lets the next one finish.
 */
export function putBack(restoration: Restoration, backup: string, note: string): Promise<number> {
  return inTurn(`restore noted in ${note}`, async () => {
    const { backupId, folder, files } = restoration;
    const waiting: WaitingCopy[] = [];
    try {
      for (const { relativePath } of files) {
        const copy = await copyBeside(relativePath, backup, folder);
        if (copy) waiting.push(copy);
      }
      const replaced = waiting.map(({ relativePath, replaces }) => ({ relativePath, replaces }));
      const content: Note = { backupId, folder, files: replaced };
      await editFile(note, () => Buffer.from(JSON.stringify(content)));
    } catch (error) {
      for (const { copy } of waiting) await rm(copy, { force: true });
      throw error;
    }
    let restored = 0;
    for (const copy of waiting) if (await takePlace(copy)) restored += 1;
    await rm(note, { force: true });
    return restored;
  });
}

/**
 * What a restore that was cut off has still to do, if there was one. Files that were changed since then stay as they are. It
 * waits as long as its drive is away.
 */
export async function findUnfinished(note: string): Promise<Restoration | undefined> {
  const text = await readFile(note, 'utf8').catch((error) => {
    if (isNotFound(error)) return undefined;
    throw error;
  });
  if (text === undefined) return undefined;
  const { files, ...restoration }: Note = JSON.parse(text);
  const left: Note['files'] = [];
  for (const file of files) {
    const target = join(restoration.folder, file.relativePath);
    if (!(await exists(dirname(target)))) return undefined;
    if ((await stateOf(target)) === file.replaces) left.push(file);
  }
  return { ...restoration, files: left };
}

/** Answers none when that fails. */
async function copyBeside(relativePath: string, backup: string, folder: string): Promise<WaitingCopy | undefined> {
  const source = join(backup, relativePath);
  const target = join(folder, relativePath);
  if (!isWithin(backup, source)) {
    logger.warn(`Path traversal attempt detected in backup source: ${relativePath}`);
    return undefined;
  }
  if (!isWithin(folder, target)) {
    logger.warn(`Path traversal attempt detected in restore destination: ${relativePath}`);
    return undefined;
  }
  let copy = '';
  try {
    await mkdir(dirname(target), { recursive: true });
    const place = (await exists(target)) ? await behindLink(target) : target;
    copy = join(dirname(place), `.harbenlow-${randomUUID()}.tmp`);
    await copyFile(source, copy);
    await flush(copy);
    return { relativePath, target: place, copy, replaces: await stateOf(place) };
  } catch (error) {
    if (copy) await rm(copy, { force: true });
    if (['ENOSPC', 'EDQUOT'].includes((error as NodeJS.ErrnoException).code ?? '')) throw error;
    logger.error(`Failed to restore ${relativePath}: ${(error as Error).message}`);
    return undefined;
  }
}

async function takePlace({ relativePath, target, copy }: WaitingCopy): Promise<boolean> {
  try {
    await inTurn(target, async () => {
      // The latest changes of a database stand beside it. Left there, they would be applied to the restored one.
      for (const ending of ['-wal', '-shm']) await rm(target + ending, { force: true });
      await whenReleased(() => rename(copy, target));
    });
    return true;
  } catch (error) {
    await rm(copy, { force: true });
    logger.error(`Failed to restore ${relativePath}: ${(error as Error).message}`);
    return false;
  }
}

async function stateOf(path: string): Promise<string | null> {
  try {
    const { size, mtimeMs } = await stat(path);
    return `${size} ${mtimeMs}`;
  } catch (error) {
    if (isNotFound(error)) return null;
    throw error;
  }
}
