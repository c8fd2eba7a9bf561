import { dirname } from 'node:path';
import type { DeletedFile } from '../../database/tables/library';
import { unlessSilent } from '../../files/drive-calls';
import { makeFolder } from '../../files/make-folder';
import { moveFile } from '../../files/move-file';
import { inTurn } from '../../files/turns';
import { logger } from '../../logger';

type Places = Pick<DeletedFile, 'originalPath' | 'deletedPath'>;

/**
 * When one of these fails, the file has not moved. Only a drive that stops answering leaves that open: it may still do
 * what it was told, and the next move of the same copy waits for that. The caller has the song's turn.
 */
export async function moveToDeletedFolder({ originalPath, deletedPath }: Places): Promise<void> {
  await move(originalPath, deletedPath, { copy: deletedPath });
  logger.info(`Moved file to deleted folder: ${deletedPath}`);
}

export async function moveBack({ originalPath, deletedPath }: Places, { replace = false }): Promise<void> {
  await move(deletedPath, originalPath, { copy: deletedPath, replace });
  logger.info(`Restored file to: ${originalPath}`);
}

function move(from: string, to: string, { copy, replace }: { copy: string; replace?: boolean }): Promise<void> {
  const work = async () => {
    const created = await makeFolder(dirname(to));
    if (created) logger.info(`Created folder: ${dirname(to)}`);
    await moveFile(from, to, { replace });
  };
  return unlessSilent([from, to], () => inTurn(copy, work));
}
