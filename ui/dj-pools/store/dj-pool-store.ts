/*
 * Joins the slices into one zustand store. All of them are built with the same `set` and `get`, so
 * a slice can call another one's methods, as clearing a wishlist download also drops the track
 * from the bulk job. The parts are spread into one flat object: of two equal names, the later
 * slice's would win.
 */
import { create, type StateCreator } from 'zustand';
import { type AccountSlice, createAccountSlice } from './account-slice';
import { type BulkJobSlice, createBulkJobSlice } from './bulk-job-slice';
import { type CatalogueSlice, createCatalogueSlice } from './catalogue-slice';
import { createPoolViewSlice, type PoolViewSlice } from './pool-view-slice';
import { createRoutingSlice, type RoutingSlice } from './routing-slice';
import { createSearchSlice, type SearchSlice } from './search-slice';
import { createWishlistDownloadSlice, type WishlistDownloadSlice } from './wishlist-download-slice';

type DjPoolStore = CatalogueSlice &
  AccountSlice &
  RoutingSlice &
  PoolViewSlice &
  SearchSlice &
  WishlistDownloadSlice &
  BulkJobSlice;

/**
 * A creator that sees the whole store through `set` and `get` but has to return only its own part.
 */
export type Slice<Part> = StateCreator<DjPoolStore, [], [], Part>;

/** What the window knows of record pools: mirrored from the main process, and gone with the window. */
export const useDjPoolStore = create<DjPoolStore>()((...tools) => ({
  ...createCatalogueSlice(...tools),
  ...createAccountSlice(...tools),
  ...createRoutingSlice(...tools),
  ...createPoolViewSlice(...tools),
  ...createSearchSlice(...tools),
  ...createWishlistDownloadSlice(...tools),
  ...createBulkJobSlice(...tools),
}));
