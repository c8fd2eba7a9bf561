import { runWithConcurrency } from '../../../common/concurrency';
import { isRefusal } from '../../../common/failures';
import { MATCH_LOGIC_VERSION, pickBestPoolResult } from '../../../common/pool-match';
import type { DueWishlistItem, FoundNotice } from '../../../common/wishlist';
import { authoring } from '../../dj-pools/authoring-slot';
import { useDjPoolPreferencesStore } from '../../dj-pools/dj-pool-preferences-store';
import { type ConnectedPool, connectedPoolsOf, isSignInFailure, poolStateOf } from '../../dj-pools/pool-state';
import { findActiveRecipe } from '../../dj-pools/search/active-recipe';
import { type PoolToSearch, searchPoolsForTrack } from '../../dj-pools/search/search-pools';
import { useDjPoolStore } from '../../dj-pools/store/dj-pool-store';
import type { PoolSearchResult } from '../../dj-pools/track-downloads';
import { askMain } from '../../kit/ask-main';
import { recordWishlistResult, useWishlistScheduleStore } from '../wishlist-schedule-store';

const SEARCHES_AT_ONCE = 5;

/** Stands for the recipe that came with the application. */
const OWN_RECIPE = 'own';

const { getState } = useDjPoolStore;

interface DueSearch {
  onFound: (found: FoundNotice) => void;
  /** Wishes for which no pool had an answer count as due: the user may have signed in since. */
  retriesFailed?: boolean;
}

/** Searches the pools for every wish whose turn has come. */
export async function searchDueWishes({ onFound, retriesFailed = false }: DueSearch): Promise<void> {
  const pools = await findPoolsToSearch();
  if (pools.length === 0) return;

  const { loadSchedule } = useWishlistScheduleStore.getState();
  if (retriesFailed) await markFailedDue();
  const due = await askMain('dj:pools:wishlist:due');
  await loadSchedule();
  const search: RunningSearch = { pools, onFound, unwilling: new Set() };
  await runWithConcurrency(due, (wish) => searchWish(wish, search), SEARCHES_AT_ONCE);
  if (due.length > 0) await loadSchedule();
}

async function markFailedDue(): Promise<void> {
  const rows = await askMain('dj:pools:wishlist:schedule-get-all');
  const itemIds = rows.filter(({ lastOutcome }) => lastOutcome === 'transient').map((row) => row.wishlistItemId);
  if (itemIds.length > 0) await askMain('dj:pools:wishlist:mark-due', { itemIds });
}

/** The pools that the user is signed in to, each with its recipe of today: that is asked for once, not for every wish. */
async function findPoolsToSearch(): Promise<PoolToSearch[]> {
  const { supportedPools, loadSupportedPools, loadSubscriptions } = getState();
  await Promise.all([supportedPools.length === 0 && loadSupportedPools(), loadSubscriptions()]);
  const pools = await Promise.all(
    freePools().map(async (pool) => ({ ...pool, activeRecipe: await findActiveRecipe(pool) })),
  );
  if (pools.length > 0) await searchAnewWhenSearchesChanged(pools);
  const isKnown = ({ activeRecipe: { noRecipe, version } }: (typeof pools)[number]) =>
    !noRecipe || version !== undefined;
  useWishlistScheduleStore.setState(({ unknownPools }) => {
    const asked = new Set(pools.map(({ slug }) => slug));
    const unknown = pools.filter((pool) => !isKnown(pool)).map(({ slug }) => slug);
    return { unknownPools: [...unknownPools.filter((slug) => !asked.has(slug)), ...unknown] };
  });
  return pools.filter(isKnown);
}

/** The user works on the site that is shown, and searches that nobody waits for leave it alone. */
function freePools(): ConnectedPool[] {
  const busy = [getState().poolView.panelSlug, authoring.busySlug?.()];
  return connectedPoolsOf(getState()).filter(({ slug }) => !busy.includes(slug));
}

/** A pool that is new, and a better search, can find what the last searches did not. */
async function searchAnewWhenSearchesChanged(pools: Required<Pick<PoolToSearch, 'slug' | 'activeRecipe'>>[]) {
  const known = useDjPoolPreferencesStore.getState();
  const changed = pools.filter(({ slug, activeRecipe: { version } }) => {
    const { [slug]: seen } = known.lastSeenRecipeVersions;
    // A cloud that does not answer now has said nothing new.
    return version === undefined ? seen === undefined : version !== seen;
  });
  if (changed.length === 0 && known.lastSearchedMatchVersion === MATCH_LOGIC_VERSION) return;

  await askMain('dj:pools:wishlist:mark-due', {});
  known.setLastSearchedMatchVersion(MATCH_LOGIC_VERSION);
  for (const { slug, activeRecipe } of changed) {
    known.setLastSeenRecipeVersion(slug, activeRecipe.version ?? OWN_RECIPE);
  }
}

interface RunningSearch {
  pools: PoolToSearch[];
  onFound: (found: FoundNotice) => void;
  /** Pools that have sent a search away: to ask them again for each wish would look like an attack. */
  unwilling: Set<string>;
}

async function searchWish(wish: DueWishlistItem, { pools: allPools, onFound, unwilling }: RunningSearch) {
  // The user can have opened a site since the first wish.
  const free = new Set(freePools().map(({ slug }) => slug));
  const pools = allPools.filter(({ slug }) => free.has(slug) && !unwilling.has(slug));
  if (pools.length === 0) return;

  const { wishlistItemId: id, artist, title } = wish;
  const { wishlistDownloadData, poolConnectivityEpoch: epoch } = getState();
  const { isLoading, candidates = [] } = wishlistDownloadData[id] ?? {};
  // The user waits for the same answer.
  if (isLoading || candidates.some(({ searching }) => searching)) return;

  let firstFind: Promise<void> | undefined;
  const onPoolResult = (result: PoolSearchResult) => {
    if (result.variants.length > 0) firstFind ??= recordFind(id, result);
  };
  const results = await searchPoolsForTrack({
    enabledPools: pools,
    query: { artist, title },
    interactive: false,
    onPoolResult,
  });

  // The user has just opened the site. The wish is due until they have closed it.
  if (results.every(({ failure }) => isRefusal(failure, 'pool-shown'))) return;
  for (const { poolSlug, failure } of results) {
    const asksForPerson = failure && poolStateOf(getState(), poolSlug) === 'asks-for-person';
    if (asksForPerson || isSignInFailure(failure)) unwilling.add(poolSlug);
  }
  getState().setWishlistDownloadResult(id, results, epoch);
  const best = pickBestPoolResult(results);
  if (!best) {
    const hasAnswer = results.some(({ failure }) => !failure);
    const errorMessage = results.find(({ failure }) => failure)?.failure?.error;
    await recordWishlistResult(
      hasAnswer ? { wishlistItemId: id, outcome: 'empty' } : { wishlistItemId: id, outcome: 'transient', errorMessage },
    );
    return;
  }
  // What is remembered in the end is the best pool, not the fastest.
  await firstFind;
  await recordFind(id, best);
  const { poolDisplayName } = best;
  useWishlistScheduleStore.getState().markFound(id, { artist, title, poolDisplayName });
  onFound({ wishlistItemId: id, artist, title, poolDisplayName, partial: !isSure(best) });
}

const isSure = ({ matchConfidence }: PoolSearchResult) => matchConfidence === 'high';

const recordFind = (wishlistItemId: number, result: PoolSearchResult) =>
  recordWishlistResult({
    wishlistItemId,
    outcome: isSure(result) ? 'found' : 'partial',
    foundPoolSlug: result.poolSlug,
  });
