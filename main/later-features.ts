import type { DjSyncResult } from '../common/dj-sync';

/**
 * What a feature sets off in features that come after it, which it cannot import. `ServiceManager` names who does each;
 * what nobody does is passed over.
 */
export interface LaterFeatures {
  /** Sets off what follows when all folders were scanned, or tags alone were read. */
  followScan?(read: 'library' | 'tags'): void;
  /** Catches up with a drive that was away. */
  whenDriveReturns?(drive: ReturnedDrive): Promise<void>;
  /** Writes the tags that were changed while their files were out of reach. */
  writeWaitingTags?(): Promise<void>;
  /** Writes what was changed in the tags and markers of a folder's tracks into the files that do not have it yet. */
  writeEditsOf?(folderId: number, signal: AbortSignal): Promise<void>;
  /** Takes in what Serato has put into a track's file since it was last read, so that no edit can wipe it out. */
  takeInMarkers?(trackId: number): Promise<void>;
  /** Fails when no other copy of a song is left that was found to be there more than once. */
  checkForCopy?(trackId: number): Promise<void>;
  /** Forgets what is known of tracks, after the library was emptied. */
  forgetTracks?(): void;
  /** Carries a track's colour, cue points and loops into its file. */
  writeBackMarkers?(trackId: number): void;
}

export interface ReturnedDrive {
  mountPath: string;
  volumeName: string;
  /** The library's folders on it. */
  folderIds: number[];
}

/** What follows a scan. The start-up does the same work step by step, and tells the window of it. */
export interface ScanFollowers {
  syncDjPrograms(): Promise<Pick<DjSyncResult, 'tracksMatched' | 'cuePointsImported' | 'loopsImported'>>;
  /** Files that could not be read before are tried again when this is said. */
  generateFingerprints(options?: { retryFailed: boolean }): Promise<'complete' | 'no program' | 'already running'>;
  scanForDuplicates(reason: 'metadata-scan-complete' | 'post-fingerprint'): Promise<void>;
}
