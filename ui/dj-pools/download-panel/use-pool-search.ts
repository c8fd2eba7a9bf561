import { useEffect, useRef } from 'react';
import type { WantedTrack } from '../../../common/dj-pools';
import { type ConnectedPool, useConnectedPools } from '../pool-state';
import { useDjPoolStore } from '../store/dj-pool-store';
import type { TrackDownloadCache } from '../track-downloads';
import { isSearchRunning, type PoolSearchHost, runPoolSearch } from './pool-search-run';

/** A table draws a row anew each time that it comes into view. Answers as young as this are not asked for again then. */
const FRESH_MS = 60_000;

interface PoolSearchOptions extends PoolSearchHost {
  surfaceId: string;
  wanted: WantedTrack;
  cache: TrackDownloadCache | undefined;
  onClearCache: () => void;
}

/** Searches the pools for the song of a panel by itself, and again when the user presses "refresh". */
export function usePoolSearch({ surfaceId, wanted, cache, onClearCache, ...host }: PoolSearchOptions) {
  const pools = useConnectedPools();
  const epoch = useDjPoolStore((store) => store.poolConnectivityEpoch);
  const isReady = useDjPoolStore((store) => store.hasLoadedSubscriptionsOnce && store.supportedPools.length > 0);
  const searchedEpoch = useRef<number>(undefined);

  const search = (known = cache?.candidates ?? [], forceRefresh = host.onSearchSettled !== undefined) => {
    searchedEpoch.current = epoch;
    void runPoolSearch({ surfaceId, pools, wanted, epoch, known, forceRefresh }, host);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: the answers that come in start no search
  useEffect(() => {
    if (!isReady || pools.length === 0 || searchedEpoch.current === epoch) return;
    if (isSearchRunning(surfaceId, epoch) || (cache?.candidates && isStillGood(cache, epoch, pools))) return;
    search();
  }, [isReady, pools, epoch, surfaceId, cache === undefined]);

  const refresh = () => {
    onClearCache();
    search([], true);
  };
  return { pools, refresh };
}

/** A screen that keeps no epoch wants to search once. */
function isStillGood(
  { searchedEpoch, lastFetchedAt = '', candidates = [] }: TrackDownloadCache,
  epoch: number,
  pools: readonly ConnectedPool[],
): boolean {
  if (searchedEpoch === undefined) return true;
  // The search in the background leaves out some pools.
  const isWhole = pools.every(({ slug }) => candidates.some(({ poolSlug }) => poolSlug === slug));
  return isWhole && searchedEpoch === epoch && Date.now() - Date.parse(lastFetchedAt) < FRESH_MS;
}
