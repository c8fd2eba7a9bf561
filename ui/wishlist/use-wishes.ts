import { useEffect, useMemo, useRef } from 'react';
import type { WishlistItem } from '../../common/wishlist';
import { poolNameOf } from '../dj-pools/pool-state';
import { isPoolConnected } from '../dj-pools/store/account-slice';
import { useDjPoolStore } from '../dj-pools/store/dj-pool-store';
import { computeWishlistAvailability, KIND_TRAITS, type PoolsState, type WishlistAvailability } from './availability';
import { useWishlistScheduleStore } from './wishlist-schedule-store';
import { useWishlistStore } from './wishlist-store';

export interface Wish extends WishlistItem {
  availability: WishlistAvailability;
}

interface KnownWish {
  /** What the wish was made of. */
  sources: unknown[];
  wish: Wish;
}

/**
 * The wishlist with what the pools have of it. A wish stays the same object until something changes for it, so that a
 * search that ends draws one row anew and not thousands.
 */
export function useWishes(): Wish[] {
  const items = useWishlistStore((store) => store.items);
  const schedule = useWishlistScheduleStore((store) => store.schedule);
  const downloads = useDjPoolStore((store) => store.wishlistDownloadData);
  const supportedPools = useDjPoolStore((store) => store.supportedPools);
  const pools = usePoolsState();
  const known = useRef<ReadonlyMap<number, KnownWish>>(new Map());

  const wishes = useMemo(() => {
    const nameOfPool = (slug: string) => poolNameOf({ supportedPools }, slug);
    return new Map(
      items.map((item) => {
        const { [item.id]: download } = downloads;
        const { [item.id]: row } = schedule;
        const sources = [item, download, row, pools, supportedPools];
        const before = known.current.get(item.id);
        if (before?.sources.every((source, place) => source === sources[place])) return [item.id, before];
        const availability = computeWishlistAvailability(download, row, pools, nameOfPool);
        return [item.id, { sources, wish: { ...item, availability } }];
      }),
    );
  }, [items, schedule, downloads, supportedPools, pools]);
  useEffect(() => {
    known.current = wishes;
  }, [wishes]);
  return useMemo(() => [...wishes.values()].map(({ wish }) => wish), [wishes]);
}

function usePoolsState(): PoolsState {
  const unknownPools = useWishlistScheduleStore((store) => store.unknownPools);
  return useDjPoolStore(({ subscriptions }) => {
    const connected = subscriptions.filter(isPoolConnected);
    if (connected.length > 0)
      return connected.every(({ slug }) => unknownPools.includes(slug)) ? 'unknown' : 'connected';
    return subscriptions.some(({ isEnabled }) => isEnabled) ? 'signed-out' : 'none';
  });
}

const rankOf = ({ availability }: Wish) => KIND_TRAITS[availability.kind].rank;

/**
 * What can be downloaded comes first, then the newest. While the user works in an open row the order stays, since that row
 * would leave their hands as soon as its search has found something.
 */
export function useOrderedWishes(wishes: Wish[], isHeld: boolean): Wish[] {
  const places = useRef<ReadonlyMap<number, number>>(new Map());
  const ordered = useMemo(() => {
    if (!isHeld) {
      return wishes.toSorted(
        (one, other) => rankOf(one) - rankOf(other) || other.createdAt.localeCompare(one.createdAt),
      );
    }
    const placeOf = ({ id }: Wish) => places.current.get(id) ?? -1;
    return wishes.toSorted((one, other) => placeOf(one) - placeOf(other));
  }, [wishes, isHeld]);
  useEffect(() => {
    places.current = new Map(ordered.map(({ id }, place) => [id, place]));
  }, [ordered]);
  return ordered;
}
