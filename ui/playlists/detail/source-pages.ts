import type { ComponentType } from 'react';
import { streamingPlaylistPage } from '../streaming/streaming-playlist-page';
import { localPlaylistPage } from './local-playlist-page';
import type { PlaylistAddress } from './playlist-address';

/** How playlists of one kind of source are opened and shown. */
export interface SourcePage {
  /** Before the page is drawn: makes sure that the playlist is there, and answers its title. Raises why it is not. */
  load(address: PlaylistAddress): string | Promise<string>;
  Page: ComponentType<{ address: PlaylistAddress }>;
}

/** By the first word of their addresses. */
export const SOURCE_PAGES: Partial<Record<string, SourcePage>> = {
  universal: localPlaylistPage,
  spotify: streamingPlaylistPage,
  apple_music: streamingPlaylistPage,
  tidal: streamingPlaylistPage,
};
