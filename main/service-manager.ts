import { AppDataSource } from './database/data-source';
import { DatabaseWorkerService } from './database/worker/database-worker-service';
import { DeletionServices } from './library/deletion/deletion-services';
import { FolderRepository } from './library/folders/folder-repository';
import { FolderScanner } from './library/scan/folder-scan';
import { LibraryScan } from './library/scan/library-scan';
import { MetadataScanner } from './library/scan/metadata-scanner';
import type { ScanFollowers } from './library/scan/scan-followers';
import { TagReaders } from './library/tags/tag-readers';
import { TrackMatching } from './library/tracks/track-matching';
import { TrackRecords } from './library/tracks/track-records';
import { TrackRepository } from './library/tracks/track-repository';
import { VolumeAutoRescanService } from './library/volumes/volume-auto-rescan-service';
import { VolumeDetectionService } from './library/volumes/volume-detection-service';
import { VolumeRepository } from './library/volumes/volume-repository';
import { logger } from './logger';
import { configureAutoUpdater } from './shell/updates/configure-updater';

/**
 * The one place that builds the long-lived services of the main process and wires them to each other.
 * Each is a readonly field, built in the order in which the fields stand; the database is open by then.
 */
export class ServiceManager {
  private static instance: ServiceManager | undefined;

  readonly tracks = new TrackRepository();
  readonly volumes = new VolumeRepository();
  readonly volumeDetection = new VolumeDetectionService(this.volumes);
  readonly deletion = new DeletionServices(this.tracks, this.volumes);

  /** DJ programs, fingerprints and duplicates plug in here; the scans work without them. */
  readonly scanFollowers: ScanFollowers = {};
  readonly tagReaders = new TagReaders();
  readonly metadataScanner = new MetadataScanner(this.tracks, this.tagReaders, this.scanFollowers);
  readonly folderScanner = new FolderScanner(this.tracks);
  readonly folders = new FolderRepository(this.tracks, this.volumeDetection, {
    scanFolder: (id, path) => this.folderScanner.scanFolder(id, path),
    readTags: () => void this.metadataScanner.startScanning(),
  });
  readonly libraryScan = new LibraryScan(
    this.folders,
    this.tracks,
    this.folderScanner,
    this.metadataScanner,
    this.scanFollowers,
  );
  readonly volumeAutoRescan = new VolumeAutoRescanService(
    this.volumes,
    this.volumeDetection,
    this.deletion.pendingDeletions,
    { scanFolders: (ids) => this.libraryScan.startLibraryScan(ids) },
  );
  readonly trackRecords = new TrackRecords(AppDataSource, DatabaseWorkerService.getInstance());
  readonly trackMatching = new TrackMatching(this.tracks, DatabaseWorkerService.getInstance());

  /** None when this build knows no release feed. */
  readonly updater = configureAutoUpdater();

  static initialize(): ServiceManager {
    if (!ServiceManager.instance) {
      ServiceManager.instance = new ServiceManager();
      logger.info('ServiceManager initialized');
    }
    return ServiceManager.instance;
  }

  static getInstance(): ServiceManager {
    if (!ServiceManager.instance) throw new Error('ServiceManager not initialized. Call initialize() first.');
    return ServiceManager.instance;
  }
}
