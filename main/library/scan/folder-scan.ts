import { access, lstat, readdir, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { runWithConcurrency } from '../../../common/concurrency';
import { Refusal } from '../../../common/refusal';
import { type AskDrive, askDriveOf } from '../../files/drive-calls';
import { isNotFound } from '../../files/not-found';
import { isOnlineOnly, needsDownload } from '../../files/online-only';
import { looseName } from '../../files/paths';
import { Jobs, jobs } from '../../jobs';
import { logger } from '../../logger';
import { giveWay } from '../../long-work';
import { withTimeLimit } from '../../time-limit';
import type { TrackRepository, TrackScanInfo } from '../tracks/track-repository';
import type { Drives } from '../volumes/drives';
import { type FileTaker, walkDirectoryTree } from './directory-walk';

export type FolderScanProgress =
  /** `filesProcessed` counts the files since the last report. */
  | { filesFound: number; filesProcessed: number; currentPath: string }
  | { filesFound: number; subPhase: 'stat-check'; tracksChecked: number; totalTracksToCheck: number };

interface FolderScanOptions {
  onProgress?: (progress: FolderScanProgress) => void;
  skipModificationCheck?: boolean;
  signal?: AbortSignal;
}

interface FolderScanResult {
  /** How many tracks are new. */
  added: number;
  /** Files and folders whose names are no text in UTF-8. The library cannot hold them. */
  misnamed: string[];
  /** How many new files are online only. Reading them would download them all. */
  onlineOnly: number;
}

/** What each piece of a scan needs: when to stop, and how to ask for files on a drive that may fall silent. */
interface ScanContext {
  signal: AbortSignal;
  ask: AskDrive;
}

type ScanOptions = FolderScanOptions & ScanContext;

const SCAN_FLUSH_THRESHOLD = 1000;
const REPORT_FILES = 100;
const REPORT_INTERVAL_MS = 250;
const EXISTENCE_CHECKS = 50;
const STATUS_CHECKS = 15;
const STAT_TIMEOUT_MS = 2000;
/** File systems keep times of different fineness. */
const TIME_TOLERANCE_MS = 1000;

/** Brings the stored tracks of a folder in line with the files on the disk. */
export class FolderScanner {
  readonly #tracks: TrackRepository;
  readonly #drives: Pick<Drives, 'isReplaced'>;
  /** The scans of each folder. */
  readonly #scans = new Map<number, Jobs>();

  constructor(tracks: TrackRepository, drives: Pick<Drives, 'isReplaced'>) {
    this.#tracks = tracks;
    this.#drives = drives;
  }

  /**
   * Fails when the folder cannot be reached or a track cannot be stored. A scan that is stopped keeps the tracks that it
   * has added.
   */
  async scanFolder(
    folderId: number,
    folderPath: string,
    { signal, ...options }: FolderScanOptions = {},
  ): Promise<FolderScanResult> {
    const scan = async (stop: AbortSignal) =>
      this.#scan(folderId, folderPath, { ...options, signal: stop, ask: await askDriveOf(folderPath) });
    return jobs.run((stop) => this.#scansOf(folderId).run(scan, stop), signal);
  }

  /** Stops the scans of one folder, and keeps others from starting until the work is done. */
  whileStopped<Result>(folderId: number, work: () => Promise<Result>): Promise<Result> {
    return this.#scansOf(folderId).whileStopped(work);
  }

  #scansOf(folderId: number): Jobs {
    const scans = this.#scans.get(folderId) ?? new Jobs();
    this.#scans.set(folderId, scans);
    return scans;
  }

  async #scan(folderId: number, folderPath: string, options: ScanOptions): Promise<FolderScanResult> {
    const start = Date.now();
    logger.info(`⏱ scanFolder START: folder ${folderId} — ${folderPath}`);
    if (await this.#drives.isReplaced(folderPath)) throw new Refusal('drive-away', { path: folderPath });
    await checkAccess(folderPath, options);
    const stored = await this.#tracks.getTracksScanInfo(folderId);
    const files = new FoundFiles(this.#tracks, folderId, stored, options);
    await walkDirectoryTree(folderPath, files, options);
    await files.flush();
    files.report(folderPath);
    const changes = await this.#compare(folderPath, stored, files, options);
    // Another drive can have taken the place of this one on the way.
    if (await this.#drives.isReplaced(folderPath)) throw new Refusal('drive-away', { path: folderPath });
    await this.#store(changes);
    const { added, misnamed, onlineOnly } = files;
    const counts = `files=${files.count}, newTracks=${added}, existing=${stored.length}`;
    const changed = `missing=${changes.missing.length}, modified=${changes.modified.length}`;
    logger.info(`⏱ scanFolder COMPLETE: ${Date.now() - start}ms total — ${counts}, ${changed}`);
    return { added, misnamed, onlineOnly };
  }

  async #compare(
    folderPath: string,
    stored: TrackScanInfo[],
    files: FoundFiles,
    { onProgress, skipModificationCheck, ...context }: ScanOptions,
  ): Promise<TrackChanges> {
    const found = stored.filter(({ filePath }) => files.has(filePath));
    const absent = stored.filter(({ filePath, isMissing }) => !isMissing && !files.has(filePath));
    const { missing, there } = await lookFor(absent, folderPath, context);
    await this.#tracks.renameTracks(await files.findRenamed(there));
    const restored = found.filter(({ isMissing }) => isMissing);
    if (skipModificationCheck) {
      logger.info(`⏱ Skipping modification check for ${found.length} tracks (skipModificationCheck=true)`);
      return { missing, restored, modified: [] };
    }
    // The others are still to be read. That can happen just now, and once is enough.
    const read = found.filter(({ fileModifiedAt }) => fileModifiedAt);
    const modified = await findModified(read, context, (tracksChecked) =>
      onProgress?.({
        filesFound: files.count,
        subPhase: 'stat-check',
        tracksChecked,
        totalTracksToCheck: read.length,
      }),
    );
    return { missing, restored, modified };
  }

  async #store({ missing, restored, modified }: TrackChanges): Promise<void> {
    const ids = (tracks: TrackScanInfo[]) => tracks.map(({ id }) => id);
    await this.#tracks.updateTracksMissingBulk(ids(missing), true);
    await this.#tracks.updateTracksMissingBulk(ids(restored), false);
    // After the restored ones: a file that was edited while its drive was away is read again.
    await this.#tracks.markUnread(ids(modified));
    if (modified.length > 0) logger.info(`Marked ${modified.length} tracks for rescan (file modified)`);
  }
}

/** macOS lets a folder be asked for whose files it keeps from the application. */
async function checkAccess(folderPath: string, { ask }: ScanContext): Promise<void> {
  try {
    await ask(() => readdir(folderPath));
  } catch (error) {
    const isForbidden = process.platform === 'darwin' && (error as NodeJS.ErrnoException).code === 'EPERM';
    if (isForbidden) throw new Refusal('folder-forbidden', { path: folderPath });
    throw new Refusal('folder-unreachable', { path: folderPath });
  }
}

interface TrackChanges {
  missing: TrackScanInfo[];
  restored: TrackScanInfo[];
  modified: TrackScanInfo[];
}

/** Only what is certainly gone is missing: not what could not be asked for, nor the files of a drive that dropped out. */
async function lookFor(tracks: TrackScanInfo[], folderPath: string, { signal, ask }: ScanContext) {
  let failures = 0;
  const there: TrackScanInfo[] = [];
  const missing: TrackScanInfo[] = [];
  await runWithConcurrency(
    tracks,
    async (track) => {
      signal.throwIfAborted();
      try {
        await ask(() => access(track.filePath));
        there.push(track);
      } catch (error) {
        if (isNotFound(error)) missing.push(track);
        else failures += 1;
      }
    },
    EXISTENCE_CHECKS,
  );
  if (failures > 0) logger.warn(`${failures}/${tracks.length} file existence checks had unexpected errors`);
  const isReachable = await ask(() => access(folderPath)).then(
    () => true,
    () => false,
  );
  return isReachable ? { missing, there } : { missing: [], there: [] };
}

async function findModified(tracks: TrackScanInfo[], { signal, ask }: ScanContext, report: (checked: number) => void) {
  const clock = new ReportClock();
  let checked = 0;
  let failures = 0;
  report(0);
  const modified = await runWithConcurrency(
    tracks,
    async (track) => {
      signal.throwIfAborted();
      const status = await withTimeLimit(
        ask(() => stat(track.filePath)),
        STAT_TIMEOUT_MS,
        'Stat timeout',
      ).catch(() => undefined);
      checked += 1;
      if (clock.isDue() || checked === tracks.length) report(checked);
      if (!status) failures += 1;
      const known = track.fileModifiedAt?.getTime() ?? 0;
      if (status && isOnlineOnly(track.filePath, status)) return [];
      return status && Math.abs(status.mtimeMs - known) > TIME_TOLERANCE_MS ? [track] : [];
    },
    STATUS_CHECKS,
  );
  if (failures > 0) logger.warn(`${failures}/${tracks.length} file stat checks failed`);
  return modified.flat();
}

/** The files that a scan comes across. Those that the library does not know go into it in groups. */
class FoundFiles implements FileTaker {
  count = 0;
  added = 0;
  onlineOnly = 0;
  readonly misnamed: string[] = [];
  readonly #tracks: TrackRepository;
  readonly #folderId: number;
  readonly #options: ScanOptions;
  readonly #paths = new Set<string>();
  readonly #known: Set<string>;
  readonly #clock = new ReportClock();
  #buffer: string[] = [];
  #inserts = Promise.resolve();
  #reported = 0;

  constructor(tracks: TrackRepository, folderId: number, stored: TrackScanInfo[], options: ScanOptions) {
    this.#tracks = tracks;
    this.#folderId = folderId;
    this.#options = options;
    this.#known = new Set(stored.map(({ filePath }) => filePath));
  }

  has(path: string): boolean {
    return this.#paths.has(path);
  }

  /**
   * Where a file can be asked for with any capitals, one that got others in its name still answers to the old name. Left
   * alone, it would be in the library twice, and go with whichever of the two is deleted.
   */
  async findRenamed(unlisted: TrackScanInfo[]): Promise<{ id: number; filePath: string }[]> {
    if (unlisted.length === 0) return [];
    const listed = new Map([...this.#paths].map((path) => [looseName(path), path]));
    const renamed = await runWithConcurrency(
      unlisted,
      async ({ id, filePath: oldPath }) => {
        this.#options.signal.throwIfAborted();
        const filePath = listed.get(looseName(oldPath));
        return filePath && (await this.#isOneFile(oldPath, filePath)) ? [{ id, filePath }] : [];
      },
      EXISTENCE_CHECKS,
    );
    return renamed.flat();
  }

  async #isOneFile(...paths: [string, string]): Promise<boolean> {
    try {
      const [one, other] = await Promise.all(
        paths.map((path) => this.#options.ask(() => lstat(path, { bigint: true }))),
      );
      return one?.ino === other?.ino && one?.dev === other?.dev;
    } catch {
      // It has just gone, or its drive has. The next scan finds out.
      return false;
    }
  }

  async accept(path: string): Promise<void> {
    if (this.#paths.has(path)) return;
    this.#paths.add(path);
    this.count += 1;
    if (!this.#known.has(path)) {
      if (await needsDownload(path)) this.onlineOnly += 1;
      else this.#buffer.push(path);
    }
    if (this.#buffer.length >= SCAN_FLUSH_THRESHOLD) await this.flush();
    if (this.count - this.#reported < REPORT_FILES && !this.#clock.isDue()) return;
    this.report(dirname(path));
    await giveWay();
  }

  refuse(path: string): void {
    logger.warn(`The name of this file or folder is no text in UTF-8: ${path}`);
    this.misnamed.push(path);
  }

  /** One insert follows the other, and whoever has filled the buffer waits for its own. */
  flush(): Promise<void> {
    const paths = this.#buffer;
    this.#buffer = [];
    this.#inserts = this.#inserts.then(async () => {
      this.added += await this.#tracks.addTracks(paths, this.#folderId, this.#options.signal);
    });
    return this.#inserts;
  }

  report(currentPath: string): void {
    const filesProcessed = this.count - this.#reported;
    this.#reported = this.count;
    if (filesProcessed > 0) this.#options.onProgress?.({ filesFound: this.count, filesProcessed, currentPath });
  }
}

/** Keeps reports apart by a quarter of a second. */
class ReportClock {
  #last = Date.now();

  isDue(): boolean {
    const now = Date.now();
    if (now - this.#last < REPORT_INTERVAL_MS) return false;
    this.#last = now;
    return true;
  }
}
