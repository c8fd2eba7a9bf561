/*
 * Checks which values are offered for a field when several services have answered, and how genre
 * names are written. One fixture serves the tests of offered values: four records out of
 * confidence order, with differing spellings and one very early year.
 */
import { expect, test } from 'vitest';
import type { SuggestedFields, TagSuggestion } from '../../../common/tags';
import { buildFieldAlternatives, collectGenreCandidates } from './alternatives';
import { normalizeGenreName } from './genre-vocabulary';

const field = <Value>(suggested: Value) => ({ current: suggested, suggested, confidence: 90, source: 'discogs' });

const suggestion = (fields: SuggestedFields): TagSuggestion => ({
  trackId: 1,
  fields,
  searchedAt: '',
  source: 'discogs',
  allResults: [
    { source: 'spotify', confidence: 70, artist: 'Ada', title: 'Song', album: 'Hits', year: 1990, genres: ['House'] },
    { source: 'musicbrainz', confidence: 85, album: 'waves', year: 2001, styles: ['deep house'], genres: ['rap'] },
    {
      source: 'discogs',
      confidence: 95,
      album: 'Waves',
      year: 2003,
      genres: ['Deep House'],
      labels: [{ name: 'Lab' }],
    },
    { source: 'acoustid', confidence: 99, year: 1920 },
  ],
});

test('offers each value once, the best first, and with it the record that it belongs to', () => {
  // The albums waves at 85 and Waves at 95 become one entry in the spelling of the surer record.
  // Shore is in no record and comes last.
  const albums = buildFieldAlternatives(suggestion({ album: field('Shore') }), 'album');
  expect(albums.map(({ value }) => value)).toEqual(['Waves', 'Hits', 'Shore']);
  // The record behind Waves names neither artist nor title, hence the question marks.
  expect(albums[0]).toMatchObject({ isBestMatch: true, artistTitle: '? - ?', albumLabel: 'Waves | Lab' });
});

test('takes the earliest year that somebody is sure of for the best, and leaves out unlikely ones', () => {
  const years = buildFieldAlternatives(suggestion({ year: field(1920) }), 'year');
  // 1990 is earlier but has a confidence of only 70, so 2001 with 85 is the best. 1920 is left out
  // in spite of its 99.
  expect(years.map(({ value, isBestMatch }) => [value, isBestMatch])).toEqual([
    [2001, true],
    [2003, undefined],
    [1990, undefined],
  ]);
  // Among many tracks the user can also go back to what was suggested.
  const all = buildFieldAlternatives(suggestion({ year: field(1920) }), 'year', 1900);
  expect(all.map(({ value }) => value)).toContain(1920);
});

test('offers of a rating only the suggested one', () => {
  expect(buildFieldAlternatives(suggestion({ rating: field(4) }), 'rating')).toMatchObject([{ value: 4 }]);
});

test('names a genre once, however the services write it, and first what most of them agree on', () => {
  // Best Match stands for the suggested value itself. The spellings deep-house, deep house and
  // Deep House count as one genre with three sources, and rap is listed as Hip-Hop.
  expect(collectGenreCandidates(suggestion({ genre: field(['deep-house']) }))).toEqual([
    { genre: 'Deep House', sources: ['musicbrainz', 'discogs', 'Best Match'] },
    { genre: 'House', sources: ['spotify'] },
    { genre: 'Hip-Hop', sources: ['musicbrainz'] },
  ]);
});

// Little words stay small except at the start, and a word after a hyphen or slash gets its capital
// too.
test.each([
  [' hip hop ', 'Hip-Hop'],
  ['RHYTHM and blues', 'R&B'],
  ['tech house', 'Tech House'],
  ['FORRÓ', 'Forró'],
  ['drum and bass remix', 'Drum and Bass Remix'],
  ['music for us', 'Music for US'],
  ['the dj mix', 'The DJ Mix'],
  ['afro-latin/jazz fusion', 'Afro-Latin/Jazz Fusion'],
])('writes the genre %o as %o', (name, written) => {
  expect(normalizeGenreName(name)).toBe(written);
});
