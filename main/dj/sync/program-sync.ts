import type { DjProgramSlug, DjSyncProgress } from '../../../common/dj';
import type { DjAppSyncResult } from '../../../common/dj-sync';
import type { DjayProDatabaseLocation } from '../djay/find-library';
import type { VirtualDJDatabaseLocation } from '../virtualdj/database-locations';

/** One library of a DJ program. Its path names it: that of the library file, for Serato that of the folder it lies in. */
export type ProgramLocation =
  | { slug: 'serato'; path: string }
  | ({ slug: 'virtualdj' } & VirtualDJDatabaseLocation)
  | ({ slug: 'djay' } & DjayProDatabaseLocation);

export type LocationOf<Slug extends DjProgramSlug> = Extract<ProgramLocation, { slug: Slug }>;

export type ReportProgress = (progress: DjSyncProgress) => void;

export interface DjAppSingleTrackResult {
  /** Rows written. */
  cuePoints: number;
  loops: number;
  /** The program knows the track. */
  success: boolean;
}

export interface HistorySyncResult {
  historyEntriesImported: number;
  sessionFilesProcessed: number;
  errors: string[];
}

/** What is done with one library of any program. None of it fails: the answers tell what went wrong. */
export interface ProgramSync {
  /** Brings everything that the program knows into the library. */
  fullSync(report?: ReportProgress): Promise<DjAppSyncResult>;
  /** The same, when little may have changed. */
  incrementalSync(report?: ReportProgress): Promise<DjAppSyncResult>;
  /** Looks for the cue points and loops of one track. */
  syncSingleTrack(trackId: number, filePath: string): Promise<DjAppSingleTrackResult>;
  /** The plays, where they are not a part of the full sync. */
  syncHistory?(report?: ReportProgress): Promise<HistorySyncResult>;
}
