import { create } from 'zustand';
import type { WishlistScheduleRow, WishlistSearchResult } from '../../common/wishlist';
import { askMain } from '../kit/ask-main';

/** A wish that a search in the background has found. */
interface WishlistFoundMarker {
  artist: string;
  title: string;
  poolDisplayName: string;
}

interface WishlistScheduleState {
  /** Found, and not looked at yet. By the id of the wish. */
  foundUnseen: Record<number, WishlistFoundMarker>;
  /** When the pools are searched next for each wish, and what came of the last search. */
  schedule: Record<number, WishlistScheduleRow>;
  /** Connected pools that searches leave out, as nobody knows yet how to search them. */
  unknownPools: string[];

  loadSchedule(): Promise<void>;
  markFound(id: number, marker: WishlistFoundMarker): void;
  clearFound(id: number): void;
  /** Some wishes are no longer on the list. */
  forget(isGone: (id: number) => boolean): void;
  setSchedule(rows: WishlistScheduleRow[]): void;
  upsertScheduleRow(row: WishlistScheduleRow): void;
}

export const useWishlistScheduleStore = create<WishlistScheduleState>((set, get) => ({
  foundUnseen: {},
  schedule: {},
  unknownPools: [],

  loadSchedule: async () => {
    try {
      get().setSchedule(await askMain('dj:pools:wishlist:schedule-get-all'));
    } catch (error) {
      console.warn('[WISHLIST] The search schedule could not be read:', error);
    }
  },
  markFound: (id, marker) => set(({ foundUnseen }) => ({ foundUnseen: { ...foundUnseen, [id]: marker } })),
  clearFound: (id) => {
    const { [id]: seen, ...others } = get().foundUnseen;
    if (seen) set({ foundUnseen: others });
  },
  forget: (isGone) => {
    const others = Object.entries(get().foundUnseen).filter(([id]) => !isGone(Number(id)));
    set({ foundUnseen: Object.fromEntries(others) });
  },
  setSchedule: (rows) => set({ schedule: Object.fromEntries(rows.map((row) => [row.wishlistItemId, row])) }),
  upsertScheduleRow: (row) => set(({ schedule }) => ({ schedule: { ...schedule, [row.wishlistItemId]: row } })),
}));

/** Tells the schedule what a search has brought. Without it the wish is only searched for once more. */
export async function recordWishlistResult(result: WishlistSearchResult): Promise<void> {
  try {
    const row = await askMain('dj:pools:wishlist:record-result', result);
    useWishlistScheduleStore.getState().upsertScheduleRow(row);
  } catch (error) {
    console.warn('[WISHLIST] The result of a search was not recorded:', error);
  }
}
