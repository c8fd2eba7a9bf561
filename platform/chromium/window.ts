import { EventEmitter } from 'node:events';
import { setTimeout as pause } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import type { CDPSession, Connection } from 'puppeteer-core';
import type { WebSocket } from 'ws';
import type {
  HiddenPage,
  HiddenPageOptions,
  Point,
  Rectangle,
  ShellDisplays,
  ShellWindow,
  Unsubscribe,
  WindowEvents,
  WindowOptions,
} from '../desktop-shell';
import type { PageHost } from '../page-host';
import { inBackground } from './background';
import { BrowserProcess } from './browser';
import { messageOf, toConsoleLine, toErrorLine } from './console-lines';
import { ChromiumHiddenPage } from './hidden-page';
import { sendEvent } from './messages';
import type { PageNews } from './page/protocol';
import { keepToOwnPage } from './page-guard';
import { PageWorld } from './page-world';
import { setPreferences } from './profile-preferences';
import { WindowPlace } from './window-place';

interface WindowSurroundings {
  pages: PageHost;
  profileFolder: string;
  displays: ShellDisplays;
  /** The script that opens the bridge in our own page. */
  bridgeScript: string;
  /** The shell's own script for the page. */
  pageScript: string;
  onNews(window: ChromiumWindow, news: PageNews): void;
  onDocument(window: ChromiumWindow): void;
  switches: string[];
  openExternal(url: string): Promise<void>;
}

interface Engine {
  browser: BrowserProcess;
  targetId: string;
  page: CDPSession;
  place: WindowPlace;
  world: PageWorld;
}

/** Becomes true with the page's first paint, at once when that is over. */
const PAINTED =
  'new Promise((done) => new PerformanceObserver(() => done(true)).observe({ type: "paint", buffered: true }))';

const TOUCH = { expression: '', userGesture: true };

let count = 0;

/** An application window: one browser process with one page. */
export class ChromiumWindow implements ShellWindow {
  readonly id = ++count;
  title: string;
  url: string;
  isDestroyed = false;
  isVisible: boolean;
  /** Done when the closed window's browser has written its files and is gone. */
  browserEnded: Promise<void> | undefined;
  readonly #events = new EventEmitter();
  #engine: Engine | undefined;
  #socket: WebSocket | undefined;
  /** The page is about to be replaced or loaded anew, which the engine announces like the window's close. */
  #isLeavingPage = false;
  #isPainted = false;
  /** The engine's name for the document that is there to be seen. */
  #document = '';
  readonly #options: WindowOptions & Point;
  readonly #surroundings: WindowSurroundings;

  constructor(options: WindowOptions & Point, surroundings: WindowSurroundings) {
    this.#options = options;
    this.#surroundings = surroundings;
    this.title = options.title ?? '';
    this.url = options.firstPage ? pathToFileURL(options.firstPage).href : emptyPage(options.backgroundColor);
    this.isVisible = options.show ?? true;
  }

  get isMinimized(): boolean {
    return this.#engine?.place.state === 'minimized';
  }

  get isMaximized(): boolean {
    return this.#engine?.place.state === 'maximized';
  }

  get isFullScreen(): boolean {
    return this.#engine?.place.state === 'fullscreen';
  }

  get bounds(): Rectangle {
    const { x, y, width, height } = this.#options;
    return this.#engine?.place.bounds ?? { x, y, width, height };
  }

  on<Name extends keyof WindowEvents>(event: Name, listener: (...details: WindowEvents[Name]) => void): Unsubscribe {
    this.#events.on(event, listener);
    return () => this.#events.off(event, listener);
  }

  once<Name extends keyof WindowEvents>(event: Name, listener: (...details: WindowEvents[Name]) => void): Unsubscribe {
    this.#events.once(event, listener);
    return () => this.#events.off(event, listener);
  }

  get page(): CDPSession {
    return this.#running().page;
  }

  get browser(): Connection {
    return this.#running().browser.connection;
  }

  get targetId(): string {
    return this.#running().targetId;
  }

  /** Where the shell draws what the system does not show for it. */
  get world(): PageWorld {
    return this.#running().world;
  }

  /** It lives no longer than the browser of this window. */
  openHiddenPage(options: HiddenPageOptions): Promise<HiddenPage> {
    return ChromiumHiddenPage.open(this.#running().browser, this.#surroundings.pages, options);
  }

  /** Starts the browser with this window. */
  async open(): Promise<void> {
    const { pages, profileFolder, displays, switches, pageScript, onNews, onDocument } = this.#surroundings;
    const { bounds } = this;
    const { browser, targetId, page } = await BrowserProcess.openWindow({
      profileFolder,
      prepareProfile: setPreferences,
      switches: [
        `--app=${this.url}`,
        // Whoever else listens on the page server's port: its address leads to our server, and to no other.
        `--host-resolver-rules=MAP ${new URL(pages.address).host} 127.0.0.1:${pages.port}`,
        // Hides the warning that this mapping brings up.
        '--test-type',
        '--autoplay-policy=no-user-gesture-required',
        // A page that was left would keep its memory and its half-read answers, and with them the way to the page server.
        '--disable-features=BackForwardCache',
        // By itself, the engine tidies a page up only when it holds several times what it needs. Now it does so at half
        // as much again, and has 8 MB for what is new: with more, the lists of pages that were left stayed for minutes.
        '--js-flags=--heap-growing-percent=50 --max-semi-space-size=8',
        `--window-size=${bounds.width},${bounds.height}`,
        `--window-position=${bounds.x},${bounds.y}`,
        // A window cannot open out of sight, but a whole browser can.
        ...(this.isVisible ? [] : ['--headless=new']),
        ...switches,
      ],
    });
    const place = new WindowPlace({
      browser: browser.connection,
      targetId,
      bounds,
      displays,
      emit: (event) => this.#events.emit(event),
    });
    const world = new PageWorld({
      page,
      mainFrame: targetId,
      script: pageScript,
      onNews: (news) => onNews(this, news),
      onDocument: () => onDocument(this),
    });
    this.#engine = { browser, targetId, page, place, world };
    await this.#follow(this.#engine);
  }

  async load(url: string): Promise<void> {
    try {
      await this.#show(url, this.#running().page);
    } catch (error) {
      // Who closes the window while it loads wants no page any more. The engine tells of the page first.
      await Promise.race([new Promise((resolve) => this.#events.once('closed', resolve)), pause(500)]);
      if (!this.isDestroyed) throw error;
    }
  }

  async #show(url: string, page: CDPSession): Promise<void> {
    const { errorText, loaderId } = await page.send('Page.navigate', { url });
    if (errorText) throw new Error(`The window could not load ${new URL(url).origin}: ${errorText}`);
    const isClosed = new Promise((resolve) => this.#events.once('closed', resolve));
    while (this.#document !== loaderId && !this.isDestroyed) {
      await Promise.race([isClosed, new Promise((resolve) => page.once('Page.lifecycleEvent', resolve))]);
    }
    // Nobody should get back to the page that this one replaced.
    await page.send('Page.resetNavigationHistory');
  }

  async reload(): Promise<void> {
    await this.#running().page.send('Page.reload');
  }

  send(channel: string, ...payload: unknown[]): void {
    if (this.isDestroyed) throw new Error('The window is closed.');
    if (this.#socket) sendEvent(this.#socket, channel, payload);
  }

  /** Takes the socket of the page that is shown now. */
  connect(socket: WebSocket): void {
    this.#socket = socket;
    socket.once('close', () => {
      if (this.#socket === socket) this.#socket = undefined;
    });
  }

  async show(): Promise<void> {
    if (this.isVisible) {
      if (this.isMinimized) await this.restore();
      return;
    }
    const { url } = this;
    const hidden = this.#running();
    this.#engine = undefined;
    await hidden.browser.end();
    this.isVisible = true;
    this.url = emptyPage(this.#options.backgroundColor);
    await this.open();
    await this.load(url);
  }

  async focus(): Promise<void> {
    await this.#running().page.send('Page.bringToFront');
  }

  async minimize(): Promise<void> {
    await this.#running().place.changeState('minimized');
  }

  async maximize(): Promise<void> {
    await this.#running().place.changeState('maximized');
  }

  async restore(): Promise<void> {
    await this.#running().place.changeState('normal');
  }

  async setFullScreen(fullScreen: boolean): Promise<void> {
    await this.#running().place.changeState(fullScreen ? 'fullscreen' : 'normal');
  }

  async setBounds(bounds: Partial<Rectangle>): Promise<void> {
    await this.#running().place.changeBounds(bounds);
  }

  async close(): Promise<void> {
    if (await this.#mayClose()) await this.destroy();
  }

  async destroy(): Promise<void> {
    if (!this.#engine) return;
    const { browser, place } = this.#engine;
    this.#engine = undefined;
    place.stop();
    this.isDestroyed = true;
    this.browserEnded = browser.end();
    this.#events.emit('closed');
    await this.browserEnded;
  }

  async capturePage(): Promise<{ png: Uint8Array; width: number; height: number }> {
    const { data } = await this.#running().page.send('Page.captureScreenshot');
    const png = Buffer.from(data, 'base64');
    // The header of a PNG image holds its size.
    return { png, width: png.readUInt32BE(16), height: png.readUInt32BE(20) };
  }

  async runScript(code: string): Promise<unknown> {
    const { result, exceptionDetails } = await this.#running().page.send('Runtime.evaluate', {
      expression: code,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    if (exceptionDetails) throw new Error(messageOf(exceptionDetails));
    return result.value;
  }

  /** Turns what the engine tells of the window and its page into this window's events. */
  async #follow({ browser, targetId, page, place, world }: Engine): Promise<void> {
    // The main frame carries the name of its target.
    const isMainFrame = ({ frameId }: { frameId: string }) => frameId === targetId;

    page.on('Page.frameRequestedNavigation', (event) => {
      this.#isLeavingPage ||= isMainFrame(event);
    });
    page.on('Page.frameStartedNavigating', (event) => {
      if (!isMainFrame(event) || event.navigationType.toLowerCase().endsWith('samedocument')) return;
      this.#isLeavingPage = true;
      // Any other address opens in the user's browser, and the page stays.
      if (new URL(event.url).origin === this.#surroundings.pages.pageOrigin) this.#events.emit('navigate', event.url);
    });
    // The next page is there, though it may still load its pictures; or there was none to be had.
    page.on('Page.frameNavigated', ({ frame: { id } }) => {
      this.#isLeavingPage &&= id !== targetId;
    });
    page.on('Page.frameStoppedLoading', (event) => {
      this.#isLeavingPage &&= !isMainFrame(event);
    });
    page.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type === 'beforeunload') inBackground(this.#answerUnload(page));
    });
    page.on('Page.lifecycleEvent', (event) => {
      if (!isMainFrame(event)) return;
      if (event.name === 'firstPaint') this.#painted();
      if (event.name !== 'DOMContentLoaded') return;
      this.#document = event.loaderId;
      // The engine asks before it closes a window only when the user has touched the page. This counts as a touch.
      inBackground(page.send('Runtime.evaluate', TOUCH));
    });
    page.on('Runtime.consoleAPICalled', (event) => this.#events.emit('console', toConsoleLine(event)));
    page.on('Runtime.exceptionThrown', (event) => this.#events.emit('console', toErrorLine(event)));

    browser.connection.on('Target.targetInfoChanged', ({ targetInfo: { targetId: changed, title, url } }) => {
      if (changed === targetId) Object.assign(this, { title, url });
    });
    browser.connection.on('Target.targetCrashed', ({ targetId: crashed, status: reason, errorCode: exitCode }) => {
      if (crashed === targetId) this.#events.emit('page-gone', { reason, exitCode });
    });
    browser.connection.on('Target.targetDestroyed', ({ targetId: gone }) => {
      if (gone === targetId) this.#gone(browser);
    });
    void browser.ended.then(() => this.#gone(browser));

    // Between two pages, too, the window keeps its colour.
    const [r = 255, g = 255, b = 255] = Buffer.from(this.#options.backgroundColor?.slice(1) ?? '', 'hex');
    const { pages, bridgeScript, openExternal } = this.#surroundings;
    const bridgeStart = { server: `${pages.address}/${pages.secret}`, pageOrigin: pages.pageOrigin, windowId: this.id };
    await Promise.all([
      page.send('Page.enable'),
      page.send('Emulation.setDefaultBackgroundColorOverride', { color: { r, g, b } }),
      page.send('Runtime.enable'),
      page.send('Page.addScriptToEvaluateOnNewDocument', {
        source: `((bridgeStart) => {${bridgeScript}\n})(${JSON.stringify(bridgeStart)})`,
      }),
      world.enter(),
      keepToOwnPage({ browser: browser.connection, page, targetId, pageOrigin: pages.pageOrigin, openExternal }),
      browser.connection.send('Browser.setPermission', {
        origin: pages.pageOrigin,
        permission: { name: 'notifications' },
        setting: 'granted',
      }),
    ]);
    place.watch();
    // Whoever opened the window gets to listen before it reports its first paint, which may be over already.
    setImmediate(() => inBackground(this.#waitForPaint(page)));
  }

  async #waitForPaint(page: CDPSession): Promise<void> {
    await page.send('Page.setLifecycleEventsEnabled', { enabled: true });
    const { result } = await page.send('Runtime.evaluate', { expression: PAINTED, awaitPromise: true });
    if (result.value) this.#painted();
  }

  /** The engine asks in the same way before it leaves the page and before it closes the window. */
  async #answerUnload(page: CDPSession): Promise<void> {
    const accept = this.#isLeavingPage || (await this.#mayClose());
    await page.send('Page.handleJavaScriptDialog', { accept });
  }

  #painted(): void {
    if (this.#isPainted) return;
    this.#isPainted = true;
    this.#events.emit('ready-to-show');
  }

  /** The window went by itself, or the user closed it. */
  #gone(browser: BrowserProcess): void {
    if (this.#engine?.browser === browser) void this.destroy();
  }

  async #mayClose(): Promise<boolean> {
    // The browser can end at this very moment, as when the user logs out. Then the last known place counts.
    await this.#engine?.place.refresh().catch(() => undefined);
    let refused = false;
    this.#events.emit('close', {
      refuse: () => {
        refused = true;
      },
    });
    return !refused;
  }

  #running(): Engine {
    if (!this.#engine) throw new Error('The window is closed.');
    return this.#engine;
  }
}

function emptyPage(colour = 'white'): string {
  return `data:text/html,${encodeURIComponent(`<body style="background: ${colour}">`)}`;
}
