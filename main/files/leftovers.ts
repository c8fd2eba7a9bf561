import { lstat, readdir, rm, unlink } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { logger } from '../logger';

/** How the copies are named that stand beside a file of the user until they take its place. */
const COPY_NAME = /^\.harbenlow-/;

/** Whether a name is that of a copy which the application makes. The file that it was made of is still there. */
export const isOwnCopy = (name: string) => COPY_NAME.test(name);

/** The names of those that are being worked on. */
const inUse = new Set<string>();

/** Works on a copy that is to take a file's place. Nothing is left of it when that fails. */
export async function withOwnCopy<Result>(copy: string, work: () => Promise<Result>): Promise<Result> {
  inUse.add(basename(copy));
  try {
    return await work();
  } catch (error) {
    await rm(copy, { force: true });
    throw error;
  } finally {
    inUse.delete(basename(copy));
  }
}

/**
 * Removes a copy that was left behind when the application was killed. Those of this start may be in use; by their time
 * alone that cannot be told, since network drives have a clock of their own.
 */
export async function removeLeftover(path: string): Promise<void> {
  try {
    const status = await lstat(path);
    if (!status.isFile() || status.ctimeMs >= performance.timeOrigin || inUse.has(basename(path))) return;
    await unlink(path);
    logger.info(`Removed a copy that an earlier start had left behind: ${path}`);
  } catch (error) {
    // It takes up space and does no harm. The next start tries again.
    logger.warn(`Could not remove ${path}:`, error);
  }
}

/** The same for all copies that stand directly in a folder, be it there or not. */
export async function removeLeftoversIn(folder: string): Promise<void> {
  const names = await readdir(folder).catch(() => []);
  for (const name of names.filter(isOwnCopy)) await removeLeftover(join(folder, name));
}
