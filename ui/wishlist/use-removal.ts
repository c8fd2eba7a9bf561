/*
 * Offers ways to remove one wish or several, all through one helper that calls the store, reports
 * success in the caller's wording, and turns a failure into an error notice instead of a rejected
 * promise.
 */
import { useMemo } from 'react';
import { showNotice } from '../kit/notice';
import { explainFailure } from '../locales/explain-failure';
import { useText } from '../locales/use-text';
import type { Wish } from './use-wishes';
import { useWishlistStore } from './wishlist-store';

/** Takes wishes off the list and says so. */
export function useRemoval() {
  const text = useText();
  // The object stays the same while text does, so callbacks built on it stay stable.
  return useMemo(() => {
    const { removeItems, clearSelection } = useWishlistStore.getState();
    const attempt = async (ids: number[], done: (count: number) => string) => {
      try {
        const count = await removeItems(ids);
        // With a count of 0 done is not called, so no notice appears and the selection stays as it
        // was.
        if (count > 0) showNotice(done(count), 'success');
      } catch (error) {
        showNotice(text('wishlist.not-removed', { message: explainFailure(error as Error, text) }), 'error');
      }
    };
    return {
      one: (id: number) => void attempt([id], () => text('wishlist.removed')),
      selected: (wishes: Wish[]) =>
        attempt(
          wishes.map(({ id }) => id),
          (count) => {
            clearSelection();
            return text('wishlist.removed-several', { count });
          },
        ),
      downloaded: ({ id, title }: Wish) => attempt([id], () => text('wishlist.removed-title', { title })),
    };
  }, [text]);
}
