import { useCallback, useEffect, useRef } from 'react';
import { showNotice } from '../kit/notice';
import { useText } from '../locales/use-text';
import { useWishlistStore } from './wishlist-store';

/** Takes off the list what the library has by now: when the page opens, when the list grows, and when it is called. */
export function useLibraryCheck(): () => void {
  const text = useText();
  const count = useWishlistStore((store) => store.items.length);
  const lastCount = useRef(0);
  const check = useCallback(() => {
    void useWishlistStore
      .getState()
      .checkLibrary()
      .then((found) => {
        if (found > 0) showNotice(text('wishlist.in-library', { count: found }), 'success');
      });
  }, [text]);
  useEffect(() => {
    const hasGrown = count > lastCount.current;
    lastCount.current = count;
    if (hasGrown) check();
  }, [count, check]);
  return check;
}
