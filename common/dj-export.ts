import type { DjAppInfo } from './dj';
import type { Failure, Reason } from './failures';

/** Where a playlist can go: into a DJ program, or into playlist files that most players read. */
export type DjExportTarget = 'serato' | 'virtualdj' | 'm3u';

export const EXPORT_TARGET_NAMES: Record<DjExportTarget, string> = {
  serato: 'Serato DJ',
  virtualdj: 'VirtualDJ',
  m3u: 'M3U File',
};

export interface DjExportTrack {
  filePath: string;
  /** Bytes; 0 when not known. */
  fileSize?: number;
  /** All artists, joined by ", ". */
  artist?: string;
  title?: string;
  bpm?: number;
  key?: string;
  /** Seconds. */
  duration?: number;
}

/** A section of the playlist, which becomes a crate or playlist of its own below that of the whole. */
export interface DjExportChildCrate {
  id: string;
  name: string;
  tracks: DjExportTrack[];
}

export interface DjExportRequest {
  /** In the order in which they are written. */
  targets: DjExportTarget[];
  playlistName: string;
  tracks: DjExportTrack[];
  /** Serato only: the crate that the new one lies in. */
  parentCrate?: string;
  /** The file to write, or with sections the folder to write into. */
  m3uSavePath?: string;
  /** False for the sections alone. */
  includeParent?: boolean;
  childCrates?: DjExportChildCrate[];
}

export interface DjExportProgress {
  target: DjExportTarget;
  stage: 'queued' | 'backing_up' | 'creating_playlist' | 'complete' | 'error';
  percent: number;
  message: string;
  /** For the message of "error". */
  reason?: Reason;
  /** The section that is being written. */
  childName?: string;
}

export interface DjExportChildResult extends Partial<Failure> {
  /** The id of the section. */
  id: string;
  name: string;
  success: boolean;
  tracksExported: number;
  /** The name that was used, when the wanted one was taken. */
  resolvedName?: string;
  /** The file that was written: for Serato, that on the first drive. */
  playlistPath?: string;
  warnings: Failure[];
}

export interface DjExportResult extends Partial<Failure> {
  success: boolean;
  /** A song counts once, however many sections hold it. */
  tracksExported: number;
  /** Tracks that a program's own database came to know. */
  tracksAddedToDatabase: number;
  warnings: Failure[];
  resolvedName?: string;
  playlistPath?: string;
  /** The backup that was made before. The first change of a day makes one. */
  backupId?: string;
  /** Only when sections were asked for. */
  childResults?: DjExportChildResult[];
}

export interface DjMultiExportResult {
  results: Partial<Record<DjExportTarget, DjExportResult>>;
  allSucceeded: boolean;
  /** In a sentence, for the log. */
  summary: string;
  /** Why nothing was even begun. */
  reason?: Reason;
}

export interface DjExportRequests {
  'dj:export:get-available-apps': () => DjAppInfo[];
  /** The running programs among those that playlists go to. */
  'dj:export:get-running-apps': () => string[];
  'dj:export:playlist-exists': (playlist: { targets: DjExportTarget[]; playlistName: string }) => {
    exists: Partial<Record<DjExportTarget, boolean>>;
  };
  /** One at a time. */
  'dj:export:playlist': (request: DjExportRequest) => DjMultiExportResult;
}

export interface DjExportEvents {
  'dj:export:progress': DjExportProgress;
}
