import { useEffect } from 'react';
import type { UniversalPlaylist } from '../playlist';
import { usePlaylistStore } from '../store/playlist-store';
import { openAsLeft, rememberChanges } from './lasting-changes';

/**
 * The same as `useOpenPlaylist` for a playlist that its source keeps for the user: what they take out of it, its order and
 * its name stay as they left them, also after other playlists and a restart.
 */
export function useLastingPlaylist(source: UniversalPlaylist | undefined): UniversalPlaylist | undefined {
  useEffect(() => {
    if (source) openAsLeft(source);
  }, [source]);
  const playlist = usePlaylistStore(({ getOrFindPlaylist }) => (source ? getOrFindPlaylist(source.id) : undefined));
  const handover = usePlaylistStore((state) => state.handover);
  useEffect(() => {
    if (playlist && handover) rememberChanges(playlist, handover);
  }, [playlist, handover]);
  return playlist;
}
