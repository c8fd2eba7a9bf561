import type { DjProgramSlug } from '../../common/dj';
import { AppDataSource } from '../database/data-source';
import { DatabaseWorkerService } from '../database/worker/database-worker-service';
import type { Feature } from '../feature';
import { inBackground } from '../in-background';
import type { LibraryServices } from '../library/library-services';
import type { FileReading, TrackFile } from '../library/tags/file-reading';
import { TagReaders } from '../library/tags/tag-readers';
import { logger } from '../logger';
import { recoverBackups } from './backup/recover-backups';
import { CrateServices } from './crates/crate-services';
import { DjAppDetector } from './detection/dj-app-detector';
import { ExportServices } from './export/export-services';
import { DjHandOver } from './hand-over/dj-hand-over';
import { MarkerServices } from './markers/marker-services';
import { PropagationServices } from './propagation/propagation-services';
import { SyncServices, startDjSyncService } from './sync/sync-services';

/** What ties the library to the DJ programs: their libraries are read into ours, and edits are carried back. */
export class DjServices implements Feature {
  readonly name = 'DJ';

  readonly detector = new DjAppDetector();
  readonly sync: SyncServices;
  readonly markers: MarkerServices;
  readonly crates: CrateServices;
  readonly exports: ExportServices;
  readonly propagation = new PropagationServices({ detector: this.detector }, AppDataSource);
  /** For tags that were changed and duplicates that were deleted. */
  readonly handOver: DjHandOver;
  /** A user who edits a track does not wait for a scan. */
  readonly #tagReaders = new TagReaders(undefined, 1);

  constructor({ tracks, volumes }: Pick<LibraryServices, 'tracks' | 'volumes'>) {
    const { drives } = volumes;
    this.sync = new SyncServices(volumes, AppDataSource);
    const worker = DatabaseWorkerService.getInstance();
    // Nothing is written into a file either that could not be read before.
    const read = async (file: TrackFile): Promise<FileReading> => {
      const isOther = await drives.isReplaced(file.folderPath);
      return isOther ? { state: 'unreachable' } : this.#tagReaders.read(file);
    };
    this.markers = new MarkerServices({ tracks, tagReaders: { read }, worker }, AppDataSource);
    this.crates = new CrateServices({ tracks, detector: this.detector, drives }, AppDataSource);
    const { propagator } = this.propagation;
    const { detector } = this;
    this.handOver = new DjHandOver({ propagator, crates: this.crates.service, detector, drives }, AppDataSource);
    const readLibrary = (program: DjProgramSlug) => this.sync.service.syncProgram(program, () => {});
    this.exports = new ExportServices({ detector: this.detector, drives, readLibrary });
  }

  setupHandlers(): void {
    this.sync.setupHandlers();
    this.markers.setupHandlers();
    this.crates.setupHandlers(this.handOver);
    this.exports.setupHandlers();
    logger.info('DJ IPC handlers registered');
  }

  /** Looks for changes now and then, once the start has read everything. */
  startInBackground(): void {
    startDjSyncService(this.sync.service, { skipBootSync: true });
    inBackground('tidying up the backups of DJ libraries', recoverBackups);
    this.handOver.retryAll();
    inBackground('writing markers that could not be written before', () => this.markers.writeBack.repeatFailed());
  }

  async stop(): Promise<void> {
    await this.sync.stop();
    await this.markers.stop();
    await this.handOver.stop();
    await this.#tagReaders.close();
  }
}
