/*
 * Keeps, for each wish, what the pools answered and how far its downloads are. The pure functions
 * of `track-downloads` work out the next cache entry, and this slice stores it under the wish's
 * id. It adds the connectivity epoch to an answer, and clearing a wish reaches into the bulk job
 * as well.
 */
import {
  type PoolSearchResult,
  searchAnswered,
  searchFailed,
  searchStarted,
  type TrackDownloadCache,
  type VariantDownloadStatus,
  variantDownloading,
} from '../track-downloads';
import type { Slice } from './dj-pool-store';

export interface WishlistDownloadSlice {
  /** What the pools have for each wanted track, by the id of its wish. */
  wishlistDownloadData: Record<number, TrackDownloadCache>;

  setWishlistDownloadLoading(id: number): void;
  /** The epoch is that at the search's start: pools that were signed in since have not been asked. */
  setWishlistDownloadResult(id: number, candidates: PoolSearchResult[], epoch?: number): void;
  setWishlistDownloadError(id: number, message: string): void;
  setWishlistDownloadStatus(id: number, variantKey: string, status: VariantDownloadStatus): void;
  clearWishlistDownload(id: number): void;
}

export const createWishlistDownloadSlice: Slice<WishlistDownloadSlice> = (set, get) => {
  // `step` gets undefined for a wish without an entry, and has to return a whole one. The record
  // is copied, so the entries of other wishes keep their identity.
  const change = (id: number, step: (cache: TrackDownloadCache | undefined) => TrackDownloadCache) =>
    set(({ wishlistDownloadData: data }) => ({ wishlistDownloadData: { ...data, [id]: step(data[id]) } }));

  return {
    wishlistDownloadData: {},

    setWishlistDownloadLoading: (id) => change(id, searchStarted),
    setWishlistDownloadResult: (id, candidates, epoch = Number.POSITIVE_INFINITY) => {
      // The lower one counts: a search begun at epoch 2 and answered at epoch 3 is stored as 2.
      // Without an epoch, infinity gives way to the current one.
      const searchedEpoch = Math.min(epoch, get().poolConnectivityEpoch);
      change(id, (cache) => ({ ...searchAnswered(cache, candidates), searchedEpoch }));
    },
    setWishlistDownloadError: (id, message) => change(id, (cache) => searchFailed(cache, message)),
    setWishlistDownloadStatus: (id, key, status) => change(id, (cache) => variantDownloading(cache, key, status)),
    clearWishlistDownload: (id) => {
      const { [id]: gone, ...others } = get().wishlistDownloadData;
      if (gone) set({ wishlistDownloadData: others });
      // Done even where no entry was cached, as the bulk job may know the track all the same.
      get().dropBulkTrack(id);
    },
  };
};
