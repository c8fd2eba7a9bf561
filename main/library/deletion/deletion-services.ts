import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import type { TrackRepository } from '../tracks/track-repository';
import type { VolumeRepository } from '../volumes/volume-repository';
import { BackupDatabaseService } from './backup-database-service';
import { DeletedFileRepository } from './deleted-file-repository';
import { defaultDeletedFolder } from './deleted-folder';
import { DeletedFolderSize } from './deleted-folder-size';
import { FileDeleter } from './file-deleter';
import { PendingDeletionProcessor } from './pending-deletion-processor';
import { ReconciliationService } from './reconciliation-service';

/** Everything that takes tracks out of the library and brings them back. All share one record of the deleted files. */
export class DeletionServices {
  readonly mirror: BackupDatabaseService;
  readonly deletedFiles: DeletedFileRepository;
  readonly pendingDeletions: PendingDeletionProcessor;
  readonly fileDeleter: FileDeleter;
  readonly reconciliation: ReconciliationService;
  readonly deletedFolderSize: DeletedFolderSize;

  constructor(
    tracks: TrackRepository,
    readonly volumes: VolumeRepository,
    home = homedir(),
  ) {
    const folder = defaultDeletedFolder(home);
    this.mirror = new BackupDatabaseService(join(dirname(folder), '.deleted_db'));
    this.deletedFiles = new DeletedFileRepository(tracks, this.mirror);
    this.pendingDeletions = new PendingDeletionProcessor(this.deletedFiles, volumes);
    this.fileDeleter = new FileDeleter(tracks, this.deletedFiles, this.pendingDeletions, volumes, home);
    this.reconciliation = new ReconciliationService(this.deletedFiles, this.pendingDeletions, volumes, folder);
    this.deletedFolderSize = new DeletedFolderSize(folder);
  }

  stop(): void {
    this.reconciliation.stopPeriodicReconciliation();
    this.mirror.close();
  }
}
