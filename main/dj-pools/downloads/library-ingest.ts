import { dirname } from 'node:path';
import type { VariantDownload } from '../../../common/dj-pools';
import { asListed } from '../../files/as-listed';
import { isWithin } from '../../files/paths';
import type { LibraryServices } from '../../library/library-services';
import { isLibraryFile } from '../../library/tracks/file-types';
import { logger } from '../../logger';

/**
 * Takes a finished download into the library: its folder, when that is new, and its track with the tags of the file. All
 * else in the folder is left to the next scan. Never fails, since the file is there whatever the library makes of it.
 */
export async function takeIntoLibrary(file: string, library: LibraryServices): Promise<VariantDownload> {
  const taken: VariantDownload = { filePath: file, folderId: null, trackId: null };
  try {
    taken.filePath = await asListed(file);
    taken.folderId = await findOrAddFolder(taken.filePath, library);
    if (taken.folderId === null || !isLibraryFile(taken.filePath)) return taken;
    taken.trackId = library.tracks.addTrack(taken.filePath, taken.folderId)?.id ?? null;
    if (taken.trackId !== null) await library.metadataScanner.scanSingleTrack(taken.trackId);
  } catch (error) {
    logger.error(`[dj-pools] OutputRouter: ${file} could not be taken into the library:`, error);
  }
  return taken;
}

async function findOrAddFolder(file: string, { folders, folderService }: LibraryServices): Promise<number | null> {
  const holder = folders
    .getAllFolders()
    .filter(({ path }) => isWithin(path, file))
    .sort((one, other) => other.path.length - one.path.length)[0];
  return holder?.id ?? (await folderService.addFolder(dirname(file), 'files later'))?.id ?? null;
}
