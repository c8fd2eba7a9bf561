import type { SessionProbeConfig, SessionProbeRequest, SessionProbeResult } from '../../../common/dj-pools';
import { SiteShownError, type SiteView } from '../../../platform/desktop-shell';
import { logger } from '../../logger';
import type { DjPoolSubscriptionRepository } from '../accounts/subscription-repository';
import type { CaptchaDetector } from './captcha-detector';
import { readSigns } from './page-signs';
import type { PoolSession } from './pool-session';
import { classifySession } from './session-state';

const TIME_LIMIT_MS = 10_000;
const SIGN_IN_LIMIT_MS = 45_000;

interface Collaborators {
  subscriptions: DjPoolSubscriptionRepository;
  captcha: CaptchaDetector;
  getSession(slug: string): PoolSession;
}

/** Looks whether the user is still signed in at their pools, and signs them in again where it can. */
export class SessionProbeService {
  readonly #collaborators: Collaborators;

  constructor(collaborators: Collaborators) {
    this.#collaborators = collaborators;
  }

  async verifyAll(requests: SessionProbeRequest[]): Promise<SessionProbeResult[]> {
    const results: SessionProbeResult[] = [];
    for (const { slug, config } of requests) results.push(await this.verifyOne(slug, config));
    return results;
  }

  async verifyOne(slug: string, config: SessionProbeConfig = {}): Promise<SessionProbeResult> {
    const { subscriptions } = this.#collaborators;
    const wasSignedIn = Boolean(subscriptions.findBySlug(slug)?.lastLoginAt);
    const status = await this.#probe(slug, config, wasSignedIn).catch((error) => {
      // The user has the site before them, and sees more than we do.
      if (!(error instanceof SiteShownError))
        logger.warn(`[dj-pools] SessionProbe: verifyOne threw for ${slug}`, error);
      return 'unknown' as const;
    });
    const now = new Date();
    if (status === 'signed_in') subscriptions.setLastLoginAt(slug, now);
    if (status === 'signed_out') subscriptions.clearLastLoginAt(slug);
    subscriptions.setLastVerifiedAt(slug, now);
    return { slug, status, flippedToSignedOut: wasSignedIn && status === 'signed_out' };
  }

  async #probe(slug: string, config: SessionProbeConfig, wasSignedIn: boolean): Promise<SessionProbeResult['status']> {
    const session = this.#collaborators.getSession(slug);
    const { site, signIn } = session;
    const release = await site.keepRunning();
    const view = site.openView();
    try {
      const look = () => this.#look(session, view, config);
      // Without cookies a site knows nobody.
      const status = (await site.hasCookies()) ? await look() : 'signed_out';
      if (status !== 'signed_out' || !wasSignedIn) return status;
      const isRecovered = await signIn.ensureSignedIn(view, AbortSignal.timeout(SIGN_IN_LIMIT_MS));
      return isRecovered ? await look() : 'signed_out';
    } finally {
      await view.close();
      release();
    }
  }

  async #look(
    { pool }: PoolSession,
    view: SiteView,
    config: SessionProbeConfig,
  ): Promise<SessionProbeResult['status']> {
    const limit = AbortSignal.timeout(TIME_LIMIT_MS);
    await view.load(config.probeUrl ?? pool.recipe.homepageUrl, limit);
    const signs = await readSigns(view, limit, config);
    const isChallenged = this.#collaborators.captcha.isFresh(pool.slug);
    return classifySession({ url: view.url ?? '', status: view.status, signs, isChallenged }, config);
  }
}
