import { setTimeout as pause } from 'node:timers/promises';
import type { CDPSession, Connection } from 'puppeteer-core';
import { inBackground } from './background';
import { openElsewhere } from './desktop';

interface OwnPage {
  browser: Connection;
  page: CDPSession;
  targetId: string;
  pageOrigin: string;
  openExternal(url: string): Promise<void>;
}

/** A new tab of the browser's own never gets one. */
const ADDRESS_LIMIT_MS = 1000;
/** Where the hosted account service's sign-in starts: the one address that a window of ours may open beside us. */
const SIGN_IN_PATH = '/__/auth/handler';

/**
 * Keeps the window on the application's own page. An address from elsewhere opens in the user's browser, whether it
 * would replace the page or open a window of its own; only the sign-in gets one, and it never has the bridge.
 */
export async function keepToOwnPage({ browser, page, targetId, pageOrigin, openExternal }: OwnPage): Promise<void> {
  page.on('Fetch.requestPaused', ({ requestId, frameId, request: { url } }) => {
    // A page's main frame carries the name of its target.
    if (frameId !== targetId || isWithin(pageOrigin, url)) {
      inBackground(page.send('Fetch.continueRequest', { requestId }));
    } else {
      inBackground(page.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }));
      inBackground(openWebPage(url, openExternal));
    }
  });
  await page.send('Fetch.enable', { patterns: [{ urlPattern: 'http*', resourceType: 'Document' }] });

  let wanted = '';
  page.on('Page.windowOpen', ({ url }) => {
    wanted = url;
    if (!isSignIn(url) && !isWithin(pageOrigin, url)) inBackground(openWebPage(url, openExternal));
  });
  browser.on('Target.targetCreated', ({ targetInfo: { type, url, openerId, targetId: id } }) => {
    const isOurs = openerId === targetId;
    // Without an opener it is something of the browser's own, such as a new tab.
    const isForeign = type === 'page' && id !== targetId && (isOurs ? !isSignIn(wanted) : !openerId);
    if (!isForeign || url.startsWith('devtools:')) return;
    if (process.platform === 'darwin' && !openerId) inBackground(handOn(browser, { id, url }));
    else inBackground(browser.send('Target.closeTarget', { targetId: id }));
  });
}

/**
 * A link in another program, which macOS has opened here since our browser is the user's own. Its address can come
 * a moment after its tab.
 */
export async function handOn(browser: Connection, { id, url }: { id: string; url: string }): Promise<void> {
  const address = new Promise<string>((resolve) => {
    browser.on('Target.targetInfoChanged', ({ targetInfo: { targetId, url: next } }) => {
      if (targetId === id && isWebPage(next)) resolve(next);
    });
  });
  const wanted = isWebPage(url) ? url : await Promise.race([address, pause(ADDRESS_LIMIT_MS)]);
  await browser.send('Target.closeTarget', { targetId: id });
  if (wanted) await openElsewhere(wanted);
}

export const isWebPage = (url: string) => /^https?:/.test(url);

function isWithin(origin: string, url: string): boolean {
  return URL.canParse(url) && new URL(url).origin === origin;
}

function isSignIn(url: string): boolean {
  return URL.canParse(url) && new URL(url).protocol === 'https:' && new URL(url).pathname === SIGN_IN_PATH;
}

async function openWebPage(url: string, openExternal: (url: string) => Promise<void>): Promise<void> {
  if (isWebPage(url)) await openExternal(url);
}
