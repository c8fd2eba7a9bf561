/*
 * Turns the comings and goings of drives into messages for the window and, on a return, into work
 * for the library. The detection service calls in with a mounted drive, the repository supplies
 * its id and folders, and the callback given at construction does the catching up. The drive has
 * to be stored before its return is reported, since it is looked up by its mount path.
 */
import { inBackground } from '../../in-background';
import type { ReturnedDrive } from '../../later-features';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import type { DetectedVolume } from './mounted-volumes';
import type { VolumeDetectionService } from './volume-detection-service';
import type { VolumeRepository } from './volume-repository';

/** When a drive with library folders returns, the library catches up by itself. */
export class VolumeAutoRescanService {
  readonly #volumes: VolumeRepository;
  readonly #detection: VolumeDetectionService;
  readonly #whenDriveReturns: (drive: ReturnedDrive) => Promise<void>;

  constructor(
    volumes: VolumeRepository,
    detection: VolumeDetectionService,
    whenDriveReturns: (drive: ReturnedDrive) => Promise<void>,
  ) {
    this.#volumes = volumes;
    this.#detection = detection;
    this.#whenDriveReturns = whenDriveReturns;
  }

  /**
   * Drives found by the detection's very first look are not reported. After a stop and a new
   * start, looks are compared with the drives last seen.
   */
  startMonitoring(): void {
    logger.info('Starting volume auto-rescan monitoring');
    this.#detection.startWatching({
      online: (volume) => this.#handleVolumeOnline(volume),
      offline: (volume) => this.#tellWindow(volume, false),
    });
  }

  stopMonitoring(): void {
    // A look that is already running still updates the records, but finds nobody to tell.
    this.#detection.stopWatching();
  }

  #handleVolumeOnline(volume: DetectedVolume): void {
    const drive = this.#tellWindow(volume, true);
    if (!drive) return;
    const { volumeName, folderIds } = drive;
    const folderCount = folderIds.length;
    const message = `Drive reconnected - scanning ${folderCount} folder${folderCount === 1 ? '' : 's'}`;
    sendToMainWindow('volume:reconnect-notification', { volumeName, folderCount, message });
    // Not awaited, so the look that found the drive goes on to the next one.
    inBackground(`handling volume online event for ${volumeName}`, () => this.#whenDriveReturns(drive));
  }

  /** Yields what the library has on the volume; nothing for one that it does not know. */
  #tellWindow({ mountPath, volumeName }: DetectedVolume, isOnline: boolean): ReturnedDrive | undefined {
    const volume = this.#volumes.findVolumeByMountPath(mountPath);
    if (!volume) {
      logger.warn(`Volume ${volumeName} not found in database`);
      return undefined;
    }
    const folderIds = this.#volumes.getFolderIds(volume.id);
    const affectedFolderCount = folderIds.length;
    sendToMainWindow('volume:status-changed', { volumeId: volume.id, isOnline, volumeName, affectedFolderCount });
    return { mountPath, volumeName, folderIds };
  }
}
