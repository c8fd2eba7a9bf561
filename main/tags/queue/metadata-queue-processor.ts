import { dirname } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import type { Reason } from '../../../common/failures';
import { FILE_NOT_FOUND, type MetadataQueueStatus } from '../../../common/tags';
import type { Track } from '../../database/tables/library';
import { addBreadcrumb } from '../../diagnostics/breadcrumbs';
import type { DjHandOver } from '../../dj/hand-over/dj-hand-over';
import { askDrive } from '../../files/drive-calls';
import { removeLeftoversIn } from '../../files/leftovers';
import { inBackground } from '../../in-background';
import { jobs, StoppedError, throttled } from '../../jobs';
import type { TrackRepository } from '../../library/tracks/track-repository';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import { NAMED_FILES, type QueuedChange, type QueuedChanges, type QueueFigures } from './queued-changes';
import type { TrackWriter } from './track-writer';

interface Collaborators {
  changes: QueuedChanges;
  handOver: Pick<DjHandOver, 'run'>;
  tracks: Pick<TrackRepository, 'getTrackById'>;
  writer: Pick<TrackWriter, 'write'>;
  /** How long the computer is left to others between two files. */
  pauseMs?: number;
}

const PAUSE_MS = 100;
/** After the first failure, the second and so on. The last one is for good, until the next start. */
const RETRY_DELAYS_MS = [1000, 10_000, 60_000, 300_000];
/** While everything has to stand still. */
const BLOCKED_DELAY_MS = 3000;
const BREADCRUMB_FILES = 100;
/** A report names every track that waits. With ten thousands of them, ten reports a second keep two processes busy. */
const REPORT_INTERVAL_MS = 500;
const NOT_FOUND = { lastError: FILE_NOT_FOUND, lastReason: { key: 'file-not-found' } satisfies Reason };

/** Writes changed tags into their files, one file after another. */
export class MetadataQueueProcessor {
  readonly #changes: QueuedChanges;
  readonly #handOver: Pick<DjHandOver, 'run'>;
  readonly #tracks: Collaborators['tracks'];
  readonly #writer: Collaborators['writer'];
  readonly #pauseMs: number;
  readonly #report = throttled((currentFile: string | null) => {
    // The last one can come when the database is closed.
    if (this.#isRunning) sendToMainWindow('metadata-queue:progress', { ...this.getQueueStatus(), currentFile });
  }, REPORT_INTERVAL_MS);

  #isRunning = false;
  #isPaused = false;
  /** From the start, or from a change on, until there is nothing left to write. */
  #isActive = false;
  /** The work under way. */
  #pass: Promise<void> | undefined;
  /** Nothing when the database has to be asked again. */
  #figures: QueueFigures | undefined;
  /** Tracks whose drive is not there. They wait until one returns. */
  readonly #away = new Set<number>();
  /** The changes that were lost with the files of these tracks. The user is told of them until the application ends. */
  readonly #lost = new Map<number, { filePath: string; changes: QueuedChange[] }>();
  /** When the next try of a track is due. */
  readonly #retries = new Map<number, { filePath: string; dueMs: number }>();
  #retryTimer: NodeJS.Timeout | undefined;

  constructor({ changes, handOver, tracks, writer, pauseMs = PAUSE_MS }: Collaborators) {
    this.#changes = changes;
    this.#handOver = handOver;
    this.#tracks = tracks;
    this.#writer = writer;
    this.#pauseMs = pauseMs;
  }

  get isActive(): boolean {
    return this.#isActive;
  }

  get isPaused(): boolean {
    return this.#isPaused;
  }

  start(): void {
    if (this.#isRunning) return;
    this.#isRunning = true;
    this.#retries.clear();
    this.#away.clear();
    const interrupted = this.#changes.resetInterrupted();
    this.#changes.retryFailed();
    inBackground('removing copies of interrupted writes', async () => {
      for (const folder of new Set(interrupted.map((path) => dirname(path))))
        await askDrive(folder, () => removeLeftoversIn(folder));
    });
    logger.info('[MetadataQueue] Processor started');
    this.enqueueChanges();
  }

  /** Ends when the file that is being written is done. */
  async stop(): Promise<void> {
    this.#isRunning = false;
    clearTimeout(this.#retryTimer);
    await this.#pass;
    this.#isActive = false;
    // What the application had no time to finish.
    this.#changes.resetInterrupted();
    logger.info('[MetadataQueue] Processor stopped');
  }

  pause(): void {
    this.#isPaused = true;
    logger.info('[MetadataQueue] Paused');
    this.#report(null);
  }

  resume(): void {
    this.#isPaused = false;
    logger.info('[MetadataQueue] Resumed');
    this.#begin();
  }

  /** Lets the file that is being written be finished, and keeps others from being begun until the work is done. */
  async whilePaused<Result>(work: () => Promise<Result>): Promise<Result> {
    const wasPaused = this.#isPaused;
    if (!wasPaused) this.pause();
    try {
      await this.#pass;
      return await work();
    } finally {
      if (!wasPaused) this.resume();
    }
  }

  /** To be called after changes were logged. */
  enqueueChanges(): void {
    this.#figures = undefined;
    // Nothing else tells the user that they wait.
    if (this.#isPaused) this.#report(null);
    this.#begin();
  }

  /** For when the library was emptied: the next tracks have the numbers of these. */
  forgetTracks(): void {
    this.#away.clear();
    this.#lost.clear();
    this.#retries.clear();
    this.#figures = undefined;
    this.#report(null);
  }

  /** For when files have returned. Resolves when nothing is left to write, or when nothing is to be written now. */
  async writeAll(): Promise<void> {
    this.#away.clear();
    this.enqueueChanges();
    while (this.#pass) await this.#pass;
  }

  /** Writes what waits for the files of a folder, before all others and without a pause. */
  async writeFolder(folderId: number, signal: AbortSignal): Promise<void> {
    this.#changes.retryFailed(folderId);
    if (this.#changes.findWaitingTracks(folderId).length === 0) return;
    await this.whilePaused(async () => {
      for (const { id, filePath } of this.#changes.findWaitingTracks(folderId)) {
        signal.throwIfAborted();
        await this.#writer.write(id, filePath, this.#changes.getPending(id));
      }
      this.#figures = undefined;
    });
    await this.#handOver.run();
  }

  getQueueStatus(): MetadataQueueStatus {
    const { pending, failedChanges, failedFiles, failedPaths, newestFailedId, lastError, lastReason } = this.#count();
    const lost = [...this.#lost.values()].reverse();
    const lostChanges = lost.reduce((sum, { changes }) => sum + changes.length, 0);
    return {
      pendingFiles: pending.size,
      pendingChanges: [...pending.values()].reduce((sum, changes) => sum + changes, 0),
      failedChanges: failedChanges + lostChanges,
      failedFiles: failedFiles + lost.length,
      failedPaths: [...failedPaths, ...lost.slice(0, NAMED_FILES).map(pathOf)].slice(0, NAMED_FILES),
      newestFailedId: lost.reduce((newest, { changes }) => Math.max(newest, newestOf(changes)), newestFailedId),
      retriedPaths: [...this.#retries.values()].slice(0, NAMED_FILES).map(pathOf),
      currentFile: null,
      isPaused: this.#isPaused,
      isProcessing: this.#isActive && !this.#isPaused,
      pendingTrackIds: [...pending.keys()],
      ...(lastError === null && lostChanges > 0 ? NOT_FOUND : { lastError, lastReason }),
    };
  }

  #count(): QueueFigures {
    if (!this.#figures) {
      this.#figures = this.#changes.count();
      for (const trackId of this.#away) this.#figures.pending.delete(trackId);
    }
    return this.#figures;
  }

  #begin(): void {
    if (!this.#isRunning || this.#isPaused || this.#pass) return;
    clearTimeout(this.#retryTimer);
    this.#isActive = true;
    this.#pass = this.#run();
  }

  /** Never fails, so that everybody can wait for it. */
  async #run(): Promise<void> {
    let nextMs: number | undefined;
    try {
      await jobs.run((signal) => this.#writeAll(signal));
      nextMs = this.#nextTurnMs();
    } catch (error) {
      if (!(error instanceof StoppedError)) logger.error('[MetadataQueue] Loop error:', error);
      this.#figures = undefined;
      nextMs = BLOCKED_DELAY_MS;
    }
    this.#pass = undefined;
    // More can have come in at the very end.
    if (nextMs === 0) this.#begin();
    else if (nextMs && this.#isRunning) this.#retryTimer = setTimeout(() => this.#begin(), nextMs).unref();
    if (!this.#isPaused) this.#isActive = this.#pass !== undefined;
    this.#report(null);
    if (!this.#isActive) this.#report.flush();
  }

  async #writeAll(signal: AbortSignal): Promise<void> {
    const queueSize = this.#count().pending.size;
    if (queueSize > 0) addBreadcrumb('metadata-queue', 'batch-start', { queueSize });
    let filesProcessed = 0;
    while (this.#nextTurnMs() === 0 && this.#isRunning && !this.#isPaused && !signal.aborted) {
      await this.#writeNext();
      filesProcessed += 1;
      if (filesProcessed % BREADCRUMB_FILES === 0) addBreadcrumb('metadata-queue', 'processing', { filesProcessed });
      await delay(this.#pauseMs);
    }
    if (filesProcessed > 0) await this.#handOver.run();
    if (queueSize > 0) addBreadcrumb('metadata-queue', 'batch-end', { filesProcessed });
  }

  async #writeNext(): Promise<void> {
    const figures = this.#count();
    const trackId = this.#findNext()?.trackId ?? 0;
    const track = this.#tracks.getTrackById(trackId);
    const changes = this.#changes.getPending(trackId);
    if (track && changes.length > 0) {
      this.#report(track.filePath);
      const outcome = await this.#writer.write(trackId, track.filePath, changes);
      // Where changes came in meanwhile, they were counted without these.
      if (outcome !== 'done' && this.#figures !== figures) this.#figures = undefined;
      if (outcome === 'moved') {
        this.#figures = undefined;
        return;
      }
      if (outcome === 'away') this.#away.add(trackId);
      if (outcome === 'gone') this.#lost.set(trackId, { filePath: track.filePath, changes });
      else this.#lost.delete(trackId);
      if (typeof outcome === 'object') {
        figures.lastError = outcome.error;
        figures.lastReason = outcome.reason ?? null;
        if (this.#isTriedAgain(track, changes)) return;
        figures.failedChanges += changes.length;
        figures.failedFiles += 1;
        figures.failedPaths = [...new Set([track.filePath, ...figures.failedPaths])].slice(0, NAMED_FILES);
        figures.newestFailedId = Math.max(figures.newestFailedId, newestOf(changes));
      }
    }
    figures.pending.delete(trackId);
    // Once no file waits for another try, the last error is out of date. Counting a long queue takes too long to do it
    // for each of them.
    if (this.#retries.delete(trackId) && this.#retries.size === 0) this.#figures = undefined;
    this.#report(null);
  }

  #isTriedAgain({ id, filePath }: Track, changes: QueuedChange[]): boolean {
    const failures = Math.min(...changes.map(({ writeAttempts }) => writeAttempts));
    const delayMs = RETRY_DELAYS_MS[failures];
    if (delayMs !== undefined) this.#retries.set(id, { filePath, dueMs: performance.now() + delayMs });
    return delayMs !== undefined;
  }

  /** Nothing when no file waits for its turn. */
  #nextTurnMs(): number | undefined {
    const next = this.#findNext();
    return next && Math.max(0, next.dueMs - performance.now());
  }

  /** The first one that is due, or the one that will be next. */
  #findNext(): { trackId: number; dueMs: number } | undefined {
    let next: { trackId: number; dueMs: number } | undefined;
    for (const trackId of this.#count().pending.keys()) {
      const dueMs = this.#retries.get(trackId)?.dueMs ?? 0;
      if (!next || dueMs < next.dueMs) next = { trackId, dueMs };
      if (next.dueMs === 0) break;
    }
    return next;
  }
}

const pathOf = ({ filePath }: { filePath: string }) => filePath;

/** Changes come in the order in which they were made. */
const newestOf = (changes: QueuedChange[]) => changes.at(-1)?.id ?? 0;
