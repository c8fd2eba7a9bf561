import { DjBackupCoordinator } from './dj/backup/backup-coordinator';
import { StoppedError } from './jobs';
import type { ReturnedDrive } from './later-features';
import { logger } from './logger';
import type { ServiceManager } from './service-manager';

type Services = Pick<ServiceManager, 'library' | 'dj' | 'tags' | 'later'>;

/**
 * What waits for drives, and runs when one returns: a line for each kind of work, one after the other. The scan is the
 * last, since it finds what the others have changed.
 */
const STEPS: [doing: string, run: (drive: ReturnedDrive, services: Services) => unknown][] = [
  [
    // What was backed up of a drive at this place may have been another drive's.
    'forgetting which DJ libraries were backed up',
    ({ mountPath }) => DjBackupCoordinator.getInstance().forgetDrive(mountPath),
  ],
  ['moving the files that were deleted meanwhile', moveDeletedFiles],
  [
    'writing the markers that were edited meanwhile',
    ({ mountPath }, { dj }) => dj.markers.writeBack.repeatFailed(mountPath),
  ],
  ['writing the tags that were edited meanwhile', (_drive, { later }) => later.writeWaitingTags?.()],
  ['scanning its folders', scanFolders],
];

export async function whenDriveReturns(drive: ReturnedDrive, services: Services): Promise<void> {
  for (const [doing, run] of STEPS) {
    try {
      await run(drive, services);
    } catch (error) {
      if (error instanceof StoppedError) throw error;
      // The rest does not depend on it.
      logger.error(`Error ${doing} for ${drive.volumeName}:`, error);
    }
  }
}

async function moveDeletedFiles({ mountPath, volumeName }: ReturnedDrive, { library }: Services): Promise<void> {
  const moved = await library.deletion.pendingDeletions.processForVolume(mountPath);
  if (moved > 0) logger.info(`Processed ${moved} pending file deletion(s) for volume ${volumeName}`);
}

async function scanFolders({ volumeName, folderIds }: ReturnedDrive, { library, tags }: Services): Promise<void> {
  if (folderIds.length === 0) {
    logger.info(`Volume ${volumeName} has no folders, skipping auto-rescan`);
    return;
  }
  // Files that the application is writing must not be scanned.
  if (tags.queue.isActive) {
    logger.info(`Deferring auto-rescan — metadata queue is active (volume: ${volumeName})`);
    return;
  }
  logger.info(`Triggering auto-rescan for ${folderIds.length} folder(s) on volume ${volumeName}`);
  if (await library.libraryScan.startLibraryScan(folderIds)) return;
  logger.warn(`Auto-rescan could not be started for folder IDs: [${folderIds}]`);
}
