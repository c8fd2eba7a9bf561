import nativePath, { basename, extname, join, type PlatformPath, posix, win32 } from 'node:path';
import { isWithin } from '../../files/paths';
import { shorten } from '../../files/shorten';
import { localDate, localTime } from '../../local-time';
import type { Drives } from '../volumes/drives';

/** What decides where deleted files go, beside the place of the file itself. */
interface Surroundings {
  platform: NodeJS.Platform;
  home: string;
  /** Where the removable or network drive that holds the file is mounted. */
  drive?: string;
}

/** The Deleted folder of the drive that holds the user's own files. */
export function defaultDeletedFolder(home: string, { join }: PlatformPath = nativePath): string {
  return join(home, 'Music', 'Harbenlow', 'Deleted');
}

/** The Deleted folder of the drive that holds a file: a file that stays on its drive need not be copied. */
export function deletedFolderFor(filePath: string, { platform, home, drive }: Surroundings): string {
  const paths = platform === 'win32' ? win32 : posix;
  const deletedFolderIn = (root: string) => paths.join(root, 'Harbenlow', 'Deleted');
  const ownFolder = defaultDeletedFolder(home, paths);

  const macDrive = platform === 'darwin' && /^\/Volumes\/[^/]+(?=\/)/.exec(filePath)?.[0];
  if (macDrive) return deletedFolderIn(macDrive);
  const windowsDrive = platform === 'win32' && /^[d-z]:/i.exec(filePath)?.[0];
  if (windowsDrive) return deletedFolderIn(`${windowsDrive.toUpperCase()}\\`);
  // The home folder itself can lie on such a drive.
  if (drive && !isWithin(drive, home, paths)) return deletedFolderIn(drive);
  if (platform === 'win32' || isWithin(home, filePath, paths)) return ownFolder;
  // On the system's drive, users can rather write beside the music than at the root.
  const [, first, second] = paths.dirname(filePath).split('/');
  return first ? deletedFolderIn(paths.join('/', first, second ?? '')) : ownFolder;
}

const LONGEST_NAME = 255;

/** The name of a deleted file. Further files of one name that are deleted within the same second have a number. */
export function generateTimestampedFilename(filePath: string, deletedAt: Date, number = 1): string {
  const extension = extname(filePath);
  const end = `_${stampOf(deletedAt)}${number > 1 ? `_${number}` : ''}${extension}`;
  return shorten(basename(filePath, extension), LONGEST_NAME - Buffer.byteLength(end)) + end;
}

/** As in "2025-03-07-214501". */
const stampOf = (moment: Date) => `${localDate(moment)}-${localTime(moment).replaceAll(':', '')}`;

/** Looks for a place that neither a file nor another deletion has. `claim` records it, unless another was quicker. */
export async function findFreePlace<Claim>(
  drives: Drives,
  folder: string,
  file: { originalPath: string; deletedAt: Date },
  claim: (path: string) => Claim | undefined,
): Promise<Claim> {
  for (let number = 1; ; number += 1) {
    const path = join(folder, generateTimestampedFilename(file.originalPath, file.deletedAt, number));
    // What stands there on a drive that is away shows when it is back.
    const claimed = (await drives.find(path)) === 'there' ? undefined : claim(path);
    if (claimed) return claimed;
  }
}
