import { stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import type {
  AudioAnalysisRequest,
  AudioAnalysisResult,
  AudioEngineProgress,
  AudioEngineStatus,
} from '../../common/audio';
import type { AudioEngineJob } from '../../common/audio-engine';
import { messageOf } from '../../common/failures';
import { desktopShell, type HiddenPage } from '../../platform/desktop-shell';
import { builtFile } from '../built-file';
import { askDrive } from '../files/drive-calls';
import { inBackground } from '../in-background';
import { serveSong } from '../library/audio/library-audio';
import { logger } from '../logger';
import { sendToMainWindow } from '../shell/main-window';
import { validateAudioFilePath } from './analysable-path';
import { AnalysisJob, failedResult } from './analysis-job';

const MAX_CONCURRENT = 3;
const MAX_ANALYSIS_FILE_BYTES = 500 * 1024 * 1024;
const ANALYSIS_JOB_TIMEOUT_MS = 5 * 60_000;
/** Decoding takes the page some 50 MB for each minute of sound. */
const MAX_ANALYSIS_SECONDS = 65 * 60;
/** Up to this length, songs are decoded side by side. */
const MAX_SHARED_SECONDS = 10 * 60;

/** After a song, the page holds on to some 200 MB. */
const IDLE_MS = 5 * 60_000;

/** The jobs for the hidden page that analyses songs. The page is there as long as there is something to do. */
export class AudioEngineManager {
  #isDestroyed = false;
  #isReady = false;
  #page: Promise<HiddenPage> | undefined;
  #waiting: AnalysisJob[] = [];
  /** By their ids. A job that was cancelled stays here until the page is done with it, since it takes up memory there. */
  readonly #running = new Map<string, AnalysisJob>();
  #completedCount = 0;
  #idleTimer: NodeJS.Timeout | undefined;
  readonly #getDuration: (filePath: string) => number | undefined;

  /** `getDuration` tells how many seconds a song lasts, where the library knows it. */
  constructor(getDuration: (filePath: string) => number | undefined) {
    this.#getDuration = getDuration;
  }

  async submitJob(request: AudioAnalysisRequest): Promise<AudioAnalysisResult> {
    const { jobId, filePath, priority } = request;
    if (this.#isDestroyed) return failedResult(jobId, 'Audio engine is not initialized');
    if (!validateAudioFilePath(filePath)) return failedResult(jobId, 'Invalid or unsafe file path');
    // A song that the library does not know may be as long as any.
    const seconds = this.#getDuration(filePath) ?? MAX_ANALYSIS_SECONDS;
    if (seconds > MAX_ANALYSIS_SECONDS) {
      const minutes = `${Math.round(seconds / 60)}min exceeds ${MAX_ANALYSIS_SECONDS / 60}min limit`;
      return failedResult(jobId, `Song too long for analysis: ${minutes}`, { isTooBig: true });
    }
    const job = new AnalysisJob(request, { isAlone: seconds > MAX_SHARED_SECONDS });
    if (priority === 'high') this.#waiting.unshift(job);
    else this.#waiting.push(job);
    this.#processQueue();
    const deadline = setTimeout(() => this.#timeOut(job), ANALYSIS_JOB_TIMEOUT_MS);
    return job.answer.finally(() => clearTimeout(deadline));
  }

  /** False when there is no such job any more. */
  cancelJob(jobId: string): boolean {
    const job = this.#running.get(jobId) ?? this.#waiting.find(({ request }) => request.jobId === jobId);
    if (!job || job.isAnswered) return false;
    job.fail('Cancelled');
    if (this.#waiting.includes(job)) this.#waiting = this.#waiting.filter((other) => other !== job);
    // Decoding cannot be broken off. Whoever plays the next song would have to wait for a whole mix.
    else if (job.isAlone) this.#dropPage('Cancelled');
    else inBackground('cancelling an analysis', async () => (await this.#page)?.send('audio-engine:cancel', { jobId }));
    this.#processQueue();
    return true;
  }

  getStatus(): AudioEngineStatus {
    return {
      isReady: this.#isReady,
      activeJobs: this.#running.size,
      queuedJobs: this.#waiting.length,
      completedJobs: this.#completedCount,
    };
  }

  destroy(): void {
    this.#isDestroyed = true;
    for (const job of this.#waiting.splice(0)) job.fail('Audio engine destroyed');
    this.#dropPage('Audio engine destroyed');
  }

  #processQueue(): void {
    for (let [next] = this.#waiting; next && this.#hasRoomFor(next); [next] = this.#waiting) {
      this.#waiting.shift();
      this.#running.set(next.request.jobId, next);
      inBackground('analysing a song', () => this.#executeJob(next));
    }
    clearTimeout(this.#idleTimer);
    if (this.#running.size === 0) this.#idleTimer = setTimeout(() => this.#dropPage('Cancelled'), IDLE_MS).unref();
  }

  #hasRoomFor({ isAlone }: AnalysisJob): boolean {
    const running = [...this.#running.values()];
    if (isAlone || running.some((job) => job.isAlone)) return running.length === 0;
    return running.length < MAX_CONCURRENT;
  }

  async #executeJob(job: AnalysisJob): Promise<void> {
    const { jobId, filePath, analysisTypes, options } = job.request;
    try {
      const { size } = await askDrive(filePath, () => stat(filePath));
      if (size > MAX_ANALYSIS_FILE_BYTES) {
        const [megabytes, limit] = [size, MAX_ANALYSIS_FILE_BYTES].map((bytes) => Math.round(bytes / 1024 ** 2));
        job.fail(`File too large for analysis: ${megabytes}MB exceeds ${limit}MB limit`, { isTooBig: true });
        return this.#end(job);
      }
      const page = await this.#openPage();
      if (job.isAnswered) return this.#end(job);
      const audioAddress = page.offer((request) => serveSong(filePath, request));
      page.send('audio-engine:execute', { jobId, audioAddress, analysisTypes, options } satisfies AudioEngineJob);
    } catch (error) {
      const message = messageOf(error);
      logger.error(`AudioEngineManager: Failed to execute job ${jobId}: ${message}`);
      job.fail(message);
      this.#end(job);
    }
  }

  #end(job: AnalysisJob): void {
    this.#running.delete(job.request.jobId);
    this.#processQueue();
  }

  #timeOut(job: AnalysisJob): void {
    logger.warn(`AudioEngineManager: Job ${job.request.jobId} timed out after ${ANALYSIS_JOB_TIMEOUT_MS}ms`);
    job.fail('Job timed out');
    this.#waiting = this.#waiting.filter((other) => other !== job);
    // Nothing takes that long: the page hangs.
    if (this.#running.has(job.request.jobId)) this.#dropPage('Audio engine does not answer');
    this.#processQueue();
  }

  /** When the page has died, the next job gets a new one. */
  #openPage(): Promise<HiddenPage> {
    if (this.#page) return this.#page;
    const page = desktopShell().windows.openHiddenPage({
      folder: dirname(builtFile('audio-engine/index.html')),
      onMessage: (channel, payload) => this.#hear(channel, payload),
      onGone: (hasCrashed) => {
        if (this.#page !== page) return;
        if (hasCrashed) logger.error('AudioEngineManager: The engine page has crashed');
        this.#dropPage(`Audio engine ${hasCrashed ? 'has crashed' : 'was closed'}`);
        this.#processQueue();
      },
    });
    this.#page = page;
    page.catch(() => {
      if (this.#page === page) this.#page = undefined;
    });
    return page;
  }

  /** Ends whatever the page is doing. */
  #dropPage(reason: string): void {
    const page = this.#page;
    this.#page = undefined;
    this.#isReady = false;
    for (const job of this.#running.values()) job.fail(reason);
    this.#running.clear();
    inBackground('closing the engine page', async () => (await page)?.close());
  }

  #hear(channel: string, payload: unknown): void {
    if (channel === 'audio-engine:ready') {
      this.#isReady = true;
      logger.info('AudioEngineManager: Engine ready');
    } else if (channel === 'audio-engine:job-progress') {
      sendToMainWindow('audio-engine:analyze-progress', payload as AudioEngineProgress);
    } else if (channel === 'audio-engine:job-complete') {
      this.#complete(payload as AudioAnalysisResult);
    }
  }

  /** The page takes in files from anywhere, so not even its answers are trusted. */
  #complete(result: AudioAnalysisResult): void {
    if (typeof result?.jobId !== 'string' || typeof result.success !== 'boolean') {
      logger.warn('AudioEngineManager: Received malformed job-complete message');
      return;
    }
    const job = this.#running.get(result.jobId);
    if (!job) return;
    if (!job.isAnswered) this.#completedCount++;
    job.settle(result);
    this.#end(job);
  }
}
