/*
 * Builds the services around deleted files and hands each the ones it depends on. The repository
 * of deleted files and the processor of pending moves exist once and are shared by the deleter and
 * the reconciliation, so both see the same state. Building opens no second record: that waits for
 * reconcileOnStartup, which opens it before the first reconciliation. At the end, stop halts the
 * periodic runs and then closes that record.
 */
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import type { ReconciliationResult } from '../../../common/library';
import type { Feature } from '../../feature';
import { inBackground } from '../../in-background';
import type { LaterFeatures } from '../../later-features';
import { logger } from '../../logger';
import type { MetadataScanner } from '../scan/metadata-scanner';
import type { TrackRepository } from '../tracks/track-repository';
import type { Drives } from '../volumes/drives';
import type { VolumeRepository } from '../volumes/volume-repository';
import { BackupDatabaseService } from './backup-database-service';
import { DeletedFileRepository } from './deleted-file-repository';
import { setupDeletedFilesHandlers } from './deleted-files-handlers';
import { defaultDeletedFolder } from './deleted-folder';
import { DeletedFolderSize } from './deleted-folder-size';
import { FileDeleter } from './file-deleter';
import { PendingDeletionProcessor } from './pending-deletion-processor';
import { ReconciliationService } from './reconciliation-service';

interface DeletionCollaborators {
  tracks: TrackRepository;
  volumes: { volumes: VolumeRepository; drives: Drives };
  metadataScanner: Pick<MetadataScanner, 'startScanning'>;
  /**
   * Optional, as are its members: without them the deletions work, and tags and copies are simply
   * not followed up.
   */
  later?: Pick<LaterFeatures, 'writeWaitingTags' | 'checkForCopy'>;
}

/** Everything that takes tracks out of the library and brings them back. All share one record of the deleted files. */
export class DeletionServices implements Feature {
  readonly name = 'Deleted files';

  readonly volumes: VolumeRepository;
  readonly deletedFiles: DeletedFileRepository;
  readonly pendingDeletions: PendingDeletionProcessor;
  readonly fileDeleter: FileDeleter;
  readonly reconciliation: ReconciliationService;
  readonly deletedFolderSize: DeletedFolderSize;
  readonly #drives: Drives;
  readonly #mirror: BackupDatabaseService;
  readonly #mirrorPath: string;

  /**
   * The order of the assignments matters, since each service takes earlier ones as arguments. The
   * home folder is a parameter so that tests can use one of their own.
   */
  constructor(library: DeletionCollaborators, home = homedir()) {
    const { tracks } = library;
    const { volumes, drives } = library.volumes;
    const folder = defaultDeletedFolder(home);
    // Handed to both services that can bring files back. Both tasks go to inBackground, so a
    // restore is not held up by the writing of tags or by a scan.
    const followReturn = () => {
      // The property later is looked up when the task runs and not here, so it may be filled in
      // after this constructor has finished.
      inBackground('writing tags into restored files', async () => library.later?.writeWaitingTags?.());
      inBackground('reading restored tracks', () => library.metadataScanner.startScanning());
    };
    this.volumes = volumes;
    this.#drives = drives;
    // Lies beside the Deleted folder and not in it: for the home /home/ann this is
    // /home/ann/Music/Harbenlow/.deleted_db.
    this.#mirrorPath = join(dirname(folder), '.deleted_db');
    this.#mirror = new BackupDatabaseService(this.#mirrorPath);
    // The repository gets the mirror before it is open, and opens it itself through openMirror.
    this.deletedFiles = new DeletedFileRepository(tracks, this.#mirror);
    this.pendingDeletions = new PendingDeletionProcessor(this.deletedFiles, drives);
    const { deletedFiles, pendingDeletions } = this;
    const checkForCopy = async (trackId: number) => library.later?.checkForCopy?.(trackId);
    this.fileDeleter = new FileDeleter({
      ...{ tracks, volumes, drives, deletedFiles, pendingDeletions },
      ...{ followReturn, checkForCopy, home },
    });
    // Works on the default folder in the user's home, as does the size below. Folders on other
    // drives are not part of either.
    this.reconciliation = new ReconciliationService(folder, { drives, deletedFiles, pendingDeletions, followReturn });
    this.deletedFolderSize = new DeletedFolderSize(folder, drives);
  }

  setupHandlers(): void {
    setupDeletedFilesHandlers(this);
  }

  /** For the start, once a user has signed in. */
  async reconcileOnStartup(): Promise<ReconciliationResult> {
    // Must come first, so that the mirror is there, if it can be, when the reconciliation runs.
    await this.#openMirror();
    return this.reconciliation.runOnStartup();
  }

  stop(): void {
    // Stopped before the mirror closes, so that no new periodic run begins on a closed database.
    this.reconciliation.stopPeriodicReconciliation();
    this.#mirror.close();
  }

  async #openMirror(): Promise<void> {
    // The whole application waits for each write of this database, and a network drive can take for ever over one.
    const drive = await this.#drives.findHolder(this.#mirrorPath);
    // On a network drive, or one that is away, the mirror stays closed. The deletions go on with
    // the main database alone, and the log tells about it.
    if (drive?.volumeType === 'network' || (await this.#drives.isAway(this.#mirrorPath)))
      logger.warn(`No second record of deleted files is kept at ${this.#mirrorPath}`);
    else this.deletedFiles.openMirror();
  }
}
