import { useTrackLinks } from '../links/use-track-links';
import { ImportedPlaylistScreen } from '../screen/imported-playlist-screen';
import { usePlaylistStore } from '../store/playlist-store';
import type { PlaylistAddress } from './playlist-address';
import type { SourcePage } from './source-pages';

/** A playlist that came from a file or a text. It is there as long as no other one is opened. */
export const localPlaylistPage: SourcePage = {
  load({ playlistId }) {
    const playlist = usePlaylistStore.getState().getOrFindPlaylist(playlistId);
    if (playlist) return playlist.name;
    throw new Response('Playlist not found. Please re-import your playlist.', {
      status: 404,
      statusText: 'Universal Playlist Not Found',
    });
  },
  Page: LocalPlaylistPage,
};

function LocalPlaylistPage({ address: { playlistId } }: { address: PlaylistAddress }) {
  const playlist = usePlaylistStore(({ getOrFindPlaylist }) => getOrFindPlaylist(playlistId));
  useTrackLinks(playlistId);
  return playlist && <ImportedPlaylistScreen playlist={playlist} sourceType="universal" />;
}
