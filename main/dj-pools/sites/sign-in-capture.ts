import type { SiteRequest } from '../../../platform/shell-sites';
import { inBackground } from '../../in-background';
import { logger } from '../../logger';
import { extractFormCredentials, type TypedCredentials } from './login-posts';
import type { PoolSession } from './pool-session';
import type { SignInCollaborators } from './sign-in';

const LOOK_INTERVAL_MS = 1000;

/**
 * Learns the name and the password that the user types into the site's own form. A site says nowhere that it has accepted
 * them: they are kept once the page no longer looks signed out, and until then only in memory.
 */
export class SignInCapture {
  #typed: (TypedCredentials & { loginUrl: string | null }) | undefined;
  #timer: NodeJS.Timeout | undefined;
  /** A form can be gone for a moment while the site thinks. */
  #wasSignedIn = false;
  readonly #session: PoolSession;
  readonly #collaborators: SignInCollaborators;

  constructor(session: PoolSession, collaborators: SignInCollaborators) {
    this.#session = session;
    this.#collaborators = collaborators;
    const { site, view } = session;
    site.on('request', (request) => inBackground('reading a sign-in', () => this.#read(request)));
    site.on('load', (loaded) => {
      if (loaded === view) inBackground('looking after a sign-in', () => this.#look(true));
    });
  }

  /** The user has signed in with what was typed last. */
  async keep(): Promise<void> {
    const typed = this.#typed;
    this.drop();
    const { slug } = this.#session.pool;
    this.#collaborators.subscriptions.setLastLoginAt(slug, new Date());
    this.#session.signIn.confirm();
    if (!typed) return;
    try {
      await this.#collaborators.credentials.saveCredentials(slug, typed.username, typed.password, typed.loginUrl);
      logger.info(
        `[dj-pools] PoolSessionManager: captured sign-in credentials for pool=${slug} — auto-login is now enabled`,
      );
    } catch (error) {
      logger.warn(`[dj-pools] PoolSessionManager: failed to save captured credentials for pool=${slug}`, error);
    }
  }

  drop(): void {
    this.#typed = undefined;
    this.#wasSignedIn = false;
    clearInterval(this.#timer);
  }

  async #read({ method, url, view, readBody }: SiteRequest): Promise<void> {
    const { site, signIn, view: ownView } = this.#session;
    // What goes elsewhere is for another account, such as that of a social network.
    if (method !== 'POST' || !site.isShown || !this.#session.isOwnAddress(url)) return;
    if (view && signIn.isFilling(view)) return;
    const loginUrl = ownView.url ? lastingAddress(ownView.url) : null;
    const [body = '', state] = await Promise.all([readBody(), this.#session.glanceAtState()]);
    const typed = extractFormCredentials(body, state === 'signed_in');
    if (!typed) return;
    this.drop();
    this.#typed = { ...typed, loginUrl };
    // The user can close the window at any moment.
    this.#timer = setInterval(() => inBackground('looking after a sign-in', () => this.#look(false)), LOOK_INTERVAL_MS);
    this.#timer.unref();
  }

  async #look(isNewPage: boolean): Promise<void> {
    if (!this.#typed) return;
    const isSignedIn = (await this.#session.glanceAtState()) === 'signed_in';
    if (isSignedIn && (isNewPage || this.#wasSignedIn)) await this.keep();
    else this.#wasSignedIn = isSignedIn;
  }
}

const ONE_TIME = /code|token|state|nonce|ticket|session|sig/i;
const LONGEST_WORD = 24;

/** Without what is good for one visit only. It is of no use later, and the library is no place for it. */
export function lastingAddress(address: string): string {
  const url = new URL(address);
  for (const [name, value] of [...url.searchParams])
    if (ONE_TIME.test(name) || value.length > LONGEST_WORD) url.searchParams.delete(name);
  if (url.hash.includes('=')) url.hash = '';
  return url.href;
}
