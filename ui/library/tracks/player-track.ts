import { skipToken, useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import type { SerializedTrack } from '../../../common/library';
import { askMain } from '../../kit/ask-main';
import { type PlayerTrack, useMediaPlayerStore } from '../../player/media-player-store';

/** The address under which the window plays a file of this computer. */
export function audioUrl(filePath: string): string {
  return `harbenlow://audio/${encodeURIComponent(filePath)}`;
}

type PlayableTrack = Pick<SerializedTrack, 'id' | 'filePath' | 'isMissing' | 'tags'>;

function playerTrackOf({ id, filePath, tags }: PlayableTrack): PlayerTrack {
  return {
    id: String(id),
    title: tags?.title ?? '',
    artist: tags?.artist?.join(', ') ?? '',
    duration: tags?.duration ?? 0,
    url: audioUrl(filePath),
    bpm: tags?.bpm,
    key: tags?.key,
    isBlobUrl: false,
    dbTrackId: id,
    filePath,
  };
}

export function playLibraryTrack(track: PlayableTrack): void {
  const { loadingTrack, show, playTrack } = useMediaPlayerStore.getState();
  if (loadingTrack?.id === String(track.id)) return;
  if (track.isMissing) {
    console.warn('🚫 [TRACK_ACTIONS] Cannot play missing track:', track.filePath);
    return;
  }
  show();
  const entry = playerTrackOf(track);
  console.log('🔊 [TRACK_ACTIONS] Playing via protocol:', entry.url);
  playTrack(entry);
}

/** Shows the tags of the track in the player as they are, also after they were edited while it plays. */
export function useFreshPlayerTrack(): void {
  const trackId = useMediaPlayerStore(({ currentTrack }) => currentTrack?.dbTrackId);
  const { data } = useQuery({
    queryKey: ['tracks', 'player', trackId],
    queryFn:
      trackId === undefined
        ? skipToken
        : async () => [await askMain('track:getById', trackId)].filter((track) => track !== null),
  });
  const track = data?.[0];
  useEffect(() => {
    if (track) useMediaPlayerStore.getState().updateTrack(playerTrackOf(track));
  }, [track]);
}

/** For screens that know only a part of the track. The player shows more of it, and counts its loops by the tempo. */
export async function playTrackById(trackId: number): Promise<void> {
  const track = await askMain('track:getById', trackId);
  if (track) playLibraryTrack(track);
}
