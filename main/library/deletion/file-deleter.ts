import { mkdir, unlink } from 'node:fs/promises';
import { dirname } from 'node:path';
import type { DeletionSource } from '../../../common/library';
import type { DeletedFile, Track } from '../../database/tables/library';
import { moveFile } from '../../files/move-file';
import { exists } from '../../files/not-found';
import { inTurn } from '../../files/turns';
import { logger } from '../../logger';
import type { TrackRepository } from '../tracks/track-repository';
import type { VolumeRepository } from '../volumes/volume-repository';
import { sanitizePath, validateFilePath } from './deletable-path';
import type { DeletedFileRepository } from './deleted-file-repository';
import { deletedFolderFor, findFreePlace, moveToDeletedFolder } from './deleted-folder';
import type { PendingDeletionProcessor } from './pending-deletion-processor';

export type SoftDeleteResult =
  /** `fileMissing`: the file could not be found and is moved when it can. */
  { success: true; deletedPath: string; fileMissing: boolean } | { success: false; error: string };

export type FileRestoreResult =
  | { success: true }
  /** Another file stands at the old place. */
  | { success: false; conflictPath: string }
  | { success: false; error: string };

export interface PermanentDeleteResult {
  successCount: number;
  errors: { id: number; error: string }[];
}

/**
 * Deletes tracks so that they can come back. At every moment a file stands at its old place or in a Deleted folder, and
 * a row tells of both: the rows of a deletion are written before its file is moved, those of a restore after.
 */
export class FileDeleter {
  constructor(
    private readonly tracks: TrackRepository,
    private readonly deletedFiles: DeletedFileRepository,
    private readonly pendingDeletions: PendingDeletionProcessor,
    private readonly volumes: VolumeRepository,
    private readonly home: string,
  ) {}

  async softDelete(trackId: number, source: DeletionSource): Promise<SoftDeleteResult> {
    try {
      const { filePath } = this.#findTrack(trackId);
      const result = await inTurn(filePath, () => this.#softDelete(this.#findTrack(trackId), source));
      logger.info(`Successfully soft deleted track ${trackId} from ${source}`);
      return { success: true, ...result };
    } catch (error) {
      logger.error(`Error soft deleting track ${trackId}:`, error);
      return { success: false, error: messageOf(error) };
    }
  }

  async restoreFile(id: number, { overwrite = false } = {}): Promise<FileRestoreResult> {
    try {
      const { originalPath } = this.#findDeletion(id);
      return await inTurn(originalPath, () => this.#restore(this.#findDeletion(id), overwrite));
    } catch (error) {
      logger.error(`❌ Error restoring file ${id}:`, error);
      return { success: false, error: messageOf(error) };
    }
  }

  async permanentlyDelete(ids: number[]): Promise<PermanentDeleteResult> {
    const errors: PermanentDeleteResult['errors'] = [];
    for (const id of ids) {
      try {
        const { originalPath } = this.#findDeletion(id);
        await inTurn(originalPath, () => this.#permanentlyDelete(this.#findDeletion(id)));
      } catch (error) {
        logger.error(`Error permanently deleting file ${id}:`, error);
        errors.push({ id, error: messageOf(error) });
      }
    }
    const successCount = ids.length - errors.length;
    logger.info(`Permanent deletion complete: ${successCount} successful, ${errors.length} errors`);
    return { successCount, errors };
  }

  async #softDelete(track: Track, source: DeletionSource): Promise<{ deletedPath: string; fileMissing: boolean }> {
    const { filePath } = track;
    if (track.isDeleted) throw new Error(`Track ${track.id} is already deleted`);
    if (!validateFilePath(filePath)) throw new Error('Invalid or unsafe file path');
    const fileMissing = !(await exists(filePath));
    const isGone = fileMissing && (await this.volumes.isGone(filePath));
    const deletion = await this.#plan(track, source, fileMissing);
    if (fileMissing) logger.warn(`File does not exist at path: ${filePath}. Only updating database.`);
    else await this.#moveOrWithdraw(deletion);
    // A file whose drive is away still has to be moved. What comes to the place of one that is gone is another song.
    if (!fileMissing || isGone) this.pendingDeletions.markCompleted(deletion.id);
    return { deletedPath: deletion.deletedPath, fileMissing };
  }

  #plan(track: Track, deletionSource: DeletionSource, isFileMissing: boolean): Promise<DeletedFile> {
    const volume = this.volumes.findVolumeOf(track.filePath);
    const drive = volume?.volumeType === 'local' ? undefined : volume?.mountPath;
    const folder = deletedFolderFor(track.filePath, { platform: process.platform, home: this.home, drive });
    const deletedAt = new Date();
    return findFreePlace(folder, { originalPath: track.filePath, deletedAt }, (deletedPath) =>
      this.deletedFiles.plan(track, { deletedPath, deletionSource, deletedAt, isFileMissing }),
    );
  }

  async #moveOrWithdraw(deletion: DeletedFile): Promise<void> {
    try {
      await moveToDeletedFolder(deletion);
    } catch (error) {
      this.deletedFiles.withdraw(deletion);
      throw error;
    }
  }

  async #restore(deletion: DeletedFile, overwrite: boolean): Promise<FileRestoreResult> {
    const { originalPath, deletedPath } = deletion;
    if (!validateFilePath(originalPath)) throw new Error('Invalid original path');
    if (!validateFilePath(deletedPath)) throw new Error('Invalid deleted path');
    const isPlaceTaken = await exists(originalPath);
    const isDriveAway = !isPlaceTaken && (await this.volumes.isAway(originalPath));
    const isUntouched = this.pendingDeletions.isAtOldPlace(deletion.id) && (isPlaceTaken || isDriveAway);
    if (isUntouched || !(await this.#hasCopy(deletedPath))) {
      this.deletedFiles.bringBack(deletion, { isMissing: !isPlaceTaken && !isDriveAway, mayDiffer: !isUntouched });
      logger.info(`✅ Cleaned up deleted file record for missing file: ${deletedPath}`);
      return { success: true };
    }
    if (isPlaceTaken && !overwrite) {
      logger.info(`Conflict detected: file already exists at ${originalPath}`);
      return { success: false, conflictPath: originalPath };
    }
    // What is put to the place of a drive is hidden when the drive returns.
    if (isDriveAway) throw new Error(`The drive of ${originalPath} is not connected`);
    const folder = dirname(originalPath);
    if (await mkdir(folder, { recursive: true })) logger.info(`Recreated parent directory: ${folder}`);
    await moveFile(deletedPath, originalPath, { replace: isPlaceTaken });
    this.deletedFiles.bringBack(deletion, { mayDiffer: isPlaceTaken });
    logger.info(`✅ Successfully restored file: ${deletedPath} → ${originalPath}`);
    return { success: true };
  }

  /** False when the copy was removed by hand. With its drive away, or its whole folder, that cannot be told. */
  async #hasCopy(deletedPath: string): Promise<boolean> {
    if (await exists(deletedPath)) return true;
    const folder = dirname(deletedPath);
    if ((await exists(folder)) && (await this.volumes.isGone(deletedPath))) return false;
    throw new Error(`${folder} is not there`);
  }

  async #permanentlyDelete(deletion: DeletedFile): Promise<void> {
    const path = sanitizePath(deletion.deletedPath);
    if (!this.pendingDeletions.isAtOldPlace(deletion.id) && (await exists(path))) {
      await unlink(path);
      logger.info(`Permanently deleted file: ${path}`);
    } else {
      if (await this.volumes.isAway(path)) throw new Error(`The drive of ${path} is not connected`);
      logger.warn(`File not found in deleted folder: ${path}`);
    }
    this.deletedFiles.discard(deletion);
    logger.info(`Permanently deleted track ${deletion.trackId} and file ${deletion.id}`);
  }

  #findTrack(id: number): Track {
    const track = this.tracks.getTrackById(id);
    if (!track) throw new Error(`Track with ID ${id} not found`);
    return track;
  }

  #findDeletion(id: number): DeletedFile {
    const deletion = this.deletedFiles.findById(id);
    if (!deletion) throw new Error(`Deleted file record ${id} not found`);
    return deletion;
  }
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
