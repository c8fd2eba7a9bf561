import { useMemo } from 'react';
import type { PoolSummary } from '../../common/dj-pool-recipes';
import { type Failure, isRefusal } from '../../common/failures';
import { isPoolConnected } from './store/account-slice';
import { useDjPoolStore } from './store/dj-pool-store';

/** How it stands with a pool. Every screen and notice that tells of it asks here. */
type PoolState = 'no-account' | 'asks-for-person' | 'signed-out' | 'searching' | 'connected';

/** A pool that searches use. */
export interface ConnectedPool {
  slug: string;
  displayName: string;
  /** Its entry in the catalogue. */
  summary?: PoolSummary;
}

type Store = ReturnType<typeof useDjPoolStore.getState>;

export function poolStateOf({ subscriptions, poolView, runningSearches }: Store, slug: string): PoolState {
  const account = subscriptions.find((subscription) => subscription.slug === slug);
  if (!account) return 'no-account';
  if (poolView.captchas.some((notice) => notice.slug === slug)) return 'asks-for-person';
  if (!account.lastLoginAt) return 'signed-out';
  return runningSearches[slug] ? 'searching' : 'connected';
}

export const usePoolState = (slug: string) => useDjPoolStore((store) => poolStateOf(store, slug));

/** Also while the pool asks whether a person is there. */
export const useIsSignedIn = (slug: string) =>
  useDjPoolStore(({ subscriptions }) => subscriptions.some((account) => account.slug === slug && account.lastLoginAt));

export const poolNameOf = ({ supportedPools }: Pick<Store, 'supportedPools'>, slug: string) =>
  supportedPools.find((pool) => pool.slug === slug)?.displayName ?? slug;

export const usePoolName = (slug: string) => useDjPoolStore((store) => poolNameOf(store, slug));

export function connectedPoolsOf(store: Pick<Store, 'subscriptions' | 'supportedPools'>): ConnectedPool[] {
  return store.subscriptions.filter(isPoolConnected).map(({ slug }) => ({
    slug,
    displayName: poolNameOf(store, slug),
    summary: store.supportedPools.find((pool) => pool.slug === slug),
  }));
}

export function useConnectedPools(): ConnectedPool[] {
  const subscriptions = useDjPoolStore((store) => store.subscriptions);
  const supportedPools = useDjPoolStore((store) => store.supportedPools);
  return useMemo(() => connectedPoolsOf({ subscriptions, supportedPools }), [subscriptions, supportedPools]);
}

export const useHasEnabledPool = () =>
  useDjPoolStore(({ subscriptions }) => subscriptions.some(({ isEnabled }) => isEnabled));

/** The pool did not answer because the user has to sign in there. */
export function isSignInFailure(failure: Failure | undefined): boolean {
  return isRefusal(failure, 'pool-signed-out', 'pool-not-subscribed', 'download-unauthorized');
}
