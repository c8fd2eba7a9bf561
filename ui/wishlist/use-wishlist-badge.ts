import { useEffect } from 'react';
import { useMenuBadges } from '../kit/page/menu-badges';
import { useWishlistScheduleStore } from './wishlist-schedule-store';
import { useWishlistStore } from './wishlist-store';

/** Shows at the menu's entry how many wishes were found and not looked at yet, else how many there are. */
export function useWishlistBadge(): void {
  const count = useWishlistStore((store) => store.itemCount);
  const found = useWishlistScheduleStore(({ foundUnseen }) => Object.keys(foundUnseen).length);
  useEffect(() => {
    if (globalThis.RendererBridge) void useWishlistStore.getState().fetchCount();
  }, []);
  useEffect(() => {
    const quiet = count > 0 ? { label: count, variant: 'outlined' as const } : undefined;
    useMenuBadges.setState({ wishlist: found > 0 ? { label: found, color: 'success' } : quiet });
  }, [count, found]);
}
