/*
 * Plays a removal through the real playlist store and checks that it outlasts another playlist,
 * and that a restore ends it.
 */
import { expect, test, vi } from 'vitest';
import { usePlaylistStore } from '../store/playlist-store';
import { playlistOf } from '../testing';

// Has to stand before the import below, since `persist` looks for its storage while the store is
// created; a static import would run first.
vi.stubGlobal('window', { localStorage: { getItem: () => null, setItem: () => undefined } });
const { rememberRemoved, removeAgain, restoreRemoved } = await import('./shortened-playlists');

const { createPlaylist, removeTrack, reorderToNewSequence } = usePlaylistStore.getState();
const ids = () => usePlaylistStore.getState().selectedPlaylist?.tracks.map(({ id }) => id);
const remember = () => {
  const { selectedPlaylist, handover } = usePlaylistStore.getState();
  if (selectedPlaylist && handover) rememberRemoved(selectedPlaylist, handover.trackIds);
};

test('songs that were taken out stay away after another playlist, until the user wants them back', () => {
  createPlaylist(playlistOf('event', 'A', 'B', 'C'));
  removeTrack('B');
  remember();

  createPlaylist(playlistOf('other', 'B'));
  const source = playlistOf('event', 'A', 'B', 'C', 'New');
  createPlaylist(source);
  // The source opened with all four songs, as its handover was lost to 'other'. This takes B out
  // again and leaves New.
  removeAgain('event');
  remember();
  expect(ids()).toEqual(['A', 'C', 'New']);

  reorderToNewSequence(['New', 'C', 'A']);
  restoreRemoved(source);
  remember();
  expect(ids()).toEqual(['New', 'C', 'A', 'B']);
  createPlaylist(playlistOf('other', 'B'));
  createPlaylist(source);
  removeAgain('event');
  expect(ids()).toEqual(['A', 'B', 'C', 'New']);
});
