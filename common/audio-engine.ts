import type { AnalysisOptions, AnalysisType, AudioAnalysisResult, AudioEngineProgress } from './audio';

/** What the main process and its hidden analysis page tell each other. */

export interface AudioEngineJob {
  jobId: string;
  /** Where the page fetches the file, once. */
  audioAddress: string;
  analysisTypes: AnalysisType[];
  options: Partial<AnalysisOptions>;
}

export interface EngineOrders {
  'audio-engine:execute': AudioEngineJob;
  'audio-engine:cancel': { jobId: string };
}

export interface EngineNews {
  'audio-engine:ready': undefined;
  'audio-engine:job-progress': AudioEngineProgress;
  'audio-engine:job-complete': AudioAnalysisResult;
}
