/*
 * Feeds malformed cloud answers to the searchedEntry schema and checks that each bad value is
 * dropped or replaced on its own, without costing the rest of the entry.
 */
import { expect, test } from 'vitest';
import { searchedEntry } from './searched-entry';

const readEntry = (entry: unknown) => searchedEntry.parse(entry);

const nothing = { artist: '', title: '', album: '', genres: [], confidence: 0, labels: [] };

test('takes from the cloud what can stand in a tag, and leaves the rest', () => {
  // In the album, the line break and the control character together become one space, and the lone
  // surrogate at the end is trimmed away.
  const bestMatch = {
    artist: { name: 'Ada' },
    title: null,
    album: ' Waves\r\n\u0000Deluxe\ud800 ',
    genres: ['House', null, { name: 'Trap' }, ''],
    confidence: '90',
    popularity: 'high',
  };
  const results = [
    null,
    'discogs',
    { source: {}, year: '1999', album: 1989, genres: null, labels: [null, { name: 'X' }] },
  ];
  expect(readEntry({ found: true, bestMatch, results })).toEqual({
    found: true,
    bestMatch: { ...nothing, album: 'Waves Deluxe', genres: ['House'], confidence: 90 },
    results: [
      { source: 'unknown', confidence: 0, year: 1999, album: '1989', genres: [], styles: [], labels: [{ name: 'X' }] },
    ],
  });
  expect(readEntry({ found: true, bestMatch: null, results: null })).toEqual({ found: true, results: [] });
  // An overlong name is dropped, not cut, while an overlong list keeps its first 100 values.
  const endless = { album: 'x'.repeat(1e6), genres: Array(10_000).fill('House') };
  expect(readEntry({ bestMatch: endless })?.bestMatch).toEqual({ ...nothing, genres: Array(100).fill('House') });
  expect([null, 7, 'no', undefined].map(readEntry)).toEqual([undefined, undefined, undefined, undefined]);
});
