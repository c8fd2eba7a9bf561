/*
 * Drives the real playlist store through its actions and checks what comes out: the order of the
 * songs, the selected files and the choices sent for storing. The bridge to the main process is
 * replaced by a mock that reports success, so a test can read each request from its calls. All
 * tests share the one store, which is why it is emptied and filled anew before each of them. Files
 * appear as signed numbers, negative when not selected.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import * as notices from '../../kit/notice';
import type { ResourceResponse } from '../cloud-records';
import { libraryFile, playlistOf, song } from '../testing';
import { countMatches } from './match-counts';
import { usePlaylistStore } from './playlist-store';

const upsert = vi.fn(async (_channel: string, _choices: unknown) => true);
vi.stubGlobal('RendererBridge', { ipc: { invoke: upsert } });

const store = usePlaylistStore.getState;
const ids = () => store().selectedPlaylist?.tracks.map(({ id }) => id);
const chosen = (trackId: string) =>
  store()
    .selectedPlaylist?.tracks.find(({ id }) => id === trackId)
    ?.matchData?.matches.map(({ id, isSelected }) => (isSelected ? id : -id));

/** A search finds these files, of which the negative ones are not selected. */
const find = (trackId: string, ...files: number[]) =>
  store().setTrackMatches(
    new Map([[trackId, files.map((id) => ({ ...libraryFile(Math.abs(id)), isSelected: id > 0 }))]]),
  );

beforeEach(() => {
  // Needed first: 'list' may still be open from the test before, and `createPlaylist` would then
  // merge into it, with its removals and order, instead of opening it fresh.
  store().clearPlaylist();
  store().createPlaylist(playlistOf('list', 'A', 'B', 'C', 'D'));
  upsert.mockClear();
});

describe('a newer list of the same source', () => {
  it('brings new songs and takes dropped ones, and leaves what the user did', () => {
    find('C', 1);
    store().removeTrack('B');
    store().updatePlaylist({ name: 'Mine' });
    // D is gone because the source dropped it, and X is new. B was handed over before and is no
    // longer shown, so it counts as removed by the user. The rest follows the source, as nothing
    // was reordered.
    store().createPlaylist(playlistOf('list', 'X', 'A', 'B', 'C'));
    expect(ids()).toEqual(['X', 'A', 'C']);
    expect(chosen('C')).toEqual([1]);
    expect(store().selectedPlaylist?.name).toBe('Mine');
    expect(store().isSelectedPlaylistModified).toBe(true);

    store().reorderToNewSequence(['C', 'A', 'X']);
    // Now the user's order leads: C and A keep their places, X was dropped by the source, and Y,
    // which is new, goes to the end.
    store().createPlaylist({ ...playlistOf('list', 'A', 'Y', 'B', 'C'), name: 'Renamed there' });
    expect(ids()).toEqual(['C', 'A', 'Y']);
    expect(store().selectedPlaylist?.name).toBe('Mine');

    // Another id opens from scratch, so the removal of B does not carry over.
    store().createPlaylist(playlistOf('other', 'B'));
    expect(ids()).toEqual(['B']);
    expect(store().isSelectedPlaylistModified).toBe(false);
  });

  it('comes in pages, which repeat songs', () => {
    // No artist record has the id 'gone', so only Mira Oto may be left on each song.
    const page = (...titles: string[]): ResourceResponse => ({
      data: { id: 'service', name: 'S' },
      tracks: titles.map((title) => ({ id: title, name: title, artist_ids: ['1', 'gone'] })),
      artists: [{ id: '1', name: 'Mira Oto' }],
    });
    store().createPlaylistFromResponse(page('A', 'B'));
    store().removeTrack('A');
    // A and B were handed over with the first page, so A stays removed and B is not doubled. C
    // stands twice in this page but is added once.
    store().appendTracksToPlaylist(page('A', 'C', 'C', 'B', 'D'));
    store().createPlaylistFromResponse(page('A', 'B'));
    expect(ids()).toEqual(['B', 'C', 'D']);
    expect(store().selectedPlaylist?.tracks[0]?.artists).toEqual([{ id: '1', name: 'Mira Oto' }]);
  });
});

it('tells songs apart that a source lists twice', () => {
  store().createPlaylist(playlistOf('twice', 'A', 'B', 'A'));
  expect(ids()).toEqual(['A', 'B', 'A:2']);
});

// Pitch class 0 and mode 0 must count as values. Mode 2 and pitch class 12 lie just outside their
// ranges and give no key.
it.each([
  [9, 0, '8A'],
  [0, 1, '8B'],
  [9, 2, null],
  [12, 0, null],
])('reads pitch class %s in mode %s as %s', (musical_key, mode, key) => {
  const tracks = [{ id: 'A', name: 'A', audio_features: { musical_key, mode } }];
  store().createPlaylistFromResponse({ data: { id: 'x', name: 'X' }, tracks });
  expect(store().selectedPlaylist?.tracks[0]?.key).toBe(key);
});

describe('the chosen files', () => {
  const remembered = () => upsert.mock.calls.flatMap(([, choices]) => choices);

  it('are remembered with each change, all in one request', () => {
    find('A', 1, -2, 3);
    find('B', 1);
    // Search results are not a choice of the user, so they neither mark the playlist nor send a
    // request.
    expect(store().isSelectedPlaylistModified).toBe(false);
    expect(chosen('A')).toEqual([1, -2, 3]);

    store().selectAllMatches(false);
    // Everything is unselected by now, so this second call changes nothing and sends nothing.
    store().selectAllMatches(false);
    expect(upsert).toHaveBeenCalledTimes(1);
    // File 2 of A is not listed, since it was unselected from the start; only real changes are
    // sent.
    expect(remembered()).toEqual([
      { playlistTrackId: 'A', localTrackId: 1, isSelected: false },
      { playlistTrackId: 'A', localTrackId: 3, isSelected: false },
      { playlistTrackId: 'B', localTrackId: 1, isSelected: false },
    ]);
    store().toggleTrackMatch('A', 2);
    store().toggleAllTrackMatches('A', true);
    expect(chosen('A')).toEqual([1, 2, 3]);
    expect(store().isSelectedPlaylistModified).toBe(true);
  });

  it('are no other songs when all are selected at once', () => {
    const files = [libraryFile(1), libraryFile(2, { isDoubtful: true }), libraryFile(3, { isDoubtful: true })];
    // File 3 is doubtful but already selected, so it stays. File 2 is doubtful and unselected, so
    // selecting all passes it over.
    store().setTrackMatches(new Map([['A', files.map((file) => ({ ...file, isSelected: file.id === 3 }))]]));
    store().selectAllMatches(true);
    expect(chosen('A')).toEqual([1, -2, 3]);
  });

  it('are not lost without a word when they cannot be stored', async () => {
    const notice = vi.spyOn(notices, 'showNotice').mockReturnValue();
    find('A', 1);
    store().toggleTrackMatch('A', 1);
    // Holds for one request only: the first toggle was stored, the second is refused.
    upsert.mockResolvedValueOnce(false);
    store().toggleTrackMatch('A', 1);
    // The refusal arrives asynchronously, so the notice has to be waited for. The selection itself
    // is not rolled back.
    await expect.poll(() => notice).toHaveBeenCalledTimes(1);
    expect(chosen('A')).toEqual([1]);
  });

  it('stay as they are when one is deleted', () => {
    find('A', 1, -2, 3);
    store().dropFiles([1]);
    expect(chosen('A')).toEqual([-2, 3]);
  });

  it('can be picked by hand, also before the song was searched for', () => {
    expect(store().addTrackMatch('A', libraryFile(7), true)).toBe(true);
    // The file is in the list already, so nothing changes and no choice is sent.
    expect(store().addTrackMatch('A', libraryFile(7), true)).toBe(false);
    // Adds file 8 as selected and unselects 7, which makes the last two of the choices below.
    store().selectOnly('A', libraryFile(8));
    expect(chosen('A')).toEqual([-7, 8]);
    expect(remembered()).toEqual([
      { playlistTrackId: 'A', localTrackId: 7, isSelected: true },
      { playlistTrackId: 'A', localTrackId: 7, isSelected: false },
      { playlistTrackId: 'A', localTrackId: 8, isSelected: true },
    ]);
  });
});

it('counts what an export takes and what the library lacks', () => {
  const tracks = [
    ['Mira Oto - has it', libraryFile(1), libraryFile(2, { isMissing: true })],
    ['Mira Oto - not searched'],
    ['Mira Oto - only files that are gone', libraryFile(3, { isMissing: true })],
    ['Mira Oto - only another song', libraryFile(4, { isDoubtful: true })],
    ['one of several songs', libraryFile(5, { isDoubtful: true })],
  ] as const;
  store().createPlaylist({ id: 'x', name: 'X', tracks: tracks.map(([text]) => song(text)) });
  for (const [id, ...files] of tracks) {
    const matches = files.map((file) => ({ ...file, isSelected: file.id === 1 }));
    // An empty result would still mark the song as searched, and it would then count as unmatched.
    if (files.length > 0) store().setTrackMatches(new Map([[id, matches]]));
  }
  const counts = countMatches(store().selectedPlaylist?.tracks);
  expect(counts).toMatchObject({ tracks: 5, exportable: 1, hasMatches: true });
  // The last song has a doubtful file too, but no artist to compare, so its title alone is enough
  // for a match.
  expect(counts.unmatched.map(({ name }) => name)).toEqual(['only files that are gone', 'only another song']);
});
