import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import type { PendingDeletionProcessor } from '../deletion/pending-deletion-processor';
import type { DetectedVolume } from './mounted-volumes';
import type { VolumeDetectionService } from './volume-detection-service';
import type { VolumeRepository } from './volume-repository';

/** What a drive's return sets off beside this folder. */
export interface RescanActions {
  /** False when another scan runs or this one failed. */
  scanFolders(folderIds: number[]): Promise<boolean>;
  /** Files that the application is writing must not be scanned. */
  isWritingTags?(): boolean;
}

/** When a drive with library folders returns, the library catches up by itself. */
export class VolumeAutoRescanService {
  constructor(
    private readonly volumes: VolumeRepository,
    private readonly detection: VolumeDetectionService,
    private readonly pendingDeletions: PendingDeletionProcessor,
    private readonly actions: RescanActions,
  ) {}

  startMonitoring(): Promise<void> {
    logger.info('Starting volume auto-rescan monitoring');
    return this.detection.startWatching({
      online: (volume) => void this.#handleVolumeOnline(volume),
      offline: (volume) => this.#tellWindow(volume, false),
    });
  }

  stopMonitoring(): void {
    this.detection.stopWatching();
  }

  async #handleVolumeOnline(volume: DetectedVolume): Promise<void> {
    const { volumeName, mountPath } = volume;
    try {
      const folderIds = this.#tellWindow(volume, true);
      if (!folderIds) return;
      const folders = `${folderIds.length} folder${folderIds.length === 1 ? '' : 's'}`;
      const message = `Drive reconnected - scanning ${folders}`;
      sendToMainWindow('volume:reconnect-notification', { volumeName, folderCount: folderIds.length, message });
      // Before the scan, which would find the files that are still to be moved.
      const moved = await this.pendingDeletions.processForVolume(mountPath);
      if (moved > 0) logger.info(`Processed ${moved} pending file deletion(s) for volume ${volumeName}`);
      await this.#rescan(volumeName, folderIds);
    } catch (error) {
      logger.error(`Error handling volume online event for ${volumeName}:`, error);
    }
  }

  async #rescan(volumeName: string, folderIds: number[]): Promise<void> {
    if (folderIds.length === 0) {
      logger.info(`Volume ${volumeName} has no folders, skipping auto-rescan`);
      return;
    }
    if (this.actions.isWritingTags?.()) {
      logger.info(`Deferring auto-rescan — metadata queue is active (volume: ${volumeName})`);
      return;
    }
    logger.info(`Triggering auto-rescan for ${folderIds.length} folder(s) on volume ${volumeName}`);
    if (await this.actions.scanFolders(folderIds)) return;
    logger.warn(`Auto-rescan could not be started for folder IDs: [${folderIds}]`);
  }

  /** Yields the library folders on the volume; nothing for a volume that could not be recorded. */
  #tellWindow({ mountPath, volumeName }: DetectedVolume, isOnline: boolean): number[] | undefined {
    const volume = this.volumes.findVolumeByMountPath(mountPath);
    if (!volume) {
      logger.warn(`Volume ${volumeName} not found in database`);
      return undefined;
    }
    const folderIds = this.volumes.getFolderIds(volume.id);
    const affectedFolderCount = folderIds.length;
    sendToMainWindow('volume:status-changed', { volumeId: volume.id, isOnline, volumeName, affectedFolderCount });
    return folderIds;
  }
}
