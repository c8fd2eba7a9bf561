/*
 * Plays through what a user does to a playlist, leaves it for another one, comes back with a newer
 * source and compares the name and the song ids shown. The steps of a test build on each other:
 * the store and the remembered changes carry over from one return to the next.
 */
import { expect, test, vi } from 'vitest';
import type { UserProfile } from '../../accounts/user-profile';
import { usePlaylistStore } from '../store/playlist-store';
import { playlistOf } from '../testing';

// Has to run before the two awaited imports, as static ones would be evaluated ahead of it.
vi.stubGlobal('window', { localStorage: { getItem: () => null, setItem: () => undefined } });
const { useAuthStore } = await import('../../accounts/auth-store');
const { openAsLeft, rememberChanges, restoreRemoved } = await import('./lasting-changes');

const { createPlaylist, removeTrack, reorderToNewSequence, updatePlaylist } = usePlaylistStore.getState();
const shown = () => {
  const { selectedPlaylist } = usePlaylistStore.getState();
  return [selectedPlaylist?.name, ...(selectedPlaylist?.tracks.map(({ id }) => id) ?? [])];
};

/** Leaves the open playlist for another one and comes back. */
function comeBackTo(source: ReturnType<typeof playlistOf>): void {
  const { selectedPlaylist, handover } = usePlaylistStore.getState();
  // Must come before the other playlist opens, since that takes the place of both values read
  // here.
  if (selectedPlaylist && handover) rememberChanges(selectedPlaylist, handover);
  createPlaylist(playlistOf('other', 'B'));
  openAsLeft(source);
}

test('a playlist is as the user left it, with what is new there, until they want the songs back', () => {
  openAsLeft(playlistOf('event', 'A', 'B', 'C'));
  removeTrack('B');
  const newer = playlistOf('event', 'A', 'B', 'C', 'New');
  comeBackTo(newer);
  expect(shown()).toEqual(['event', 'A', 'C', 'New']);

  reorderToNewSequence(['New', 'C', 'A']);
  updatePlaylist({ name: 'Mine' });
  // C is gone from the source and B was removed, so of the kept order New, C, A only New and A are
  // left.
  const shorter = playlistOf('event', 'A', 'B', 'New');
  comeBackTo(shorter);
  expect(shown()).toEqual(['Mine', 'New', 'A']);

  restoreRemoved(shorter);
  comeBackTo(shorter);
  expect(shown()).toEqual(['Mine', 'New', 'A', 'B']);

  // Name and order equal the source again, so nothing of them is remembered and its later changes
  // show.
  updatePlaylist({ name: 'event' });
  reorderToNewSequence(['A', 'B', 'New']);
  comeBackTo({ ...newer, name: 'Renamed there' });
  expect(shown()).toEqual(['Renamed there', 'A', 'B', 'C', 'New']);
});

test('another user of the same computer has the songs that one has removed', () => {
  const signIn = (id: string) => useAuthStore.getState().login({ id } as UserProfile);
  const event = playlistOf('event', 'A', 'B');
  signIn('kim');
  openAsLeft(event);
  removeTrack('B');
  comeBackTo(event);

  // Changes are kept under the user's id too, so what stands under "kim/event" is not found for
  // sam.
  signIn('sam');
  openAsLeft(event);
  expect(shown()).toEqual(['event', 'A', 'B']);
  signIn('kim');
  openAsLeft(event);
  expect(shown()).toEqual(['event', 'A']);
});
