import { access, constants, copyFile, rm } from 'node:fs/promises';
import { logger } from '../logger';
import { copyTool } from './copy-tool';

/** What copies a file with all that the file system keeps with it: tags, comments and stars of the file manager. */
const COPY_OPTIONS: Partial<Record<NodeJS.Platform, string[]>> = {
  // With the date of its creation, and without taking up room a second time where the disk can do that.
  darwin: ['-c', '-p'],
  linux: ['--reflink=auto', '--preserve=mode,xattr'],
};

/** Copies one of the user's files. Windows does it in the right way by itself. */
export async function copySong(from: string, to: string): Promise<void> {
  const options = COPY_OPTIONS[process.platform];
  if (process.platform === 'darwin') await refuseLocked(from);
  if (options && (await copyTool.run([...options, '--', from, to]))) return;
  // Some file systems have no place for all of it, and then the tool refuses.
  if (options) logger.debug(`Copying ${from} without what the file manager keeps with it`);
  await rm(to, { force: true });
  await copyFile(from, to, constants.COPYFILE_FICLONE);
}

/** The copy of a file that is locked in the Finder would be locked as well: nobody could change or remove it. */
async function refuseLocked(path: string): Promise<void> {
  const error = await access(path, constants.W_OK).catch((error: NodeJS.ErrnoException) => error);
  // Rights that are missing have another code, and hold up no move.
  if (error?.code === 'EPERM') throw error;
}
