import { useEffect } from 'react';
import { hasHostedCloud } from '../../config/build-settings';
import { CloudError } from '../../services/api';
import { creditOf } from '../playlist';
import { usePlaylistStore } from '../store/playlist-store';
import { fetchTrackLinks } from './track-links';

/**
 * Finds the links of a playlist that came without them, once while it is shown. After a failure it waits and asks again:
 * nobody else would. Takes the id of the open playlist.
 */
export function useTrackLinks(playlistId: string | undefined): void {
  useEffect(() => {
    if (!playlistId || !hasHostedCloud) return;
    const controller = new AbortController();
    let timer: ReturnType<typeof setTimeout> | undefined;
    const ask = async () => {
      try {
        const { results } = await fetchTrackLinks(songsWithoutLinks(playlistId), controller.signal);
        if (!controller.signal.aborted) usePlaylistStore.getState().updateTrackLinks(results);
      } catch (error) {
        if (controller.signal.aborted) return;
        console.warn('Failed to fetch track links:', error);
        timer = setTimeout(ask, pauseAfter(error));
      }
    };
    void ask();
    return () => {
      controller.abort();
      clearTimeout(timer);
    };
  }, [playlistId]);
}

function songsWithoutLinks(playlistId: string) {
  const { tracks = [] } = usePlaylistStore.getState().getOrFindPlaylist(playlistId) ?? {};
  return tracks
    .filter(({ links }) => !links)
    .map((track) => ({
      id: track.id,
      artist: creditOf(track) || 'Unknown Artist',
      title: track.name.trim() || 'Unknown Title',
    }));
}

/** A lost connection, which `fetch` tells by this error, is back soon. A cloud that was asked too often wants its peace. */
function pauseAfter(error: unknown): number {
  if (error instanceof TypeError) return 15_000;
  return error instanceof CloudError && error.status === 429 ? 60_000 : 30_000;
}
