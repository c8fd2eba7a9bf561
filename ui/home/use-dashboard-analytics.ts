/*
 * Asks for the home page's figures through `askMain`, caches them under keys that start with
 * `analytics`, and sums up whether they are loading or have failed. `queries` goes on to the
 * sections, where cards can show the state of their own query.
 */
import { useQuery } from '@tanstack/react-query';
import type { TimeRange } from '../../common/home';
import { askMain } from '../kit/ask-main';

const FRESH_MS = 5 * 60_000;
/**
 * Longer than `FRESH_MS`: on a return after 7 minutes the old figures can show at once while new
 * ones are fetched. After 10 minutes without use they are dropped.
 */
const KEPT_MS = 10 * 60_000;

/**
 * What `ask` depends on must be in the key too, as `range` is; otherwise a new range would be
 * given the figures of the old one. This is a hook, so calls to it must not be made conditional.
 */
function useFigures<Figures>(ask: () => Promise<Figures>, ...key: string[]) {
  return useQuery({ queryKey: ['analytics', ...key], queryFn: ask, staleTime: FRESH_MS, gcTime: KEPT_MS });
}

/** Everything that the home page tells of the library. `range` is that of the newest additions. */
export function useDashboardAnalytics(range: TimeRange) {
  const queries = {
    totalTracks: useFigures(() => askMain('analytics:get-total-tracks'), 'totalTracks'),
    duplicates: useFigures(() => askMain('analytics:get-duplicates-count'), 'duplicates'),
    libraryHealth: useFigures(() => askMain('analytics:get-library-health'), 'libraryHealth'),
    missingKeys: useFigures(() => askMain('analytics:get-missing-keys-stats'), 'missingKeys'),
    newestAdditions: useFigures(() => askMain('analytics:get-newest-additions', range), 'newestAdditions', range),
    libraryDuration: useFigures(() => askMain('analytics:get-library-duration'), 'libraryDuration'),
    eraBreakdown: useFigures(() => askMain('analytics:get-era-breakdown'), 'eraBreakdown'),
    keyDistribution: useFigures(() => askMain('analytics:get-key-distribution'), 'keyDistribution'),
    bpmDistribution: useFigures(() => askMain('analytics:get-bpm-distribution'), 'bpmDistribution'),
    fileFormatBreakdown: useFigures(() => askMain('analytics:get-file-format-breakdown'), 'fileFormatBreakdown'),
  };
  // Asked last, and not waited for: no card tells of them.
  useFigures(() => askMain('analytics:get-genre-breakdown'), 'genreBreakdown');
  useFigures(() => askMain('analytics:get-video-audio-ratio'), 'videoAudioRatio');
  useFigures(() => askMain('analytics:get-energy-distribution'), 'energyDistribution');

  // Errors of the other queries are left to whoever shows them. `isLoading` covers first fetches,
  // not the refresh of figures already there.
  const { totalTracks, duplicates, keyDistribution } = queries;
  return {
    queries,
    isLoading: Object.values(queries).some((query) => query.isLoading),
    /** Without these there is nothing to show. */
    error: totalTracks.error ?? duplicates.error ?? keyDistribution.error,
  };
}

/**
 * Derived, so that a query added above reaches the props of the sections by itself.
 */
export type DashboardQueries = ReturnType<typeof useDashboardAnalytics>['queries'];
