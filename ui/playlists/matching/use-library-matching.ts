import { useMutation } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { onRequestDone } from '../../kit/ask-main';
import { onTracksChanged, onTracksRemoved } from '../../library/tracks-changed';
import type { UniversalPlaylistTrack } from '../playlist';
import { usePlaylistStore } from '../store/playlist-store';
import { findTrack } from '../store/track-list';
import { type MatchingState, PlaylistMatching } from './playlist-matching';
import { readChoices, searchSong, toMatches } from './song-search';

// The playlist stays open while other pages are shown.
onTracksRemoved((ids) => usePlaylistStore.getState().dropFiles(ids));
// An export hands their tags to the DJ programs: old ones would undo what the user has edited.
onTracksChanged((update) => usePlaylistStore.getState().updateFiles(update));
// The tracks of the next library get the same numbers, so what was chosen would be other songs.
onRequestDone((channel) => channel === 'library:reset' && usePlaylistStore.getState().forgetFiles());

const NOTHING: MatchingState = { isMatching: false, completed: 0, total: 0 };

/** Looks for the songs of a playlist in the library while its page is shown. */
export function useLibraryMatching(playlistId: string | undefined): MatchingState & { retry: () => void } {
  const [state, setState] = useState(NOTHING);
  const [matching, setMatching] = useState<PlaylistMatching>();
  useEffect(() => {
    setState(NOTHING);
    if (!playlistId) return;
    const started = new PlaylistMatching(playlistId, setState);
    setMatching(started);
    started.start();
    return () => started.stop();
  }, [playlistId]);
  return { ...state, retry: () => matching?.retry() };
}

export function useTrackMatchSearch(track: UniversalPlaylistTrack) {
  const { mutate, isPending, error } = useMutation({ mutationFn: () => matchTrack(track) });
  return { matchTrack: () => mutate(), isLoading: isPending, error };
}

/** Looks for one song alone, when the user asks for it. */
export async function matchTrack(track: UniversalPlaylistTrack): Promise<void> {
  const choices = await readChoices([track.id]);
  const answer = await searchSong(track, choices.get(track.id));
  const { selectedPlaylist, setTrackMatches } = usePlaylistStore.getState();
  const present = findTrack(selectedPlaylist?.tracks, track.id);
  if (present) setTrackMatches(new Map([[track.id, toMatches(present, answer)]]));
}
