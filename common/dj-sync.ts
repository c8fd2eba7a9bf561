import type { DjAppScanEnd, DjProgramSlug, DjSyncProgress } from './dj';
import type { Failure } from './failures';

/** What was imported of one program's library. Only what differs from before counts as imported. */
export interface DjAppSyncResult {
  /** Tracks that the program knows, and those of them that are in the library. */
  tracksFound: number;
  tracksMatched: number;
  /** The crates of Serato. */
  cratesImported?: number;
  /** The playlists of VirtualDJ and djay Pro. */
  playlistsImported?: number;
  cuePointsImported: number;
  loopsImported: number;
  historyEntriesImported: number;
  /** Milliseconds. */
  duration: number;
  errors: string[];
}

/** What all programs together have brought. Playlists count as crates. */
export interface DjSyncResult extends Omit<Required<DjAppSyncResult>, 'playlistsImported'> {
  appResults: Partial<Record<DjProgramSlug, DjAppSyncResult>>;
}

export interface DjSyncStatusInfo<Result> {
  isRunning: boolean;
  /** ISO text. */
  lastSyncAt: string | null;
  lastSyncResult: Result | null;
  /** Null while another program is being read. */
  currentProgress: DjSyncProgress | null;
}

/** Where one DJ program keeps a library. */
interface DjAppLocation {
  /** The library file. */
  path: string;
  type: string;
  basePath: string;
  volumePath?: string;
  analysisPath?: string;
}

export interface DjAppLocations {
  found: boolean;
  locations: DjAppLocation[];
}

export interface DjSingleTrackSyncResult {
  success: boolean;
  /** The programs that know the track. */
  appsWithData: DjProgramSlug[];
  cuePointsImported: number;
  loopsImported: number;
  error?: string;
}

export interface DjSyncRequests {
  'dj:serato:detect': () => string[];
  /** Reads the libraries of all programs. While that is being done, answers with the last result. */
  'dj:serato:sync': () => Omit<DjSyncResult, 'appResults'>;
  'dj:serato:sync-status': () => DjSyncStatusInfo<DjSyncResult>;
  'dj:virtualdj:detect': () => DjAppLocations;
  'dj:virtualdj:sync': () => DjAppSyncResult;
  'dj:virtualdj:sync-status': () => DjSyncStatusInfo<DjAppSyncResult>;
  'dj:djay:detect': () => DjAppLocations;
  'dj:djay:sync': () => DjAppSyncResult;
  'dj:djay:sync-status': () => DjSyncStatusInfo<DjAppSyncResult>;
  /** Looks for one track's cue points and loops in all programs. */
  'dj:track:sync-single': (track: {
    trackId: number;
    filePath: string;
  }) => DjSingleTrackSyncResult & { trackId: number };
}

export interface DjSyncEvents {
  'dj:serato:sync-progress': DjSyncProgress;
  'dj:virtualdj:sync-progress': DjSyncProgress;
  'dj:djay:sync-progress': DjSyncProgress;
  'dj:app:scan-start': { djAppSlug: DjProgramSlug; djAppName: string };
  'dj:app:scan-end': DjAppScanEnd;
  /** New cue points were imported. */
  'dj:sync:complete': { cuePointsImported: number; loopsImported: number; duration: number; timestamp: string };
  'dj:history:sync-complete': { historyEntriesImported?: number; duration: number; timestamp: string };
  /** A sync is over and has brought something new of the DJ programs into the library. */
  'dj:library-changed': undefined;
  'dj:sync:error': { message: string; timestamp: string };
  /**
   * A program's library does not have yet what was changed of this file and maybe others: the program is open, or something
   * else has been wrong for minutes.
   */
  'dj:edits-waiting': { program: DjProgramSlug; path: string } & Failure;
}
