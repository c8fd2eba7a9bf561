import { stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { isRefusal, messageOf } from '../../../common/failures';
import { AppDataSource, type DataSource } from '../../database/data-source';
import type { DeletedFile, PendingFileDeletion } from '../../database/tables/library';
import { askDrive, unlessSilent } from '../../files/drive-calls';
import { removeLeftoversIn } from '../../files/leftovers';
import { isWithin } from '../../files/paths';
import { inTurn } from '../../files/turns';
import { jobs } from '../../jobs';
import { logger } from '../../logger';
import type { Drives } from '../volumes/drives';
import type { DeletedFileRepository } from './deleted-file-repository';
import { findFreePlace } from './deleted-folder';
import { moveToDeletedFolder } from './song-moves';

const MAX_MOVE_ATTEMPTS = 5;

type WaitingMove = Pick<PendingFileDeletion, 'id' | 'deletedFileId' | 'originalPath' | 'status' | 'moveAttempts'>;

/**
 * Moves the files of tracks that were deleted while their drive was away, when it is back. While a move is "pending" or
 * "failed", its file certainly stands at its old place. "processing" leaves that open, since the process may have ended
 * before the move or after it; but nothing other than the file stands at its new place.
 */
export class PendingDeletionProcessor {
  readonly #deletedFiles: DeletedFileRepository;
  readonly #drives: Drives;
  readonly #db: DataSource;

  constructor(deletedFiles: DeletedFileRepository, drives: Drives, db: DataSource = AppDataSource) {
    this.#deletedFiles = deletedFiles;
    this.#drives = drives;
    this.#db = db;
  }

  /** What waited for a drive that is back. Yields how many deletions were carried out. */
  processForVolume(mountPath: string): Promise<number> {
    return this.#processAll((path) => isWithin(mountPath, path), `for volume ${mountPath}`);
  }

  processAccessible(): Promise<number> {
    return this.#processAll(() => true, 'at startup');
  }

  /** Whatever stands at the planned place in the Deleted folder is then another file. */
  isAtOldPlace(deletedFileId: number): boolean {
    const statement =
      "SELECT 1 FROM pending_file_deletions WHERE deletedFileId = ? AND status IN ('pending', 'failed')";
    return this.#db.query(statement, [deletedFileId]).length > 0;
  }

  /** True even while the file is on its way. */
  isOpen(deletedFileId: number): boolean {
    const statement = "SELECT 1 FROM pending_file_deletions WHERE deletedFileId = ? AND status <> 'completed'";
    return this.#db.query(statement, [deletedFileId]).length > 0;
  }

  markCompleted(deletedFileId: number): void {
    const statement = "UPDATE pending_file_deletions SET status = 'completed', completedAt = ? WHERE deletedFileId = ?";
    try {
      this.#db.run(statement, [new Date(), deletedFileId]);
    } catch (error) {
      // The file has arrived. The next start finds that out for itself.
      logger.error(`Error completing deletion ${deletedFileId}:`, error);
    }
  }

  #processAll(isMeant: (path: string) => boolean, occasion: string): Promise<number> {
    return jobs.run(async (signal) => {
      const moves = this.#findWaiting().filter(({ originalPath }) => isMeant(originalPath));
      if (moves.length > 0) logger.info(`[PendingDeletion] Found ${moves.length} pending deletion(s) ${occasion}`);
      let processed = 0;
      for (const { id, originalPath } of moves) {
        signal.throwIfAborted();
        if (await inTurn(originalPath, () => this.#process(id))) processed += 1;
      }
      for (const folder of this.#deletedFiles.findFolders().filter(isMeant)) await this.#removeLeftovers(folder);
      return processed;
    });
  }

  async #process(id: number): Promise<boolean> {
    // Since it was listed, the track may have been restored or the file moved.
    const [move] = this.#findWaiting(id);
    const deletion = move && this.#deletedFiles.findById(move.deletedFileId);
    if (!deletion) return false;
    const { originalPath, deletedPath, fileSystemId, deletedFileSystemId } = deletion;
    try {
      const place = await this.#drives.find(originalPath, fileSystemId);
      if (place === 'away' || (await this.#drives.isAway(deletedPath, deletedFileSystemId))) return false;
      if (place === 'there') await this.#carryOut(move, deletion);
      else logger.info(`[PendingDeletion] File already gone at ${originalPath}, marking completed`);
      this.markCompleted(deletion.id);
      return true;
    } catch (error) {
      if (!isRefusal(error, 'drive-silent')) this.#recordFailure(move, error);
      return false;
    }
  }

  async #carryOut({ status }: WaitingMove, deletion: DeletedFile): Promise<void> {
    const { originalPath, deletedPath } = deletion;
    if (status === 'processing' && (await this.#drives.find(deletedPath)) === 'there') {
      await finishMove(deletion);
    } else if (await isOtherFile(deletion)) {
      logger.info(`[PendingDeletion] Another file stands at ${originalPath}, keeping it`);
      this.#deletedFiles.bringBack(deletion);
    } else {
      await moveToDeletedFolder(await this.#begin(deletion));
    }
  }

  /** Other files can have come to the planned place while the drive was away. */
  async #begin(deletion: DeletedFile): Promise<DeletedFile> {
    const { id, originalPath, deletedPath } = deletion;
    const change = (path: string) => this.#deletedFiles.changeDeletedPath(id, path);
    const isTaken = (await this.#drives.find(deletedPath)) === 'there';
    const planned = isTaken ? await findFreePlace(this.#drives, dirname(deletedPath), deletion, change) : deletion;
    this.#deletedFiles.noteDrives(id, {
      fileSystemId: (await this.#drives.findHolder(originalPath))?.fileSystemId ?? null,
      deletedFileSystemId: (await this.#drives.findHolder(deletedPath))?.fileSystemId ?? null,
    });
    this.#db.run("UPDATE pending_file_deletions SET status = 'processing' WHERE deletedFileId = ?", [id]);
    return planned;
  }

  #recordFailure({ id, status, moveAttempts }: WaitingMove, error: unknown): void {
    const attempts = moveAttempts + 1;
    const message = messageOf(error);
    const isLast = attempts >= MAX_MOVE_ATTEMPTS;
    if (isLast) logger.error(`[PendingDeletion] Max attempts reached for record ${id}: ${message}`);
    else logger.warn(`[PendingDeletion] Attempt ${attempts}/${MAX_MOVE_ATTEMPTS} failed for record ${id}: ${message}`);
    this.#db.run('UPDATE pending_file_deletions SET status = ?, moveAttempts = ?, moveError = ? WHERE id = ?', [
      isLast ? 'failed' : status,
      attempts,
      message,
      id,
    ]);
  }

  #findWaiting(id?: number): WaitingMove[] {
    return this.#db.query<WaitingMove>(
      `SELECT p.id, p.deletedFileId, p.originalPath, p.status, p.moveAttempts
      FROM pending_file_deletions p JOIN tracks t ON t.id = p.trackId
      WHERE t.isDeleted = 1 AND p.status IN ('pending', 'processing') AND p.id = coalesce(?, p.id) ORDER BY p.id`,
      [id ?? null],
    );
  }

  /** A move that was cut off can have left half a copy. */
  async #removeLeftovers(folder: string): Promise<void> {
    try {
      if ((await this.#drives.find(folder)) === 'there') await unlessSilent([folder], () => removeLeftoversIn(folder));
    } catch (error) {
      // Leftovers take up space and do no harm.
      logger.warn(`Could not look for leftovers in ${folder}:`, error);
    }
  }
}

/** The process ended during this move. If the file had arrived, another one may have come to its old place since. */
async function finishMove(deletion: DeletedFile): Promise<void> {
  try {
    await moveToDeletedFolder(deletion);
  } catch (error) {
    if (!isRefusal(error, 'place-taken')) throw error;
  }
}

/** The drive was in other hands meanwhile, and its songs can have changed places. */
async function isOtherFile({ originalPath, fileSize }: DeletedFile): Promise<boolean> {
  const { size } = await askDrive(originalPath, () => stat(originalPath));
  return fileSize !== null && size !== fileSize;
}
