/*
 * Runs a page in a hidden target with a browser context of its own and carries messages both ways.
 * Messages to the page are evaluated as calls of hearShell, and those from it arrive through the
 * binding tellShell. Its files, and answers offered for a single fetch, are served from a separate
 * mount of the page host. Opening prepares the bridge before navigating; from then on the end of
 * the target, whether by closing, crash or the end of the browser, releases the mount and tells
 * the owner.
 */
import { readFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import type { CDPSession } from 'puppeteer-core';
import { encode, revive } from '../../common/wire-format';
import type { HiddenPage, HiddenPageOptions } from '../desktop-shell';
import type { MountedApart, PageHost } from '../page-host';
import { inBackground } from './background';
import type { BrowserProcess } from './browser';

type Answer = (request: Request) => Response | Promise<Response>;

interface Target {
  browser: BrowserProcess;
  targetId: string;
  browserContextId: string;
  page: CDPSession;
}

const TYPES: Record<string, string> = { '.html': 'text/html', '.js': 'text/javascript' };

/**
 * A page of the window's browser that is in no window. With a context of its own it shares neither process nor storage
 * with the application's page, and of the page server it knows one address that leads nowhere else.
 */
export class ChromiumHiddenPage implements HiddenPage {
  readonly #target: Target;
  readonly #options: HiddenPageOptions;
  readonly #place: MountedApart;
  /** By their names below the page's address, each until it was fetched. */
  readonly #offers = new Map<string, Answer>();
  /**
   * Only ever counts up, so a name is not used twice. Being a bare number, it has no extension and
   * cannot be taken for a file.
   */
  #offerCount = 0;
  #isGone = false;

  private constructor(target: Target, pages: PageHost, options: HiddenPageOptions) {
    this.#target = target;
    this.#options = options;
    this.#place = pages.mountApart((request) => this.#answer(request));
  }

  static async open(browser: BrowserProcess, pages: PageHost, options: HiddenPageOptions): Promise<ChromiumHiddenPage> {
    const { connection } = browser;
    const { browserContextId } = await connection.send('Target.createBrowserContext', { disposeOnDetach: true });
    const place = { url: 'about:blank', hidden: true, browserContextId };
    const { targetId } = await connection.send('Target.createTarget', place);
    const { targetInfo } = await connection.send('Target.getTargetInfo', { targetId });
    const page = await connection.createSession(targetInfo);
    const hidden = new ChromiumHiddenPage({ browser, targetId, browserContextId, page }, pages, options);
    await hidden.#load();
    return hidden;
  }

  send(channel: string, payload: unknown): void {
    const { json, marks } = encode([channel, payload]);
    // JSON is valid as a JavaScript expression, so the message needs no further quoting. Without
    // marks, JSON.stringify gives undefined and the call ends in the literal word undefined.
    const expression = `hearShell(${json},${JSON.stringify(marks)})`;
    inBackground(this.#target.page.send('Runtime.evaluate', { expression }));
  }

  offer(answer: Answer): string {
    const name = String(++this.#offerCount);
    this.#offers.set(name, answer);
    return `${this.#place.address}/${name}`;
  }

  async close(): Promise<void> {
    const { browser, targetId, browserContextId } = this.#target;
    // Set once the target has ended, after which there is nothing left to close.
    if (this.#isGone) return;
    await browser.connection.send('Target.closeTarget', { targetId });
    // It ends without closing what is hidden in it.
    await browser.connection.send('Target.disposeBrowserContext', { browserContextId });
  }

  async #load(): Promise<void> {
    const { page } = this.#target;
    // Watching starts before the first call to the page, so that a crash while it loads is
    // noticed.
    const isGone = this.#waitForEnd();
    page.on('Runtime.bindingCalled', ({ payload }) => inBackground(this.#hear(payload)));
    const source = await readFile(join(this.#options.folder, 'bridge.js'), 'utf8');
    // All of this must be in place before navigation, since the bridge script runs ahead of the
    // page's own scripts in each new document.
    await Promise.all([
      page.send('Page.enable'),
      page.send('Runtime.enable'),
      page.send('Runtime.addBinding', { name: 'tellShell' }),
      page.send('Page.addScriptToEvaluateOnNewDocument', { source }),
    ]);
    // Listening begins before navigating, because the load event might otherwise fire unheard.
    const isLoaded = new Promise((resolve) => page.once('Page.loadEventFired', resolve));
    await page.send('Page.navigate', { url: `${this.#place.address}/index.html` });
    // A page that ends before it has loaded would leave open() waiting for ever without the second
    // promise.
    await Promise.race([isLoaded, isGone]);
  }

  async #hear(text: string): Promise<void> {
    const { message, marks } = JSON.parse(text);
    const [channel, value] = revive(message, marks ?? undefined) as [string, unknown];
    this.#options.onMessage(channel, value);
  }

  async #waitForEnd(): Promise<void> {
    const { browser, targetId } = this.#target;
    let hasCrashed = false;
    // The connection reports on other targets as well, hence the comparison of ids here and below.
    // A crashed target is closed from here, and its destruction then completes the wait.
    browser.connection.on('Target.targetCrashed', (event) => {
      if (event.targetId !== targetId) return;
      hasCrashed = true;
      inBackground(this.close());
    });
    const isClosed = new Promise<void>((resolve) => {
      browser.connection.on('Target.targetDestroyed', (event) => event.targetId === targetId && resolve());
    });
    await Promise.race([isClosed, browser.ended]);
    this.#isGone = true;
    this.#place.unmount();
    this.#options.onGone(hasCrashed);
  }

  async #answer(request: Request): Promise<Response> {
    const name = new URL(request.url).pathname.slice(1);
    const offer = this.#offers.get(name);
    // Removed before answering, so an offer serves one request: a second fetch of "/1" finds
    // neither offer nor file type and gets 404.
    this.#offers.delete(name);
    if (offer) return offer(request);
    const type = TYPES[extname(name)];
    // Only .html and .js files directly in the folder are served; a name with a slash, such as
    // "lib/a.js", is refused.
    if (!type || name.includes('/')) return new Response('Not Found', { status: 404 });
    const file = await readFile(join(this.#options.folder, name));
    return new Response(file, { headers: { 'Content-Type': type } });
  }
}
