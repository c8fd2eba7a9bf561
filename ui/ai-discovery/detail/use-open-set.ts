/*
 * Opens a set and keeps its removals in step with the shortened-sets store. One effect takes the
 * remembered tracks out of the opened playlist, the other compares the playlist with the ids
 * handed over and notes what is gone.
 */
import { useEffect } from 'react';
import type { UniversalPlaylist } from '../../playlists/playlist';
import { useOpenPlaylist } from '../../playlists/screen/playlist-screen';
import { usePlaylistStore } from '../../playlists/store/playlist-store';
import { useShortenedSets } from '../shortened-sets';

/** Opens a set without the tracks that the user has taken out of it, however long ago. */
export function useOpenSet(source: UniversalPlaylist | undefined): UniversalPlaylist | undefined {
  const playlist = useOpenPlaylist(source);
  const trackIds = usePlaylistStore(({ handover }) => handover?.trackIds);
  // Has to stand before the next effect, which could drop the remembered entry while the playlist
  // is still whole.
  useEffect(() => {
    if (source) shorten(source.id);
  }, [source]);
  useEffect(() => {
    if (playlist && trackIds) rememberRemoved(playlist, trackIds);
  }, [playlist, trackIds]);
  return playlist;
}

function shorten(id: string): void {
  const { getOrFindPlaylist, reorderToNewSequence } = usePlaylistStore.getState();
  const removed = new Set(useShortenedSets.getState()[id]?.removedIds);
  const ids = getOrFindPlaylist(id)?.tracks.map((track) => track.id) ?? [];
  const kept = ids.filter((trackId) => !removed.has(trackId));
  // Reorders only when something falls away, so an untouched set causes no change in the store.
  if (kept.length < ids.length) reorderToNewSequence(kept);
}

function rememberRemoved({ id, tracks }: UniversalPlaylist, trackIds: readonly string[]): void {
  const kept = new Set(tracks.map((track) => track.id));
  const removedIds = trackIds.filter((trackId) => !kept.has(trackId));
  const before = useShortenedSets.getState()[id];
  const isKnown = before
    ? before.trackIds === trackIds && before.removedIds.length === removedIds.length
    : removedIds.length === 0;
  // The update is merged, so the entries of other sets stay. Once all tracks are back, the entry
  // becomes undefined.
  if (!isKnown) useShortenedSets.setState({ [id]: removedIds.length > 0 ? { trackIds, removedIds } : undefined });
}
