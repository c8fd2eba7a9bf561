import type { Worker } from 'node:worker_threads';
import type { DuplicateScanOptions, DuplicateScanOutcome, DuplicateScanProgress } from '../../../common/duplicates';
import { runInWorker } from '../../in-worker';
import { jobs, StoppedError, throttled } from '../../jobs';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import type { DuplicateScans, ScanOrder } from './duplicate-scans';
import { cancel, newTurn, type ScanStart } from './scan-thread';

/** Scans the library for duplicates on a thread of its own, one scan at a time. */
export class DuplicateScanner {
  readonly #scans: DuplicateScans;
  readonly #dbPath: string;
  #stop: AbortController | undefined;

  constructor(scans: DuplicateScans, dbPath: string) {
    this.#scans = scans;
    this.#dbPath = dbPath;
  }

  isCurrentlyScanning(): boolean {
    return this.#stop !== undefined;
  }

  /** Too late once a scan saves what it has found. */
  cancelScan(): void {
    if (!this.#stop) return;
    logger.info('Scan cancellation requested');
    this.#stop.abort(new StoppedError('The scan was cancelled.'));
  }

  /** Resolves when the scan has ended. One that fails or is cancelled leaves what the last one has found. */
  async scan(options: DuplicateScanOptions = {}): Promise<DuplicateScanOutcome> {
    if (this.#stop) throw new Error('Scan already in progress');
    this.#stop = new AbortController();
    try {
      return await jobs.run((signal) => this.#scan(options, signal), this.#stop.signal);
    } finally {
      this.#stop = undefined;
    }
  }

  async #scan(options: DuplicateScanOptions, signal: AbortSignal): Promise<DuplicateScanOutcome> {
    logger.info('Starting duplicate scan with options:', options);
    const order = this.#scans.begin(options);
    const report = throttled((progress: DuplicateScanProgress) =>
      sendToMainWindow('duplicates:scan-progress', progress),
    );
    try {
      const outcome = await this.#runOnThread(order, report, signal);
      logger.info(`Scan complete: ${outcome.groupsFound} groups found after ${outcome.totalComparisons} comparisons`);
      return outcome;
    } catch (error) {
      const message = error instanceof Error ? error.message : String(error);
      if (error instanceof StoppedError) this.#scans.withdraw(order.scanId);
      else this.#scans.fail(order.scanId, message);
      const counts = { totalTracks: 0, clustersProcessed: 0, totalClusters: 0, duplicatesFound: 0 };
      report({ stage: 'stopped', progress: 100, ...counts, message });
      throw error;
    } finally {
      report.flush();
    }
  }

  async #runOnThread(
    order: ScanOrder,
    onReport: (progress: DuplicateScanProgress) => void,
    signal: AbortSignal,
  ): Promise<DuplicateScanOutcome> {
    const turn = newTurn();
    let isCancelled = false;
    const stop = (worker: Worker) => {
      isCancelled = cancel(turn);
      if (isCancelled) void worker.terminate();
    };
    const data: ScanStart = { ...order, dbPath: this.#dbPath, turn };
    try {
      return await runInWorker({ script: 'duplicate-scan-worker', data, signal, onReport, stop });
    } catch (error) {
      throw isCancelled ? signal.reason : error;
    }
  }
}
