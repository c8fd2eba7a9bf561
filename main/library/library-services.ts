import { AppDataSource } from '../database/data-source';
import { DatabaseWorkerService } from '../database/worker/database-worker-service';
import type { Feature } from '../feature';
import type { LaterFeatures } from '../later-features';
import { setupDeletedFilesHandlers } from './deletion/deleted-files-handlers';
import { DeletionServices } from './deletion/deletion-services';
import { setupFolderHandlers } from './folders/folder-handlers';
import { FolderRepository } from './folders/folder-repository';
import { FolderScanner } from './scan/folder-scan';
import { LibraryScan } from './scan/library-scan';
import { MetadataScanner } from './scan/metadata-scanner';
import { setupLibraryHandlers } from './scan/scan-handlers';
import { TagReaders } from './tags/tag-readers';
import { setupTrackHandlers } from './tracks/track-handlers';
import { TrackMatching } from './tracks/track-matching';
import { TrackRecords } from './tracks/track-records';
import { TrackRepository } from './tracks/track-repository';
import { VolumeAutoRescanService } from './volumes/volume-auto-rescan-service';
import { VolumeDetectionService } from './volumes/volume-detection-service';
import { setupVolumeHandlers } from './volumes/volume-handlers';
import { VolumeRepository } from './volumes/volume-repository';

/** The music library: its folders and drives, its tracks and their tags, and the deleted ones. */
export class LibraryServices implements Feature {
  readonly name = 'Library';

  readonly tracks = new TrackRepository();
  readonly trackRecords = new TrackRecords(AppDataSource, DatabaseWorkerService.getInstance());
  readonly trackMatching = new TrackMatching(this.tracks, DatabaseWorkerService.getInstance());
  readonly volumes = new VolumeRepository();
  readonly volumeDetection = new VolumeDetectionService(this.volumes);
  readonly deletion = new DeletionServices(this.tracks, this.volumes);

  readonly tagReaders = new TagReaders();
  readonly folderScanner = new FolderScanner(this.tracks);
  readonly metadataScanner: MetadataScanner;
  readonly folders: FolderRepository;
  readonly libraryScan: LibraryScan;
  readonly volumeAutoRescan: VolumeAutoRescanService;

  constructor(readonly later: LaterFeatures = {}) {
    this.metadataScanner = new MetadataScanner(this.tracks, this.tagReaders, later);
    this.folders = new FolderRepository(this.tracks, this.volumeDetection, {
      scanFolder: (id, path) => this.folderScanner.scanFolder(id, path),
      readTags: () => void this.metadataScanner.startScanning(),
    });
    this.libraryScan = new LibraryScan(this.folders, this.tracks, this.folderScanner, this.metadataScanner, later);
    this.volumeAutoRescan = new VolumeAutoRescanService(
      this.volumes,
      this.volumeDetection,
      this.deletion.pendingDeletions,
      {
        scanFolders: (ids) => this.libraryScan.startLibraryScan(ids),
        isWritingTags: () => later.isWritingTags?.() ?? false,
      },
    );
  }

  setupHandlers(): void {
    setupLibraryHandlers(this);
    setupFolderHandlers({
      folders: this.folders,
      notifyFolderRemoved: (id) => this.libraryScan.notifyFolderRemoved(id),
    });
    setupTrackHandlers(this);
    setupDeletedFilesHandlers(this.deletion);
    setupVolumeHandlers(this);
  }

  async stop(): Promise<void> {
    this.volumeAutoRescan.stopMonitoring();
    this.libraryScan.stopLibraryScan();
    await Promise.all([this.metadataScanner.stopScanning(), this.tagReaders.close()]);
    this.deletion.stop();
  }
}
