import { runWithConcurrency } from '../../../common/concurrency';
import { failureOf } from '../../../common/failures';
import type { WishlistItem } from '../../../common/wishlist';
import { type ConnectedPool, connectedPoolsOf, poolStateOf } from '../../dj-pools/pool-state';
import { searchPoolsForTrack } from '../../dj-pools/search/search-pools';
import { isSearched } from '../../dj-pools/store/bulk-job-slice';
import { useDjPoolStore } from '../../dj-pools/store/dj-pool-store';
import type { PoolSearchResult } from '../../dj-pools/track-downloads';
import { preselectBulkVariant } from './preselect-variant';

/** Each of them is searched on all pools at once. */
const BULK_SEARCH_CONCURRENCY = 3;

const { getState } = useDjPoolStore;

/** Finds out what the pools have for each wish and proposes a version. What is known already is not searched for again. */
export async function runBulkSearch(items: readonly WishlistItem[], signal: AbortSignal): Promise<void> {
  await loadPools();
  if (signal.aborted) return;
  getState().startBulkJob(items.map(({ id }) => id));
  const run: SearchRun = { pools: connectedPoolsOf(getState()), signal };
  await runWithConcurrency(items, (item) => searchItem(item, run), BULK_SEARCH_CONCURRENCY);
  if (!signal.aborted) getState().setBulkStatus('awaiting-variant-selection');
}

async function loadPools(): Promise<void> {
  const { loadSupportedPools, loadSubscriptions, hasLoadedRoutingRules, loadRoutingRules } = getState();
  // Without the rules the first pool that has a song is proposed.
  const rules = hasLoadedRoutingRules ? undefined : loadRoutingRules().catch(() => {});
  await Promise.all([loadSupportedPools(), loadSubscriptions(), rules]);
}

interface SearchRun {
  pools: ConnectedPool[];
  signal: AbortSignal;
  /** A pool wanted to know whether a person is there. The user is waited for once. */
  answer?: Promise<void>;
}

async function searchItem(item: WishlistItem, run: SearchRun): Promise<void> {
  const { signal } = run;
  if (signal.aborted) return;
  const { id } = item;
  const track = getState().wishlistBulkJob.perTrack[id];
  if (!track || track.downloadStatus === 'done' || isSearched(track)) return;

  try {
    const results = knownResults(id) ?? (await search(item, run));
    if (signal.aborted) return;
    settle(item, results);
  } catch (error) {
    if (signal.aborted) return;
    getState().setBulkTrackSearchStatus(id, 'error', failureOf(error));
  }
  getState().incrementBulkSearchedCount();
}

function knownResults(id: number): PoolSearchResult[] | undefined {
  const { candidates = [] } = getState().wishlistDownloadData[id] ?? {};
  const isKnown = candidates.some(({ failure, searching }) => !failure && !searching);
  return isKnown ? candidates : undefined;
}

async function search({ id, artist, title }: WishlistItem, run: SearchRun) {
  const { pools, signal } = run;
  if (pools.length === 0) return [];
  const { setBulkTrackSearchStatus, poolConnectivityEpoch: epoch } = getState();
  setBulkTrackSearchStatus(id, 'searching');
  const ask = () => searchPoolsForTrack({ enabledPools: pools, query: { artist, title } });
  let results = await ask();
  const asking = results.find(({ poolSlug, failure }) => failure && asksForPerson(poolSlug));
  if (asking) {
    run.answer ??= letUserAnswer(asking.poolSlug, signal);
    await run.answer;
    if (!signal.aborted) results = await ask();
  }
  if (!signal.aborted) getState().setWishlistDownloadResult(id, results, epoch);
  return results;
}

const asksForPerson = (slug: string) => poolStateOf(getState(), slug) === 'asks-for-person';

/** Ends when they have closed the site, or want no answer any more. */
async function letUserAnswer(slug: string, signal: AbortSignal): Promise<void> {
  // It may have come up by itself.
  await getState().showPoolWindow(slug);
  await new Promise<void>((resolve) => {
    const look = () => {
      if (asksForPerson(slug) && !signal.aborted) return;
      unsubscribe();
      resolve();
    };
    const unsubscribe = useDjPoolStore.subscribe(look);
    signal.addEventListener('abort', look);
    look();
  });
}

function settle(item: WishlistItem, results: PoolSearchResult[]): void {
  const { setBulkTrackSearchStatus, setBulkTrackVariantPick, routingRules, wishlistBulkJob } = getState();
  const pick = preselectBulkVariant(item, results, routingRules);
  // No pool has answered, so nobody knows whether they have it.
  const [first] = results;
  if (first && results.every(({ failure }) => failure)) {
    setBulkTrackSearchStatus(item.id, 'error', first.failure);
    return;
  }
  const isFound = results.some(({ variants }) => variants.length > 0);
  setBulkTrackSearchStatus(item.id, isFound ? 'matched' : 'no-matches');
  if (pick && !wishlistBulkJob.perTrack[item.id]?.pick) setBulkTrackVariantPick(item.id, pick);
}
