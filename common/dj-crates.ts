import type { DjCrateInfo, DjCrateMembership, DjCrateModification, DjCrateUpdateResult, DjProgramSlug } from './dj';
import type { FailedAnswer, Failure } from './failures';
import type { SerializedTrack } from './library';

export type DjCrateTrackInfo = Pick<
  SerializedTrack,
  'id' | 'filePath' | 'isVideo' | 'folderId' | 'scannedAt' | 'isMissing' | 'tags'
>;

/** A backup of the Serato library of one drive. */
export interface SeratoBackup {
  id: string;
  /** ISO text. */
  createdAt: string;
  volumePath: string;
  /** What was about to be changed. */
  reason: string;
  fileCount: number;
  /** Bytes. */
  totalSize: number;
}

export interface DjRestoreResult extends Partial<Failure> {
  success: boolean;
  filesRestored: number;
}

type CrateFileAnswer = { success: true } | FailedAnswer;

export interface DjCrateRequests {
  /** By path. */
  'dj:crates:get-all': () => DjCrateInfo[];
  /** In the crate's order. */
  'dj:crate:get-tracks': (crateId: number) => DjCrateTrackInfo[];
  'dj:crates:get-for-track': (trackId: number) => DjCrateMembership[];
  /** By track id. Those in no crate have an empty list. */
  'dj:crates:get-for-tracks-bulk': (trackIds: number[]) => { trackCrates: Record<string, DjCrateMembership[]> };
  'dj:track:is-in-crate': (trackId: number) => boolean;
  /** Puts one track in the place of another, which is about to be deleted, in all crates. */
  'dj:crates:replace-track': (tracks: { deletedTrackId: number; replacementTrackId: number }) => DjCrateUpdateResult;
  /** Takes a track that is about to be deleted out of its crates, and puts others in. */
  'dj:crates:modify': (change: { deletedTrackId: number; modifications: DjCrateModification[] }) => DjCrateUpdateResult;
  /** Changes the file of a Serato crate and nothing else. */
  'dj:crate:update-track': (change: { crateId: number; oldPath: string; newPath: string }) => CrateFileAnswer;
  'dj:crate:remove-track': (change: { crateId: number; trackPath: string }) => CrateFileAnswer;
  /** The programs that have crates. */
  'dj:apps:with-crates': () => { slug: DjProgramSlug; name: string; crateCount: number }[];
  /** The folders whose Serato libraries have crates. */
  'dj:serato:volumes': () => string[];

  /** Newest first. */
  'dj:backup:list': () => SeratoBackup[];
  'dj:backup:restore': (id: string) => DjRestoreResult;
  /** Deletes all but the newest. */
  'dj:backup:prune': (keep?: number) => { deleted: number };
}
