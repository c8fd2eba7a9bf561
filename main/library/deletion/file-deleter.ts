import { access, constants, stat, unlink } from 'node:fs/promises';
import { dirname } from 'node:path';
import { type FailedAnswer, failureOf, isRefusal, messageOf } from '../../../common/failures';
import type { DeletionSource, FileFacts, RestoreConflict } from '../../../common/library';
import { Refusal } from '../../../common/refusal';
import type { DeletedFile, Track } from '../../database/tables/library';
import { askDrive } from '../../files/drive-calls';
import { exists } from '../../files/not-found';
import { inTurn } from '../../files/turns';
import { jobs } from '../../jobs';
import { logger } from '../../logger';
import type { TrackRepository } from '../tracks/track-repository';
import type { Drives, Whereabouts } from '../volumes/drives';
import type { VolumeRepository } from '../volumes/volume-repository';
import { sanitizePath, validateFilePath } from './deletable-path';
import type { DeletedFileRepository } from './deleted-file-repository';
import { deletedFolderFor, findFreePlace } from './deleted-folder';
import type { PendingDeletionProcessor } from './pending-deletion-processor';
import { moveBack, moveToDeletedFolder } from './song-moves';

/** The turn of whoever deletes a copy of a song: each counts on the copies that the others leave. */
export const COPIES = 'decisions about duplicates';

type SoftDeleteResult =
  /** `fileMissing`: the file could not be found and is moved when it can. */
  { success: true; deletedPath: string; fileMissing: boolean } | FailedAnswer;

type FileRestoreResult =
  /** The track of a missing file is back alone. */
  | { success: true; isMissing?: true }
  /** Another file stands at the old place. */
  | ({ success: false; conflictPath: string } & Pick<RestoreConflict, 'deletedFile' | 'existingFile'>)
  | FailedAnswer;

interface PermanentDeleteResult {
  successCount: number;
  errors: { id: number; error: string }[];
}

interface Collaborators {
  tracks: TrackRepository;
  volumes: VolumeRepository;
  drives: Drives;
  deletedFiles: DeletedFileRepository;
  pendingDeletions: PendingDeletionProcessor;
  /** Songs came back: their tags are to be read, and those written that were edited meanwhile. */
  followReturn(): void;
  /** Fails when a song that is deleted as a duplicate is the last copy. */
  checkForCopy(trackId: number): Promise<void>;
  home: string;
}

/**
 * Deletes tracks so that they can come back. At every moment a file stands at its old place or in a Deleted folder, and
 * a row tells of both: the rows of a deletion are written before its file is moved, those of a restore after.
 */
export class FileDeleter {
  readonly #with: Collaborators;

  constructor(collaborators: Collaborators) {
    this.#with = collaborators;
  }

  async softDelete(trackId: number, source: DeletionSource): Promise<SoftDeleteResult> {
    try {
      const result = await jobs.run(() => {
        const { filePath } = this.#findTrack(trackId);
        return inTurn(filePath, () => this.#softDelete(this.#findTrack(trackId), source));
      });
      logger.info(`Successfully soft deleted track ${trackId} from ${source}`);
      return { success: true, ...result };
    } catch (error) {
      logger.error(`Error soft deleting track ${trackId}:`, error);
      return { success: false, ...failureOf(error) };
    }
  }

  /** Whether a track can be deleted: for whoever changes something else first, such as its crates. */
  async check(trackId: number, source: DeletionSource): Promise<{ success: true } | FailedAnswer> {
    try {
      await jobs.run(() => this.#check(this.#findTrack(trackId), source));
      return { success: true };
    } catch (error) {
      logger.warn(`Track ${trackId} cannot be deleted:`, error);
      return { success: false, ...failureOf(error) };
    }
  }

  async restoreFile(id: number, { overwrite = false } = {}): Promise<FileRestoreResult> {
    try {
      const result = await jobs.run(() => {
        const { originalPath } = this.#findDeletion(id);
        return inTurn(originalPath, () => this.#restore(this.#findDeletion(id), overwrite));
      });
      if (result.success) this.#with.followReturn();
      return result;
    } catch (error) {
      logger.error(`❌ Error restoring file ${id}:`, error);
      return { success: false, ...failureOf(error) };
    }
  }

  permanentlyDelete(ids: number[]): Promise<PermanentDeleteResult> {
    return jobs.run(async (signal) => {
      const errors: PermanentDeleteResult['errors'] = [];
      for (const id of ids) {
        try {
          signal.throwIfAborted();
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
    });
  }

  async #softDelete(track: Track, source: DeletionSource): Promise<{ deletedPath: string; fileMissing: boolean }> {
    const { filePath } = track;
    await this.#check(track, source);
    const place = await this.#with.drives.find(filePath);
    const deletion = await this.#plan(track, source, place);
    if (place !== 'there') logger.warn(`File does not exist at path: ${filePath}. Only updating database.`);
    const isMoved = place === 'there' && (await this.#moveOrWithdraw(deletion));
    // A file whose drive is away still has to be moved. What comes to the place of one that is gone is another song.
    const isKept = place === 'away' && this.#isKeptElsewhere(filePath);
    if (isMoved || place === 'gone' || isKept) this.#with.pendingDeletions.markCompleted(deletion.id);
    return { deletedPath: deletion.deletedPath, fileMissing: !isMoved };
  }

  async #check({ id, isDeleted, filePath }: Track, source: DeletionSource): Promise<void> {
    if (isDeleted) throw new Refusal('deleted-already', { id });
    if (!validateFilePath(filePath)) throw new Refusal('unsafe-path');
    await refuseProtected(filePath);
    if (source === 'duplicates') await this.#with.checkForCopy(id);
  }

  /** Its drive was mounted at another path since, where the library has the same file. Only the old track is to go. */
  #isKeptElsewhere(filePath: string): boolean {
    return this.#with.tracks.hasAnyOf(this.#with.volumes.findOtherPaths(filePath));
  }

  async #plan(track: Track, deletionSource: DeletionSource, place: Whereabouts): Promise<DeletedFile> {
    const { drives, deletedFiles } = this.#with;
    const { filePath, tags } = track;
    const folder = this.#findDeletedFolder(filePath);
    if (place === 'there' && (await drives.isAway(folder))) throw notConnected(folder);
    const deletion = {
      deletionSource,
      deletedAt: new Date(),
      isFileMissing: place !== 'there',
      fileSize: (place === 'there' && (await sizeOf(filePath))) || (tags?.fileSize ?? null),
      fileSystemId: (await drives.findHolder(filePath))?.fileSystemId ?? null,
      deletedFileSystemId: (await drives.findHolder(folder))?.fileSystemId ?? null,
    };
    const file = { originalPath: filePath, deletedAt: deletion.deletedAt };
    return findFreePlace(drives, folder, file, (deletedPath) => deletedFiles.plan(track, { ...deletion, deletedPath }));
  }

  #findDeletedFolder(filePath: string): string {
    const volume = this.#with.volumes.findVolumeOf(filePath);
    const drive = volume?.volumeType === 'local' ? undefined : volume?.mountPath;
    return deletedFolderFor(filePath, { platform: process.platform, home: this.#with.home, drive });
  }

  /** False when the drive stops answering or is pulled: the next start or its return finds out, and moves the file. */
  async #moveOrWithdraw(deletion: DeletedFile): Promise<boolean> {
    try {
      await moveToDeletedFolder(deletion);
      return true;
    } catch (error) {
      const { originalPath, fileSystemId } = deletion;
      if (isRefusal(error, 'drive-silent') || (await this.#with.drives.isAway(originalPath, fileSystemId)))
        return false;
      this.#with.deletedFiles.withdraw(deletion);
      throw error;
    }
  }

  async #restore(deletion: DeletedFile, overwrite: boolean): Promise<FileRestoreResult> {
    const { drives, deletedFiles, pendingDeletions } = this.#with;
    const { originalPath, deletedPath } = deletion;
    if (!validateFilePath(originalPath)) throw new Refusal('invalid-original-path');
    if (!validateFilePath(deletedPath)) throw new Refusal('invalid-deleted-path');
    const place = await drives.find(originalPath, deletion.fileSystemId);
    const isUntouched = place !== 'gone' && pendingDeletions.isAtOldPlace(deletion.id);
    if (isUntouched || !(await this.#hasCopy(deletion))) {
      if (place === 'gone' && deletedFiles.hasOther(deletion)) {
        // The application ended while it was restored, and the song was deleted again since. That copy is the one to restore.
        deletedFiles.discard(deletion);
        throw new Refusal('no-deletion', { id: deletion.id });
      }
      deletedFiles.bringBack(deletion, { isMissing: place === 'gone' });
      logger.info(`✅ Cleaned up deleted file record for missing file: ${deletedPath}`);
      return place === 'gone' ? { success: true, isMissing: true } : { success: true };
    }
    if (place === 'there' && !overwrite) {
      logger.info(`Conflict detected: file already exists at ${originalPath}`);
      const [deletedFile, existingFile] = await Promise.all([deletedPath, originalPath].map(factsOf));
      return { success: false, conflictPath: originalPath, deletedFile, existingFile };
    }
    // What is put to the place of a drive is hidden when the drive returns.
    if (place === 'away') throw notConnected(originalPath);
    await moveBack(deletion, { replace: place === 'there' });
    deletedFiles.bringBack(deletion, { isSameSong: true });
    logger.info(`✅ Successfully restored file: ${deletedPath} → ${originalPath}`);
    return { success: true };
  }

  /** False when the copy was removed by hand. When its whole folder is gone, that cannot be told. */
  async #hasCopy({ deletedPath, deletedFileSystemId }: DeletedFile): Promise<boolean> {
    const folder = dirname(deletedPath);
    if (await this.#isThere(deletedPath, deletedFileSystemId)) return true;
    if (await this.#isThere(folder, deletedFileSystemId)) return false;
    throw new Refusal('path-gone', { path: folder });
  }

  async #permanentlyDelete(deletion: DeletedFile): Promise<void> {
    const path = sanitizePath(deletion.deletedPath);
    const isThere = await this.#isThere(path, deletion.deletedFileSystemId);
    if (isThere && !this.#with.pendingDeletions.isAtOldPlace(deletion.id)) {
      await askDrive(path, () => unlink(path));
      logger.info(`Permanently deleted file: ${path}`);
    } else {
      logger.warn(`File not found in deleted folder: ${path}`);
    }
    this.#with.deletedFiles.discard(deletion);
    logger.info(`Permanently deleted track ${deletion.trackId} and file ${deletion.id}`);
  }

  /** Fails while the drive is away. */
  async #isThere(path: string, fileSystemId: string | null): Promise<boolean> {
    const place = await this.#with.drives.find(path, fileSystemId);
    if (place === 'away') throw notConnected(path);
    return place === 'there';
  }

  #findTrack(id: number): Track {
    const track = this.#with.tracks.getTrackById(id);
    if (!track) throw new Refusal('no-track', { id });
    return track;
  }

  #findDeletion(id: number): DeletedFile {
    const deletion = this.#with.deletedFiles.findById(id);
    if (!deletion) throw new Refusal('no-deletion', { id });
    return deletion;
  }
}

/** Nothing leaves a folder that takes no changes, as on a drive that can only be read. */
async function refuseProtected(path: string): Promise<void> {
  try {
    await askDrive(path, async () => (await exists(path)) && access(dirname(path), constants.W_OK));
  } catch (error) {
    const { code = '' } = error as NodeJS.ErrnoException;
    // What cannot be asked now is deleted later.
    if (['EACCES', 'EPERM', 'EROFS'].includes(code)) throw error;
  }
}

/** None when the drive was pulled just now. The file is then moved when it returns. */
async function sizeOf(path: string): Promise<number | undefined> {
  const status = await askDrive(path, () => stat(path)).catch(() => undefined);
  return status?.size;
}

/** None for what cannot be looked at, such as a broken link. */
async function factsOf(path: string): Promise<FileFacts | undefined> {
  try {
    const { size, mtime } = await askDrive(path, () => stat(path));
    return { sizeBytes: size, modifiedAt: mtime.toISOString() };
  } catch {
    return undefined;
  }
}

const notConnected = (path: string) => new Refusal('drive-away', { path });
