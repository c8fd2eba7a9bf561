import { AppDataSource } from '../database/data-source';
import { DatabaseWorkerService } from '../database/worker/database-worker-service';
import type { Feature } from '../feature';
import type { LibraryServices } from '../library/library-services';
import { TagReaders } from '../library/tags/tag-readers';
import { logger } from '../logger';
import { CrateServices } from './crates/crate-services';
import { DjAppDetector } from './detection/dj-app-detector';
import { ExportServices } from './export/export-services';
import { MarkerServices } from './markers/marker-services';
import { PropagationServices } from './propagation/propagation-services';

/** What ties the library to the DJ programs: their libraries are read into ours, and edits are carried back. */
export class DjServices implements Feature {
  readonly name = 'DJ';

  readonly detector = new DjAppDetector();
  readonly markers: MarkerServices;
  readonly crates: CrateServices;
  readonly exports = new ExportServices(this.detector);
  readonly propagation = new PropagationServices({ detector: this.detector }, AppDataSource);
  /** A user who edits a track does not wait for a scan. */
  readonly #tagReaders = new TagReaders(undefined, 1);

  constructor({ tracks }: Pick<LibraryServices, 'tracks'>) {
    const worker = DatabaseWorkerService.getInstance();
    this.markers = new MarkerServices({ tracks, tagReaders: this.#tagReaders, worker }, AppDataSource);
    this.crates = new CrateServices({ tracks, detector: this.detector }, AppDataSource);
  }

  setupHandlers(): void {
    this.markers.setupHandlers();
    this.crates.setupHandlers();
    this.exports.setupHandlers();
    logger.info('DJ IPC handlers registered');
  }

  async stop(): Promise<void> {
    await this.markers.stop();
    await this.#tagReaders.close();
  }
}
