/*
 * Signs the user in to a pool by way of the main process, which opens the site, and of the pool
 * store, which holds the accounts. `open` subscribes first if there is no account, then waits
 * until the login site is done with and reloads the accounts. `close` ends that site from the
 * application's side. The accounts are read with getState at the moment of the call, so a check
 * after an await does not rest on an old render.
 */
import { useState } from 'react';
import type { PoolSubscription } from '../../../common/dj-pools';
import { askMain } from '../../kit/ask-main';
import { showAnswer, showNotice } from '../../kit/notice';
import type { MessageKey } from '../../locales/locale';
import { useText } from '../../locales/use-text';
import { explainPoolFailure } from '../explain-pool-failure';
import { poolNameOf } from '../pool-state';
import { isPoolConnected } from '../store/account-slice';
import { useDjPoolStore } from '../store/dj-pool-store';

export type PoolLogin = ReturnType<typeof usePoolLogin>;

const accountOf = (slug: string): PoolSubscription | undefined =>
  useDjPoolStore.getState().subscriptions.find((account) => account.slug === slug);

const isSignedIn = (slug: string) => {
  const account = accountOf(slug);
  return account !== undefined && isPoolConnected(account);
};

/** Signing in to one pool after the other, each on its own site. */
export function usePoolLogin() {
  const text = useText();
  const [openSlug, setOpenSlug] = useState<string>();
  const [addingSlug, setAddingSlug] = useState<string>();
  // An empty explanation also gives way to the fallback, since `||` passes over the empty string.
  const tellFailure = (error: unknown, fallback: MessageKey) =>
    showNotice(explainPoolFailure(error as Error, text) || text(fallback), 'error');
  const tellSignedIn = (slug: string) =>
    showAnswer(text('pools.signed-in', { pool: poolNameOf(useDjPoolStore.getState(), slug) }));

  const open = async (slug: string) => {
    const { addSubscription, loadSubscriptions } = useDjPoolStore.getState();
    if (!accountOf(slug)) {
      setAddingSlug(slug);
      try {
        await addSubscription(slug);
      } catch (error) {
        // Without an account no site is opened; the finally block still clears addingSlug before
        // this returns.
        return tellFailure(error, 'pools.sign-in-not-started');
      } finally {
        setAddingSlug(undefined);
      }
    }

    setOpenSlug(slug);
    try {
      // Answers when the user is done with the site, in whatever way.
      await askMain('dj:pools:open-login', { slug });
    } catch (error) {
      tellFailure(error, 'pools.sign-in-not-opened');
    } finally {
      setOpenSlug(undefined);
    }
    // Runs after a failed opening too, as that catch does not return, and has to come before the
    // check, which reads the store.
    await loadSubscriptions();
    if (isSignedIn(slug)) tellSignedIn(slug);
  };

  const close = async (slug: string, didSignIn: boolean) => {
    try {
      await askMain('dj:pools:close-login', { slug, didSignIn });
    } catch (error) {
      return tellFailure(error, 'pools.sign-in-not-closed');
    }
    if (!didSignIn) return showNotice(text('pools.sign-in-canceled'), 'info');
    await useDjPoolStore.getState().loadSubscriptions();
    tellSignedIn(slug);
  };

  return { openSlug, addingSlug, open, close };
}
