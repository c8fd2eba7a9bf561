/*
 * Connects a streaming address to the playlist screen. The route's load waits for the first page
 * of songs in the shared query client, and the component then draws from useStreamingPlaylist,
 * which gives the playlist along with the progress and failure of its reading.
 */
import { replace } from 'react-router';
import { hasHostedCloud } from '../../config/build-settings';
import { ReadFailure } from '../../kit/answers/read-failure';
import { useText } from '../../locales/use-text';
import { queryClient } from '../../services/query-client';
import type { PlaylistAddress } from '../detail/playlist-address';
import type { SourcePage } from '../detail/source-pages';
import { ImportedPlaylistScreen } from '../screen/imported-playlist-screen';
import { PlaylistProgressCard } from '../screen/playlist-progress-card';
import { streamingResource } from './streaming-resources';
import { useStreamingPlaylist } from './use-streaming-playlist';

/** A playlist, album, artist or song of a streaming service. Its first songs come before it is drawn. */
export const streamingPlaylistPage: SourcePage = {
  async load(address) {
    // The page above tells what is missing.
    if (!hasHostedCloud) throw replace('..');
    // Takes the pages from the cache if they are there and fetches otherwise; a failed fetch
    // rejects and so fails the load.
    const { pages } = await queryClient.ensureInfiniteQueryData(streamingResource(address));
    return pages[0]?.resource.data.name ?? '';
  },
  Page: StreamingPlaylistPage,
};

/**
 * A failure stands above the songs that have come, instead of replacing them. The announced total
 * counts only when it exceeds what was received: 130 songs of an announced 20 give a total of 0.
 */
function StreamingPlaylistPage({ address }: { address: PlaylistAddress }) {
  const text = useText();
  const { playlist, received, announced, loading, failure, goOn } = useStreamingPlaylist(address);
  if (!playlist) return <PlaylistProgressCard variant="inline" isAutoLoading />;
  return (
    <ImportedPlaylistScreen playlist={playlist} sourceType={address.sourceType} loading={loading}>
      {failure && (
        <ReadFailure
          message={text('streaming.interrupted', { count: received, total: announced > received ? announced : 0 })}
          error={failure}
          retryLabel={text('streaming.go-on')}
          onRetry={goOn}
        />
      )}
    </ImportedPlaylistScreen>
  );
}
