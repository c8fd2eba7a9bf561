/*
 * Asks the main process for everything the set-history screens show and keeps the answers in React
 * Query. Filtered questions read the filter store, build a key from the filters and turn them into
 * a time window only when the request is sent. Questions about today take just the kinds from the
 * store, and those about one set take none of the filters. Single answers and paged lists each
 * have a shared helper, and both put "set-history" in front of the key.
 */
import { keepPreviousData, type QueryKey, useInfiniteQuery, useQuery } from '@tanstack/react-query';
import type { SetHistoryPage, TrackMetaRow } from '../../common/played-tracks';
import type { SerializedSetSummary, SetHistoryWindow, SetSummary } from '../../common/set-history';
import { askMain } from '../kit/ask-main';
import { kindsFromVisibility, type SetHistoryFilters, useSetHistoryUiStore } from './set-history-store';
import { lastFiveYears, rangeToWindow } from './time/time-window';

/** Every question of the set-history screens. What makes the answers go stale stands in `stale-answers.ts`. */

const HOUR_MS = 3_600_000;
/**
 * In milliseconds: an answer counts as fresh for five minutes, and is dropped ten minutes after
 * the last component stops using it.
 */
const FRESH = { staleTime: 5 * 60_000, gcTime: 10 * 60_000 };
const FRESH_FOR_LONG = { staleTime: HOUR_MS, gcTime: HOUR_MS };
/** For questions that the user asks anew with each filter: what was there before stays on show until the answer comes. */
const FILTERED = { ...FRESH, placeholderData: keepPreviousData };

interface Options {
  staleTime: number;
  gcTime: number;
  placeholderData?: typeof keepPreviousData;
}

interface Paging {
  limit: number;
  offset: number;
}

/**
 * Without options there is no placeholder, so a changed key gives undefined data until its answer
 * comes. Moving to another set therefore does not show the former one under the new id.
 */
function useAnswer<Answer>(key: QueryKey, ask: () => Promise<Answer>, options: Options = FRESH) {
  return useQuery({ queryKey: ['set-history', ...key], queryFn: ask, ...options });
}

/** A list that comes in pages of `limit` rows. */
function usePages<Row>(key: QueryKey, limit: number, ask: (paging: Paging) => Promise<SetHistoryPage<Row>>) {
  return useInfiniteQuery({
    queryKey: ['set-history', ...key, limit],
    // The page parameter is the row offset, starting at 0.
    queryFn: ({ pageParam: offset }) => ask({ limit, offset }),
    initialPageParam: 0,
    // The next offset is reckoned from what the page reports: offset 50 with limit 50 leads to
    // 100. Undefined tells React Query that the list has ended.
    getNextPageParam: (page) => (page.hasMore ? page.offset + page.limit : undefined),
    select: joinPages<Row>,
    ...FILTERED,
  });
}

/**
 * Callers see one flat list of rows, not pages. As this function lives outside the hooks, its
 * reference stays the same and React Query need not join the pages again on each render.
 */
const joinPages = <Row>({ pages }: { pages: SetHistoryPage<Row>[] }) => pages.flatMap(({ rows }) => rows);

/** A question about the sets that the user's filters choose. Its window ends with the moment in which it is asked. */
function useFiltered<Answer>(name: string, ask: (window: SetHistoryWindow) => Promise<Answer>, limit?: number) {
  // This listens to the whole store, so any change there renders again. Only what filterKey picks
  // out leads to a new question.
  const filters = useSetHistoryUiStore();
  // The limit belongs in the key, as five openers and ten openers are different answers. Where no
  // limit is given the entry is undefined.
  return useAnswer([...filterKey(name, filters), limit], () => ask(toWindow(filters)), FILTERED);
}

function useFilteredPages<Row>(
  name: string,
  limit: number,
  ask: (request: SetHistoryWindow & Paging) => Promise<SetHistoryPage<Row>>,
) {
  const filters = useSetHistoryUiStore();
  // The paging is added to the window for each request, while the key holds no offset: all pages
  // of a list share one cache entry.
  return usePages(filterKey(name, filters), limit, (paging) => ask({ ...toWindow(filters), ...paging }));
}

/**
 * The key names the range and not its start and end times. Times that move with the clock would
 * make a new key on each render, and so a new request each time.
 */
function filterKey(name: string, filters: SetHistoryFilters): QueryKey {
  const { range, kindVisibility, djAppIds, includeShortSets } = filters;
  // Sorting a copy lets the ids 2, 1 and 1, 2 share one answer and leaves the store's array
  // untouched.
  return [name, range, kindVisibility, djAppIds.toSorted(), includeShortSets];
}

/**
 * The window follows the range in the filters unless the caller passes another one, as the heatmap
 * does.
 */
function toWindow(filters: SetHistoryFilters, { start, end } = rangeToWindow(filters.range)): SetHistoryWindow {
  const { kindVisibility, djAppIds, includeShortSets } = filters;
  return {
    start: start.toISOString(),
    end: end.toISOString(),
    kinds: kindsFromVisibility(kindVisibility),
    djAppIds,
    includeShortSets,
  };
}

function withDates(set: SerializedSetSummary): SetSummary {
  return { ...set, startedAt: new Date(set.startedAt), endedAt: new Date(set.endedAt) };
}

/**
 * Selects a single field, so changes to the range or the programs do not render these users again.
 * The visibility goes into the key and the list of kinds into the request; both come from the same
 * value and cannot drift apart.
 */
function useKinds() {
  const kindVisibility = useSetHistoryUiStore((filters) => filters.kindVisibility);
  return { kindVisibility, kinds: kindsFromVisibility(kindVisibility) };
}

/**
 * The dates are made inside the question, once per answer, so the cache already holds Date
 * objects.
 */
export const useSetHistorySessions = () =>
  useFiltered('sessions', async (window) => (await askMain('set-history:list-sessions', window)).map(withDates));
export const useHeadlineStats = () =>
  useFiltered('headline', (window) => askMain('set-history:headline-stats', window));
export const useRangeBreakdowns = () =>
  useFiltered('breakdowns', (window) => askMain('set-history:range-breakdowns', window));
export const useWindowHarmonicSummary = () =>
  useFiltered('harmonic', (window) => askMain('set-history:harmonic-summary', window));
export const useSetSimilarity = () =>
  useFiltered('similarity', (window) => askMain('set-history:set-similarity', window));
/**
 * Two separate questions that load and fail independently of each other.
 */
export const useCommonOpenersClosers = (limit: number) => ({
  openers: useFiltered('openers', (window) => askMain('set-history:common-openers', { ...window, limit }), limit),
  closers: useFiltered('closers', (window) => askMain('set-history:common-closers', { ...window, limit }), limit),
});

export const useTopTracks = (limit: number) =>
  useFilteredPages('top-tracks', limit, (request) => askMain('set-history:top-tracks', request));
export const useFirstTimePlays = (limit: number) =>
  useFilteredPages('first-time', limit, (request) => askMain('set-history:first-time-plays', request));
export const useMissingTracks = (limit: number) =>
  useFilteredPages('missing-tracks', limit, (request) => askMain('set-history:missing-tracks', request));

/** Always of the last five years. */
export function useMonthlyHeatmap() {
  const filters = useSetHistoryUiStore();
  // The key has a fixed word in place of the range, so choosing another range does not ask for the
  // heatmap again.
  return useAnswer(
    ['heatmap', 'last5y', filters.kindVisibility, filters.djAppIds.toSorted()],
    () => askMain('set-history:monthly-heatmap', toWindow(filters, lastFiveYears())),
    FILTERED,
  );
}

// About today: of the filters only the kinds count

export function useRotationBuckets(limit: number) {
  const { kindVisibility, kinds } = useKinds();
  return useAnswer(
    ['rotation-buckets', limit, kindVisibility],
    () => askMain('set-history:rotation-buckets', { limit, kinds }),
    FILTERED,
  );
}

/**
 * The limit is missing from this key because usePages adds it.
 */
export function useForgottenTracks(limit: number) {
  const { kindVisibility, kinds } = useKinds();
  return usePages(['forgotten', kindVisibility], limit, (paging) =>
    askMain('set-history:forgotten-tracks', { ...paging, kinds }),
  );
}

/**
 * When the track id changes in a mounted component, the detail of the former track stays as
 * placeholder data until the new one arrives.
 */
export function useTrackDetail(trackId: number) {
  const { kindVisibility, kinds } = useKinds();
  return useAnswer(
    ['track-detail', trackId, kindVisibility],
    () => askMain('set-history:track-detail', { trackId, kinds }),
    FILTERED,
  );
}

export function useTrackPlayHistory(trackId: number, limit: number) {
  const { kindVisibility, kinds } = useKinds();
  return usePages(['track-history', trackId, kindVisibility], limit, (paging) =>
    askMain('set-history:track-history', { ...paging, trackId, kinds }),
  );
}

// About single sets and tracks, and what there is to choose from

export const useSessionDetail = (setId: string) =>
  useAnswer(['session-detail', setId], () => askMain('set-history:session-detail', setId));
export const useSessionHarmonicReport = (setId: string) =>
  useAnswer(['session-harmonic', setId], () => askMain('set-history:session-harmonic', setId));
export const useSetMetadata = (setId: string) =>
  useAnswer(['set-metadata', setId], () => askMain('set-history:set-metadata:get', setId));

/** What tables show of tracks, by track id. */
export function useTrackMeta(trackIds: number[]) {
  // Makes one key of the same tracks in whatever order and number: 7, 5, 7 becomes 5, 7. The
  // comparison is needed because the default sort goes by text and would put 10 before 9.
  const ids = [...new Set(trackIds)].sort((one, other) => one - other);
  return useQuery({
    queryKey: ['set-history', 'track-meta', ids],
    // An empty list is answered on the spot, without a request, and ends as an empty map.
    queryFn: () => (ids.length > 0 ? askMain('set-history:track-meta', ids) : []),
    select: byTrackId,
    ...FRESH,
  });
}

/**
 * Kept outside the hook so that the map stays the same object while the rows do; memos that depend
 * on it, as in the track table, rely on this.
 */
const byTrackId = (tracks: TrackMetaRow[]) => new Map(tracks.map((track) => [track.trackId, track]));

/**
 * This list counts as fresh for an hour, against five minutes for most others here.
 */
export const useInstalledDjApps = () =>
  useAnswer(['dj-apps'], () => askMain('set-history:list-dj-apps'), FRESH_FOR_LONG);
export const useVenues = () => useAnswer(['venues'], () => askMain('set-history:venues:list'));
export const useEventTypes = () =>
  useAnswer(['event-types'], () => askMain('set-history:event-types:list'), FRESH_FOR_LONG);
