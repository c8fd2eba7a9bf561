/*
 * Ties the analysis engine to the stored waveforms: the repository tells the engine how long a
 * song lasts, which decides whether and how it is analysed. Handlers for both are set up together,
 * and stopping destroys the engine.
 */
import { AppDataSource, type DataSource } from '../database/data-source';
import type { Feature } from '../feature';
import { setupAudioEngineHandlers } from './audio-engine-handlers';
import { AudioEngineManager } from './audio-engine-manager';
import { setupWaveformHandlers } from './waveform-handlers';
import { WaveformRepository } from './waveform-repository';

/** Analyses songs on a hidden page, and keeps their waveforms in the library. */
export class AudioAnalysisServices implements Feature {
  readonly name = 'Audio engine';

  readonly waveforms: WaveformRepository;
  readonly engine: AudioEngineManager;

  constructor(db: DataSource = AppDataSource) {
    this.waveforms = new WaveformRepository(db);
    // Looked up when a job is submitted, so durations stored later count too.
    this.engine = new AudioEngineManager((filePath) => this.waveforms.getDuration(filePath));
  }

  setupHandlers(): void {
    setupAudioEngineHandlers(this.engine);
    setupWaveformHandlers(this.waveforms);
  }

  stop(): void {
    this.engine.destroy();
  }
}
