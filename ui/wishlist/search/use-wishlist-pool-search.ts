import { useEffect } from 'react';
import type { FoundNotice } from '../../../common/wishlist';
import { latestLoad } from '../../dj-pools/latest-load';
import { useDjPoolStore } from '../../dj-pools/store/dj-pool-store';
import { askMain } from '../../kit/ask-main';
import { MOST_NOTICES, showNotice } from '../../kit/notice';
import { joinSubscriptions } from '../../kit/subscriptions';
import { useText } from '../../locales/use-text';
import { useWishlistStore } from '../wishlist-store';

const RUN_INTERVAL_MS = 30 * 60_000;
const WISHLIST_PATH = '/music/wishlist';

/** Searches the pools for the wishlist as long as the window is open, and tells of what it finds. */
export function useWishlistPoolSearch(): void {
  const text = useText();
  useEffect(() => {
    let retriesFailed = false;
    let foundCount = 0;
    const onFound = (found: FoundNotice) => {
      // A long wishlist would bring notices for hours. The badge in the menu counts the others.
      if (++foundCount > MOST_NOTICES) return;
      const { title, artist, poolDisplayName: pool, partial } = found;
      const words = text(partial ? 'wishlist.found-partly' : 'wishlist.found', { title, artist, pool });
      // The wishlist itself shows it already.
      if (window.location.pathname !== WISHLIST_PATH) showNotice(words, partial ? 'info' : 'success');
      // The notice of the system is for those who are in another program.
      askMain('dj:pools:wishlist:notify-found', found).catch(() => {});
    };
    // Wishes that are added during a long run, and a sign-in meanwhile, have the next one begin right after it.
    const run = latestLoad(async () => {
      if (!globalThis.RendererBridge) return;
      const options = { onFound, retriesFailed };
      retriesFailed = false;
      foundCount = 0;
      try {
        // Loaded when it is needed, so that the window's first page does not wait for it.
        const { searchDueWishes } = await import('./wishlist-search');
        await searchDueWishes(options);
      } catch (error) {
        console.warn('[WISHLIST] The pools could not be searched:', error);
      }
    });

    void run();
    const timer = setInterval(run, RUN_INTERVAL_MS);
    const stopFollowing = joinSubscriptions([
      useDjPoolStore.subscribe((now, before) => {
        const isConnectedAnew = now.poolConnectivityEpoch !== before.poolConnectivityEpoch;
        if (isConnectedAnew) retriesFailed = true;
        // The searches have left alone the site that the user was looking at.
        const isSiteClosed = before.poolView.panelSlug !== null && now.poolView.panelSlug === null;
        if (isConnectedAnew || isSiteClosed) void run();
      }),
      useWishlistStore.subscribe(({ items: [newest] }, { items: [lastNewest] }) => {
        if (newest && newest.id !== lastNewest?.id) void run();
      }),
    ]);
    return () => {
      clearInterval(timer);
      stopFollowing();
    };
  }, [text]);
}
