import type { FailedAnswer, Failure } from './failures';

/** The DJ programs that the application reads and writes, by the name it keeps them under. */
export type DjProgramSlug = 'serato' | 'virtualdj' | 'djay';

export const DJ_PROGRAM_NAMES: Record<DjProgramSlug, string> = {
  serato: 'Serato DJ',
  virtualdj: 'VirtualDJ',
  djay: 'djay Pro',
};

/** A DJ program, or plain playlist files, as a place that playlists can go to. */
export interface DjAppInfo {
  slug: DjProgramSlug | 'm3u';
  name: string;
  /** Its library was found. */
  installed: boolean;
  running: boolean;
  /** The folder of that library. */
  location?: string;
}

/** How far the import of one DJ program's library has come. */
export interface DjSyncProgress {
  djApp: DjProgramSlug;
  stage: 'detecting' | 'database' | 'crates' | 'markers' | 'playlists' | 'history' | 'complete';
  /** Percent, over all stages. */
  progress: number;
  tracksProcessed: number;
  cratesProcessed?: number;
  playlistsProcessed?: number;
  currentFile?: string;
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

/** One cue point of a track in one DJ program. */
export interface CuePointView {
  id: number;
  /** The slot, from 0. */
  index: number;
  positionMs: number;
  /** "#" and six hexadecimal digits. */
  color?: string;
  name?: string;
}

/** One saved loop of a track in one DJ program. */
export interface LoopView {
  id: number;
  /** The slot, from 0. */
  index: number;
  startMs: number;
  endMs: number;
  color?: string;
  name?: string;
  /** Locked in the DJ program: its bounds and its name stay as they are. */
  isLocked: boolean;
  /** At most one loop of a track and program is switched on. */
  isActive: boolean;
}

/** What an edit of a cue point or a loop answers: the row as it is now, or the rule that refused the edit. */
export type CuePointEditAnswer = { success: true; cuePoint: CuePointView } | FailedAnswer;
export type LoopEditAnswer = { success: true; loop: LoopView } | FailedAnswer;
export type MarkerRemovalAnswer = { success: true } | FailedAnswer;

/** What one DJ program holds for one track, besides its cue points and loops. */
export interface DjTrackDataInfo {
  trackId: number;
  djAppSlug: DjProgramSlug;
  trackColor?: string;
  bpmLock: boolean;
  cuePointCount: number;
  loopCount: number;
  lastSyncedAt: string;
}

export interface BeatgridInfo {
  /** Seconds from the start of the decoded audio. */
  firstBeat: number;
  bpm: number;
}

/** A crate of Serato, or a playlist of one of the other programs. */
export interface DjCrateInfo {
  id: number;
  name: string;
  /** The names of the crates above it and its own, with "/" between them. */
  path: string;
  parentId?: number;
  trackCount: number;
  djAppSlug: DjProgramSlug;
}

/** One crate that holds a track. */
export interface DjCrateMembership {
  crateId: number;
  crateName: string;
  cratePath: string;
  djAppSlug: DjProgramSlug;
  djAppName: string;
  /** The drive or folder whose DJ library the crate belongs to. */
  volumePath: string;
  /** The file that defines the crate; empty when it is not known. */
  sourceFilePath: string;
  /** The track's place in the crate, from 0. */
  sortOrder: number;
}

/** A crate that does not exist yet, with the tracks it begins with. */
export interface NewDjCrate {
  path: string;
  djAppSlug: DjProgramSlug;
  trackIds: number[];
}

/** What becomes of one crate when a track that it may hold is deleted. */
export interface DjCrateModification {
  /** For a crate to be made, a negative number by which the window knows it. */
  crateId: number;
  action: 'remove' | 'replace' | 'add' | 'create';
  replacementTrackId?: number;
  addTrackIds?: number[];
  syntheticCrate?: NewDjCrate;
}

export interface DjCrateUpdateResult {
  /** True when there are no errors. */
  success: boolean;
  cratesModified: number;
  errors: ({ crateId: number; crateName: string } & Failure)[];
}

/** How many cue points the library knows from one program. */
export interface DjAppCuePointCount {
  slug: DjProgramSlug;
  name: string;
  cuePointCount: number;
}

export interface DjCuePointStats {
  tracksWithCuePoints: number;
  tracksWithoutCuePoints: number;
  totalCuePoints: number;
  averageCuePointsPerTrack: number;
}

export interface TrackInProgram {
  trackId: number;
  djAppSlug: DjProgramSlug;
}

export interface DjRequests {
  'dj:track:get-data': (trackId: number) => DjTrackDataInfo | null;
  'dj:track:get-cue-points': (trackId: number) => CuePointView[];
  'dj:track:get-loops': (trackId: number) => LoopView[];
  /** The program with the most cue points comes first. */
  'dj:apps:get-cue-point-counts': () => DjAppCuePointCount[];
  'dj:analytics:cue-point-stats': () => DjCuePointStats;
  'dj:track:get-beatgrid': (track: { trackId: number; filePath?: string }) => BeatgridInfo | null;

  'dj:track:get-cue-points-by-app': (track: TrackInProgram) => CuePointView[];
  'dj:track:get-loops-by-app': (track: TrackInProgram) => LoopView[];
  /** Without an index, the point gets the first free slot. */
  'dj:track:add-cue-point': (
    point: TrackInProgram & { positionMs: number; color?: string; name?: string; index?: number },
  ) => CuePointEditAnswer;
  'dj:track:update-cue-point': (edit: {
    cuePointId: number;
    updates: { name?: string; color?: string; positionMs?: number };
  }) => CuePointEditAnswer;
  'dj:track:remove-cue-point': (point: { cuePointId: number }) => MarkerRemovalAnswer;
  /** A loop that is switched on switches all others of the track and program off. */
  'dj:track:add-loop': (
    loop: TrackInProgram & { startMs: number; endMs: number; name?: string; index?: number; activate?: boolean },
  ) => LoopEditAnswer;
  'dj:track:update-loop': (edit: {
    loopId: number;
    updates: { startMs?: number; endMs?: number; name?: string; isActive?: boolean };
  }) => LoopEditAnswer;
  'dj:track:remove-loop': (loop: { loopId: number }) => MarkerRemovalAnswer;
}
