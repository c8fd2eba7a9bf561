import { logger } from '../../logger';

export interface ReturnedDrive {
  mountPath: string;
  volumeName: string;
  /** The library's folders on it. */
  folderIds: number[];
}

/** Who does what waited for a drive. */
export interface DriveFollowers {
  /** What was backed up of a drive at this place may have been another drive's. */
  forgetBackups?(mountPath: string): void;
  /** Yields how many files were moved. */
  moveDeletedFiles(mountPath: string): Promise<number>;
  /** Carries edits of cue points, loops and colours to the files. */
  writeWaitingMarkers?(mountPath: string): Promise<void>;
  /** Writes tags that were edited. */
  writeWaitingTags?(): Promise<void>;
  /** False when another scan runs or this one failed. */
  scanFolders(folderIds: number[]): Promise<boolean>;
  /** Files that the application is writing must not be scanned. */
  isWritingTags?(): boolean;
}

interface Step {
  doing: string;
  run(drive: ReturnedDrive, followers: DriveFollowers): Promise<void>;
}

/**
 * What runs when a drive returns, one after the other: a line for each kind of work that waits for drives. The scan is
 * the last, since it finds what the others have changed.
 */
export const whenDriveReturns: Step[] = [
  {
    doing: 'forgetting which DJ libraries were backed up',
    run: async ({ mountPath }, followers) => followers.forgetBackups?.(mountPath),
  },
  { doing: 'moving the files that were deleted meanwhile', run: moveDeletedFiles },
  { doing: 'writing the markers that were edited meanwhile', run: writeWaitingMarkers },
  { doing: 'writing the tags that were edited meanwhile', run: (_drive, followers) => writeWaitingTags(followers) },
  { doing: 'scanning its folders', run: scanFolders },
];

async function moveDeletedFiles({ mountPath, volumeName }: ReturnedDrive, followers: DriveFollowers): Promise<void> {
  const moved = await followers.moveDeletedFiles(mountPath);
  if (moved > 0) logger.info(`Processed ${moved} pending file deletion(s) for volume ${volumeName}`);
}

async function writeWaitingMarkers({ mountPath }: ReturnedDrive, followers: DriveFollowers): Promise<void> {
  await followers.writeWaitingMarkers?.(mountPath);
}

async function writeWaitingTags(followers: DriveFollowers): Promise<void> {
  await followers.writeWaitingTags?.();
}

async function scanFolders({ volumeName, folderIds }: ReturnedDrive, followers: DriveFollowers): Promise<void> {
  if (folderIds.length === 0) {
    logger.info(`Volume ${volumeName} has no folders, skipping auto-rescan`);
    return;
  }
  if (followers.isWritingTags?.()) {
    logger.info(`Deferring auto-rescan — metadata queue is active (volume: ${volumeName})`);
    return;
  }
  logger.info(`Triggering auto-rescan for ${folderIds.length} folder(s) on volume ${volumeName}`);
  if (await followers.scanFolders(folderIds)) return;
  logger.warn(`Auto-rescan could not be started for folder IDs: [${folderIds}]`);
}
