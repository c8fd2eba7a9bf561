import { execFile } from 'node:child_process';
import { access, constants, copyFile, rm } from 'node:fs/promises';
import { promisify } from 'node:util';
import { logger } from '../logger';

/** What copies a file with all that the file system keeps with it: tags, comments and stars of the file manager. */
const COPY_OPTIONS: Partial<Record<NodeJS.Platform, string[]>> = {
  // With the date of its creation, and without taking up room a second time where the disk can do that.
  darwin: ['-c', '-p'],
  linux: ['--reflink=auto', '--preserve=mode,xattr'],
};

/** Copies one of the user's files. Windows does it in the right way by itself. */
export async function copySong(from: string, to: string): Promise<void> {
  const options = COPY_OPTIONS[process.platform];
  // The copy of a file that is locked in the Finder would be locked as well: nobody could change or remove it.
  if (process.platform === 'darwin') await access(from, constants.W_OK);
  if (options && (await runCopy([...options, '--', from, to]))) return;
  await rm(to, { force: true });
  await copyFile(from, to, constants.COPYFILE_FICLONE);
}

/** Some file systems have no place for all of it, and then the tool refuses. */
async function runCopy(options: string[]): Promise<boolean> {
  try {
    await promisify(execFile)('/bin/cp', options);
    return true;
  } catch (error) {
    logger.debug('cp could not copy a file with its attributes:', error);
    return false;
  }
}
