import type { PoolSubscription, SessionProbeConfig } from '../../common/dj-pools';
import { askMain } from '../kit/ask-main';
import { authoring } from './authoring-slot';
import { fetchSessionProbeConfigs } from './pool-cloud';
import { useDjPoolStore } from './store/dj-pool-store';

const STALE_MS = 50 * 60_000;
const STALE_WHEN_ASKED_MS = 30_000;

/** Looks whether the user is still signed in to the pools. */
export class SessionCheck {
  readonly #onExpired: (slug: string) => void;
  /** Told of already, until they are seen signed in again. */
  readonly #expired = new Set<string>();
  #probes = new Map<string, SessionProbeConfig>();
  #isRunning = false;

  constructor(onExpired: (slug: string) => void) {
    this.#onExpired = onExpired;
  }

  /**
   * When somebody has asked for it, nearly every sign-in is looked at anew. What the check itself finds out begins no other
   * one, since only one runs at a time.
   */
  async run({ isAsked = false } = {}): Promise<void> {
    if (this.#isRunning || !globalThis.RendererBridge) return;
    this.#isRunning = true;
    try {
      await this.#check(isAsked ? STALE_WHEN_ASKED_MS : STALE_MS);
    } catch (error) {
      // The next check is not far.
      console.warn('[dj-pools] The sign-ins could not be checked:', error);
    } finally {
      this.#isRunning = false;
    }
  }

  async #check(staleAfterMs: number): Promise<void> {
    const store = useDjPoolStore.getState();
    await store.loadSubscriptions();
    const stale = useDjPoolStore
      .getState()
      .subscriptions.filter(({ slug, isEnabled }) => isEnabled && slug !== authoring.busySlug?.())
      .filter(({ lastVerifiedAt }) => isVerifyStale(lastVerifiedAt, staleAfterMs));
    if (stale.length === 0) return;

    if (this.#probes.size === 0) this.#probes = await fetchSessionProbeConfigs();
    const requests = stale.map(({ slug }) => ({ slug, config: this.#probes.get(slug) }));
    const results = await askMain('dj:pools:verify-all-sessions', { requests });
    await store.loadSubscriptions();
    if (results.some(({ flippedToSignedOut }) => flippedToSignedOut)) store.bumpPoolConnectivity();

    for (const { slug, status, flippedToSignedOut } of results) {
      if (status === 'signed_in') this.#expired.delete(slug);
      if (!flippedToSignedOut || this.#expired.has(slug)) continue;
      this.#expired.add(slug);
      this.#onExpired(slug);
    }
  }
}

export function isVerifyStale(lastVerifiedAt: PoolSubscription['lastVerifiedAt'], staleAfterMs = STALE_MS): boolean {
  const verifiedAt = Date.parse(lastVerifiedAt ?? '');
  return Number.isNaN(verifiedAt) || Date.now() - verifiedAt > staleAfterMs;
}
