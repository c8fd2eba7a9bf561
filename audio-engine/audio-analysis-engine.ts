/*
 * Takes jobs from the bridge, fetches and decodes the file of each, runs the processors that the
 * job asks for and sends one merged result back. `initialize` connects the bridge to `processJob`,
 * which turns a failure into a result instead of throwing it. Jobs share only the map of running
 * ones, through which a cancel reaches the signal of its job.
 */
import {
  type AnalysisOptions,
  type AnalysisResults,
  type AudioAnalysisResult,
  DEFAULT_WAVEFORM_BINS,
} from '../common/audio';
import type { AudioEngineJob } from '../common/audio-engine';
import { isPowerOfTwo } from '../common/audio-fft';
import type { AudioEngineIPC } from './bridge';
import { PROCESSORS, type Sound } from './processors';

const DEFAULT_OPTIONS: AnalysisOptions = { fftSize: 2048, waveformBins: DEFAULT_WAVEFORM_BINS, bpm: 0 };
/** What most music has. Decoding turns everything else into it. */
const SAMPLE_RATE = 44_100;

/** Fetches, decodes and measures the files that the main process names. */
export class AudioAnalysisEngine {
  readonly #ipc: AudioEngineIPC;
  /**
   * By job id, from the start of `processJob` until its `finally`. A cancel for an id that is not
   * in here does nothing.
   */
  readonly #running = new Map<string, AbortController>();

  constructor(ipc: AudioEngineIPC) {
    this.#ipc = ipc;
  }

  initialize(): void {
    this.#ipc.onCancel(({ jobId }) => this.#running.get(jobId)?.abort());
    this.#ipc.onExecute(async (job) => this.#ipc.sendResult(await this.processJob(job)));
    // Comes last, so that both listeners are in place before the other side hears that it may send
    // jobs.
    this.#ipc.sendReady();
  }

  async processJob(job: AudioEngineJob): Promise<AudioAnalysisResult> {
    const { jobId } = job;
    const controller = new AbortController();
    this.#running.set(jobId, controller);
    try {
      return { jobId, success: true, results: await this.#analyze(job, controller.signal) };
    } catch (error) {
      const message = error instanceof Error ? error.message : String(error);
      // An abort surfaces as an ordinary error from `fetch` or `throwIfAborted`, so the signal
      // decides what to report, not the error.
      return { jobId, success: false, error: controller.signal.aborted ? 'Cancelled' : message, results: {} };
    } finally {
      this.#running.delete(jobId);
    }
  }

  async #analyze(job: AudioEngineJob, signal: AbortSignal): Promise<AnalysisResults> {
    const { jobId, audioAddress, analysisTypes } = job;
    const options = { ...DEFAULT_OPTIONS, ...job.options };
    if (!isPowerOfTwo(options.fftSize)) throw new Error(`fftSize must be a power of 2, got ${options.fftSize}`);
    this.#ipc.sendProgress({ jobId, progress: 0, currentPhase: 'decoding' });
    const sound = await decode(await fetchFile(audioAddress, signal));
    const results: AnalysisResults = {};
    for (const [index, type] of analysisTypes.entries()) {
      // Decoding takes no signal, so a cancel that came meanwhile takes effect here.
      signal.throwIfAborted();
      if (!Object.hasOwn(PROCESSORS, type)) continue;
      // The middle of each step: two types report 25 and 75, and 100 is left for the end.
      const progress = Math.round(((index + 0.5) / analysisTypes.length) * 100);
      this.#ipc.sendProgress({ jobId, progress, currentPhase: `analyzing-${type}` });
      Object.assign(results, PROCESSORS[type](sound, options));
    }
    this.#ipc.sendProgress({ jobId, progress: 100, currentPhase: 'complete' });
    return results;
  }
}

async function fetchFile(address: string, signal: AbortSignal): Promise<ArrayBuffer> {
  const response = await fetch(address, { signal });
  if (!response.ok) throw new Error(`The file could not be read: ${response.statusText}`);
  return response.arrayBuffer();
}

async function decode(bytes: ArrayBuffer): Promise<Sound> {
  // The context is never rendered, so one frame is enough. `decodeAudioData` resamples to the rate
  // of its context, whatever the file has.
  const audio = await new OfflineAudioContext(1, 1, SAMPLE_RATE).decodeAudioData(bytes);
  return { samples: audio.getChannelData(0), sampleRate: audio.sampleRate, duration: audio.duration };
}
