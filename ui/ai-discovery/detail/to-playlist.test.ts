/*
 * Checks how songs of the service become playlist tracks, and above all which id each one gets.
 */
import { expect, test } from 'vitest';
import { aiTrackToPlaylistTrack, toPlaylist } from './to-playlist';

// 127.6 is rounded to 128. "123A" has a digit too many and "8C" a wrong letter, so both give null,
// and "A minor" does not step in.
test.each([
  [
    { trackId: 'x7', bpm: 127.6, camelotKey: '12B' },
    { id: 'x7', artist: 'x7:artist', bpm: 128, key: '12B' },
  ],
  [
    { bpm: null, camelotKey: '123A' },
    { id: 'ai:3:Harbour', artist: 'ai:3:artist', bpm: null, key: null },
  ],
  [
    { camelotKey: '8C', key: 'A minor' },
    { id: 'ai:3:Harbour', artist: 'ai:3:artist', bpm: null, key: null },
  ],
])('a song with %o', (known, expected) => {
  const { id, artists, bpm, key } = aiTrackToPlaylistTrack({ position: 3, title: 'Harbour', artist: 'Ada', ...known });
  expect({ id, artist: artists[0]?.id, bpm, key }).toEqual(expected);
});

test('songs without an id stay the same when the set changes around them', () => {
  const titles = ['Intro', 'Harbour', 'Intro', 'New'];
  const tracks = titles.map((title, index) => ({ position: index + 1, title }));
  // The first "Intro" takes `ai:2:Intro`, which is then used up, so the second gets `ai:4:Intro`.
  // "New" matches nothing and keeps the id of its place.
  const earlier = ['ai:1:Gone', 'ai:2:Intro', 'ai:3:Harbour', 'ai:4:Intro', 'x7'];
  expect(toPlaylist('set-1', 'Set', tracks, earlier).tracks.map(({ id }) => id)).toEqual([
    'ai:2:Intro',
    'ai:3:Harbour',
    'ai:4:Intro',
    'ai:4:New',
  ]);
});
