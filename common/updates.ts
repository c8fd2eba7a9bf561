import type { Failure } from './failures';

/** New versions of the application: what the window asks for and what it is told. */

export interface UpdateReleaseInfo {
  version: string;
  releaseDate?: string;
}

export interface UpdateDownloadProgress {
  /** 0 to 100, with its fraction. */
  percent: number;
  /** Bytes. */
  transferred: number;
  total: number;
  bytesPerSecond?: number;
}

export interface UpdateRequests {
  /** Null when this build has no feed that could tell of a new version. */
  'check-for-updates': () => UpdateReleaseInfo | null;
  'download-update': () => boolean;
  'restart-and-install': () => void;
}

export interface UpdateEvents {
  'update-checking': undefined;
  'update-available': UpdateReleaseInfo;
  /** An update that start-up waits for: it is downloaded and installed without a question. */
  'update-mandatory': UpdateReleaseInfo;
  'update-not-available': UpdateReleaseInfo | undefined;
  'update-error': Failure;
  'download-progress': UpdateDownloadProgress;
  'update-downloaded': UpdateReleaseInfo;
}
