import { setTimeout as pause } from 'node:timers/promises';
import type { PoolSummary } from '../../../common/dj-pool-recipes';
import type { SiteView } from '../../../platform/shell-sites';
import { inTurn } from '../../files/turns';
import { unlessStopped } from '../../jobs';
import { loggableAddress } from '../../loggable-address';
import { logger } from '../../logger';
import type { DjPoolSubscriptionRepository } from '../accounts/subscription-repository';
import type { PoolCredentialStore, PoolCredentials } from '../credentials/credential-store';
import { buildFillScript, LOGIN_LINK, SENT } from './login-form';
import { HAS_PASSWORD_FIELD, patiently, readSigns } from './page-signs';
import { classifySession } from './session-state';

/** How long a site may take to take the sign-in form away. */
const ANSWER_LIMIT_MS = 3500;
const LOOK_INTERVAL_MS = 250;
/** A site that does not know its user is not asked again for every song of a list. */
const SIGNED_OUT_MS = 15_000;
/** Sites lock an account after a few wrong passwords. */
const MOST_REFUSALS = 2;

export interface SignInCollaborators {
  credentials: PoolCredentialStore;
  subscriptions: DjPoolSubscriptionRepository;
}

/** Whether a pool's site knows its user, and how it gets to know them again without their help. */
export class PoolSignIn {
  /** Undefined as long as nobody has looked. */
  isSignedIn: boolean | undefined;
  #refusalCount = 0;
  #lookedAt = 0;
  /** Rises with each sign-in, so that the other views load their pages again in place of signing in as well. */
  signInCount = 0;
  readonly #filledViews = new Set<SiteView>();
  readonly #pool: PoolSummary;
  readonly #collaborators: SignInCollaborators;

  constructor(pool: PoolSummary, collaborators: SignInCollaborators) {
    this.#pool = pool;
    this.#collaborators = collaborators;
  }

  /** Whether the view's form was filled by us a moment ago. What it posts tells nothing new. */
  isFilling(view: SiteView): boolean {
    return this.#filledViews.has(view);
  }

  /** The user has signed in. The stored sign-in may be tried again. */
  confirm(): void {
    this.isSignedIn = true;
    this.#refusalCount = 0;
    this.signInCount++;
  }

  flagSignedOut(reason: string): void {
    if (this.isSignedIn === false) return;
    this.isSignedIn = false;
    this.#log(`detected signed-out (${reason}) — auto re-auth will be attempted on next search`);
  }

  /** Whether the saved sign-in may help when the site has forgotten its user. */
  canSignInAgain(): boolean {
    const { slug } = this.#pool;
    const { credentials, subscriptions } = this.#collaborators;
    const wasSignedIn = Boolean(subscriptions.findBySlug(slug)?.lastLoginAt);
    return wasSignedIn && this.#refusalCount < MOST_REFUSALS && credentials.hasCredentials(slug);
  }

  /** Signs in again when the view's page looks signed out. One view of a pool does so at a time. */
  async ensureSignedIn(view: SiteView, signal?: AbortSignal): Promise<boolean> {
    const before = this.signInCount;
    return inTurn(`sign-in at ${this.#pool.slug}`, async () => {
      signal?.throwIfAborted();
      const { homepageUrl } = this.#pool.recipe;
      // The page may be from before the site knew its user again.
      const isOld = this.isSignedIn === false && performance.now() - this.#lookedAt > SIGNED_OUT_MS;
      if (!view.url || isOld || before !== this.signInCount) {
        await view.load(homepageUrl, signal);
        this.#lookedAt = performance.now();
      }
      this.isSignedIn = !(await this.looksSignedOut(view, signal)) || (await this.#signInAgain(view, signal));
      return this.isSignedIn;
    });
  }

  async looksSignedOut(view: SiteView, signal?: AbortSignal): Promise<boolean> {
    return (await readSigns(view, signal))?.looksSignedOut ?? false;
  }

  async #signInAgain(view: SiteView, signal?: AbortSignal): Promise<boolean> {
    const { slug, recipe } = this.#pool;
    const { credentials, subscriptions } = this.#collaborators;
    // Who has signed out wants to stay so.
    if (!subscriptions.findBySlug(slug)?.lastLoginAt) return false;
    if (this.#refusalCount >= MOST_REFUSALS) {
      this.#log('has refused the saved sign-in twice — leaving manual sign-in to the user');
      return false;
    }
    // The system may ask the user first.
    const opening = credentials.getCredentials(slug);
    const known = await (signal ? unlessStopped(opening, signal) : opening);
    if (!known) {
      this.#log('looks logged-out and no saved credentials — leaving manual sign-in to the user');
      return false;
    }
    if (!(await this.#openForm(view, known, signal))) return false;
    const isSent = await this.#sendForm(view, known, signal);
    await view.load(recipe.homepageUrl, signal);
    const { url = '', status } = view;
    const isSignedIn = classifySession({ url, status, signs: await readSigns(view, signal) }) === 'signed_in';
    if (isSignedIn) this.confirm();
    else if (isSent) this.#refusalCount++;
    this.#log(`re-auth ${isSignedIn ? 'recovered' : 'still-signed-out'}`);
    return isSignedIn;
  }

  /** False when the sign-in is the user's after all. */
  async #openForm(view: SiteView, { loginUrl }: PoolCredentials, signal?: AbortSignal): Promise<boolean> {
    if (!(await view.runScript(HAS_PASSWORD_FIELD, signal))) {
      const target = loginUrl ?? (await view.runScript(LOGIN_LINK, signal));
      if (typeof target !== 'string') {
        this.#log('logged-out but no login form/link found — leaving manual sign-in to the user');
        return false;
      }
      if (!this.#isSafe(target, loginUrl)) return false;
      await view.load(target, signal);
      if (!(await view.runScript(patiently(HAS_PASSWORD_FIELD), signal))) {
        this.#log('login navigation did not yield a login form — skipping auto-fill');
        return false;
      }
    }
    return this.#isSafe(view.url ?? '', loginUrl);
  }

  /**
   * A password goes only to the pool's own hosts and to the one on which the user has typed it, and never in the clear. Of
   * a site that the user has added without encryption, that is its own page.
   */
  #isSafe(address: string, loginUrl: string | null): boolean {
    const { homepageUrl, allowedNavigationHosts } = this.#pool.recipe;
    const home = new URL(homepageUrl);
    const page = URL.canParse(address) ? new URL(address) : undefined;
    const hosts = [...allowedNavigationHosts, home.hostname, ...(loginUrl ? [new URL(loginUrl).hostname] : [])];
    const isEncrypted = page?.protocol === 'https:' || (home.protocol === 'http:' && page?.protocol === 'http:');
    if (page && isEncrypted && hosts.includes(page.hostname)) return true;
    logger.warn(
      `[dj-pools] PoolSessionManager: refusing auto-login navigation to off-host login target for pool=${this.#pool.slug} -> ${loggableAddress(address)}`,
    );
    return false;
  }

  /** Whether the site has got the form. */
  async #sendForm(view: SiteView, credentials: PoolCredentials, signal?: AbortSignal): Promise<boolean> {
    this.#filledViews.add(view);
    try {
      const script = buildFillScript(credentials, new URL(view.url ?? '').origin);
      const outcome = await view.runScript(script, signal).catch((error) => {
        signal?.throwIfAborted();
        // Its message could repeat the script.
        return (error as Error).message.includes('gone') ? 'page-gone' : 'clicked-submit';
      });
      const isStillThere = await this.#waitForAnswer(view, signal);
      this.#log(`auto-login fill=${outcome} stillLoggedOut=${isStillThere}`);
      return SENT.includes(String(outcome));
    } finally {
      this.#filledViews.delete(view);
    }
  }

  async #waitForAnswer(view: SiteView, signal?: AbortSignal): Promise<boolean> {
    await view.whenLoaded(signal);
    for (const limit = Date.now() + ANSWER_LIMIT_MS; Date.now() < limit; await pause(LOOK_INTERVAL_MS)) {
      if ((await readSigns(view, signal))?.looksSignedOut === false) return false;
    }
    return true;
  }

  #log(what: string): void {
    logger.info(`[dj-pools] PoolSessionManager: pool=${this.#pool.slug} ${what}`);
  }
}
