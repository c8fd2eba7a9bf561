/*
 * Constructing the manager builds the features: each field initializer creates one, and the
 * private helper appends it to a shared list and hands it back. Initializers run from top to
 * bottom, so a feature can use in its constructor those declared above it. What an earlier feature
 * needs from a later one goes through an object of callbacks, which look the later one up when
 * they are called. One instance serves the process: it has to be initialized once before it can be
 * fetched, and its request handlers are set up in a separate step.
 */
import { followScan, scanFollowers } from './after-scan';
import { AudioAnalysisServices } from './audio-engine/audio-analysis-services';
import { setupSupportHandlers } from './diagnostics/support-logs';
import { DjServices } from './dj/dj-services';
import { DjPoolServices } from './dj-pools/dj-pool-services';
import { DuplicateServices } from './duplicates/duplicate-services';
import { setupBrivoraHandlers } from './events/brivora-handlers';
import type { Feature } from './feature';
import { setupHomeHandlers } from './home/home-handlers';
import type { LaterFeatures } from './later-features';
import { LibraryServices } from './library/library-services';
import { logger } from './logger';
import { PlaylistServices } from './playlists/playlist-services';
import { SetHistoryServices } from './set-history/set-history-services';
import { UpdateServices } from './shell/updates/update-services';
import { TagEditingServices } from './tags/tag-editing-services';
import { whenDriveReturns } from './when-drive-returns';
import { WishlistServices } from './wishlist/wishlist-services';

/**
 * The one place that builds the features of the main process: one line each, in the order in which they build on each
 * other. Their requests are registered in this order, and quitting stops them in the other. The database is open.
 */
export class ServiceManager {
  /**
   * Assigned once the constructor has returned, so getInstance() still throws while the features
   * are being built.
   */
  static #instance: ServiceManager | undefined;

  /**
   * Has to stay above the feature fields, because their initializers push into it through #add.
   */
  readonly features: Feature[] = [];

  /** Who does what a feature sets off in later ones. */
  readonly later: LaterFeatures = {
    followScan: (read) => followScan(read, scanFollowers(this)),
    whenDriveReturns: (drive) => whenDriveReturns(drive, this),
    // The caller gets the promise of the tag queue alone; the result of retryAll is dropped.
    writeWaitingTags: () => {
      this.dj.handOver.retryAll();
      return this.tags.queue.writeAll();
    },
    // The failed marker writes come first and are awaited before the tags of the folder. The
    // signal reaches the tag queue only. For an id without a folder, repeatFailed is given
    // undefined as its path.
    writeEditsOf: async (folderId, signal) => {
      await this.dj.markers.writeBack.repeatFailed(this.library.folders.getFolderById(folderId)?.path);
      await this.tags.queue.writeFolder(folderId, signal);
    },
    forgetTracks: () => {
      this.tags.forgetTracks();
      this.dj.sync.service.forgetPlays();
    },
    takeInMarkers: (trackId) => this.dj.markers.fileMarkers.takeInKnown(trackId),
    writeBackMarkers: (trackId) => this.dj.markers.writeBack.scheduleWriteBack(trackId, 'serato'),
    checkForCopy: (trackId) => this.duplicates.resolver.checkForCopy(trackId),
  };

  readonly updates = this.#add(new UpdateServices());
  readonly support = this.#add({ name: 'Support', setupHandlers: setupSupportHandlers });
  readonly library = this.#add(new LibraryServices(this.later));
  readonly dj = this.#add(new DjServices(this.library));
  readonly playlists = this.#add(new PlaylistServices());
  /**
   * Receives the manager half built: in this constructor, tags and the fields below it are still
   * undefined, so they may be read only later.
   */
  readonly duplicates = this.#add(new DuplicateServices(this));
  readonly tags = this.#add(new TagEditingServices(this));
  readonly audioEngine = this.#add(new AudioAnalysisServices());
  readonly setHistory = this.#add(new SetHistoryServices());
  readonly home = this.#add({ name: 'Home', setupHandlers: setupHomeHandlers });
  readonly djPools = this.#add(new DjPoolServices(this));
  readonly wishlist = this.#add(new WishlistServices());
  readonly events = this.#add({ name: 'Brivora', setupHandlers: setupBrivoraHandlers });

  /**
   * Further calls return the same instance and build nothing.
   */
  static initialize(): ServiceManager {
    if (!ServiceManager.#instance) {
      ServiceManager.#instance = new ServiceManager();
      logger.info('ServiceManager initialized');
    }
    return ServiceManager.#instance;
  }

  static getInstance(): ServiceManager {
    if (!ServiceManager.#instance) throw new Error('ServiceManager not initialized. Call initialize() first.');
    return ServiceManager.#instance;
  }

  /** Lets every feature answer the window's requests. */
  setupHandlers(): void {
    for (const feature of this.features) {
      feature.setupHandlers();
      logger.startup(`${feature.name} IPC handlers setup complete`);
    }
  }

  /**
   * The type parameter keeps the concrete class, so that a field such as dj offers its own members
   * and not just those of Feature.
   */
  #add<Added extends Feature>(feature: Added): Added {
    this.features.push(feature);
    return feature;
  }
}
