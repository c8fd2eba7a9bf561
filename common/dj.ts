/** The DJ programs that the application reads and writes, by the name it keeps them under. */
export type DjProgramSlug = 'serato' | 'virtualdj' | 'djay';

export const DJ_PROGRAM_NAMES: Record<DjProgramSlug, string> = {
  serato: 'Serato DJ',
  virtualdj: 'VirtualDJ',
  djay: 'djay Pro',
};

/** How far the import of one DJ program's library has come. */
export interface DjSyncProgress {
  djApp: DjProgramSlug;
  stage: 'detecting' | 'database' | 'crates' | 'markers' | 'playlists' | 'history' | 'complete';
  /** Percent, over all stages. */
  progress: number;
  tracksProcessed: number;
  cratesProcessed?: number;
  playlistsProcessed?: number;
  message: string;
  playsProcessed?: number;
  playsTotal?: number;
  sessionsTotal?: number;
}

export interface DjAppScanEnd {
  djAppSlug: DjProgramSlug;
  success: boolean;
  cuePointsImported?: number;
  loopsImported?: number;
}

export interface DjEvents {
  'dj:serato:sync-progress': DjSyncProgress;
  'dj:virtualdj:sync-progress': DjSyncProgress;
  'dj:djay:sync-progress': DjSyncProgress;
  'dj:history:sync-complete': { historyEntriesImported?: number; duration: number; timestamp: string };
  'dj:app:scan-start': { djAppSlug: DjProgramSlug; djAppName: string };
  'dj:app:scan-end': DjAppScanEnd;
  /** The user clicked the notice that a wanted track was found. */
  'dj:pools:wishlist:navigate': undefined;
}
