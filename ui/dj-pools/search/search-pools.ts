import type { PoolSearchVariant } from '../../../common/dj-pool-recipes';
import type { WantedTrack } from '../../../common/dj-pools';
import { failureOf } from '../../../common/failures';
import { bestMatchConfidence, rankMatchingVariants } from '../../../common/pool-match';
import { isUnknownArtist } from '../../../common/unknown-artist';
import { askMain } from '../../kit/ask-main';
import { getSearchCache, putSearchCache } from '../pool-cloud';
import { type ConnectedPool, isSignInFailure } from '../pool-state';
import { useDjPoolStore } from '../store/dj-pool-store';
import type { PoolSearchResult } from '../track-downloads';
import { type ActiveRecipe, CLOUD_TIMEOUT_MS, findActiveRecipe } from './active-recipe';

const MOST_SHARED_VARIANTS = 100;

export interface PoolToSearch extends ConnectedPool {
  /** Known from before, so that it is not asked for again. */
  activeRecipe?: ActiveRecipe;
}

interface PoolSearch {
  enabledPools: PoolToSearch[];
  query: WantedTrack;
  /** Told the answer of each pool as soon as it is there. */
  onPoolResult?: (result: PoolSearchResult) => void;
  /** False for searches that nobody waits for. */
  interactive?: boolean;
  /** Asks the pools themselves, whatever others have found there before. */
  forceRefresh?: boolean;
}

/** Searches a track on several pools at once. A pool that fails answers with its failure. */
export async function searchPoolsForTrack(search: PoolSearch): Promise<PoolSearchResult[]> {
  if (!globalThis.RendererBridge) throw new Error('This works only in the desktop application.');
  const { artist, title } = search.query;
  const known = { ...search, query: { artist: isUnknownArtist(artist) ? '' : artist, title } };
  return Promise.all(
    search.enabledPools.map(async (pool) => {
      const result = await useDjPoolStore.getState().duringSearch(pool.slug, answerOf(pool, known));
      search.onPoolResult?.(result);
      return result;
    }),
  );
}

async function answerOf(pool: PoolToSearch, search: PoolSearch): Promise<PoolSearchResult> {
  const { slug: poolSlug, displayName: poolDisplayName } = pool;
  try {
    return { poolSlug, poolDisplayName, ...(await searchPool(pool, search)) };
  } catch (error) {
    const failure = failureOf(error);
    // The account may not know of it yet.
    if (isSignInFailure(failure)) useDjPoolStore.getState().requestSessionVerify(poolSlug);
    return { poolSlug, poolDisplayName, variants: [], failure };
  }
}

async function searchPool(pool: PoolToSearch, { query, interactive, forceRefresh }: PoolSearch) {
  const { slug } = pool;
  // Only for the cloud: the main process sees to the time that a pool's site takes, and always answers.
  const signal = AbortSignal.timeout(CLOUD_TIMEOUT_MS);
  const { version, recipe, noRecipe = false } = pool.activeRecipe ?? (await findActiveRecipe(pool, signal));
  if (version !== undefined && !forceRefresh) {
    const known = await getSearchCache(slug, query, signal);
    if (known?.recipeVersion === version) return ranked(known.results, query);
  }

  const isInBackground = interactive === false && { interactive };
  const results = await askMain('dj:pools:search-track', { slug, ...query, recipe, ...isInBackground });
  // Whoever asks whether a person is there gives no answer.
  useDjPoolStore.getState().dismissCaptcha(slug);
  if (version !== undefined && results.length <= MOST_SHARED_VARIANTS) {
    const outcome = results.length > 0 ? 'found' : 'empty';
    void putSearchCache({ slug, ...query, results, outcome, recipeVersion: version });
  }
  return { ...ranked(results, query), noRecipe: noRecipe && results.length === 0 };
}

function ranked(variants: PoolSearchVariant[], query: WantedTrack) {
  return {
    variants: rankMatchingVariants(variants, query),
    matchConfidence: bestMatchConfidence(query, variants),
  };
}
