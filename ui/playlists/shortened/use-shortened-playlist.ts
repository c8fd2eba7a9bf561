import { useEffect } from 'react';
import type { UniversalPlaylist } from '../playlist';
import { useOpenPlaylist } from '../screen/playlist-screen';
import { usePlaylistStore } from '../store/playlist-store';
import { rememberRemoved, removeAgain } from './shortened-playlists';

/** Opens a playlist that its source keeps, without the songs that the user has taken out of it, however long ago. */
export function useShortenedPlaylist(source: UniversalPlaylist | undefined): UniversalPlaylist | undefined {
  const playlist = useOpenPlaylist(source);
  const trackIds = usePlaylistStore(({ handover }) => handover?.trackIds);
  useEffect(() => {
    if (source) removeAgain(source.id);
  }, [source]);
  useEffect(() => {
    if (playlist && trackIds) rememberRemoved(playlist, trackIds);
  }, [playlist, trackIds]);
  return playlist;
}
