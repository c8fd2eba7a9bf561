import type { SqlQueryRunner } from '../database/worker/database-worker-service';
import { inBackground } from '../in-background';
import type { LibraryScan } from '../library/scan/library-scan';
import { logger } from '../logger';
import type { DuplicateScanner } from './scan/duplicate-scanner';
import type { DuplicateScans } from './scan/duplicate-scans';

const FIRST_SCAN_MS = 30_000;
const AUTO_SCAN_INTERVAL_MS = 12 * 60 * 60_000;
/** A scan ends some time after its timer. The next timer must not find it too young for that, and leave out its turn. */
const LONGEST_SCAN_MS = 10 * 60_000;
const DUPLICATE_SCAN_COOLDOWN_MS = 10_000;
const LARGEST_HEAP_MB = 1500;
const MB = 1024 * 1024;

interface Collaborators {
  scans: Pick<DuplicateScans, 'findLastCompletion'>;
  scanner: Pick<DuplicateScanner, 'isCurrentlyScanning' | 'scan'>;
  libraryScan: Pick<LibraryScan, 'isLibraryScanningActive'>;
  worker: SqlQueryRunner;
}

/** Scans for duplicates without being asked: now and then, and when other work has changed what there is to find. */
export class ScanSchedule {
  readonly #with: Collaborators;
  #timers: NodeJS.Timeout[] = [];
  #lastTriggerMs = Number.NEGATIVE_INFINITY;
  #postponed: NodeJS.Timeout | undefined;

  constructor(collaborators: Collaborators) {
    this.#with = collaborators;
  }

  start(): void {
    const scan = () => inBackground('scanning for duplicates', () => this.performAutoScan());
    this.#timers = [setTimeout(scan, FIRST_SCAN_MS).unref(), setInterval(scan, AUTO_SCAN_INTERVAL_MS).unref()];
    logger.info('Auto-scan scheduled: first scan in 30 seconds, then every 12 hours');
  }

  stop(): void {
    for (const timer of [...this.#timers, this.#postponed]) clearTimeout(timer);
  }

  async performAutoScan(): Promise<void> {
    const obstacle = await this.#findObstacle();
    if (obstacle) {
      logger.info(`Auto-scan skipped: ${obstacle}`);
      return;
    }
    logger.info('Starting automatic duplicate scan');
    await this.#with.scanner.scan();
    logger.info('Auto-scan completed successfully');
  }

  /**
   * After other work. Several pieces of it can end at once: the first is followed by a scan now, and all others by one
   * more scan, since they may have brought what the first scan has not seen.
   */
  async triggerDuplicateScan(reason: string): Promise<void> {
    const restMs = this.#lastTriggerMs + DUPLICATE_SCAN_COOLDOWN_MS - performance.now();
    if (restMs > 0 || this.#with.scanner.isCurrentlyScanning()) {
      logger.info(`Duplicate scan postponed (${reason}): the last one has only begun`);
      this.#postpone(reason, Math.max(restMs, DUPLICATE_SCAN_COOLDOWN_MS / 2));
      return;
    }
    this.#lastTriggerMs = performance.now();
    logger.info(`Triggering duplicate scan (reason: ${reason})`);
    await this.#with.scanner.scan();
    logger.info(`Duplicate scan completed (reason: ${reason})`);
  }

  #postpone(reason: string, delayMs: number): void {
    if (this.#postponed) return;
    this.#postponed = setTimeout(() => {
      this.#postponed = undefined;
      inBackground('scanning for duplicates', () => this.triggerDuplicateScan(reason));
    }, delayMs).unref();
  }

  async #findObstacle(): Promise<string | undefined> {
    const { scanner, libraryScan } = this.#with;
    if (scanner.isCurrentlyScanning()) return 'scan already in progress';
    if (libraryScan.isLibraryScanningActive()) return 'library scan in progress';
    if (!this.#isScanDue()) return 'recent scan exists (< 12 hours old)';
    const usedMb = Math.round(process.memoryUsage().heapUsed / MB);
    if (usedMb > LARGEST_HEAP_MB) return `heap usage too high (${usedMb}MB)`;
    // Nobody knows when those on a drive that is away can be read.
    const [counts] = await this.#with.worker.query<{ total: number; unread: number }>(
      `SELECT count(*) AS total, count(*) FILTER (WHERE scannedAt IS NULL AND v.isOnline IS NOT 0) AS unread FROM tracks
      LEFT JOIN folders f ON f.id = folderId LEFT JOIN volumes v ON v.id = volumeId
      WHERE +isMissing = 0 AND +isDeleted = 0`,
    );
    const { total = 0, unread = 0 } = counts ?? {};
    if (total === 0) return 'no tracks in library';
    return unread > 0 ? `${unread} tracks have not been scanned for metadata yet` : undefined;
  }

  #isScanDue(): boolean {
    const last = this.#with.scans.findLastCompletion();
    // One of the future ended before the clock was set back.
    return !last || Math.abs(Date.now() - last.getTime()) >= AUTO_SCAN_INTERVAL_MS - LONGEST_SCAN_MS;
  }
}
