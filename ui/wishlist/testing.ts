import type { WishlistScheduleRow } from '../../common/wishlist';

/** When a wish is searched for next, for tests: at once, unless `change` says otherwise. */
export const scheduled = (change: Partial<WishlistScheduleRow> = {}): WishlistScheduleRow => ({
  wishlistItemId: 1,
  status: 'active',
  attemptCount: 0,
  nextDueAt: '',
  lastAttemptAt: null,
  foundAt: null,
  foundPoolSlug: null,
  lastOutcome: null,
  lastError: null,
  ...change,
});
