import { existsSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { filterWithConcurrency } from '../../../common/concurrency';
import type { FingerprintProgress } from '../../../common/fingerprints';
import { askDrive } from '../../files/drive-calls';
import { exists } from '../../files/not-found';
import { needsDownload } from '../../files/online-only';
import { runInWorker } from '../../in-worker';
import { jobs, StoppedError, throttled } from '../../jobs';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import type { AudioFingerprintRepository, FingerprintAttempt, UnheardTrack } from './fingerprint-repository';

/** What the thread that listens begins with. */
export interface ListeningStart {
  /** Where `fpcalc` is. */
  program: string;
  tracks: UnheardTrack[];
  filesAtATime: number;
  fileLimitMs: number;
}

/** The name of a file that was begun, or what has come of one. */
export type ListeningReport = { begun: string } | { attempt: FingerprintAttempt; filePath: string };

/** A fifth of the processor is left for the user. */
const FILES_AT_A_TIME = Math.max(1, Math.floor(availableParallelism() * 0.8));
const FILE_LIMIT_MS = 60_000;
const SAVED_AT_A_TIME = 50;
const REPORT_INTERVAL_MS = 500;

/** Listens to every track that has no fingerprint yet, several at a time. */
export class FingerprintGenerationService {
  readonly #fingerprints: Pick<AudioFingerprintRepository, 'getTracksWithoutFingerprints' | 'save'>;
  /** Null where there is none. */
  readonly #program: string | null;
  readonly #send = throttled(
    (progress: FingerprintProgress) => sendToMainWindow('fingerprint:generate-progress', progress),
    REPORT_INTERVAL_MS,
  );
  /** There from the search for tracks to the end. */
  #stop: AbortController | undefined;
  #phase: FingerprintProgress['phase'] = 'idle';
  #counts = { totalTracks: 0, processedTracks: 0, failedTracks: 0 };
  #currentTrack: string | undefined;
  #unsaved: FingerprintAttempt[] = [];

  constructor(
    fingerprints: Pick<AudioFingerprintRepository, 'getTracksWithoutFingerprints' | 'save'>,
    program: string | null,
  ) {
    this.#fingerprints = fingerprints;
    this.#program = program;
  }

  isAvailable(): boolean {
    return this.#program !== null && existsSync(this.#program);
  }

  isGenerating(): boolean {
    return this.#stop !== undefined;
  }

  getProgress(): FingerprintProgress {
    const { totalTracks, processedTracks } = this.#counts;
    return {
      isGenerating: this.#phase === 'analyzing',
      phase: this.#phase,
      ...this.#counts,
      progress: totalTracks > 0 ? Math.round((processedTracks / totalTracks) * 100) : 0,
      ...(this.#currentTrack !== undefined && { currentTrack: this.#currentTrack }),
    };
  }

  /** Resolves when there is nothing left to listen to. What was heard until it is stopped is kept. */
  async generate({ retryFailed = false } = {}): Promise<'complete' | 'no program' | 'already running'> {
    if (!this.#program || !this.isAvailable()) {
      logger.warn('🔊 Skipping fingerprint generation: fpcalc binary not available');
      return 'no program';
    }
    if (this.#stop) {
      logger.info('🔊 Skipping fingerprint generation: already in progress');
      return 'already running';
    }
    const program = this.#program;
    this.#stop = new AbortController();
    try {
      await jobs.run((signal) => this.#listenToAll(program, retryFailed, signal), this.#stop.signal);
    } catch (error) {
      if (!(error instanceof StoppedError)) throw error;
    } finally {
      this.#stop = undefined;
      this.#phase = 'complete';
      this.#send(this.getProgress());
      this.#send.flush();
    }
    return 'complete';
  }

  cancel(): void {
    if (!this.#stop) return;
    logger.info('Cancelling fingerprint generation...');
    this.#stop.abort(new StoppedError());
  }

  async #listenToAll(program: string, retryFailed: boolean, signal: AbortSignal): Promise<void> {
    const unheard = await this.#fingerprints.getTracksWithoutFingerprints({ retryFailed });
    const isHere = async ({ filePath }: UnheardTrack) => !(await needsDownload(filePath));
    const tracks = await filterWithConcurrency(unheard, isHere, FILES_AT_A_TIME);
    if (tracks.length === 0) {
      logger.info('No tracks need fingerprint generation');
      return;
    }
    logger.info(`🔊 Starting fingerprint generation for ${tracks.length} tracks (concurrency: ${FILES_AT_A_TIME})`);
    this.#phase = 'analyzing';
    this.#counts = { totalTracks: tracks.length, processedTracks: 0, failedTracks: 0 };
    this.#send(this.getProgress());
    const data: ListeningStart = { program, tracks, filesAtATime: FILES_AT_A_TIME, fileLimitMs: FILE_LIMIT_MS };
    const taken: Promise<void>[] = [];
    const onReport = (report: ListeningReport) => {
      if ('begun' in report) this.#currentTrack = report.begun;
      else if ('fingerprint' in report.attempt) this.#take(report.attempt);
      else taken.push(this.#takeFailure(report.attempt, report.filePath));
    };
    try {
      await runInWorker({ script: 'fingerprint-worker', data, signal, onReport });
    } finally {
      await Promise.all(taken);
      this.#save();
      const { processedTracks, failedTracks } = this.#counts;
      logger.info(`🎵 Fingerprint generation complete. Processed: ${processedTracks}, Failed: ${failedTracks}`);
    }
  }

  /** A file that is not there now has its turn another time. */
  async #takeFailure(attempt: FingerprintAttempt & { errorMessage: string }, filePath: string): Promise<void> {
    if (!(await isThere(filePath))) return;
    logger.warn(`Failed to generate fingerprint for ${filePath}: ${attempt.errorMessage}`);
    this.#counts.failedTracks += 1;
    this.#take(attempt);
  }

  #take(attempt: FingerprintAttempt): void {
    this.#counts.processedTracks += 1;
    this.#send(this.getProgress());
    this.#unsaved.push(attempt);
    if (this.#unsaved.length >= SAVED_AT_A_TIME) this.#save();
  }

  #save(): void {
    try {
      this.#fingerprints.save(this.#unsaved.splice(0));
    } catch (error) {
      // These tracks are listened to again; the others need not wait for that.
      logger.error('Error saving fingerprints:', error);
    }
  }
}

/** A drive that does not answer holds no file that can be heard. */
async function isThere(path: string): Promise<boolean> {
  return askDrive(path, () => exists(path)).catch(() => false);
}
