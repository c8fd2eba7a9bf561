/*
 * Builds the locations and the sync service of the DJ programs, and ties them to the start and
 * stop of the application. The handlers and the service share one ProgramLocations. Failures at
 * start and stop are logged here and go no further, so the caller's own steps continue.
 */
import type { DataSource } from '../../database/data-source';
import type { Feature } from '../../feature';
import type { VolumeServices } from '../../library/volumes/volume-services';
import { logger } from '../../logger';
import { DjSyncService } from './dj-sync-service';
import { ProgramLocations } from './program-locations';
import { setupSyncHandlers } from './sync-handlers';
import { SyncPass } from './sync-pass';

/** Keeps our library in step with those of the DJ programs. */
export class SyncServices implements Feature {
  readonly name = 'DJ sync';

  readonly locations: ProgramLocations;
  readonly service: DjSyncService;

  constructor({ detection, drives }: Pick<VolumeServices, 'detection' | 'drives'>, db: DataSource) {
    // Made before the service, which takes this same instance.
    this.locations = new ProgramLocations(drives);
    this.service = new DjSyncService({
      locations: this.locations,
      // A pass is given the path of the database, not the open connection.
      startPass: (locations, signal) => new SyncPass({ dbPath: db.path, locations }, signal),
      // A failed check ends in a warning and still resolves, so whoever waits for it can go on
      // with the drives known so far.
      checkDrives: () =>
        detection.checkVolumesNow().catch((error) => logger.warn('The drives are taken as they last were:', error)),
      db,
    });
  }

  setupHandlers(): void {
    setupSyncHandlers({ sync: this.service, locations: this.locations });
  }

  async stop(): Promise<void> {
    await stopDjSyncService(this.service);
  }
}

/** When the window reports ready. The steps of the start-up then decide what is read and when. */
export function startDjSyncService(
  service: DjSyncService,
  options: { skipBootSync?: boolean; skipBackgroundSync?: boolean },
): void {
  try {
    service.start(options);
    logger.info('DJ Sync Service started on boot');
  } catch (error) {
    logger.error('Failed to start DJ Sync Service:', error);
  }
}

async function stopDjSyncService(service: DjSyncService): Promise<void> {
  try {
    await service.stop();
  } catch (error) {
    logger.error('Error stopping DJ Sync Service:', error);
  }
}
