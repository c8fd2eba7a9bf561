/*
 * Connects the requests about deleted files to the services that do the work, and shapes their
 * results into the answers a page expects. Input is checked first, then the deleter, the
 * repository or the reconciliation runs, and a failure becomes an ordinary answer with an error
 * text. The handlers share the cached size of the Deleted folder: those that change what lies
 * there must invalidate it, or the page would show an old number for up to five minutes.
 */
import { basename } from 'node:path';
import { failureOf } from '../../../common/failures';
import type {
  DeletedFileItem,
  DeletedFilesPage,
  DeletedFilesQuery,
  RestoreDeletedRequest,
  RestoreDeletedResult,
  SoftDeleteAnswer,
} from '../../../common/library';
import { Refusal } from '../../../common/refusal';
import type { DeletedFile } from '../../database/tables/library';
import { inTurn } from '../../files/turns';
import { jobs } from '../../jobs';
import { logger } from '../../logger';
import { handleWithAuth, unsuccessful } from '../../shell/requests';
import type { VolumeRepository } from '../volumes/volume-repository';
import type { DeletionServices } from './deletion-services';
import { COPIES, type FileDeleter } from './file-deleter';

export function setupDeletedFilesHandlers(services: DeletionServices): void {
  const { fileDeleter, deletedFiles, deletedFolderSize, reconciliation, volumes } = services;

  handleWithAuth('track:check-deletion', (_request, { trackId, deletionSource }) =>
    fileDeleter.check(trackId, deletionSource),
  );
  handleWithAuth('track:soft-delete', async (_request, { trackId, deletionSource }): Promise<SoftDeleteAnswer> => {
    // isInteger also turns away strings such as '1', fractions and NaN, so the deleter gets
    // nothing but positive whole numbers.
    if (!Number.isInteger(trackId) || trackId <= 0) return unsuccessful(failureOf(new Refusal('invalid-track')));
    if (!['my_music', 'duplicates'].includes(deletionSource))
      return unsuccessful(failureOf(new Refusal('invalid-deletion-source')));
    // Kept as a function, so that the deletion does not start before inTurn calls it.
    const remove = () => fileDeleter.softDelete(trackId, deletionSource);
    // Deletions of duplicates go through inTurn under the shared key COPIES; those from my_music
    // start at once.
    const result = await (deletionSource === 'duplicates' ? inTurn(COPIES, remove) : remove());
    // A deletion that failed goes back as it is, and the cached size stays.
    if (!result.success) return result;
    deletedFolderSize.invalidate();
    return { success: true, deletedPath: result.deletedPath };
  });

  const listFiles = (query: DeletedFilesQuery = {}): DeletedFilesPage => {
    // What is left in page after taking out the items is the paging data: total, page and limit.
    const { items, ...page } = deletedFiles.findWithPagination(query);
    return { ...page, items: items.map((item) => toItem(item, volumes)) };
  };
  handleWithAuth('deleted-files:get-all', (_request, query) => listFiles(query), {
    failure: 'Error listing deleted files:',
  });

  handleWithAuth(
    'track:restore-deleted',
    async (_request, request) => {
      // One job for all: the ids mean other files after a reset of the library.
      const result = await jobs.run(() => restoreAll(fileDeleter, request));
      // One restored song is enough to change the folder. After a run of nothing but conflicts and
      // failures the cached size is kept.
      if (result.successCount > 0) deletedFolderSize.invalidate();
      return result;
    },
    {
      failure: 'Error restoring deleted files:',
      // Reached when the job as a whole throws. Which songs were done is not known then, so all
      // requested ids are reported as failed.
      toFailedAnswer: ({ error }, { deletedFileIds: failedIds }) => {
        return { successCount: 0, failedIds, conflicts: [], errors: [error] };
      },
    },
  );

  handleWithAuth(
    'track:permanent-delete',
    async (_request, { deletedFileIds }) => {
      if (!isFilledList(deletedFileIds)) return { successCount: 0, errors: ['Invalid deleted file IDs provided'] };
      const { successCount, errors } = await fileDeleter.permanentlyDelete(deletedFileIds);
      // Some ids may have failed while others were deleted, so the count decides here and not the
      // absence of errors.
      if (successCount > 0) deletedFolderSize.invalidate();
      // The deleter reports pairs of id and error; the page gets the texts alone.
      return { successCount, errors: errors.map(({ error }) => error) };
    },
    { toFailedAnswer: ({ error }) => ({ successCount: 0, errors: [error] }) },
  );

  handleWithAuth('deleted-files:calculate-size', () => deletedFolderSize.get(), {
    failure: 'Error reading deleted folder:',
  });

  handleWithAuth(
    'reconciliation:run',
    async () => {
      const result = await reconciliation.reconcile();
      // The size is dropped whatever the result says, since reconciling can move files into the
      // folder.
      deletedFolderSize.invalidate();
      return result;
    },
    {
      // The service has logged it.
      failure: '',
      toFailedAnswer: ({ error }) => ({ filesChecked: 0, discrepancies: 0, actionsPerformed: [`Error: ${error}`] }),
    },
  );
}

/**
 * Restores one id after the other and sorts each outcome into restored, conflict or failed. A
 * conflict is not in failedIds, because the page can ask the user and send the id again with an
 * overwriteMap. For the ids 1, 2 and 9, where 2 is blocked and 9 unknown, the result has a
 * successCount of 1, one conflict and failedIds [9].
 */
async function restoreAll(fileDeleter: FileDeleter, request: RestoreDeletedRequest): Promise<RestoreDeletedResult> {
  const result: RestoreDeletedResult = { successCount: 0, failedIds: [], conflicts: [], errors: [] };
  const { deletedFileIds, overwriteMap = {} } = request;
  if (!isFilledList(deletedFileIds)) return { ...result, errors: ['Invalid deleted file IDs provided'] };
  for (const id of deletedFileIds) {
    // Consent is given for each file by itself. Anything but a plain true, a missing entry
    // included, counts as no.
    const outcome = await fileDeleter.restoreFile(id, { overwrite: overwriteMap[id] === true });
    if (outcome.success) {
      result.successCount += 1;
      // A track that came back without its file is counted in successCount as well. The field
      // stays absent when there is none.
      if (outcome.isMissing) result.missingCount = (result.missingCount ?? 0) + 1;
    } else if ('conflictPath' in outcome) {
      // The deleter names a conflict by its path, which is the song's original place.
      const { conflictPath: originalPath, deletedFile, existingFile } = outcome;
      const filename = basename(originalPath);
      result.conflicts.push({ deletedFileId: id, filename, originalPath, deletedFile, existingFile });
    } else {
      result.failedIds.push(id);
      result.errors.push(outcome.error);
      // Only the first failure is kept in full; the texts of all of them are in errors.
      result.failure ??= failureOf(outcome);
    }
  }
  const { successCount, failedIds, conflicts } = result;
  logger.info(
    `Restore operation complete: ${successCount} successful, ${failedIds.length} failed, ${conflicts.length} conflicts`,
  );
  return result;
}

/** Requests come from a page; a list that is missing or empty is a mistake worth telling. */
function isFilledList(ids: unknown): boolean {
  // A string has a length too, so the length alone would not do.
  return Array.isArray(ids) && ids.length > 0;
}

/**
 * Turns a database record into what the list shows. Empty texts and a duration of 0 become
 * undefined, so the page has one way to tell that a value is not known. Of several artists the
 * first is shown, and any source other than my_music is shown as duplicates.
 */
function toItem(deletion: DeletedFile, volumes: VolumeRepository): DeletedFileItem {
  const { id, trackId, originalPath, deletedPath, title, artist, duration } = deletion;
  return {
    id,
    trackId,
    originalPath,
    deletedPath,
    deletionSource: deletion.deletionSource === 'my_music' ? 'my_music' : 'duplicates',
    deletedAt: deletion.deletedAt.toISOString(),
    filename: basename(originalPath),
    artist: artist?.[0] || undefined,
    title: title || undefined,
    duration: duration || undefined,
    isVolumeAvailable: isAvailable(deletion, volumes),
  };
}

/** As of the last look at the drives, which is good enough for a list. */
function isAvailable({ originalPath, fileSystemId }: DeletedFile, volumes: VolumeRepository): boolean {
  const volume = volumes.findVolumeOf(originalPath);
  // With no known volume for the path, the file counts as available only if its record names no
  // file system either.
  if (!volume) return fileSystemId === null;
  // Being online is not enough: another drive can be mounted at the same path. A record of file
  // system A is unavailable while B is mounted there. A record without an id accepts whichever
  // volume is online.
  return volume.isOnline && (fileSystemId === null || volume.fileSystemId === fileSystemId);
}
