import { access, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { isNotFound } from '../../files/not-found';
import { logger } from '../../logger';
import { giveWay, runWithConcurrency, withTimeLimit } from '../concurrency';
import type { ScanCancelToken, TrackRepository, TrackScanInfo } from '../tracks/track-repository';
import { walkDirectoryTree } from './directory-walk';
import { FileDiscoveryService } from './file-discovery';

export type FolderScanProgress =
  /** `filesProcessed` counts the files since the last report. */
  | { filesFound: number; filesProcessed: number; currentPath: string }
  | { filesFound: number; subPhase: 'stat-check'; tracksChecked: number; totalTracksToCheck: number };

export interface FolderScanOptions {
  onProgress?: (progress: FolderScanProgress) => void;
  skipModificationCheck?: boolean;
}

type ScanOptions = FolderScanOptions & { cancelToken: ScanCancelToken };

interface RunningScan {
  folderId: number;
  cancelToken: ScanCancelToken;
  ended: Promise<unknown>;
}

const SCAN_FLUSH_THRESHOLD = 1000;
const REPORT_FILES = 100;
const REPORT_INTERVAL = 250;
const EXISTENCE_CHECKS = 50;
const STATUS_CHECKS = 15;
const STAT_TIMEOUT_MS = 2000;
/** File systems keep times of different fineness. */
const TIME_TOLERANCE = 1000;

/** Brings the stored tracks of a folder in line with the files on the disk. */
export class FolderScanner {
  private readonly running = new Set<RunningScan>();

  constructor(
    private readonly tracks: TrackRepository,
    private readonly discovery = new FileDiscoveryService(),
  ) {}

  /**
   * Yields the number of new tracks. Fails when the folder cannot be reached or a track cannot be stored. A scan that
   * is stopped keeps the tracks that it has added.
   */
  async scanFolder(folderId: number, folderPath: string, options: FolderScanOptions = {}): Promise<number> {
    const cancelToken = { cancelled: false };
    const work = this.scan(folderId, folderPath, { ...options, cancelToken });
    const scan = { folderId, cancelToken, ended: work.catch(() => undefined) };
    this.running.add(scan);
    try {
      return await work;
    } catch (error) {
      logger.error('Error scanning folder:', error);
      throw error;
    } finally {
      this.running.delete(scan);
    }
  }

  /** Stops the scans of one folder, or all, and resolves when they have ended. */
  async stopScans(folderId?: number): Promise<void> {
    const scans = [...this.running].filter((scan) => folderId === undefined || scan.folderId === folderId);
    for (const { cancelToken } of scans) cancelToken.cancelled = true;
    await Promise.all(scans.map(({ ended }) => ended));
  }

  private async scan(folderId: number, folderPath: string, options: ScanOptions): Promise<number> {
    const start = Date.now();
    logger.info(`⏱ scanFolder START: folder ${folderId} — ${folderPath}`);
    await access(folderPath).catch(() => {
      throw new Error(`Folder does not exist or is not accessible: ${folderPath}`);
    });
    const stored = await this.tracks.getTracksScanInfo(folderId);
    const files = new FoundFiles(this.tracks, folderId, stored, options);
    await this.discover(folderPath, files, options.cancelToken);
    if (options.cancelToken.cancelled) {
      logger.info('Folder scan cancelled after directory scan');
      return files.added;
    }
    files.report(folderPath);
    const changes = await this.compare(folderPath, stored, files, options);
    if (options.cancelToken.cancelled) {
      logger.info('Folder scan cancelled during track status updates');
      return files.added;
    }
    await this.store(changes);
    const counts = `files=${files.count}, newTracks=${files.added}, existing=${stored.length}`;
    const changed = `missing=${changes.missing.length}, modified=${changes.modified.length}`;
    logger.info(`⏱ scanFolder COMPLETE: ${Date.now() - start}ms total — ${counts}, ${changed}`);
    return files.added;
  }

  private async discover(folderPath: string, files: FoundFiles, cancelToken: ScanCancelToken): Promise<void> {
    const takePaths = async (paths: string[]) => {
      for (const path of paths) await files.accept(path);
    };
    const result = await this.discovery.discoverWithSpotlight(folderPath, takePaths, cancelToken);
    if (!result.ok) {
      logger.info(`Spotlight discovery not used (${result.reason}) — walking directory tree for ${folderPath}`);
      await walkDirectoryTree(folderPath, (path) => files.accept(path), cancelToken);
    }
    await files.flush();
  }

  private async compare(
    folderPath: string,
    stored: TrackScanInfo[],
    files: FoundFiles,
    { onProgress, skipModificationCheck, cancelToken }: ScanOptions,
  ): Promise<TrackChanges> {
    const found = stored.filter(({ filePath }) => files.has(filePath));
    const absent = stored.filter(({ filePath, isMissing }) => !isMissing && !files.has(filePath));
    const missing = await findMissing(folderPath, absent, cancelToken);
    const restored = found.filter(({ isMissing }) => isMissing);
    if (skipModificationCheck) {
      logger.info(`⏱ Skipping modification check for ${found.length} tracks (skipModificationCheck=true)`);
      return { missing, restored, modified: [] };
    }
    const modified = await findModified(found, cancelToken, (tracksChecked) =>
      onProgress?.({
        filesFound: files.count,
        subPhase: 'stat-check',
        tracksChecked,
        totalTracksToCheck: found.length,
      }),
    );
    return { missing, restored, modified };
  }

  private async store({ missing, restored, modified }: TrackChanges): Promise<void> {
    const ids = (tracks: TrackScanInfo[]) => tracks.map(({ id }) => id);
    await this.tracks.updateTracksMissingBulk(ids(missing), true);
    await this.tracks.updateTracksMissingBulk(ids(restored), false);
    // After the restored ones: a file that was edited while its drive was away is read again.
    await this.tracks.markUnread(ids(modified));
    if (modified.length > 0) logger.info(`Marked ${modified.length} tracks for rescan (file modified)`);
  }
}

interface TrackChanges {
  missing: TrackScanInfo[];
  restored: TrackScanInfo[];
  modified: TrackScanInfo[];
}

/** Only what is certainly gone is missing: not what could not be asked for, nor the files of a drive that dropped out. */
async function findMissing(folderPath: string, tracks: TrackScanInfo[], cancelToken: ScanCancelToken) {
  let failures = 0;
  const checked = await runWithConcurrency(
    tracks,
    async (track) => {
      if (cancelToken.cancelled) return [];
      try {
        await access(track.filePath);
        return [];
      } catch (error) {
        if (isNotFound(error)) return [track];
        failures += 1;
        return [];
      }
    },
    EXISTENCE_CHECKS,
  );
  if (failures > 0) logger.warn(`${failures}/${tracks.length} file existence checks had unexpected errors`);
  const isReachable = await access(folderPath).then(
    () => true,
    () => false,
  );
  return isReachable ? checked.flat() : [];
}

async function findModified(tracks: TrackScanInfo[], cancelToken: ScanCancelToken, report: (checked: number) => void) {
  const clock = new ReportClock();
  let checked = 0;
  let failures = 0;
  report(0);
  const modified = await runWithConcurrency(
    tracks,
    async (track) => {
      if (cancelToken.cancelled) return [];
      const status = await withTimeLimit(stat(track.filePath), STAT_TIMEOUT_MS, 'Stat timeout').catch(() => undefined);
      checked += 1;
      if (clock.isDue() || checked === tracks.length) report(checked);
      if (!status) failures += 1;
      const known = track.fileModifiedAt?.getTime() ?? 0;
      return status && Math.abs(status.mtimeMs - known) > TIME_TOLERANCE ? [track] : [];
    },
    STATUS_CHECKS,
  );
  if (failures > 0) logger.warn(`${failures}/${tracks.length} file stat checks failed`);
  return modified.flat();
}

/** The files that a scan comes across. Those that the library does not know go into it in groups. */
class FoundFiles {
  count = 0;
  added = 0;
  private readonly paths = new Set<string>();
  private readonly known: Set<string>;
  private buffer: string[] = [];
  private inserts = Promise.resolve();
  private reported = 0;
  private readonly clock = new ReportClock();

  constructor(
    private readonly tracks: TrackRepository,
    private readonly folderId: number,
    stored: TrackScanInfo[],
    private readonly options: ScanOptions,
  ) {
    this.known = new Set(stored.map(({ filePath }) => filePath));
  }

  has(path: string): boolean {
    return this.paths.has(path);
  }

  async accept(path: string): Promise<void> {
    if (this.paths.has(path)) return;
    this.paths.add(path);
    this.count += 1;
    if (!this.known.has(path)) this.buffer.push(path);
    if (this.buffer.length >= SCAN_FLUSH_THRESHOLD) await this.flush();
    if (this.count - this.reported < REPORT_FILES && !this.clock.isDue()) return;
    this.report(dirname(path));
    await giveWay();
  }

  /** One insert follows the other, and whoever has filled the buffer waits for its own. */
  flush(): Promise<void> {
    const paths = this.buffer;
    this.buffer = [];
    this.inserts = this.inserts.then(async () => {
      this.added += await this.tracks.addTracks(paths, this.folderId, this.options.cancelToken);
    });
    return this.inserts;
  }

  report(currentPath: string): void {
    const filesProcessed = this.count - this.reported;
    this.reported = this.count;
    if (filesProcessed > 0) this.options.onProgress?.({ filesFound: this.count, filesProcessed, currentPath });
  }
}

/** Keeps reports apart by a quarter of a second. */
class ReportClock {
  private last = Date.now();

  isDue(): boolean {
    const now = Date.now();
    if (now - this.last < REPORT_INTERVAL) return false;
    this.last = now;
    return true;
  }
}
