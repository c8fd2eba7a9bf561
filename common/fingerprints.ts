import type { FailedAnswer } from './failures';

type FingerprintStatus = 'completed' | 'failed' | 'pending';

/** How a track sounds, in a form that can be compared. */
export interface FingerprintRecord {
  id: number;
  trackId: number;
  /** As the fingerprinting program prints it; empty for a file that it could not read. */
  fingerprint: string;
  /** Seconds. */
  duration: number;
  algorithmVersion: number;
  status: FingerprintStatus;
  errorMessage?: string;
  /** ISO texts. */
  createdAt: string;
  updatedAt: string;
}

export interface FingerprintStats {
  total: number;
  completed: number;
  pending: number;
  failed: number;
  /** Percent of the library, whole. */
  coverage: number;
}

export interface FingerprintProgress {
  isGenerating: boolean;
  phase: 'idle' | 'analyzing' | 'complete';
  totalTracks: number;
  /** With the failed ones. */
  processedTracks: number;
  failedTracks: number;
  /** Percent, whole. */
  progress: number;
  /** The name of the file that was begun last. */
  currentTrack?: string;
}

export interface FingerprintRequests {
  /** Answers once the work has begun. It covers every track that has no fingerprint, whatever ids are given. */
  'fingerprint:generate-start': (trackIds?: number[]) => { success: true } | FailedAnswer;
  'fingerprint:generate-cancel': () => { success: true } | FailedAnswer;
  'fingerprint:generate-status': () => FingerprintProgress;
  'fingerprint:get-by-track': (trackId: number) => FingerprintRecord | null;
  /** Without tracks that have none. */
  'fingerprint:get-batch': (trackIds: number[]) => FingerprintRecord[];
  'fingerprint:get-stats': () => FingerprintStats;
}

export interface FingerprintEvents {
  'fingerprint:generate-progress': FingerprintProgress;
}
