import type { PoolSubscription } from '../../../common/dj-pools';
import { type Failure, failureOf } from '../../../common/failures';
import { askMain } from '../../kit/ask-main';
import { authoring } from '../authoring-slot';
import { latestLoad } from '../latest-load';
import type { Slice } from './dj-pool-store';

export interface AccountSlice {
  subscriptions: PoolSubscription[];
  isLoadingSubscriptions: boolean;
  hasLoadedSubscriptionsOnce: boolean;
  subscriptionsError: Failure | null;
  /** Rises whenever the user may be signed in to other pools than before: searches are then done again. */
  poolConnectivityEpoch: number;
  /** Rises to ask for a prompt check of all sign-ins. */
  sessionVerifyNonce: number;
  /** Pools that have just sent a search away, whatever the last check said. */
  doubtedSignIns: string[];

  /** Never rejects: `subscriptionsError` tells, and the accounts stay as they were. */
  loadSubscriptions(): Promise<void>;
  addSubscription(slug: string): Promise<void>;
  removeSubscription(slug: string): Promise<void>;
  setSubscriptionEnabled(slug: string, enabled: boolean): Promise<void>;
  /** The user says that they have signed in on the site that is shown. */
  signInConfirmed(slug: string): Promise<{ launchWizard: boolean }>;
  signOut(slug: string): Promise<void>;
  bumpPoolConnectivity(): void;
  requestSessionVerify(doubtedSlug?: string): void;
}

/** Only such a pool is searched. */
export function isPoolConnected({ isEnabled, lastLoginAt }: PoolSubscription): boolean {
  return isEnabled && Boolean(lastLoginAt);
}

export const createAccountSlice: Slice<AccountSlice> = (set, get) => {
  const change = async (request: Promise<unknown>) => {
    set({ subscriptionsError: null });
    try {
      await request;
    } catch (error) {
      set({ subscriptionsError: failureOf(error) });
      throw error;
    }
    await get().loadSubscriptions();
  };

  /** The user may be signed in elsewhere than before, whether or not the accounts look like it. */
  const followSignIn = async () => {
    const { poolConnectivityEpoch: before } = get();
    await get().loadSubscriptions();
    if (get().poolConnectivityEpoch === before) get().bumpPoolConnectivity();
  };

  return {
    subscriptions: [],
    isLoadingSubscriptions: false,
    hasLoadedSubscriptionsOnce: false,
    subscriptionsError: null,
    poolConnectivityEpoch: 0,
    sessionVerifyNonce: 0,
    doubtedSignIns: [],

    loadSubscriptions: latestLoad(async () => {
      set({ isLoadingSubscriptions: true, subscriptionsError: null });
      try {
        const subscriptions = await askMain('dj:pools:list-subscriptions');
        const { subscriptions: before, hasLoadedSubscriptionsOnce } = get();
        set({ subscriptions, hasLoadedSubscriptionsOnce: true });
        const known = new Set(before.filter(isPoolConnected).map(({ slug }) => slug));
        const hasMore = subscriptions.some((account) => isPoolConnected(account) && !known.has(account.slug));
        // The user has signed in on a site and closed it.
        if (hasLoadedSubscriptionsOnce && hasMore) get().bumpPoolConnectivity();
      } catch (error) {
        set({ subscriptionsError: failureOf(error) });
      } finally {
        set({ isLoadingSubscriptions: false });
      }
    }),

    addSubscription: (slug) => change(askMain('dj:pools:add-subscription', { slug })),
    removeSubscription: (slug) => change(askMain('dj:pools:remove-subscription', { slug })),
    setSubscriptionEnabled: (slug, enabled) => change(askMain('dj:pools:set-subscription-enabled', { slug, enabled })),

    signInConfirmed: async (slug) => {
      // The main process puts the site away when its search is known. That is so for every pool that is listed.
      const hasServerRecipe = (await authoring.hasRecipe?.(slug)) ?? true;
      const answer = await askMain('dj:pools:signin-confirmed', { slug, hasServerRecipe });
      if (!answer.launchWizard) get().forgetShown(slug);
      get().dismissCaptcha(slug);
      await followSignIn();
      if (answer.launchWizard) await authoring.startRecipeBuilder?.(slug);
      // Who was too quick with the button hears of it now, and not from the first search.
      else get().requestSessionVerify(slug);
      return answer;
    },

    signOut: async (slug) => {
      await askMain('dj:pools:sign-out', { slug });
      get().dismissCaptcha(slug);
      await followSignIn();
    },

    bumpPoolConnectivity: () => set((state) => ({ poolConnectivityEpoch: state.poolConnectivityEpoch + 1 })),
    requestSessionVerify: (doubtedSlug) =>
      set(({ sessionVerifyNonce, doubtedSignIns }) => ({
        sessionVerifyNonce: sessionVerifyNonce + 1,
        doubtedSignIns: doubtedSlug ? [...new Set([...doubtedSignIns, doubtedSlug])] : doubtedSignIns,
      })),
  };
};
