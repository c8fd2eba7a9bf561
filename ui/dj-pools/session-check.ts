/*
 * Picks the enabled pools whose last check is too old or whose sign-in is in doubt, and has the
 * main process probe them in one request. The accounts are loaded before the choice and again
 * after the answer, so that the store is up to date when `#onExpired` is called. `ask` differs
 * from `run` only in the shorter age that it allows.
 */
import type { PoolSubscription, SessionProbeConfig } from '../../common/dj-pools';
import { askMain } from '../kit/ask-main';
import { authoring } from './authoring-slot';
import { latestLoad } from './latest-load';
import { fetchSessionProbeConfigs } from './pool-cloud';
import { useDjPoolStore } from './store/dj-pool-store';

const STALE_MS = 50 * 60_000;
const STALE_WHEN_ASKED_MS = 30_000;

/** Looks whether the user is still signed in to the pools. */
export class SessionCheck {
  readonly #onExpired: (slug: string) => void;
  /**
   * Filled by the first check that needs it and then kept. An empty map is fetched again.
   */
  #probes = new Map<string, SessionProbeConfig>();
  #isAsked = false;

  constructor(onExpired: (slug: string) => void) {
    this.#onExpired = onExpired;
  }

  /** Looks at those that nobody has looked at for long. */
  readonly run = latestLoad(async () => {
    if (!globalThis.RendererBridge) return;
    // The flag is read and cleared before anything is awaited, so one request shortens the age for
    // one run only.
    const staleAfterMs = this.#isAsked ? STALE_WHEN_ASKED_MS : STALE_MS;
    this.#isAsked = false;
    // The next check is not far.
    await this.#check(staleAfterMs).catch((error) => console.warn('[dj-pools] Sign-ins could not be checked:', error));
  });

  /** Looks at nearly all of them. */
  ask(): Promise<void> {
    this.#isAsked = true;
    return this.run();
  }

  async #check(staleAfterMs: number): Promise<void> {
    const store = useDjPoolStore.getState();
    // Taken out before the list is emptied. A doubt that is raised while this check runs goes into
    // the new list and waits for the next one.
    const { doubtedSignIns } = store;
    useDjPoolStore.setState({ doubtedSignIns: [] });
    await store.loadSubscriptions();
    const stale = useDjPoolStore
      .getState()
      .subscriptions.filter(({ slug, isEnabled }) => isEnabled && slug !== authoring.busySlug?.())
      .filter(
        ({ slug, lastVerifiedAt }) => doubtedSignIns.includes(slug) || isVerifyStale(lastVerifiedAt, staleAfterMs),
      );
    if (stale.length === 0) return;

    if (this.#probes.size === 0) this.#probes = await fetchSessionProbeConfigs();
    const requests = stale.map(({ slug }) => ({ slug, config: this.#probes.get(slug) }));
    const results = await askMain('dj:pools:verify-all-sessions', { requests });
    await store.loadSubscriptions();
    // Loading the accounts raises the epoch only for pools that are newly connected, so a lost
    // sign-in has to raise it here, once for however many pools.
    if (results.some(({ flippedToSignedOut }) => flippedToSignedOut)) store.bumpPoolConnectivity();

    for (const { slug, flippedToSignedOut } of results) if (flippedToSignedOut) this.#onExpired(slug);
  }
}

function isVerifyStale(lastVerifiedAt: PoolSubscription['lastVerifiedAt'], staleAfterMs = STALE_MS): boolean {
  // A missing or unreadable time becomes NaN, and such a pool counts as stale.
  const verifiedAt = Date.parse(lastVerifiedAt ?? '');
  return Number.isNaN(verifiedAt) || Date.now() - verifiedAt > staleAfterMs;
}
