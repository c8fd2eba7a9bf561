import { type InfiniteData, keepPreviousData, useInfiniteQuery, useQuery } from '@tanstack/react-query';
import { withAudioMatches } from '../../common/audio-matches';
import type { ClusterFilters, ClusterPage, DuplicateClusterView } from '../../common/duplicates';
import { askMain } from '../kit/ask-main';
import { onTracksRemoved } from '../library/tracks-changed';
import { queryClient } from '../services/query-client';

const PAGE_SIZE = 10;
const SLOW_MS = 1000;
const CLUSTERS = ['duplicates', 'clusters'];
const COUNTS = ['duplicates', 'counts'];

type Pages = InfiniteData<ClusterPage>;

const joinPages = ({ pages }: Pages) => ({
  clusters: pages.flatMap(({ clusters }) => clusters),
  total: pages.at(-1)?.total ?? 0,
});

/** The clusters that the user has come to so far. Those of the filters before stay on show until the first ones come. */
export function useClusters(filters: ClusterFilters) {
  return useInfiniteQuery({
    queryKey: [...CLUSTERS, filters],
    queryFn: ({ pageParam }) => loadPage(filters, pageParam),
    initialPageParam: undefined as string | undefined,
    getNextPageParam: ({ nextCursor }) => nextCursor ?? undefined,
    select: joinPages,
    placeholderData: keepPreviousData,
    // The list changes only with what the user does and with what makes it go stale, and it begins anew on each visit.
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  });
}

async function loadPage(filters: ClusterFilters, cursor: string | undefined): Promise<ClusterPage> {
  const start = performance.now();
  const page = await askMain('duplicates:groups-get', { limit: PAGE_SIZE, filters, cursor });
  const duration = performance.now() - start;
  if (!cursor && duration > SLOW_MS) {
    console.warn(`Performance: Initial cluster load took ${Math.round(duration)}ms`);
  }
  return page;
}

export function useClusterCounts(filters: Pick<ClusterFilters, 'genre' | 'search'>) {
  return useQuery({
    queryKey: [...COUNTS, filters],
    queryFn: () => askMain('duplicates:groups-filter-metadata', filters),
    placeholderData: keepPreviousData,
  });
}

/** The scan that the clusters come from. Null before there is one. */
export function useNewestScan() {
  return useQuery({
    queryKey: ['duplicates', 'scans'],
    queryFn: async () => {
      const scans = await askMain('duplicates:scans-get-all');
      return scans.find(({ status }) => status === 'completed') ?? null;
    },
  });
}

/** Begins the list anew, as after a scan. */
export function reloadFromStart(): void {
  void queryClient.resetQueries({ queryKey: ['duplicates'] });
}

/** Asks again for all that is on show. */
export function reloadClusters(): void {
  void queryClient.invalidateQueries({ queryKey: CLUSTERS });
}

/** Nobody knows how many files an action deleted before it failed. */
export function reloadAfterFailure(): void {
  reloadClusters();
  void queryClient.invalidateQueries({ queryKey: ['tracks'] });
}

export function reloadCounts(): void {
  void queryClient.invalidateQueries({ queryKey: COUNTS });
}

type Change = (clusters: DuplicateClusterView[]) => DuplicateClusterView[];

export function withoutGroups(groupIds: number[]): Change {
  const gone = new Set(groupIds);
  return (clusters) => clusters.filter((cluster) => !cluster.groupIds.some((id) => gone.has(id)));
}

/** What is left of a cluster stays as long as two of its files are like each other. */
export function withoutTracks(trackIds: readonly number[]): Change {
  const gone = new Set(trackIds);
  return (clusters) =>
    clusters.flatMap((cluster) => {
      const tracks = cluster.tracks.filter(({ trackId }) => !gone.has(trackId));
      if (tracks.length === cluster.tracks.length) return cluster;
      const left = new Set(tracks.map(({ path }) => path));
      const isOpen = cluster.groups.some(({ track1Path, track2Path }) => left.has(track1Path) && left.has(track2Path));
      return isOpen ? withAudioMatches({ ...cluster, tracks }) : [];
    });
}

/** Changes the list at once, and has the main process do the same in the meantime. */
export async function changeClusters(change: Change, work: () => Promise<unknown>): Promise<void> {
  const hasInterrupted = await changeLoaded(change);
  await work();
  // What was asked for before the main process was done has brought back the old list.
  if ((await changeLoaded(change)) || hasInterrupted) reloadClusters();
}

/** Takes tracks that were deleted elsewhere in the window out of the list, without loading it again. */
export function followDeletedTracks(): () => void {
  return onTracksRemoved(async (trackIds) => {
    if (await changeLoaded(withoutTracks(trackIds))) reloadClusters();
  });
}

/** True when an answer was on its way, which would not have known of the change. */
async function changeLoaded(change: Change): Promise<boolean> {
  const isLoading = queryClient.isFetching({ queryKey: CLUSTERS }) > 0;
  await queryClient.cancelQueries({ queryKey: CLUSTERS });
  queryClient.setQueriesData<Pages>({ queryKey: CLUSTERS }, (data) => {
    if (!data) return data;
    const lists = data.pages.map(({ clusters }) => change(clusters));
    const removed = joinPages(data).clusters.length - lists.flat().length;
    const pages = data.pages.map((page, index) => ({
      ...page,
      clusters: lists[index] ?? [],
      total: page.total - removed,
    }));
    return { ...data, pages };
  });
  return isLoading;
}
