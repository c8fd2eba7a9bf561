import type { UniversalPlaylistTrack } from '../playlist';
import { countMatches, type MatchCounts } from './match-counts';
import { usePlaylistStore } from './playlist-store';
import { findTrack } from './track-list';

/** The counts of the open playlist. */
export const usePlaylistCounts = (): MatchCounts =>
  usePlaylistStore(({ selectedPlaylist }) => countMatches(selectedPlaylist?.tracks));

/** One track of the open playlist. Redraws with that track alone. */
export const usePlaylistTrack = (trackId: string): UniversalPlaylistTrack | undefined =>
  usePlaylistStore(({ selectedPlaylist }) => findTrack(selectedPlaylist?.tracks, trackId));
