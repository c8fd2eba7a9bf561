/*
 * Builds the parts of the music library, joins them to each other, and sets up and stops them as
 * one feature. Fields are made from top to bottom, so a part that is passed on by value has to
 * stand above its user. Several parts get this whole object instead and can reach what is made
 * after them, as long as they wait until they are called.
 */
import { AppDataSource } from '../database/data-source';
import { DatabaseWorkerService } from '../database/worker/database-worker-service';
import type { Feature } from '../feature';
import type { LaterFeatures } from '../later-features';
import { DeletionServices } from './deletion/deletion-services';
import { setupFolderHandlers } from './folders/folder-handlers';
import { FolderRepository } from './folders/folder-repository';
import { FolderService } from './folders/folder-service';
import { FolderScanner } from './scan/folder-scan';
import { LibraryScan } from './scan/library-scan';
import { MetadataScanner } from './scan/metadata-scanner';
import { setupLibraryHandlers } from './scan/scan-handlers';
import { TagReaders } from './tags/tag-readers';
import { setupTrackHandlers } from './tracks/track-handlers';
import { TrackMatching } from './tracks/track-matching';
import { TrackRecords } from './tracks/track-records';
import { TrackRepository } from './tracks/track-repository';
import { VolumeServices } from './volumes/volume-services';

/** The music library: its folders and drives, its tracks and their tags, and the deleted ones. */
export class LibraryServices implements Feature {
  readonly name = 'Library';
  readonly later: LaterFeatures;

  readonly tracks = new TrackRepository();
  readonly trackRecords = new TrackRecords(AppDataSource, DatabaseWorkerService.getInstance());
  readonly trackMatching = new TrackMatching(DatabaseWorkerService.getInstance());

  /**
   * `later` is assigned in the constructor's body, after all these fields. The arrow function
   * reads it only when a drive returns; read here directly, it would still be undefined.
   */
  readonly volumes = new VolumeServices(async (drive) => this.later.whenDriveReturns?.(drive));
  readonly deletion = new DeletionServices(this);

  readonly folders = new FolderRepository(this.tracks);
  readonly folderScanner = new FolderScanner(this.tracks, this.volumes.drives);
  /**
   * Keeps this object and takes the collaborators from it at each call, so `metadataScanner` may
   * be made further down.
   */
  readonly folderService = new FolderService(this);

  readonly tagReaders = new TagReaders();
  readonly metadataScanner = new MetadataScanner(this);
  readonly libraryScan = new LibraryScan(this);

  constructor(later: LaterFeatures = {}) {
    this.later = later;
  }

  setupHandlers(): void {
    setupLibraryHandlers(this);
    setupFolderHandlers(this);
    setupTrackHandlers(this);
    this.deletion.setupHandlers();
    this.volumes.setupHandlers();
  }

  async stop(): Promise<void> {
    this.volumes.stop();
    // Deletion is stopped only once the tag readers have closed.
    await this.tagReaders.close();
    this.deletion.stop();
  }
}
