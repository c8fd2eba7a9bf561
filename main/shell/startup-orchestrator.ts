/** The work of the start-up, each piece handed in by the feature that does it. A missing one is passed over. */
export interface StartupSteps {
  countFolders?(): number | Promise<number>;
  /** The pass over the Deleted folder that begins when the user has signed in. */
  awaitReconciliation?(): Promise<void>;
  /** Yields how many waiting deletions were carried out. */
  processPendingDeletions?(): Promise<number>;
  /** Scans all folders. False when the scan was cancelled, refused or failed. */
  scanLibrary?(options: { skipPostScanTriggers: true; skipModificationCheck?: true }): Promise<boolean>;
  syncDjPrograms?(): Promise<{ tracksMatched: number; cuePointsImported: number; loopsImported: number }>;

  startVolumeMonitoring?(): void | Promise<void>;
  startPeriodicReconciliation?(): void;
  startDjBackgroundSync?(): void;

  importDjHistory?(): Promise<{ historyEntriesImported: number; errors: string[] }>;
  backfillSecondaryMetadata?(): Promise<void>;
  generateFingerprints?(): Promise<void>;
  scanForDuplicates?(): Promise<void>;
}
