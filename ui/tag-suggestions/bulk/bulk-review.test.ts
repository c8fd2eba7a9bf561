/*
 * Takes a review of six tracks through sorting, range checking and a run with failures, using the
 * plain functions behind the panel. Each test starts from begin(), and each step returns a new
 * review, so nothing carries over. Steps name rows by their place after sorting, not by track id.
 */
import { expect, test, vi } from 'vitest';
import type { SerializedTrack } from '../../../common/library';
import type { TagSuggestion } from '../../../common/tags';

// This has to stand before the import of bulk-review, which is dynamic because static imports
// would run first.
vi.stubGlobal('localStorage', { getItem: () => null });
vi.mock('../suggestions-store', () => ({}));
const { beginReview, isTried, passesFilter, reviewStep, toApply } = await import('./bulk-review');

/**
 * Artist names fall as ids rise, so a tie that is settled by artist shows up as reversed ids.
 */
const suggested = (id: number, year: number | undefined, suggestedYear: number, isVolumeOffline = false) => ({
  track: { id, isVolumeOffline, tags: { year, artist: [`Artist ${9 - id}`] } } as SerializedTrack,
  suggestion: {
    fields: { year: { current: 0, suggested: suggestedYear, confidence: 90, source: 'discogs' } },
  } as TagSuggestion,
});
const begin = () =>
  beginReview(
    [
      suggested(1, undefined, 1990),
      suggested(2, 2001, 1999),
      suggested(3, 2001, 1980),
      suggested(4, undefined, 1991),
      suggested(5, 2001, 1999),
      suggested(6, 2001, 1970, true),
    ],
    'year',
  );
const ids = (rows: readonly { track: SerializedTrack }[]) => rows.map(({ track }) => track.id);

test('begins with the years that are furthest from what the tracks have, without tracks that cannot be reached', () => {
  const { rows } = begin();
  // The distance is 21 for track 3, 2 for tracks 5 and 2, and -1 for 4 and 1, which have no year.
  // Artist 4 then comes before Artist 7.
  expect(ids(rows)).toEqual([3, 5, 2, 4, 1]);
  expect(ids(rows.filter((row) => passesFilter(row, 'empty')))).toEqual([4, 1]);
});

test('a click with the shift key gives all rows up to the last clicked one the same state, in their shown order', () => {
  let review = begin();
  review = reviewStep(review, { type: 'show', rows: review.rows.toReversed() });
  review = reviewStep(review, { type: 'toggle', id: 4, asRange: false });
  // The rows are shown as 4, 3, 2, 1, 0. Row 2 was checked, so rows 4 to 2 all end up unchecked,
  // and rows 0 and 1 remain, which are tracks 3 and 5.
  review = reviewStep(review, { type: 'toggle', id: 2, asRange: true });
  expect(ids(toApply(review.rows, review.checked))).toEqual([3, 5]);
});

test('what failed is tried again with the value that the user chose, and nothing that is done or refused', () => {
  let review = begin();
  review = reviewStep(review, { type: 'choose', id: 0, value: 1985 });
  review = reviewStep(review, { type: 'dismiss', id: 1 });
  const tried = toApply(review.rows, review.checked);
  expect(ids(tried)).toEqual([3, 2, 4, 1]);
  // Track 2 reports success but also an offline volume, and is expected to end up as failed.
  const results = tried.map(({ track }) => ({
    trackId: track.id,
    success: track.id !== 3,
    ...(track.id === 2 && { volumeOffline: true, error: 'Track is on an offline volume' }),
  }));
  expect(isTried(review.rows, review.checked)).toBe(false);
  review = reviewStep(review, { type: 'applied', tried, results });
  expect(isTried(review.rows, review.checked)).toBe(true);
  expect(toApply(review.rows, review.checked)).toMatchObject([
    { value: 1985, outcome: 'failed' },
    { value: 1999, failure: { error: 'Track is on an offline volume' } },
  ]);
});
