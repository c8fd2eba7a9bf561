import { setTimeout as pause } from 'node:timers/promises';
import type { SessionProbeConfig, SessionProbeRequest, SessionProbeResult } from '../../../common/dj-pools';
import { SiteShownError, type SiteView } from '../../../platform/shell-sites';
import { jobs } from '../../jobs';
import { logger } from '../../logger';
import { timeLimit } from '../../time-limit';
import type { DjPoolSubscriptionRepository } from '../accounts/subscription-repository';
import { readSigns } from './page-signs';
import type { PoolSession } from './pool-session';
import { classifySession } from './session-state';

const TIME_LIMIT_MS = 10_000;
const SIGN_IN_LIMIT_MS = 45_000;
const LOOK_INTERVAL_MS = 250;

interface Collaborators {
  subscriptions: DjPoolSubscriptionRepository;
  getSession(slug: string): PoolSession;
}

/** Looks whether the user is still signed in at their pools, and signs them in again where it can. */
export class SessionProbeService {
  readonly #collaborators: Collaborators;
  /** What the window knows of the sites, which also counts when nobody asks from there. */
  readonly #configs = new Map<string, SessionProbeConfig>();

  constructor(collaborators: Collaborators) {
    this.#collaborators = collaborators;
  }

  verifyAll(requests: SessionProbeRequest[]): Promise<SessionProbeResult[]> {
    for (const { slug, config } of requests) if (config) this.#configs.set(slug, config);
    return jobs.run(async (signal) => {
      const results: SessionProbeResult[] = [];
      for (const { slug } of requests) results.push(await this.#verify(slug, signal));
      return results;
    });
  }

  verifyOne(slug: string): Promise<SessionProbeResult> {
    return jobs.run((signal) => this.#verify(slug, signal));
  }

  async #verify(slug: string, signal: AbortSignal): Promise<SessionProbeResult> {
    const { subscriptions } = this.#collaborators;
    const config = this.#configs.get(slug) ?? {};
    const wasSignedIn = Boolean(subscriptions.findBySlug(slug)?.lastLoginAt);
    const status = await this.#probe(slug, config, wasSignedIn, signal).catch((error) => {
      signal.throwIfAborted();
      if (error instanceof SiteShownError) return this.#watch(slug, config, signal);
      logger.warn(`[dj-pools] SessionProbe: verifyOne threw for ${slug}`, error);
      return 'unknown' as const;
    });
    const now = new Date();
    if (status === 'signed_in') subscriptions.setLastLoginAt(slug, now);
    if (status === 'signed_out') subscriptions.clearLastLoginAt(slug);
    subscriptions.setLastVerifiedAt(slug, now);
    return { slug, status, flippedToSignedOut: wasSignedIn && status === 'signed_out' };
  }

  async #probe(
    slug: string,
    config: SessionProbeConfig,
    wasSignedIn: boolean,
    signal: AbortSignal,
  ): Promise<SessionProbeResult['status']> {
    const session = this.#collaborators.getSession(slug);
    const { site, signIn } = session;
    const release = await site.keepRunning(signal);
    const view = site.openView();
    try {
      const look = () => this.#look(session, view, config, signal);
      // Without cookies a site knows nobody.
      const status = (await site.hasCookies()) ? await look() : 'signed_out';
      if (status !== 'signed_out' || !wasSignedIn) return status;
      const isRecovered = await signIn.ensureSignedIn(view, withLimit(signal, SIGN_IN_LIMIT_MS));
      return isRecovered ? await look() : 'signed_out';
    } finally {
      // It may have gone with the site's browser.
      await view.close().catch(() => undefined);
      release();
    }
  }

  /** The user has the site before them. What it shows them tells as much, as soon as its page is there. */
  async #watch(slug: string, config: SessionProbeConfig, signal: AbortSignal): Promise<SessionProbeResult['status']> {
    const session = this.#collaborators.getSession(slug);
    for (const end = Date.now() + TIME_LIMIT_MS; session.site.isShown && Date.now() < end; ) {
      const status = await session.glanceAtState(config);
      // The look after the window has closed tries the saved sign-in.
      if (status === 'signed_out' && session.signIn.canSignInAgain()) return 'unknown';
      if (status !== 'unknown') return status;
      await pause(LOOK_INTERVAL_MS);
      signal.throwIfAborted();
    }
    return 'unknown';
  }

  async #look(
    { pool }: PoolSession,
    view: SiteView,
    config: SessionProbeConfig,
    signal: AbortSignal,
  ): Promise<SessionProbeResult['status']> {
    const limit = withLimit(signal, TIME_LIMIT_MS);
    await view.load(config.probeUrl ?? pool.recipe.homepageUrl, limit);
    const signs = await readSigns(view, limit, config);
    return classifySession({ url: view.url ?? '', status: view.status, signs }, config);
  }
}

const withLimit = (signal: AbortSignal, ms: number) => AbortSignal.any([signal, timeLimit(ms)]);
