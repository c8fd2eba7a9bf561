import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import type { UniversalPlaylist } from '../playlist';
import type { Handover } from '../store/newer-list';
import { usePlaylistStore } from '../store/playlist-store';
import { findTrack, withOwnIds } from '../store/track-list';

/** What the user has made of a playlist: its songs in their order, and its name. */
interface ChangedPlaylist extends Pick<UniversalPlaylist, 'name' | 'description'> {
  trackIds: readonly string[];
  /** Of what they have made it. */
  handover: Handover;
}

/** By the playlist's id. It outlasts the playlist itself, which is gone as soon as another one opens. */
export const useLastingChanges = create<Record<string, ChangedPlaylist | undefined>>()(
  persist(() => ({}), { name: 'lasting-playlist-changes', version: 1 }),
);

/** Opens a playlist as the user left it, with what its source has changed since. */
export function openAsLeft(source: UniversalPlaylist): void {
  const { getOrFindPlaylist, createPlaylist } = usePlaylistStore.getState();
  const left = useLastingChanges.getState()[source.id];
  if (left && !getOrFindPlaylist(source.id)) {
    const { name, description, trackIds, handover } = left;
    const known = withOwnIds(source.tracks);
    const tracks = trackIds.flatMap((id) => findTrack(known, id) ?? []);
    const selectedPlaylist = { ...source, name, description, tracks };
    usePlaylistStore.setState({ selectedPlaylist, handover, isSelectedPlaylistModified: false });
  }
  createPlaylist(source);
}

export function rememberChanges({ id, name, description, tracks }: UniversalPlaylist, handover: Handover): void {
  const isThis = (other: Omit<ChangedPlaylist, 'handover'>) =>
    other.name === name &&
    other.description === description &&
    other.trackIds.length === tracks.length &&
    tracks.every((track, place) => track.id === other.trackIds[place]);

  const before = useLastingChanges.getState()[id];
  const isChanged = !isThis(handover);
  const isKnown = before ? isChanged && before.handover === handover && isThis(before) : !isChanged;
  if (isKnown) return;
  const trackIds = tracks.map((track) => track.id);
  useLastingChanges.setState({ [id]: isChanged ? { name, description, trackIds, handover } : undefined });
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
