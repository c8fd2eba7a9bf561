/*
 * Checks which fields buildSuggestion proposes for a track, and how dedupeTracksForSearch groups
 * tracks before the cloud is asked. The table gives each case only the tags and best-match values
 * that matter to it; the test body fills in neutral ones for the rest. Only the suggested values
 * are compared, so an empty object stands for no suggestion.
 */
import { expect, test, vi } from 'vitest';
import type { BestMatch, MetadataSourceResult } from '../../../common/tags';
import { buildSuggestion } from './build-suggestion';
import { dedupeTracksForSearch } from './merged-tracks';
import type { SuggestionSearchInput } from './metadata-search';

/**
 * Taken from the clock because the accepted range ends at the current year plus one: this year
 * still passes, the one after it does not.
 */
const NEXT_YEAR = new Date().getFullYear() + 1;

const result = (year: number, confidence: number, source = 'discogs'): MetadataSourceResult => ({
  source,
  confidence,
  year,
});

// Several rows sit right at a limit: confidence 79 is just below the required 80, and popularity
// 60 gives 60 / 20 = 3 stars while 61 gives 3.05, rounded up to 4.
test.each<[why: string, Partial<SuggestionSearchInput>, Partial<BestMatch>, MetadataSourceResult[], object]>([
  ['the same name', { artist: ['Ada'] }, { artist: 'ADA (2)' }, [], {}],
  ['a remark in brackets too many', { artist: ['Ad (xx)'] }, { artist: 'Ad' }, [], { artist: 'Ad' }],
  ['another name', { artist: ['Ada', 'Bob'] }, { artist: 'Cleo' }, [], { artist: 'Cleo' }],
  ['another name, but nobody is sure', { artist: ['Ada'] }, { artist: 'Cleo', confidence: 79 }, [], {}],
  ['no album yet', {}, { album: 'Waves' }, [], { album: 'Waves' }],
  [
    'the earliest year that somebody is sure of',
    {},
    {},
    [result(1999, 90), result(1997, 85), result(1995, 60)],
    { year: 1997 },
  ],
  ['that year already', { year: 1997 }, {}, [result(1999, 90), result(1997, 85)], {}],
  ['a year to come', {}, {}, [result(NEXT_YEAR, 90), result(NEXT_YEAR + 1, 90)], { year: NEXT_YEAR }],
  ['half of the genres', { genre: ['House'] }, { genres: ['House', 'Trap'] }, [], { genre: ['House', 'Trap'] }],
  ['all genres', { genre: ['house', 'Trap'] }, { genres: ['Trap', 'House'] }, [], {}],
  ['no rating, and nobody listens to it', {}, { popularity: 0 }, [], { rating: 1 }],
  ['a lower rating', { rating: 3 }, { popularity: 61 }, [], { rating: 4 }],
  ['as good a rating', { rating: 3 }, { popularity: 60 }, [], {}],
])('a track with %s', (_why, tags, best, results, expected) => {
  const input = { trackId: 1, title: 'Song', artist: [], ...tags };
  // Empty names and genres suggest nothing, and without a popularity there is no rating, so a
  // field turns up only if the row brings it in.
  const bestMatch = { artist: '', title: 'Song', album: '', genres: [], labels: [], confidence: 90, ...best };
  const { fields = {} } = buildSuggestion(input, { found: true, bestMatch, results }) ?? {};
  expect(Object.fromEntries(Object.entries(fields).map(([field, { suggested }]) => [field, suggested]))).toEqual(
    expected,
  );
});

test('asks once for songs that are the same, by their sound or else by their names', () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // 200 characters that all fingerprints below share, so that only a comparison of the whole text
  // tells them apart.
  const jingle = 'AQAA'.repeat(50);
  const { uniqueTracks, uniqueIndexToOriginalIndices, skippedCount } = dedupeTracksForSearch([
    { artist: 'Ada', title: 'Song' },
    { artist: ' ', title: 'Song' },
    { artist: 'ADA ', title: 'song' },
    { artist: 'Ada', title: 'Song', fingerprint: `${jingle}1`, duration: 200 },
    { artist: 'Bob', title: 'Tune', fingerprint: `${jingle}2`, duration: 200 },
    { artist: 'Ada', title: 'Song (live)', fingerprint: `${jingle}1`, duration: 200 },
  ]);
  expect(uniqueTracks).toHaveLength(3);
  // Places count in the original list, so the skipped track leaves a gap at 1. Track 3 has the
  // names of track 0 but is keyed by its fingerprint, which it shares with track 5 despite the
  // other title.
  expect(uniqueIndexToOriginalIndices).toEqual([[0, 2], [3, 5], [4]]);
  expect(skippedCount).toBe(1);
});
