/*
 * Turns the search results of the window, the remembered schedule row and the state of the pools
 * into one kind with its label and tip. The checks run from the strongest evidence to the weakest
 * and the first that fits returns, so their order is the rule: each may rely on the earlier ones
 * having failed. The traits table then gives each kind its place in the list, its colour and
 * whether there is something to download.
 */
import type { WishlistScheduleRow } from '../../common/wishlist';
import { isSignInFailure } from '../dj-pools/pool-state';
import type { TrackDownloadCache } from '../dj-pools/track-downloads';
import type { MessageKey } from '../locales/locale';
import type { Wording } from '../locales/use-text';

export type AvailabilityKind =
  'available' | 'found' | 'partial' | 'searching' | 'signin' | 'pending' | 'nomatch' | 'no-search' | 'no-pool';

/** How a wanted track stands in the user's record pools. */
export interface WishlistAvailability {
  kind: AvailabilityKind;
  label: Wording;
  tip: Wording;
}

interface KindTraits {
  /** The lower, the further up in the list. */
  rank: number;
  color: 'success' | 'warning' | 'info' | 'default';
  /** There is something to download. */
  isReady?: boolean;
}

/**
 * The `Record` type makes a kind without traits a compile error, so a new kind needs its rank here
 * too.
 */
export const KIND_TRAITS: Record<AvailabilityKind, KindTraits> = {
  available: { rank: 0, color: 'success', isReady: true },
  found: { rank: 1, color: 'success', isReady: true },
  partial: { rank: 2, color: 'warning', isReady: true },
  searching: { rank: 3, color: 'info' },
  signin: { rank: 4, color: 'warning' },
  pending: { rank: 5, color: 'info' },
  nomatch: { rank: 6, color: 'default' },
  'no-search': { rank: 7, color: 'warning' },
  'no-pool': { rank: 8, color: 'warning' },
};

/** How it stands with all of the user's pools together. "unknown": the connected ones cannot be searched yet. */
export type PoolsState = 'none' | 'signed-out' | 'unknown' | 'connected';

/** What the window has found itself counts more than what the schedule remembers. */
export function computeWishlistAvailability(
  cache: TrackDownloadCache | undefined,
  row: WishlistScheduleRow | undefined,
  pools: PoolsState,
  nameOfPool = (slug: string) => slug,
): WishlistAvailability {
  // Comes before all else: without a pool even a wish that was found earlier is shown as having
  // none.
  if (pools === 'none') return told('no-pool', 'wishlist.no-pool', ['wishlist.no-pool-tip']);

  const results = cache?.candidates ?? [];
  const found = results.filter(({ variants }) => variants.length > 0);
  if (found.length > 0) {
    const names = found.map(({ poolDisplayName }) => poolDisplayName).join(', ');
    // Pools that state no confidence drop out here, since an empty array adds nothing to the
    // flattened list.
    const confidences = found.flatMap(({ matchConfidence }) => matchConfidence ?? []);
    // One "high" is enough, whatever the others say. If no pool states a confidence, the last
    // scheduled outcome decides: "partial" keeps the doubt, anything else, a missing row included,
    // counts as sure.
    const isSure = confidences.length > 0 ? confidences.includes('high') : row?.lastOutcome !== 'partial';
    if (!isSure) return told('partial', 'wishlist.partial', ['wishlist.closest-on', { pools: names }]);
    const label = found.length > 1 ? 'wishlist.available-on-several' : 'wishlist.available';
    return { kind: 'available', label: [label, { count: found.length }], tip: ['wishlist.found-on', { pools: names }] };
  }
  // Reached only while no pool has a version, so a find is shown at once even if other pools are
  // still searching.
  if (cache?.isLoading || results.some(({ searching }) => searching)) {
    return told('searching', 'wishlist.searching', ['wishlist.searching-tip']);
  }
  // What was found once can be gone from the pool.
  const isGone = results.some(({ poolSlug, failure }) => poolSlug === row?.foundPoolSlug && !failure);
  // Only an answer without failure from the pool of the earlier find can take it back. If that
  // pool timed out, the wish stays found.
  if (row?.status === 'found' && !isGone) {
    const name = row.foundPoolSlug && nameOfPool(row.foundPoolSlug);
    if (row.lastOutcome === 'partial') {
      return told(
        'partial',
        'wishlist.partial',
        name ? ['wishlist.partial-on', { pools: name }] : ['wishlist.partial-tip'],
      );
    }
    return told('found', 'wishlist.available', name ? ['wishlist.found-on', { pools: name }] : ['wishlist.found-tip']);
  }
  // One pool that wants a sign-in is enough, even when others have answered with nothing.
  if (pools === 'signed-out' || results.some(({ failure }) => isSignInFailure(failure))) {
    return told('signin', 'wishlist.sign-in', ['wishlist.sign-in-tip']);
  }
  const answers = results.filter(({ noRecipe }) => !noRecipe);
  // Past this point results mean at least one entry in `answers`, so the `every` below is not true
  // merely because the list is empty.
  if (results.length > 0 ? answers.length === 0 : pools === 'unknown') {
    return told('no-search', 'wishlist.no-search', ['wishlist.no-search-tip']);
  }
  // No pool has said whether it has the song.
  if (results.length > 0 ? answers.every(({ failure }) => failure) : row?.lastOutcome === 'transient') {
    // One real answer is enough to get past this: of two pools, one timed out and one empty, the
    // wish goes on to "nomatch".
    return told('pending', 'wishlist.waiting', ['wishlist.waiting-tip']);
  }
  const isExhausted = row?.status === 'exhausted';
  if (results.length > 0 || isExhausted || row?.lastOutcome === 'empty' || (row?.attemptCount ?? 0) > 0) {
    return told('nomatch', 'wishlist.no-results', [isExhausted ? 'wishlist.exhausted-tip' : 'wishlist.no-results-tip']);
  }
  // Neither the window nor the schedule knows anything yet. The label is that of a running search,
  // but kind and tip differ.
  return told('pending', 'wishlist.searching', ['wishlist.pending-tip']);
}

/**
 * Wraps a label that takes no values. The label with a count is therefore built by hand above.
 */
const told = (kind: AvailabilityKind, label: MessageKey, tip: Wording): WishlistAvailability => ({
  kind,
  label: [label],
  tip,
});
