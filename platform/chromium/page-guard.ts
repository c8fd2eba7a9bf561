import type { CDPSession } from 'puppeteer-core';

interface OwnPage {
  browser: CDPSession;
  page: CDPSession;
  targetId: string;
  pageOrigin: string;
  openExternal(url: string): Promise<void>;
}

/** Where the hosted account service's sign-in starts: the one address that a window of ours may open beside us. */
const SIGN_IN_PATH = '/__/auth/handler';

/**
 * Keeps the window on the application's own page. An address from elsewhere opens in the user's browser, whether it
 * would replace the page or open a window of its own; only the sign-in gets one, and it never has the bridge.
 */
export async function keepToOwnPage({ browser, page, targetId, pageOrigin, openExternal }: OwnPage): Promise<void> {
  page.on('Fetch.requestPaused', async ({ requestId, frameId, request }) => {
    // A page's main frame carries the name of its target.
    if (frameId !== targetId || isWithin(pageOrigin, request.url)) {
      await page.send('Fetch.continueRequest', { requestId }).catch(ignoreGonePage);
      return;
    }
    await page.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }).catch(ignoreGonePage);
    await openWebPage(request.url, openExternal);
  });
  await page.send('Fetch.enable', { patterns: [{ urlPattern: 'http*', resourceType: 'Document' }] });

  const judged = new Set([targetId]);
  const judge = async ({ type, url, targetId: id, openerId }: { [key: string]: unknown }) => {
    if (type !== 'page' || judged.has(id as string) || !url) return;
    judged.add(id as string);
    const address = url as string;
    if (address.startsWith('devtools://') || (openerId === targetId && isSignIn(address))) return;
    await browser.send('Target.closeTarget', { targetId: id as string }).catch(ignoreGonePage);
    await openWebPage(address, openExternal);
  };
  browser.on('Target.targetCreated', ({ targetInfo }) => judge({ ...targetInfo }));
  browser.on('Target.targetInfoChanged', ({ targetInfo }) => judge({ ...targetInfo }));
}

function isWithin(origin: string, url: string): boolean {
  return new URL(url).origin === origin;
}

function isSignIn(url: string): boolean {
  const { protocol, pathname } = new URL(url);
  return protocol === 'https:' && pathname === SIGN_IN_PATH;
}

async function openWebPage(url: string, openExternal: (url: string) => Promise<void>): Promise<void> {
  if (!/^https?:/.test(url)) return;
  await openExternal(url).catch((error) => console.error(`Failed to open ${new URL(url).origin}:`, error));
}

function ignoreGonePage(): void {
  // The page may have closed in the meantime.
}
