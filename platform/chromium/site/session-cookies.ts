import type { Connection, Protocol } from 'puppeteer-core';
import { inBackground } from '../background';

const LIFETIME_S = 30 * 24 * 60 * 60;
/** Pages set several cookies at once. */
const SETTLE_MS = 100;

/** Gives an end date to cookies that would go with the session. One for a single host has to stay so. */
export function toLastingCookies(cookies: Protocol.Network.Cookie[], now: Date): Protocol.Network.CookieParam[] {
  return cookies
    .filter(({ session }) => session)
    .map(({ domain, path, name, value, secure, httpOnly, sameSite, priority, partitionKey }) => ({
      ...{ name, value, path, secure, httpOnly, sameSite, priority, partitionKey },
      ...(domain.startsWith('.') ? { domain } : { url: `${secure ? 'https' : 'http'}://${domain}${path}` }),
      expires: Math.floor(now.getTime() / 1000) + LIFETIME_S,
    }));
}

/** For systems whose browser does not take our word for what it should keep. */
export class SessionCookieKeeper {
  #timer: NodeJS.Timeout | undefined;
  readonly #browser: Connection;

  constructor(browser: Connection) {
    this.#browser = browser;
  }

  /** The site may have set cookies. */
  lookSoon(): void {
    clearTimeout(this.#timer);
    this.#timer = setTimeout(() => inBackground(this.keep()), SETTLE_MS).unref();
  }

  async keep(): Promise<void> {
    clearTimeout(this.#timer);
    const { cookies } = await this.#browser.send('Storage.getCookies');
    const lasting = toLastingCookies(cookies, new Date());
    if (lasting.length > 0) await this.#browser.send('Storage.setCookies', { cookies: lasting });
  }
}
