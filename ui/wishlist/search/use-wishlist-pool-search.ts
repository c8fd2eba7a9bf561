import { useEffect } from 'react';
import type { FoundNotice } from '../../../common/wishlist';
import { useDjPoolStore } from '../../dj-pools/store/dj-pool-store';
import { askMain } from '../../kit/ask-main';
import { MOST_NOTICES, showNotice } from '../../kit/notice';
import { useText } from '../../locales/use-text';
import { useWishlistStore } from '../wishlist-store';

const RUN_INTERVAL_MS = 30 * 60_000;

/** Searches the pools for the wishlist as long as the window is open, and tells of what it finds. */
export function useWishlistPoolSearch(): void {
  const text = useText();
  useEffect(() => {
    let isRunning = false;
    let foundCount = 0;
    const onFound = (found: FoundNotice) => {
      // A long wishlist would bring notices for hours. The badge in the menu counts the others.
      if (++foundCount > MOST_NOTICES) return;
      const { title, artist, poolDisplayName: pool, partial } = found;
      const words = text(partial ? 'wishlist.found-partly' : 'wishlist.found', { title, artist, pool });
      showNotice(words, partial ? 'info' : 'success');
      // The notice of the system is for those who are in another program.
      askMain('dj:pools:wishlist:notify-found', found).catch(() => {});
    };
    const run = async () => {
      if (isRunning || !globalThis.RendererBridge) return;
      isRunning = true;
      foundCount = 0;
      try {
        // Loaded when it is needed, so that the window's first page does not wait for it.
        const { searchDueWishes } = await import('./wishlist-search');
        await searchDueWishes(onFound);
      } catch (error) {
        console.warn('[WISHLIST] The pools could not be searched:', error);
      } finally {
        isRunning = false;
      }
    };

    void run();
    const timer = setInterval(run, RUN_INTERVAL_MS);
    const subscriptions = [
      useDjPoolStore.subscribe((now, before) => {
        if (now.poolConnectivityEpoch !== before.poolConnectivityEpoch) void run();
      }),
      useWishlistStore.subscribe(({ items }, before) => {
        if (items.length !== before.items.length && items.length > 0) void run();
      }),
    ];
    return () => {
      clearInterval(timer);
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }, [text]);
}
