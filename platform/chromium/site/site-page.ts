import { EventEmitter } from 'node:events';
import { setTimeout as pause } from 'node:timers/promises';
import type { CDPSession } from 'puppeteer-core';
import { Refusal } from '../../../common/refusal';
import type { SiteView } from '../../shell-sites';
import { inBackground } from '../background';
import { messageOf } from '../console-lines';
import { guardWays } from './page-ways';
import { followRequests, type TellSiteEvent } from './requests';

/** A page whose text is there counts as loaded after this time, whatever pictures and trackers it still waits for. */
const PATIENCE_MS = 5000;
/** A click's way to the next page begins a moment after its script has ended. */
const CLICK_MS = 100;
const CLEAR_LIMIT_MS = 3000;
/** The engine waits for ever for the picture of a page that has drawn nothing, as after a lost connection. */
const PICTURE_LIMIT_MS = 5000;

interface SitePageOptions {
  targetId: string;
  session: CDPSession;
  isShown: boolean;
  /** Undefined for a window that the site has opened. */
  view: SiteView | undefined;
  mayVisit(url: string): boolean;
  isFileAwaited(): boolean;
  tell: TellSiteEvent;
  close(): Promise<void>;
}

const WAITING = `<!doctype html><style>
  :root { color-scheme: light dark; }
  body { display: grid; place-content: center; justify-items: center; height: 90vh; font: 14px system-ui; }
  body::before { content: ''; width: 32px; height: 32px; border-radius: 50%; animation: turn 1s linear infinite; }
  body::before { border: 3px solid #8885; border-top-color: #1677ff; }
  @keyframes turn { to { rotate: 1turn; } }
</style>`;

/** A page in a site's running browser. It lives no longer than that. */
export class SitePage {
  url: string | undefined;
  lastUrl: string | undefined;
  status: number | undefined;
  isGone = false;
  readonly whenGone: Promise<void>;
  #isLoading = false;
  /** When the text of the page that is loading was there. */
  #textSince: number | undefined;
  /** Emits "change" when it starts or stops loading, and when it has gone. */
  readonly #events = new EventEmitter().setMaxListeners(0);
  readonly #options: SitePageOptions;

  constructor(options: SitePageOptions) {
    this.#options = options;
    this.whenGone = new Promise((resolve) => this.#events.once('gone', () => resolve()));
  }

  async setUp(): Promise<void> {
    const { session, targetId, isShown, view, tell } = this.#options;
    // The main frame carries the name of its target.
    const isMainFrame = ({ frameId }: { frameId: string }) => frameId === targetId;
    session.on('Page.frameStartedLoading', (event) => isMainFrame(event) && this.#startLoading());
    session.on('Page.frameStoppedLoading', (event) => isMainFrame(event) && this.#stopLoading());
    session.on('Page.domContentEventFired', () => {
      this.#textSince = Date.now();
      this.#events.emit('change');
    });
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId) return;
      // The engine's own pages, such as the one for an error, have no address of the site.
      this.#moveTo(/^https?:/.test(frame.url) && !frame.unreachableUrl ? frame.url : undefined);
    });
    session.on('Page.navigatedWithinDocument', (event) => {
      if (!isMainFrame(event)) return;
      this.#moveTo(event.url);
      if (view) tell('load', view, event.url);
    });
    session.on('Network.responseReceived', ({ type, frameId, response }) => {
      if (type === 'Document' && frameId === targetId) this.status = response.status;
    });
    session.on('Page.javascriptDialogOpening', () => {
      // Nobody sees it, and until it is answered all scripts stand still. In a window it is the user's.
      if (!isShown) inBackground(session.send('Page.handleJavaScriptDialog', { accept: true }));
    });
    session.on('Inspector.targetCrashed', () => {
      this.#events.emit('crash');
      // In a window the user gets the page back, as they would in any browser.
      inBackground(isShown ? session.send('Page.reload') : this.close());
    });
    guardWays({ ...this.#options, onRefuse: (url, isRedirect) => this.#tellRefusal(url, isRedirect) });
    await Promise.all([
      session.send('Page.enable'),
      session.send('Inspector.enable'),
      session.send('Fetch.enable', { patterns: [{ urlPattern: 'http*', resourceType: 'Document' }] }),
      followRequests(session, { view, mainFrame: targetId, tell }),
    ]);
  }

  gone(): void {
    this.isGone = true;
    this.url = undefined;
    this.#events.emit('change');
    this.#events.emit('gone');
  }

  close(): Promise<void> {
    return this.#options.close();
  }

  async load(url: string, signal: AbortSignal): Promise<void> {
    const { errorText } = await this.#untilGone(this.#options.session.send('Page.navigate', { url }), signal);
    if (errorText) throw new Refusal('site-unreachable', { host: new URL(url).host, error: errorText });
    await this.#untilLoaded(signal);
  }

  /** A window that has just opened is on its way to its first page, also while it loads nothing yet. */
  async whenLoaded(signal: AbortSignal, opened: Promise<void>): Promise<void> {
    await this.#untilGone(opened, signal);
    if (!this.#isLoading) await this.#untilGone(pause(CLICK_MS), signal);
    await this.#untilLoaded(signal);
  }

  async runScript(expression: string, signal: AbortSignal): Promise<unknown> {
    const script = this.#options.session.send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    const { result, exceptionDetails } = await this.#untilGone(script, signal);
    if (exceptionDetails) throw new Error(messageOf(exceptionDetails));
    return result.value;
  }

  async capture(maxWidth: number, signal: AbortSignal): Promise<Uint8Array> {
    const { session } = this.#options;
    const { cssVisualViewport } = await this.#untilGone(session.send('Page.getLayoutMetrics'), signal);
    const { pageX: x, pageY: y, clientWidth: width, clientHeight: height } = cssVisualViewport;
    const clip = { x, y, width, height, scale: Math.min(1, maxWidth / width) };
    const isLate = pause(PICTURE_LIMIT_MS, undefined, { ref: false }).then(() => {
      throw new Error('The page has drawn nothing.');
    });
    const picture = Promise.race([session.send('Page.captureScreenshot', { clip }), isLate]);
    return Buffer.from((await this.#untilGone(picture, signal)).data, 'base64');
  }

  /** An empty page says which site is on its way. */
  async announce(url: string): Promise<void> {
    const { session, targetId: frameId } = this.#options;
    await session.send('Page.setDocumentContent', { frameId, html: `${WAITING}<p>${new URL(url).host}` });
  }

  /** Nobody gets back to the pages before this one. */
  async forgetHistory(): Promise<void> {
    await this.#options.session.send('Page.resetNavigationHistory');
  }

  /** Leaves the page, and with it all that its scripts do. In a window it stays. */
  async clear(nextUrl?: string): Promise<void> {
    const { session, isShown } = this.#options;
    if (isShown) {
      await session.send('Page.stopLoading');
      return;
    }
    this.lastUrl = nextUrl ?? this.lastUrl;
    // A script that never rests would not let the page go.
    inBackground(session.send('Runtime.terminateExecution'));
    const isLeft = session.send('Page.navigate', { url: 'about:blank' }).then(
      () => true,
      () => false,
    );
    if (await Promise.race([isLeft, pause(CLEAR_LIMIT_MS, false, { ref: false })])) {
      this.url = undefined;
      return;
    }
    this.gone();
    inBackground(this.close());
  }

  #tellRefusal(url: string, isRedirect: boolean): void {
    const { view, isShown, tell } = this.#options;
    tell('refuse', { url, by: view ? (isRedirect ? 'redirect' : 'link') : 'new window', isShown });
    if (!view) inBackground(this.close());
  }

  #moveTo(url: string | undefined): void {
    this.url = url;
    this.lastUrl = url ?? this.lastUrl;
  }

  #startLoading(): void {
    this.#isLoading = true;
    this.#textSince = undefined;
    this.#events.emit('change');
  }

  #stopLoading(): void {
    this.#isLoading = false;
    this.#events.emit('change');
    const { view, tell } = this.#options;
    if (view && this.url) tell('load', view, this.url);
  }

  async #untilLoaded(signal: AbortSignal): Promise<void> {
    while (this.#isLoading) {
      const patience = this.#textSince === undefined ? undefined : this.#textSince + PATIENCE_MS - Date.now();
      if (patience !== undefined && patience <= 0) return;
      const change = new Promise((resolve) => this.#events.once('change', resolve));
      await this.#untilGone(
        Promise.race([change, ...(patience === undefined ? [] : [pause(patience, undefined, { ref: false })])]),
        signal,
      );
    }
  }

  /** Yields what the work yields, unless the page goes or the signal comes first. */
  async #untilGone<Result>(work: Promise<Result>, signal: AbortSignal): Promise<Result> {
    let look: () => void = () => undefined;
    let crash: () => void = () => undefined;
    const end = new Promise<never>((_resolve, reject) => {
      crash = () => reject(new Error('The page has crashed.'));
      this.#events.on('crash', crash);
      look = () => {
        if (signal.aborted) reject(signal.reason);
        else if (this.isGone) reject(new Error('The page has gone.'));
      };
      this.#events.on('change', look);
      signal.addEventListener('abort', look);
      look();
    });
    try {
      return await Promise.race([work, end]);
    } finally {
      this.#events.off('crash', crash);
      this.#events.off('change', look);
      signal.removeEventListener('abort', look);
    }
  }
}
