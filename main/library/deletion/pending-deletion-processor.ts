import { dirname } from 'node:path';
import { AppDataSource, type DataSource } from '../../database/data-source';
import type { DeletedFile, PendingFileDeletion } from '../../database/tables/library';
import { PlaceTakenError } from '../../files/move-file';
import { exists } from '../../files/not-found';
import { isWithin } from '../../files/paths';
import { inTurn } from '../../files/turns';
import { logger } from '../../logger';
import { attempt } from '../attempt';
import type { VolumeRepository } from '../volumes/volume-repository';
import type { DeletedFileRepository } from './deleted-file-repository';
import { findFreePlace, moveToDeletedFolder } from './deleted-folder';

const MAX_MOVE_ATTEMPTS = 5;

type WaitingMove = Pick<PendingFileDeletion, 'id' | 'deletedFileId' | 'originalPath' | 'status' | 'moveAttempts'>;

/**
 * Moves the files of tracks that were deleted while their drive was away, when it is back. While a move is "pending" or
 * "failed", its file certainly stands at its old place. "processing" leaves that open, since the process may have ended
 * before the move or after it; but nothing other than the file stands at its new place.
 */
export class PendingDeletionProcessor {
  constructor(
    private readonly deletedFiles: DeletedFileRepository,
    private readonly volumes: VolumeRepository,
    private readonly db: DataSource = AppDataSource,
  ) {}

  /** What waited for a drive that is back. Yields how many deletions were carried out. */
  processForVolume(mountPath: string): Promise<number> {
    const moves = this.#findWaiting().filter(({ originalPath }) => isWithin(mountPath, originalPath));
    return this.#processAll(moves, `for volume ${mountPath}`);
  }

  processAccessible(): Promise<number> {
    return this.#processAll(this.#findWaiting(), 'at startup');
  }

  /** Whatever stands at the planned place in the Deleted folder is then another file. */
  isAtOldPlace(deletedFileId: number): boolean {
    const statement =
      "SELECT 1 FROM pending_file_deletions WHERE deletedFileId = ? AND status IN ('pending', 'failed')";
    return this.db.query(statement, [deletedFileId]).length > 0;
  }

  /** Also true while the file is on its way. */
  isOpen(deletedFileId: number): boolean {
    const statement = "SELECT 1 FROM pending_file_deletions WHERE deletedFileId = ? AND status <> 'completed'";
    return this.db.query(statement, [deletedFileId]).length > 0;
  }

  /** The file has arrived. Should this not be stored, the next start finds that out for itself. */
  markCompleted(deletedFileId: number): void {
    const statement = "UPDATE pending_file_deletions SET status = 'completed', completedAt = ? WHERE deletedFileId = ?";
    attempt(`Error completing deletion ${deletedFileId}:`, undefined, () => {
      this.db.run(statement, [new Date(), deletedFileId]);
    });
  }

  async #processAll(moves: WaitingMove[], occasion: string): Promise<number> {
    if (moves.length > 0) logger.info(`[PendingDeletion] Found ${moves.length} pending deletion(s) ${occasion}`);
    let processed = 0;
    for (const { id, originalPath } of moves) {
      if (await inTurn(originalPath, () => this.#process(id))) processed += 1;
    }
    return processed;
  }

  async #process(id: number): Promise<boolean> {
    // Since it was listed, the track may have been restored or the file moved.
    const [move] = this.#findWaiting(id);
    const deletion = move && this.deletedFiles.findById(move.deletedFileId);
    if (!deletion) return false;
    const { originalPath } = deletion;
    try {
      const isThere = await exists(originalPath);
      if (!isThere && !(await this.volumes.isGone(originalPath))) return false;
      if (!isThere) logger.info(`[PendingDeletion] File already gone at ${originalPath}, marking completed`);
      else if (move.status === 'processing') await resumeMove(deletion);
      else await moveToDeletedFolder(await this.#begin(deletion));
      this.markCompleted(deletion.id);
      return true;
    } catch (error) {
      this.#recordFailure(move, error);
      return false;
    }
  }

  /** Other files can have come to the planned place while the drive was away. */
  async #begin(deletion: DeletedFile): Promise<DeletedFile> {
    const change = (path: string) => this.deletedFiles.changeDeletedPath(deletion.id, path);
    const isTaken = await exists(deletion.deletedPath);
    const planned = isTaken ? await findFreePlace(dirname(deletion.deletedPath), deletion, change) : deletion;
    this.db.run("UPDATE pending_file_deletions SET status = 'processing' WHERE deletedFileId = ?", [deletion.id]);
    return planned;
  }

  #recordFailure({ id, status, moveAttempts }: WaitingMove, error: unknown): void {
    const attempts = moveAttempts + 1;
    const message = error instanceof Error ? error.message : 'Unknown error';
    const isLast = attempts >= MAX_MOVE_ATTEMPTS;
    if (isLast) logger.error(`[PendingDeletion] Max attempts reached for record ${id}: ${message}`);
    else logger.warn(`[PendingDeletion] Attempt ${attempts}/${MAX_MOVE_ATTEMPTS} failed for record ${id}: ${message}`);
    this.db.run('UPDATE pending_file_deletions SET status = ?, moveAttempts = ?, moveError = ? WHERE id = ?', [
      isLast ? 'failed' : status,
      attempts,
      message,
      id,
    ]);
  }

  #findWaiting(id?: number): WaitingMove[] {
    return this.db.query<WaitingMove>(
      `SELECT p.id, p.deletedFileId, p.originalPath, p.status, p.moveAttempts
      FROM pending_file_deletions p JOIN tracks t ON t.id = p.trackId
      WHERE t.isDeleted = 1 AND p.status IN ('pending', 'processing') AND p.id = coalesce(?, p.id) ORDER BY p.id`,
      [id ?? null],
    );
  }
}

/** The process ended during this move. If the file had arrived, another one may have come to its old place since. */
async function resumeMove(deletion: DeletedFile): Promise<void> {
  try {
    await moveToDeletedFolder(deletion);
  } catch (error) {
    if (!(error instanceof PlaceTakenError)) throw error;
  }
}
