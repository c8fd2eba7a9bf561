import { setTimeout as delay } from 'node:timers/promises';
import type { DjProgramSlug, DjSyncProgress } from '../../../common/dj';
import type { DjAppSyncResult, DjSingleTrackSyncResult, DjSyncResult } from '../../../common/dj-sync';
import { messageOf } from '../../../common/failures';
import type { DataSource } from '../../database/data-source';
import { addBreadcrumb } from '../../diagnostics/breadcrumbs';
import { inBackground } from '../../in-background';
import { jobs, StoppedError } from '../../jobs';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import { createEmptyAggregatedResult } from './aggregated-result';
import type { ReportProgress } from './program-sync';
import { type HistoryImportResult, type SyncCollaborators, SyncJobs } from './sync-jobs';

interface DjSyncStatus {
  /** A full sync, an incremental one or an import of plays is under way. */
  isRunning: boolean;
  lastSyncAt: Date | null;
  lastSyncResult: DjSyncResult | null;
  /** With the percentage of the library that is being read. */
  currentProgress: DjSyncProgress | null;
}

const SYNC_INTERVAL_MS = 300_000;
const STOP_LIMIT_MS = 5000;

/** Decides when the libraries of the DJ programs are read, and tells the window of it. One job runs at a time. */
export class DjSyncService {
  readonly #jobs: SyncJobs;
  readonly #db: DataSource;
  readonly #status: DjSyncStatus = {
    isRunning: false,
    lastSyncAt: null,
    lastSyncResult: null,
    currentProgress: null,
  };
  readonly #pending = new Set<Promise<unknown>>();
  /** The last job that runs alone. It never rejects. */
  #current: Promise<unknown> = Promise.resolve();
  #next: Promise<DjSyncResult> | undefined;
  #report: ReportProgress | undefined;
  #timer: NodeJS.Timeout | undefined;
  #isShuttingDown = false;
  /** The library was emptied, and no scan has ended since. */
  #lacksPlays = false;

  constructor(collaborators: SyncCollaborators) {
    this.#jobs = new SyncJobs(collaborators);
    this.#db = collaborators.db;
  }

  getStatus(): DjSyncStatus {
    return { ...this.#status };
  }

  /** Who gets every report, with the percentage of the whole job. */
  setProgressCallback(report: ReportProgress): void {
    this.#report = report;
  }

  start({ skipBootSync = false, skipBackgroundSync = false } = {}): void {
    logger.info('DJ Sync Service starting...');
    this.#isShuttingDown = false;
    if (!skipBootSync) this.#trackOperation('syncing the DJ programs on boot', () => this.#syncOnBoot());
    if (!skipBackgroundSync) this.startBackgroundSync();
    logger.info('DJ Sync Service started');
  }

  async #syncOnBoot(): Promise<void> {
    try {
      await this.runFullSync();
    } catch (error) {
      sendToMainWindow('dj:sync:error', { message: `DJ sync failed: ${messageOf(error)}`, timestamp: now() });
      throw error;
    }
  }

  /** Waits a while for what runs, which goes on if it takes longer. */
  async stop(timeoutMs = STOP_LIMIT_MS): Promise<void> {
    logger.info('DJ Sync Service stopping...');
    this.#isShuttingDown = true;
    clearInterval(this.#timer);
    if (this.#pending.size > 0) {
      logger.info(`Waiting for ${this.#pending.size} pending operation(s)...`);
      await Promise.race([Promise.allSettled(this.#pending), delay(timeoutMs, undefined, { ref: false })]);
    }
    this.#report = undefined;
    logger.info('DJ Sync Service stopped');
  }

  startBackgroundSync(): void {
    clearInterval(this.#timer);
    const look = () => this.#trackOperation('syncing the DJ programs in the background', () => this.#syncChanges());
    this.#timer = setInterval(look, SYNC_INTERVAL_MS);
    logger.info(`Background sync scheduled every ${SYNC_INTERVAL_MS / 1000}s`);
  }

  async #syncChanges(): Promise<void> {
    if (this.#isShuttingDown) return;
    addBreadcrumb('dj-sync', 'background-sync-tick');
    try {
      const { tracksFound, tracksMatched } = await this.runIncrementalSync();
      addBreadcrumb('dj-sync', 'background-sync-complete', { tracksFound, tracksMatched });
    } catch (error) {
      addBreadcrumb('dj-sync', 'background-sync-error', { message: messageOf(error) });
      if (error instanceof StoppedError) throw error;
      logger.debug('Background sync error:', error);
    }
    await this.runHistoryImport();
  }

  #trackOperation(doing: string, work: () => Promise<unknown>): void {
    inBackground(doing, async () => {
      const operation = work();
      this.#pending.add(operation);
      await operation.finally(() => this.#pending.delete(operation));
    });
  }

  /** Everything in all libraries. While another job runs, the answer is the last result. */
  async runFullSync(): Promise<DjSyncResult> {
    if (this.#status.isRunning) {
      logger.warn('Sync already in progress, skipping');
      return this.#lastResult;
    }
    return this.#runAlone(async (signal) => {
      const say = (stage: DjSyncProgress['stage'], progress: number, message: string, tracks = 0, crates = 0) => {
        const counts = { tracksProcessed: tracks, cratesProcessed: crates };
        this.#status.currentProgress = { djApp: 'serato', stage, progress, ...counts, message };
      };
      say('detecting', 0, 'Starting sync...');
      try {
        const forward = this.#forwardAppProgress.bind(this);
        const result = await this.#jobs.syncAll(signal, forward);
        this.#remember(result);
        say('complete', 100, 'Sync complete', result.tracksMatched, result.cratesImported);
        logger.info('Full DJ sync completed:', result);
        const { cuePointsImported, loopsImported, duration } = result;
        if (cuePointsImported > 0)
          sendToMainWindow('dj:sync:complete', { cuePointsImported, loopsImported, duration, timestamp: now() });
        return result;
      } catch (error) {
        if (error instanceof StoppedError) throw error;
        logger.error('Full DJ sync failed:', error);
        return { ...createEmptyAggregatedResult(), errors: [`Sync failed: ${messageOf(error)}`] };
      }
    });
  }

  /** Waits for a job that runs now: it may not have seen the latest tracks of the library. */
  runFullSyncInTurn(): Promise<DjSyncResult> {
    this.#next ??= this.#runFullSyncWhenFree();
    return this.#next;
  }

  async #runFullSyncWhenFree(): Promise<DjSyncResult> {
    do await this.#current;
    while (this.#status.isRunning);
    this.#next = undefined;
    const result = await this.runFullSync();
    if (this.#lacksPlays) this.#trackOperation('reading all plays again', () => this.runHistoryImport());
    this.#lacksPlays = false;
    return result;
  }

  /** For when the library was emptied: the plays come back with the first scan, not with the next look for changes. */
  forgetPlays(): void {
    this.#lacksPlays = true;
  }

  /** Only what has changed since the last time. */
  async runIncrementalSync(): Promise<DjSyncResult> {
    if (this.#status.isRunning) {
      logger.debug('Sync already in progress, skipping incremental');
      return this.#lastResult;
    }
    return this.#runAlone(async (signal) => {
      const { result, isChanged } = await this.#jobs.syncChanges(signal);
      if (isChanged) {
        logger.info('Incremental DJ sync completed:', result);
        this.#remember(result);
      }
      return result;
    });
  }

  async runHistoryImport(): Promise<HistoryImportResult> {
    if (this.#status.isRunning) {
      logger.debug('Sync already in progress, skipping history import');
      return { historyEntriesImported: 0, errors: [] };
    }
    const start = Date.now();
    let historyEntriesImported = 0;
    try {
      return await this.#runAlone(async (signal) => {
        const result = await this.#jobs.importHistory(signal, (progress) => {
          this.#status.currentProgress = progress;
          this.#report?.(progress);
        });
        historyEntriesImported = result.historyEntriesImported;
        return result;
      });
    } catch (error) {
      if (error instanceof StoppedError) throw error;
      logger.error('DJ history import failed:', error);
      return { historyEntriesImported, errors: [`History import failed: ${messageOf(error)}`] };
    } finally {
      // The window shows that plays are being imported until it hears this.
      const duration = Date.now() - start;
      sendToMainWindow('dj:history:sync-complete', { historyEntriesImported, duration, timestamp: now() });
    }
  }

  /** For the player's editor, which does not wait for other jobs. */
  async syncSingleTrack(trackId: number, filePath: string): Promise<DjSingleTrackSyncResult> {
    return jobs.run((signal) => this.#jobs.syncSingleTrack(trackId, filePath, signal));
  }

  /** One program alone. It changes neither the status nor the last result. */
  async syncProgram(slug: DjProgramSlug, report: ReportProgress): Promise<DjAppSyncResult> {
    return this.#tellOfNews(() => jobs.run((signal) => this.#jobs.syncOne(slug, signal, report)));
  }

  get #lastResult(): DjSyncResult {
    return this.#status.lastSyncResult ?? createEmptyAggregatedResult();
  }

  async #runAlone<Result>(work: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
    this.#status.isRunning = true;
    try {
      const job = this.#tellOfNews(() => jobs.run(work));
      this.#current = Promise.allSettled([job]);
      return await job;
    } finally {
      this.#status.isRunning = false;
    }
  }

  /** The window loads its tracks again, but only when another thread has written to the library meanwhile. */
  async #tellOfNews<Result>(work: () => Promise<Result>): Promise<Result> {
    const version = () => this.#db.handle.pragma('data_version', { simple: true });
    const before = version();
    try {
      return await work();
    } finally {
      if (version() !== before) sendToMainWindow('dj:library-changed');
    }
  }

  #remember(result: DjSyncResult): void {
    this.#status.lastSyncAt = new Date();
    this.#status.lastSyncResult = result;
  }

  /** The libraries that are read in one job share its hundred percent. */
  #forwardAppProgress(progress: DjSyncProgress, index: number, total: number): void {
    this.#status.currentProgress = progress;
    const overall = Math.min(100, Math.round(((index + progress.progress / 100) / total) * 100));
    this.#report?.({ ...progress, progress: overall });
  }
}

const now = () => new Date().toISOString();
