import type { PoolSearchVariant } from '../../common/dj-pool-recipes';
import type { Failure } from '../../common/failures';
import type { MatchConfidence } from '../../common/pool-match';

/** What one pool has for a wanted song. */
export interface PoolSearchResult {
  poolSlug: string;
  poolDisplayName: string;
  /** The best first. */
  variants: PoolSearchVariant[];
  matchConfidence?: MatchConfidence | null;
  /** Why the pool gave no answer. */
  failure?: Failure;
  /** Nobody has taught the application this pool's search yet, and it found nothing. */
  noRecipe?: boolean;
  /** The answer is still awaited. */
  searching?: boolean;
}

export type VariantDownloadStatus = 'downloading' | 'done' | 'error';

/** What the pools have for one wanted song, and which of it was downloaded. The screen that lists the song keeps it. */
export interface TrackDownloadCache {
  isLoading: boolean;
  error?: string;
  /** Undefined before the first search. */
  candidates?: PoolSearchResult[];
  /** By `variantKey`. */
  downloading: Record<string, VariantDownloadStatus>;
  /** ISO text. */
  lastFetchedAt?: string;
  /** Which pools were signed in is counted; this is the count at the search. Only the wishlist keeps it. */
  searchedEpoch?: number;
}

type Cache = TrackDownloadCache | undefined;

const EMPTY: TrackDownloadCache = { isLoading: false, downloading: {} };

export function searchStarted(cache: Cache): TrackDownloadCache {
  return { ...EMPTY, candidates: [], ...cache, isLoading: true, error: undefined };
}

export function searchAnswered(cache: Cache, candidates: PoolSearchResult[]): TrackDownloadCache {
  const lastFetchedAt = new Date().toISOString();
  return { ...EMPTY, ...cache, isLoading: false, error: undefined, candidates, lastFetchedAt };
}

export function searchFailed(cache: Cache, error: string): TrackDownloadCache {
  return { ...EMPTY, candidates: [], ...cache, isLoading: false, error };
}

export function variantDownloading(cache: Cache, key: string, status: VariantDownloadStatus): TrackDownloadCache {
  const { downloading, ...rest } = cache ?? EMPTY;
  return { ...rest, downloading: { ...downloading, [key]: status } };
}

/**
 * Knows a version again in the answer of a later search. Its id would not do: for most pools that is a place in a list, at
 * which another song stands the next time.
 */
export function variantKey(poolSlug: string, { id, artist, title, variantLabel }: PoolSearchVariant): string {
  return JSON.stringify([poolSlug, artist, title, variantLabel.trim() || id]);
}
