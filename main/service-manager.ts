import { DeletionServices } from './library/deletion/deletion-services';
import { TrackRepository } from './library/tracks/track-repository';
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
  readonly deletion = new DeletionServices(this.tracks);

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
