import type { WantedTrack } from '../../../common/dj-pools';
import { type MatchConfidence, pickBestPoolResult } from '../../../common/pool-match';
import type { ConnectedPool } from '../pool-state';
import { searchPoolsForTrack } from '../search/search-pools';
import type { PoolSearchResult } from '../track-downloads';

interface SettledSearch {
  found: boolean;
  foundPoolSlug?: string;
  confidence: MatchConfidence | null;
}

/** What the screen that lists a wanted song keeps for it is told here. */
export interface PoolSearchHost {
  /** Nothing is shown yet. */
  onLoadingStart: () => void;
  /** The answers so far, each time that there is one more. The epoch is that at the start of the search. */
  onLoadingComplete: (results: PoolSearchResult[], epoch: number) => void;
  /** No pool could be asked. */
  onLoadingError: (message: string) => void;
  /** The pools themselves are then asked, whatever others have found there before. */
  onSearchSettled?: (search: SettledSearch) => void;
}

interface PoolSearchRun {
  surfaceId: string;
  pools: ConnectedPool[];
  wanted: WantedTrack;
  epoch: number;
  /** What the pools had before: it stays in sight until there is something newer. */
  known: PoolSearchResult[];
  forceRefresh: boolean;
}

/** The search of each panel that is under way, at which epoch. A panel that was closed and opened again finds its own. */
const running = new Map<string, { epoch: number }>();

export const isSearchRunning = (surfaceId: string, epoch: number) => running.get(surfaceId)?.epoch === epoch;

/** Only the latest search of a panel is told of. */
export async function runPoolSearch(run: PoolSearchRun, host: PoolSearchHost): Promise<void> {
  const { surfaceId, pools, wanted, epoch, known, forceRefresh } = run;
  const self = { epoch };
  running.set(surfaceId, self);
  const isLatest = () => running.get(surfaceId) === self;

  if (known.length === 0) host.onLoadingStart();
  let results = pools.map(({ slug: poolSlug, displayName: poolDisplayName }): PoolSearchResult => {
    const before = known.find((result) => result.poolSlug === poolSlug && !result.failure && !result.searching);
    return before ?? { poolSlug, poolDisplayName, variants: [], searching: true };
  });
  host.onLoadingComplete(results, epoch);

  const take = (answer: PoolSearchResult) => {
    if (!isLatest()) return;
    results = results.map((shown) => {
      if (shown.poolSlug !== answer.poolSlug) return shown;
      // What was found before is worth more than a failure.
      return answer.failure && shown.variants.length > 0 ? { ...shown, searching: false } : answer;
    });
    host.onLoadingComplete(results, epoch);
  };
  try {
    const answers = await searchPoolsForTrack({ enabledPools: pools, query: wanted, onPoolResult: take, forceRefresh });
    if (!isLatest()) return;
    const best = pickBestPoolResult(answers);
    const confidence = best?.matchConfidence ?? null;
    host.onSearchSettled?.({ found: best !== undefined, foundPoolSlug: best?.poolSlug, confidence });
  } catch (error) {
    host.onLoadingError((error as Error).message);
  } finally {
    if (isLatest()) running.delete(surfaceId);
  }
}
