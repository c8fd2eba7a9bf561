import { type AvailabilityKind, KIND_TRAITS } from './availability';
import type { Wish } from './use-wishes';

export const STATUS_FILTERS = ['all', 'ready', 'partial', 'searching', 'nomatch', 'signin'] as const;
export type StatusFilter = (typeof STATUS_FILTERS)[number];

export interface WishFilters {
  /** Empty for every genre. */
  genre: string;
  /** The playlist that a wish comes from; empty for any. */
  source: string;
  status: StatusFilter;
}

export const NO_FILTERS: WishFilters = { genre: '', source: '', status: 'all' };

export const isFiltered = ({ genre, source, status }: WishFilters) => genre !== '' || source !== '' || status !== 'all';

function statusOf(kind: AvailabilityKind): StatusFilter {
  if (kind === 'partial' || kind === 'nomatch' || kind === 'signin') return kind;
  if (KIND_TRAITS[kind].isReady) return 'ready';
  return kind === 'no-pool' || kind === 'no-search' ? 'all' : 'searching';
}

/**
 * The wishes that the filters leave, and how many each status would. A row that the user has open stays, since its search
 * changes its status.
 */
export function filterWishes(
  wishes: readonly Wish[],
  { genre, source, status }: WishFilters,
  openIds: ReadonlySet<number>,
) {
  const narrowed = wishes.filter(
    (wish) => (!genre || wish.genre?.includes(genre)) && (!source || wish.sourcePlaylistName === source),
  );
  const counts = Object.fromEntries(STATUS_FILTERS.map((filter) => [filter, 0])) as Record<StatusFilter, number>;
  for (const { availability } of narrowed) counts[statusOf(availability.kind)] += 1;
  counts.all = narrowed.length;
  const isShown = ({ id, availability }: Wish) => statusOf(availability.kind) === status || openIds.has(id);
  const shown = status === 'all' ? narrowed : narrowed.filter(isShown);
  return { shown, counts };
}

/** What there is to choose from, in plain order. */
export function choicesOf(wishes: readonly Wish[]): { genres: string[]; sources: string[] } {
  return {
    genres: [...new Set(wishes.flatMap(({ genre }) => genre ?? []))].sort(),
    sources: [...new Set(wishes.flatMap(({ sourcePlaylistName }) => sourcePlaylistName || []))].sort(),
  };
}
