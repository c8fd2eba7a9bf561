import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import type { UniversalPlaylist } from '../playlist';
import { usePlaylistStore } from '../store/playlist-store';
import { findTrack } from '../store/track-list';

/** A playlist out of which the user has taken songs. */
interface ShortenedPlaylist {
  /** All that its source had in it. */
  trackIds: readonly string[];
  removedIds: readonly string[];
}

/** By the playlist's id. It outlasts the playlist itself, which is gone as soon as another one opens. */
export const useShortenedPlaylists = create<Record<string, ShortenedPlaylist | undefined>>()(
  persist(() => ({}), { name: 'shortened-playlists', version: 1 }),
);

/** Leaves out of the playlist that was just opened what the user has taken out of it before. */
export function removeAgain(id: string): void {
  const { getOrFindPlaylist, reorderToNewSequence } = usePlaylistStore.getState();
  const removed = new Set(useShortenedPlaylists.getState()[id]?.removedIds);
  const ids = getOrFindPlaylist(id)?.tracks.map((track) => track.id) ?? [];
  const kept = ids.filter((trackId) => !removed.has(trackId));
  if (kept.length < ids.length) reorderToNewSequence(kept);
}

/** `trackIds` are those that its source handed over last. */
export function rememberRemoved({ id, tracks }: UniversalPlaylist, trackIds: readonly string[]): void {
  const removedIds = trackIds.filter((trackId) => !findTrack(tracks, trackId));
  const before = useShortenedPlaylists.getState()[id];
  const isKnown = before
    ? before.trackIds === trackIds && before.removedIds.length === removedIds.length
    : removedIds.length === 0;
  if (!isKnown) useShortenedPlaylists.setState({ [id]: removedIds.length > 0 ? { trackIds, removedIds } : undefined });
}

/** Brings the songs back that the user has taken out. What else they did to the open playlist stays. */
export function restoreRemoved(source: UniversalPlaylist): void {
  const { getOrFindPlaylist, handover, createPlaylist } = usePlaylistStore.getState();
  const open = getOrFindPlaylist(source.id);
  if (!open || !handover) return;
  // A song is new when its source has not handed it over before.
  const trackIds = handover.trackIds.filter((id) => findTrack(open.tracks, id));
  usePlaylistStore.setState({ handover: { ...handover, trackIds } });
  createPlaylist(source);
}
