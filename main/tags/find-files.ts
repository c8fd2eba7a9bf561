import { filterWithConcurrency } from '../../common/concurrency';
import { isRefusal } from '../../common/failures';
import { askDrive } from '../files/drive-calls';
import { exists } from '../files/not-found';
import type { Drives, Whereabouts } from '../library/volumes/drives';

const FILES_AT_ONCE = 16;

/** Drives are only looked for when a file is not at its place, since that takes longer. */
export async function findFile(filePath: string, drives: Pick<Drives, 'find'>): Promise<Whereabouts> {
  try {
    if (await askDrive(filePath, () => exists(filePath))) return 'there';
    return await drives.find(filePath);
  } catch (error) {
    if (isRefusal(error, 'drive-silent')) return 'away';
    throw error;
  }
}

/** The files that are gone for good, as far as can be told: their drives are there without them. */
export async function findGoneFiles(filePaths: string[], drives: Pick<Drives, 'find'>): Promise<string[]> {
  // What cannot be found out now shows when the file is written.
  const isGone = async (filePath: string) => (await findFile(filePath, drives).catch(() => undefined)) === 'gone';
  return filterWithConcurrency(filePaths, isGone, FILES_AT_ONCE);
}
