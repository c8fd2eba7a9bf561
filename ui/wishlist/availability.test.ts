/*
 * Runs the availability rules and the wording of the next check against tables of cases, one row
 * per situation. In the first table each row pairs what the window has found itself with what the
 * schedule remembers, and is computed for pools in different states, so one row proves several
 * branches. Only the kind is compared, not label or tip. The second table feeds times relative to
 * now and compares the message key alone.
 */
import { expect, test } from 'vitest';
import { failureOf } from '../../common/failures';
import { Refusal } from '../../common/refusal';
import type { WishlistScheduleRow } from '../../common/wishlist';
import { variant } from '../dj-pools/testing';
import type { PoolSearchResult, TrackDownloadCache } from '../dj-pools/track-downloads';
import { formatNextCheck } from './ages';
import { computeWishlistAvailability } from './availability';
import { scheduled } from './testing';

/**
 * Each candidate starts as a pool that has answered and has nothing, and a case overrides only
 * what it is about. So `cache({})` is one such empty answer, which is not the same as `undefined`,
 * where no search has been made.
 */
const cache = (...candidates: Partial<PoolSearchResult>[]): TrackDownloadCache => ({
  isLoading: false,
  downloading: {},
  candidates: candidates.map((candidate) => ({
    poolSlug: 'zipdj',
    poolDisplayName: 'ZIPDJ',
    variants: [],
    ...candidate,
  })),
});
const variants = [variant('Drake', 'One')];

test.each<[string, string, TrackDownloadCache | undefined, WishlistScheduleRow | undefined]>([
  ['never searched', 'pending', undefined, undefined],
  ['found now', 'available', cache({ variants, matchConfidence: 'high' }), scheduled({ status: 'exhausted' })],
  ['found in doubt', 'partial', cache({ variants, matchConfidence: 'medium' }), undefined],
  ['found, as sure as before', 'partial', cache({ variants }), scheduled({ lastOutcome: 'partial' })],
  ['being searched', 'searching', cache({ searching: true }), scheduled({ status: 'found' })],
  ['found earlier', 'found', undefined, scheduled({ status: 'found', foundPoolSlug: 'zipdj' })],
  ['found earlier and is gone', 'nomatch', cache({}), scheduled({ status: 'found', foundPoolSlug: 'zipdj' })],
  ['signed out', 'signin', cache({ failure: failureOf(new Refusal('pool-signed-out')) }), undefined],
  ['not answered for', 'pending', cache({ failure: { error: 'timed out' } }), scheduled({ attemptCount: 1 })],
  ['looked for where nobody can search', 'no-search', cache({ noRecipe: true }), scheduled({ attemptCount: 1 })],
  ['not there', 'nomatch', cache({ failure: { error: 'timed out' } }, {}), undefined],
  ['not there the last time', 'nomatch', undefined, scheduled({ attemptCount: 1 })],
])('a wish that was %s is "%s"', (_case, kind, found, schedule) => {
  expect(computeWishlistAvailability(found, schedule, 'connected').kind).toBe(kind);
  expect(computeWishlistAvailability(found, schedule, 'none').kind).toBe('no-pool');
  // Without results of its own and without an earlier find, the state of the pools decides. The
  // other rows are left out because results or a remembered find are judged by themselves.
  if (!found && schedule?.status !== 'found')
    expect(computeWishlistAvailability(found, schedule, 'unknown').kind).toBe('no-search');
});

test.each([
  [-5, 'wishlist.shortly'],
  [0.4, 'wishlist.shortly'],
  [1, 'wishlist.in-an-hour'],
  [11, 'wishlist.in-hours'],
  [12.1, 'wishlist.tomorrow'],
  [36.1, 'wishlist.in-days'],
])('a search in %d hours comes "%s"', (hours, told) => {
  // A few milliseconds pass before the call reads the clock, so the time left is a hair below the
  // number in the row.
  expect(formatNextCheck(new Date(Date.now() + hours * 3_600_000).toISOString())[0]).toBe(told);
});
