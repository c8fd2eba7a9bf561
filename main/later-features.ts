/**
 * What a feature sets off in features that come after it, which it cannot import. `ServiceManager` names who does each;
 * what nobody does is passed over.
 */
export interface LaterFeatures {
  /** Reads the libraries of the DJ programs, after the library was scanned. */
  syncDjPrograms?(): Promise<DjSyncSummary>;
  /** Files that could not be read before are tried again when this is said. */
  generateFingerprints?(options?: { retryFailed: boolean }): Promise<'complete' | 'no program' | 'already running'>;
  scanForDuplicates?(reason: 'metadata-scan-complete' | 'post-fingerprint'): Promise<void>;
  /** Files that the application is writing must not be scanned. */
  isWritingTags?(): boolean;
  /** Writes the tags that were changed while their files were out of reach. */
  writeWaitingTags?(): Promise<void>;
  /** Takes in what Serato has put into a track's file since it was last read, so that no edit can wipe it out. */
  takeInMarkers?(trackId: number): Promise<void>;
  /** Fails when no other copy of a song is left that was found to be there more than once. */
  checkForCopy?(trackId: number): Promise<void>;
  /** Forgets what is known of tracks, after the library was emptied. */
  forgetTracks?(): void;
  /** Carries a track's colour, cue points and loops into its file. */
  writeBackMarkers?(trackId: number): void;
  /** The same for the edits that could not be carried to a drive while it was away. */
  writeWaitingMarkers?(mountPath: string): Promise<void>;
  /** Has the DJ libraries of a drive backed up again before they are changed: it may be another drive than before. */
  forgetBackups?(mountPath: string): void;
}

export interface DjSyncSummary {
  tracksMatched: number;
  cuePointsImported: number;
  loopsImported: number;
}
