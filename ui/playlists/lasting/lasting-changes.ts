import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { useAuthStore } from '../../accounts/auth-store';
import { browserStorage } from '../../config/browser-storage';
import type { UniversalPlaylist } from '../playlist';
import { type Handover, isReordered } from '../store/newer-list';
import { usePlaylistStore } from '../store/playlist-store';
import { findTrack } from '../store/track-list';

/** The browser keeps some megabytes for the whole application. Those that were changed longest ago go first. */
const MOST_PLAYLISTS = 200;

/** What the user has made of a playlist: only what differs from its source. */
interface PlaylistChanges extends Partial<Pick<UniversalPlaylist, 'name' | 'description'>> {
  removedIds: string[];
  /** All of its songs, when they stand in an order of the user's own. */
  order?: string[];
}

/** By `changesKey`. It outlasts the playlist itself, which is gone as soon as another one opens. */
export const useLastingChanges = create<Record<string, PlaylistChanges | undefined>>()(
  persist(() => ({}), { name: 'lasting-playlist-changes', storage: browserStorage(), version: 1 }),
);

/** Two users of one computer can play at the same event. */
export const changesKey = (playlistId: string): string => `${useAuthStore.getState().user?.id}/${playlistId}`;

export const lastingChangesOf = (playlistId: string): PlaylistChanges | undefined =>
  useLastingChanges.getState()[changesKey(playlistId)];

/** Opens a playlist as the user left it, with what its source has changed since. */
export function openAsLeft(source: UniversalPlaylist): void {
  const { getOrFindPlaylist, createPlaylist, reorderToNewSequence, updatePlaylist } = usePlaylistStore.getState();
  const left = getOrFindPlaylist(source.id) ? undefined : lastingChangesOf(source.id);
  createPlaylist(source);
  if (!left) return;
  const { removedIds, order = [], ...details } = left;
  const ids = usePlaylistStore.getState().handover?.trackIds ?? [];
  const removed = new Set(removedIds);
  // New songs stand at the end of an order of the user's own.
  reorderToNewSequence([...new Set([...order, ...ids])].filter((id) => !removed.has(id)));
  updatePlaylist(details, source.id, { markModified: false });
}

/** What the user has made of a playlist since then, or nothing. Which files they chose does not count here. */
export function changesSince(handover: Handover, playlist: UniversalPlaylist): PlaylistChanges | undefined {
  const { tracks } = playlist;
  const changes: PlaylistChanges = {
    ...(playlist.name !== handover.name && { name: playlist.name }),
    ...((playlist.description ?? '') !== (handover.description ?? '') && { description: playlist.description }),
    removedIds: handover.trackIds.filter((trackId) => !findTrack(tracks, trackId)),
    ...(isReordered(playlist, handover) && { order: tracks.map((track) => track.id) }),
  };
  return Object.keys(changes).length > 1 || changes.removedIds.length > 0 ? changes : undefined;
}

export function rememberChanges(playlist: UniversalPlaylist, handover: Handover): void {
  const key = changesKey(playlist.id);
  const changes = changesSince(handover, playlist);
  const { [key]: before, ...others } = useLastingChanges.getState();
  if (JSON.stringify(before) === JSON.stringify(changes)) return;
  const kept = Object.entries(others).filter(([, other]) => other);
  const all = changes ? [...kept, [key, changes] as const] : kept;
  useLastingChanges.setState(Object.fromEntries(all.slice(-MOST_PLAYLISTS)), true);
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
