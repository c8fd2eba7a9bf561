import { createHash } from 'node:crypto';
import type { BigIntStats } from 'node:fs';
import { link, lstat, open, rename, rm, stat, unlink, utimes } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { Refusal } from '../../common/refusal';
import { logger } from '../logger';
import { copySong } from './copy-file';
import { withOwnCopy } from './leftovers';
import { exists } from './not-found';
import { flush } from './rewrite-file';
import { inTurn } from './turns';
import { whenReleased } from './when-released';

/**
 * Moves one of the user's files. Whatever fails and whenever the process ends, the whole file stands at its old place
 * or at its new one. It takes the place of another file only when told to, and never that of a folder.
 */
export async function moveFile(from: string, to: string, { replace = false } = {}): Promise<void> {
  const file = await lstat(from, { bigint: true });
  if (file.isDirectory()) throw new Refusal('is-folder', { path: from });
  if (await isSecondName(to, file)) return unlink(from);
  try {
    await (replace ? whenReleased(() => rename(from, to)) : moveWhereFree(from, to));
  } catch (error) {
    if (codeOf(error) !== 'EXDEV') throw error;
    return moveAcrossDevices(from, to, replace);
  }
  await flushFolder(dirname(to));
}

/** An earlier move was cut off when the file had its new name and still the old one. */
async function isSecondName(path: string, { dev, ino, nlink }: BigIntStats): Promise<boolean> {
  if (nlink === 1n || !(await exists(path))) return false;
  const there = await lstat(path, { bigint: true });
  return there.dev === dev && there.ino === ino;
}

/** A rename would silently take another file's place. A second name for the file is refused there. */
async function moveWhereFree(from: string, to: string): Promise<void> {
  if (await addName(from, to)) return removeOriginal(from, to);
  // Nobody else of ours may take the place between the look and the move.
  const move = async () => {
    if (await exists(to)) throw new Refusal('place-taken', { path: to });
    await rename(from, to);
  };
  return inTurn(dirname(to), () => whenReleased(move));
}

/**
 * False where a file can have one name only, as on most portable drives. Windows gives another one to a file that a
 * program plays, and then removes neither.
 */
async function addName(path: string, name: string): Promise<boolean> {
  if (process.platform === 'win32') return false;
  try {
    await link(path, name);
    return true;
  } catch (error) {
    if (codeOf(error) === 'EXDEV') throw error;
    return false;
  }
}

async function moveAcrossDevices(from: string, to: string, replace: boolean): Promise<void> {
  // The copy has the same name each time: a new attempt uses up what an interrupted one left behind.
  const copy = join(dirname(to), `.harbenlow-${createHash('sha256').update(to).digest('hex').slice(0, 16)}`);
  await withOwnCopy(copy, async () => {
    const before = await stat(from);
    await rm(copy, { force: true });
    await copySong(from, copy);
    await utimes(copy, before.atime, before.mtime);
    await flush(copy);
    const [original, copied] = await Promise.all([stat(from), stat(copy)]);
    if (copied.size !== original.size || original.mtimeMs !== before.mtimeMs)
      throw new Refusal('copy-differs', { original: Number(original.size), copy: Number(copied.size) });
    await (replace ? whenReleased(() => rename(copy, to)) : moveWhereFree(copy, to));
    await flushFolder(dirname(to));
  });
  if (!replace) return removeOriginal(from, to);
  await whenReleased(() => unlink(from)).catch((error) =>
    logger.warn(`${from} was copied to ${to} but could not be removed:`, error),
  );
}

/** A file that cannot leave its place has not moved. */
async function removeOriginal(from: string, to: string): Promise<void> {
  try {
    await whenReleased(() => unlink(from));
  } catch (error) {
    const isThere = (path: string) => exists(path).catch(() => false);
    if (await isThere(from)) await unlink(to);
    // Network drives can report a failure for what they did, and a drive can drop out. The new file is then the only one:
    // unless it went with the old one, and both are there when their drive returns.
    else if (await isThere(to)) return;
    throw error;
  }
}

/** A new name has to outlast a power cut before anything relies on it. Not every drive can be asked for that. */
async function flushFolder(folder: string): Promise<void> {
  try {
    const handle = await open(folder);
    await handle.sync().finally(() => handle.close());
  } catch (error) {
    logger.debug(`${folder} could not be flushed:`, error);
  }
}

function codeOf(error: unknown): string | undefined {
  return (error as NodeJS.ErrnoException).code;
}
