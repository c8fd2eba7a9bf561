import { availableParallelism } from 'node:os';
import { basename } from 'node:path';
import type { FingerprintProgress } from '../../../common/fingerprints';
import { runWithConcurrency } from '../../concurrency';
import { askDrive } from '../../files/drive-calls';
import { exists } from '../../files/not-found';
import { jobs, StoppedError, throttled } from '../../jobs';
import { logger } from '../../logger';
import { sendToMainWindow } from '../../shell/main-window';
import type { AudioFingerprintRepository, FingerprintAttempt, UnheardTrack } from './fingerprint-repository';
import type { FpcalcService } from './fpcalc-service';

/** A fifth of the processor is left for the user. */
const FILES_AT_A_TIME = Math.max(1, Math.floor(availableParallelism() * 0.8));
const SAVED_AT_A_TIME = 50;
const FILE_LIMIT_MS = 60_000;
const REPORT_INTERVAL_MS = 500;

interface Collaborators {
  fpcalc: Pick<FpcalcService, 'isAvailable' | 'generateFingerprint'>;
  fingerprints: Pick<AudioFingerprintRepository, 'getTracksWithoutFingerprints' | 'save'>;
}

/** Listens to every track that has no fingerprint yet, several at a time. */
export class FingerprintGenerationService {
  readonly #with: Collaborators;
  readonly #send = throttled(
    (progress: FingerprintProgress) => sendToMainWindow('fingerprint:generate-progress', progress),
    REPORT_INTERVAL_MS,
  );
  /** There from the search for tracks to the end. */
  #stop: AbortController | undefined;
  #phase: FingerprintProgress['phase'] = 'idle';
  #counts = { totalTracks: 0, processedTracks: 0, failedTracks: 0 };
  #currentTrack: string | undefined;

  constructor(collaborators: Collaborators) {
    this.#with = collaborators;
  }

  isAvailable(): boolean {
    return this.#with.fpcalc.isAvailable();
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
    if (!this.isAvailable()) {
      logger.warn('🔊 Skipping fingerprint generation: fpcalc binary not available');
      return 'no program';
    }
    if (this.#stop) {
      logger.info('🔊 Skipping fingerprint generation: already in progress');
      return 'already running';
    }
    this.#stop = new AbortController();
    try {
      await jobs.run((signal) => this.#listenToAll(retryFailed, signal), this.#stop.signal);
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

  async #listenToAll(retryFailed: boolean, signal: AbortSignal): Promise<void> {
    const tracks = await this.#with.fingerprints.getTracksWithoutFingerprints({ retryFailed });
    if (tracks.length === 0) {
      logger.info('No tracks need fingerprint generation');
      return;
    }
    this.#phase = 'analyzing';
    this.#counts = { totalTracks: tracks.length, processedTracks: 0, failedTracks: 0 };
    this.#send(this.getProgress());
    logger.info(`🔊 Starting fingerprint generation for ${tracks.length} tracks (concurrency: ${FILES_AT_A_TIME})`);
    const heard: FingerprintAttempt[] = [];
    const listen = async (track: UnheardTrack) => {
      const attempt = signal.aborted ? undefined : await this.#listenTo(track, signal);
      if (!attempt) return;
      this.#counts.processedTracks += 1;
      if ('errorMessage' in attempt) this.#counts.failedTracks += 1;
      this.#send(this.getProgress());
      heard.push(attempt);
      if (heard.length >= SAVED_AT_A_TIME) this.#save(heard.splice(0));
    };
    await runWithConcurrency(tracks, listen, FILES_AT_A_TIME);
    this.#save(heard);
    const { processedTracks, failedTracks } = this.#counts;
    logger.info(`🎵 Fingerprint generation complete. Processed: ${processedTracks}, Failed: ${failedTracks}`);
  }

  /** Nothing for a file that is not there now, or that was not heard to its end: it has its turn another time. */
  async #listenTo(
    { id: trackId, filePath }: UnheardTrack,
    signal: AbortSignal,
  ): Promise<FingerprintAttempt | undefined> {
    this.#currentTrack = basename(filePath);
    try {
      const options = { timeoutMs: FILE_LIMIT_MS, signal };
      return { trackId, ...(await this.#with.fpcalc.generateFingerprint(filePath, options)) };
    } catch (error) {
      if (signal.aborted || !(await isThere(filePath))) return undefined;
      const errorMessage = error instanceof Error ? error.message : String(error);
      logger.warn(`Failed to generate fingerprint for ${filePath}: ${errorMessage}`);
      return { trackId, errorMessage };
    }
  }

  #save(heard: FingerprintAttempt[]): void {
    try {
      this.#with.fingerprints.save(heard);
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
