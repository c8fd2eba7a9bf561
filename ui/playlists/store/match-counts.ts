import type { MatchedTrack } from '../../dj/export/export-tracks';
import type { UniversalPlaylistTrack } from '../playlist';
import { isUnmatched } from './match-list';

export interface MatchCounts {
  tracks: number;
  /** Songs that the library does not have. */
  unmatched: UniversalPlaylistTrack[];
  /** Files that an export would take, one for each song that wants it. */
  exportable: number;
  /** Some song has a file to choose. */
  hasMatches: boolean;
}

const NO_TRACKS: UniversalPlaylistTrack[] = [];
const known = new WeakMap<readonly UniversalPlaylistTrack[], MatchCounts>();

/** Worked out once a list, however many ask. */
export function countMatches(tracks: readonly UniversalPlaylistTrack[] = NO_TRACKS): MatchCounts {
  const counts = known.get(tracks) ?? count(tracks);
  known.set(tracks, counts);
  return counts;
}

function count(tracks: readonly UniversalPlaylistTrack[]): MatchCounts {
  let exportable = 0;
  let hasMatches = false;
  for (const { matchData } of tracks) {
    for (const { isSelected, filePath } of matchData?.matches ?? []) {
      hasMatches = true;
      if (isSelected && filePath) exportable++;
    }
  }
  return { tracks: tracks.length, unmatched: tracks.filter(isUnmatched), exportable, hasMatches };
}

/** The playlist as the export takes it. */
export const matchedTracks = (tracks: readonly UniversalPlaylistTrack[]): MatchedTrack[] =>
  tracks.map(({ id, matchData }) => ({ id, matches: matchData?.matches ?? [] }));
