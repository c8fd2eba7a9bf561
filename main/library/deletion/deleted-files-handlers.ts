import { basename } from 'node:path';
import type {
  DeletedFileItem,
  RestoreDeletedRequest,
  RestoreDeletedResult,
  SoftDeleteAnswer,
} from '../../../common/library';
import { logger } from '../../logger';
import { handleWithAuth } from '../../shell/requests';
import type { VolumeRepository } from '../volumes/volume-repository';
import type { DeletedFileRepository } from './deleted-file-repository';
import type { DeletionServices } from './deletion-services';
import type { FileDeleter } from './file-deleter';

export function setupDeletedFilesHandlers(services: DeletionServices): void {
  const { fileDeleter, deletedFiles, deletedFolderSize, reconciliation, volumes } = services;

  handleWithAuth('track:soft-delete', async (_request, { trackId, deletionSource }): Promise<SoftDeleteAnswer> => {
    if (!Number.isInteger(trackId) || trackId <= 0) return { success: false, error: 'Invalid trackId provided' };
    if (!['my_music', 'duplicates'].includes(deletionSource))
      return { success: false, error: 'Invalid deletion source' };
    const result = await fileDeleter.softDelete(trackId, deletionSource);
    if (!result.success) return result;
    deletedFolderSize.invalidate();
    return { success: true, deletedPath: result.deletedPath };
  });

  handleWithAuth('deleted-files:get-all', (_request, query) => {
    try {
      const { items, ...page } = deletedFiles.findWithPagination(query ?? {});
      return { ...page, items: items.map((item) => toItem(item, volumes)) };
    } catch (error) {
      logger.error('Error listing deleted files:', error);
      return { items: [], total: 0, page: 1, limit: 50 };
    }
  });

  handleWithAuth('track:restore-deleted', async (_request, request) => {
    const result = await restoreAll(fileDeleter, request);
    if (result.successCount > 0) deletedFolderSize.invalidate();
    return result;
  });

  handleWithAuth('track:permanent-delete', async (_request, { deletedFileIds }) => {
    if (!isFilledList(deletedFileIds)) return { successCount: 0, errors: ['Invalid deleted file IDs provided'] };
    const { successCount, errors } = await fileDeleter.permanentlyDelete(deletedFileIds);
    if (successCount > 0) deletedFolderSize.invalidate();
    return { successCount, errors: errors.map(({ error }) => error) };
  });

  handleWithAuth('deleted-files:calculate-size', async () => {
    try {
      return await deletedFolderSize.get();
    } catch (error) {
      logger.error('Error reading deleted folder:', error);
      return { sizeBytes: 0, fileCount: 0 };
    }
  });

  handleWithAuth('reconciliation:run', async () => {
    try {
      const result = await reconciliation.reconcile();
      deletedFolderSize.invalidate();
      return result;
    } catch (error) {
      const message = error instanceof Error ? error.message : 'Unknown error';
      return { filesChecked: 0, discrepancies: 0, actionsPerformed: [`Error: ${message}`] };
    }
  });
}

async function restoreAll(fileDeleter: FileDeleter, request: RestoreDeletedRequest): Promise<RestoreDeletedResult> {
  const result: RestoreDeletedResult = { successCount: 0, failedIds: [], conflicts: [], errors: [] };
  const { deletedFileIds, overwriteMap = {} } = request;
  if (!isFilledList(deletedFileIds)) return { ...result, errors: ['Invalid deleted file IDs provided'] };
  for (const id of deletedFileIds) {
    const outcome = await fileDeleter.restoreFile(id, { overwrite: overwriteMap[id] === true });
    if (outcome.success) {
      result.successCount += 1;
    } else if ('conflictPath' in outcome) {
      const { conflictPath: originalPath } = outcome;
      result.conflicts.push({ deletedFileId: id, filename: basename(originalPath), originalPath });
    } else {
      result.failedIds.push(id);
      result.errors.push(outcome.error);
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
  return Array.isArray(ids) && ids.length > 0;
}

type ListedDeletion = ReturnType<DeletedFileRepository['findWithPagination']>['items'][number];

function toItem({ deletion, tags }: ListedDeletion, volumes: VolumeRepository): DeletedFileItem {
  return {
    id: deletion.id,
    trackId: deletion.trackId,
    originalPath: deletion.originalPath,
    deletedPath: deletion.deletedPath,
    deletionSource: deletion.deletionSource === 'my_music' ? 'my_music' : 'duplicates',
    deletedAt: deletion.deletedAt.toISOString(),
    filename: basename(deletion.originalPath),
    artist: tags?.artist?.[0] || undefined,
    title: tags?.title || undefined,
    duration: tags?.duration || undefined,
    isVolumeAvailable: volumes.findVolumeOf(deletion.originalPath)?.isOnline ?? true,
  };
}
