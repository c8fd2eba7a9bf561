import { create } from 'zustand';
import { type Failure, failureOf } from '../../common/failures';
import type { NewWishlistItem, WishlistAddition, WishlistItem } from '../../common/wishlist';
import { useDjPoolStore } from '../dj-pools/store/dj-pool-store';
import { askMain } from '../kit/ask-main';
import { type RowSelection, selectRows } from '../kit/table/row-selection';
import { forgetKeptWishes, keptWishes } from './kept-wishes';
import { useWishlistScheduleStore } from './wishlist-schedule-store';

interface WishlistState {
  /** The newest first. */
  items: WishlistItem[];
  /** Known before the items are. */
  itemCount: number;
  isLoading: boolean;
  /** Why the list could not be read. The items are then those from before. */
  loadFailure: Failure | null;
  isCheckingLibrary: boolean;
  /** By id. Wishes that are gone can stand in it. */
  rowSelection: RowSelection;

  fetchCount(): Promise<void>;
  fetchItems(): Promise<void>;
  /** Adds those that are not on the list yet. Raises when it failed. */
  addItems(items: NewWishlistItem[]): Promise<WishlistAddition>;
  /** Answers how many are gone. */
  removeItems(ids: number[]): Promise<number>;
  updateNotes(id: number, notes: string): Promise<boolean>;
  /** Takes off the list what the library has, unless the user wants to keep it there. Answers how many. */
  checkLibrary(): Promise<number>;
  setRowSelection(selection: RowSelection): void;
  clearSelection(): void;
}

/** The window's copy of the wishlist. */
export const useWishlistStore = create<WishlistState>((set, get) => ({
  items: [],
  itemCount: 0,
  isLoading: false,
  loadFailure: null,
  isCheckingLibrary: false,
  rowSelection: {},

  fetchCount: async () => {
    try {
      set({ itemCount: await askMain('wishlist:getCount') });
    } catch (error) {
      console.error('Failed to fetch wishlist count:', error);
    }
  },

  fetchItems: async () => {
    set({ isLoading: true });
    try {
      const items = await askMain('wishlist:getAll');
      const ids = new Set(items.map(({ id }) => id));
      forget((id) => !ids.has(id));
      set({ items, itemCount: items.length, loadFailure: null });
    } catch (error) {
      console.error('Failed to fetch wishlist items:', error);
      set({ loadFailure: failureOf(error) });
    } finally {
      set({ isLoading: false });
    }
  },

  addItems: async (items) => {
    const addition = await askMain('wishlist:add', items);
    if (addition.added > 0) await get().fetchItems();
    return addition;
  },

  removeItems: async (ids) => {
    const { removed } = await askMain('wishlist:remove', ids);
    if (removed === 0) return 0;
    const gone = new Set(ids);
    forget((id) => gone.has(id));
    const items = get().items.filter(({ id }) => !gone.has(id));
    set({ items, itemCount: items.length, rowSelection: selectRows(get().rowSelection, ids, false) });
    for (const id of ids) useDjPoolStore.getState().clearWishlistDownload(id);
    return removed;
  },

  updateNotes: async (id, notes) => {
    const isChanged = await askMain('wishlist:updateNotes', id, notes);
    if (isChanged) set({ items: get().items.map((item) => (item.id === id ? { ...item, notes } : item)) });
    return isChanged;
  },

  checkLibrary: async () => {
    const kept = keptWishes();
    const wishes = get().items.flatMap(({ id, artist, title }) => (kept.has(id) ? [] : { id, artist, title }));
    if (wishes.length === 0) return 0;
    set({ isCheckingLibrary: true });
    try {
      const checks = await askMain('wishlist:checkLibrary', wishes);
      const owned = checks.filter(({ hasMatch }) => hasMatch).map(({ wishlistItemId }) => wishlistItemId);
      return owned.length > 0 ? await get().removeItems(owned) : 0;
    } catch (error) {
      console.error('Failed to check wishlist against library:', error);
      return 0;
    } finally {
      set({ isCheckingLibrary: false });
    }
  },

  setRowSelection: (rowSelection) => set({ rowSelection }),
  clearSelection: () => set({ rowSelection: {} }),
}));

/** What is remembered of a wish goes with it: its id can come back with another song. */
function forget(isGone: (id: number) => boolean): void {
  forgetKeptWishes(isGone);
  useWishlistScheduleStore.getState().forget(isGone);
}
