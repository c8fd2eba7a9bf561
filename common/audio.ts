/** The analysis of audio files on the hidden page, and the waveforms that the library keeps. */

/** Waveforms of an earlier version are made anew. */
export const TRIBAND_WAVEFORM_VERSION = 20260710;
export const DEFAULT_WAVEFORM_BINS = 10_800;
/** The most that the library keeps of one track. */
export const MAX_WAVEFORM_BINS = 16_384;

/** How loud a track is in the bass, in the middle and above it, from its beginning to its end. */
export interface TribandWaveform {
  /** One value a bin, 0 to 255. Each band is scaled to its own loudest bin. */
  low: Uint8Array;
  mid: Uint8Array;
  high: Uint8Array;
  bins: number;
  /** Seconds. */
  duration: number;
  /** Hertz, of the samples that were analysed. */
  sampleRate: number;
  version: number;
  /** Seconds: a little before the beat is heard, so below 0 for one at the very beginning. Previews have no beat. */
  firstBeatTime?: number;
  /** 0 when no tempo was found. */
  detectedBpm?: number;
  /** 0 to 1. */
  beatgridConfidence?: number;
}

/** The loudest sample of each bin. */
export interface PeakWaveform {
  peaks: number[];
  duration: number;
  sampleRate: number;
}

export interface SpectralEnergy {
  /** `low` and `high` are the edges of the band in hertz. */
  bands: { label: string; low: number; high: number; energy: number }[];
}

/** What each kind of analysis yields, under the name that its result has. */
export interface AnalysisResults {
  waveform?: PeakWaveform;
  tribandWaveform?: TribandWaveform;
  spectralEnergy?: SpectralEnergy;
}

export type AnalysisType = 'waveform' | 'triband-waveform' | 'spectral-energy';

export interface AnalysisOptions {
  /** Samples of one spectrum: a power of two. */
  fftSize: number;
  waveformBins: number;
  /** The tempo that the track's tags give; 0 when they give none. */
  bpm: number;
}

export interface AudioAnalysisRequest {
  /** Made by the window, which can cancel the job before it is answered. */
  jobId: string;
  filePath: string;
  analysisTypes: AnalysisType[];
  options: Partial<AnalysisOptions>;
  /** The newest job of high priority runs next. */
  priority?: 'high';
}

/** What was done before a failure may be there too. */
export type AudioAnalysisResult = { jobId: string; results: AnalysisResults } & (
  | { success: true }
  | {
      success: false;
      error: string;
      /** Decoding it would take more memory than there may be. */
      isTooBig?: boolean;
    }
);

export interface AudioEngineProgress {
  jobId: string;
  /** 0 to 100. */
  progress: number;
  currentPhase: 'decoding' | `analyzing-${AnalysisType}` | 'complete';
}

export interface AudioEngineStatus {
  isReady: boolean;
  activeJobs: number;
  queuedJobs: number;
  completedJobs: number;
}

export interface AudioRequests {
  /** Answered when the job ends. */
  'audio-engine:analyze': (request: AudioAnalysisRequest) => AudioAnalysisResult;
  'audio-engine:analyze-cancel': (request: { jobId: string }) => { success: boolean };
  'audio-engine:status': () => AudioEngineStatus;
  /** Null when none is kept, also when the file is another one by now. */
  'track:getWaveform': (request: { trackId: number }) => TribandWaveform | null;
  'track:saveWaveform': (request: { trackId: number; waveformData: TribandWaveform }) => { success: boolean };
}

export interface AudioEvents {
  'audio-engine:analyze-progress': AudioEngineProgress;
}
