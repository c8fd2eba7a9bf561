/*
 * Checks name and title together for exact entries, page families and unlisted addresses. An
 * unlisted address gets a name made from its own parts and the bare product name as its title.
 */
import { expect, test } from 'vitest';
import { getPageName, getPageTitle } from './page-titles';

test.each([
  ['/music/my-music', 'my_music', 'My Music | Harbenlow'],
  ['/playlists/curated-playlists/abc', 'curated_playlist_detail', 'Curated Playlist | Harbenlow'],
  ['/playlists/curated-playlists/abc/def', 'playlists_curated-playlists_abc_def', 'Harbenlow'],
  ['/playlists/import-apple/xyz', 'playlist_detail', 'Playlist Detail | Harbenlow'],
  ['/settings/foo', 'settings', 'Settings | Harbenlow'],
  ['/music/wishlist', 'music_wishlist', 'Harbenlow'],
  ['/', 'unknown', 'Harbenlow'],
])('%s', (address, name, title) => {
  expect([getPageName(address), getPageTitle(address)]).toEqual([name, title]);
});
