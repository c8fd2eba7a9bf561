import type { DuplicateScanOptions, DuplicateScanOutcome, DuplicateScanProgress } from '../../../common/duplicates';
import { messageOf } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { runInWorker } from '../../in-worker';
import { jobs, StoppedError, throttled } from '../../jobs';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import type { DuplicateScans } from './duplicate-scans';
import { cancel, isSaving, newTurn, type ScanStart } from './scan-thread';

/** Scans the library for duplicates on a thread of its own, one scan at a time. */
export class DuplicateScanner {
  readonly #scans: DuplicateScans;
  readonly #dbPath: string;
  #running: { turn: Int32Array; stop: AbortController } | undefined;

  constructor(scans: DuplicateScans, dbPath: string) {
    this.#scans = scans;
    this.#dbPath = dbPath;
  }

  isCurrentlyScanning(): boolean {
    return this.#running !== undefined;
  }

  /** Too late once a scan saves what it has found. */
  cancelScan(): void {
    if (!this.#running || !cancel(this.#running.turn)) return;
    logger.info('Scan cancellation requested');
    this.#running.stop.abort(new StoppedError('scan-cancelled'));
  }

  /** Resolves when the scan has ended. One that fails or is cancelled leaves what the last one has found. */
  async scan(options: DuplicateScanOptions = {}): Promise<DuplicateScanOutcome> {
    if (this.#running) throw new Refusal('scan-running');
    const running = { turn: newTurn(), stop: new AbortController() };
    this.#running = running;
    try {
      return await jobs.run((signal) => this.#scan(options, running.turn, signal), running.stop.signal);
    } finally {
      this.#running = undefined;
    }
  }

  async #scan(options: DuplicateScanOptions, turn: Int32Array, signal: AbortSignal): Promise<DuplicateScanOutcome> {
    logger.info('Starting duplicate scan with options:', options);
    const order = this.#scans.begin(options);
    const data: ScanStart = { ...order, dbPath: this.#dbPath, turn };
    const onReport = throttled((progress: DuplicateScanProgress) =>
      sendToMainWindow('duplicates:scan-progress', progress),
    );
    try {
      const outcome: DuplicateScanOutcome = await runInWorker({
        script: 'duplicate-scan-worker',
        data,
        signal,
        onReport,
      });
      logger.info(`Scan complete: ${outcome.groupsFound} groups found after ${outcome.totalComparisons} comparisons`);
      return outcome;
    } catch (error) {
      const message = messageOf(error);
      // With the row of a scan, all that it has saved would go.
      if (error instanceof StoppedError && !isSaving(turn)) this.#scans.withdraw(order.scanId);
      else this.#scans.fail(order.scanId, message);
      const counts = { totalTracks: 0, clustersProcessed: 0, totalClusters: 0, duplicatesFound: 0 };
      onReport({ stage: 'stopped', progress: 100, ...counts, message });
      throw error;
    } finally {
      onReport.flush();
    }
  }
}
