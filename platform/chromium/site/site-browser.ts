import { setTimeout as pause } from 'node:timers/promises';
import type { Protocol } from 'puppeteer-core';
import type { Rectangle } from '../../desktop-shell';
import type { SiteView } from '../../shell-sites';
import { inBackground, isGone } from '../background';
import { BrowserProcess } from '../browser';
import { handOn, isWebPage } from '../page-guard';
import type { TellSiteEvent } from './requests';
import { SessionCookieKeeper } from './session-cookies';
import { SiteDownloads } from './site-downloads';
import { SitePage } from './site-page';
import { prepareSiteProfile } from './site-profile';

/** Some browsers took 7 seconds to store everything, on a busy computer. One that is killed can lose a sign-in. */
const END_LIMIT_MS = 9000;
/** A window that a site opens out of sight is there to offer a file. */
const POP_UP_LIMIT_MS = 30_000;
const PAGE_SIZE = { width: 1280, height: 900 };

/** What a page would ask the user for. */
const PERMISSIONS = ['camera', 'microphone', 'geolocation', 'notifications', 'midi', 'clipboard-read', 'local-fonts'];

export interface SiteBrowserOptions {
  profileFolder: string;
  userAgent: string;
  switches: string[];
  /** The view that the site's window shows. Out of sight, only its page may open windows. */
  mainView: SiteView;
  mayVisit(url: string): boolean;
  tell: TellSiteEvent;
}

interface Started {
  process: BrowserProcess;
  /** Keeps even the cookies that end with its session. */
  keepsCookies: boolean;
}

interface Expected {
  view: SiteView;
  arrive(page: SitePage): void;
}

/** One run of a site's browser: out of sight with any number of pages, or with the one window that the user sees. */
export class SiteBrowser {
  readonly downloads: SiteDownloads;
  readonly #pages = new Map<string, SitePage>();
  /** Pages of our own, by their names in the engine. All others are windows that the site opens. */
  readonly #expected = new Map<string, Expected>();
  #opening: Promise<unknown> = Promise.resolve();
  readonly #gone = new AbortController();
  readonly #process: BrowserProcess;
  readonly #cookieKeeper: SessionCookieKeeper | undefined;
  readonly #options: SiteBrowserOptions;

  private constructor(
    { process, keepsCookies }: Started,
    options: SiteBrowserOptions,
    readonly isShown: boolean,
  ) {
    this.#process = process;
    this.#cookieKeeper = keepsCookies ? undefined : new SessionCookieKeeper(process.connection);
    const tell: TellSiteEvent = (name, ...details) => {
      if (name === 'load' || name === 'answer') this.#cookieKeeper?.lookSoon();
      options.tell(name, ...details);
    };
    this.#options = { ...options, tell };
    this.downloads = new SiteDownloads(process.connection, isShown, (pageId) => this.#endPopUp(pageId));
  }

  static startUnseen(options: SiteBrowserOptions): Promise<SiteBrowser> {
    return SiteBrowser.#start(options, ['--headless=new', '--no-startup-window', '--mute-audio'], async (started) => {
      const browser = new SiteBrowser(started, options, false);
      await browser.#setUp();
      return browser;
    });
  }

  static startShown(
    options: SiteBrowserOptions,
    { x, y, width, height }: Rectangle,
  ): Promise<{ browser: SiteBrowser; page: SitePage }> {
    // After the application was killed, the browser would offer to bring old pages back.
    const place = ['--hide-crash-restore-bubble', `--window-position=${x},${y}`, `--window-size=${width},${height}`];
    return SiteBrowser.#start(
      options,
      ['--app=data:text/html,', '--deny-permission-prompts', ...place],
      async (started) => {
        const browser = new SiteBrowser(started, options, true);
        const window = browser.#expectWindow();
        await browser.#setUp();
        return { browser, page: await window };
      },
    );
  }

  static #start<Found>(
    { profileFolder, userAgent, switches }: SiteBrowserOptions,
    kind: string[],
    meet: (started: Started) => Promise<Found>,
  ): Promise<Found> {
    let keepsCookies = true;
    const prepareProfile = () => {
      keepsCookies = prepareSiteProfile(profileFolder);
    };
    // Sites tie a session to the name of the browser, which would be another out of sight.
    const launch = { profileFolder, prepareProfile, switches: [`--user-agent=${userAgent}`, ...kind, ...switches] };
    return BrowserProcess.start(launch, async (process) => {
      const isEnded = process.ended.then(() => undefined);
      try {
        return await Promise.race([meet({ process, keepsCookies }), isEnded]);
      } catch (error) {
        // What is asked of a browser that ends meanwhile fails a moment before that.
        await process.end();
        if (isGone(error)) return undefined;
        throw error;
      }
    });
  }

  get ended(): Promise<void> {
    return this.#process.ended;
  }

  /** Aborts when the browser has ended. */
  get gone(): AbortSignal {
    return this.#gone.signal;
  }

  /** In a window of its own, since of two pages in one window only the front one draws. */
  async openPage(view: SiteView): Promise<SitePage> {
    // What the user has just closed does not come back by itself.
    if (this.isShown) throw endedError();
    const target = { url: 'about:blank', newWindow: true, ...PAGE_SIZE };
    const isOpen = new Promise<SitePage>((arrive, reject) => {
      this.#opening = this.#opening.then(async () => {
        const { targetId } = await this.#process.connection.send('Target.createTarget', target);
        this.#expected.set(targetId, { view, arrive });
      });
      this.#opening = this.#opening.catch(reject);
    });
    // It may end when the page is there and not set up yet.
    return Promise.race([isOpen, this.ended.then(() => Promise.reject(endedError()))]);
  }

  async focus(): Promise<void> {
    const [targetId] = this.#expected.keys();
    await this.#process.connection.send('Target.activateTarget', { targetId: targetId ?? '' });
  }

  async setPlace({ x: left, y: top, width, height }: Rectangle): Promise<void> {
    const { connection } = this.#process;
    const [targetId] = this.#expected.keys();
    const { windowId } = await connection.send('Browser.getWindowForTarget', { targetId });
    await connection.send('Browser.setWindowBounds', { windowId, bounds: { left, top, width, height } });
  }

  async cookies(): Promise<Protocol.Network.Cookie[]> {
    return (await this.#process.connection.send('Storage.getCookies')).cookies;
  }

  async end(): Promise<void> {
    // It may be gone already.
    await this.#cookieKeeper?.keep().catch(() => undefined);
    await this.#process.end(END_LIMIT_MS);
  }

  /** The browser opens it by itself. It is there before all others. */
  #expectWindow(): Promise<SitePage> {
    return new Promise((arrive) => {
      this.#process.connection.once('Target.attachedToTarget', ({ targetInfo }) =>
        this.#expected.set(targetInfo.targetId, { view: this.#options.mainView, arrive }),
      );
    });
  }

  async #setUp(): Promise<void> {
    const { connection } = this.#process;
    connection.on('Target.attachedToTarget', (event) => inBackground(this.#meet(event)));
    connection.on('Target.targetDestroyed', ({ targetId }) => {
      this.#pages.get(targetId)?.gone();
      this.#pages.delete(targetId);
    });
    void this.ended.then(() => {
      this.#gone.abort(endedError());
      for (const page of this.#pages.values()) page.gone();
    });
    const denied = PERMISSIONS.map((name) => ({ permission: { name }, setting: 'denied' as const }));
    await Promise.all([
      this.downloads.setUp(),
      // Some browsers do not know them all.
      ...denied.map((permission) => connection.send('Browser.setPermission', permission).catch(() => undefined)),
    ]);
    await connection.send('Target.setDiscoverTargets', { discover: true });
    // Holds what a page opens before it asks for anything.
    await connection.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true });
  }

  async #meet({ sessionId, targetInfo, waitingForDebugger }: Protocol.Target.AttachedToTargetEvent): Promise<void> {
    const session = this.#process.connection.session(sessionId);
    if (!session) return;
    await this.#opening;
    const { targetId, type } = targetInfo;
    const expected = this.#expected.get(targetId);
    if (type === 'page' && !expected && this.#isFromOutside(targetInfo)) {
      await handOn(this.#process.connection, { id: targetId, url: targetInfo.url });
      return;
    }
    if (type === 'page' && !expected && !this.#mayOpen(targetInfo)) {
      await this.#closePage(targetId);
      return;
    }
    // Some pages answer nothing before they run. What they are asked first still holds from their first step on.
    const run = () => waitingForDebugger && session.send('Runtime.runIfWaitingForDebugger');
    if (type === 'page') {
      const { mayVisit, tell } = this.#options;
      const close = () => this.#closePage(targetId);
      const isFileAwaited = () => this.downloads.isAwaited;
      const details = { targetId, session, isShown: this.isShown, view: expected?.view, mayVisit, tell, close };
      const page = new SitePage({ ...details, isFileAwaited });
      this.#pages.set(targetId, page);
      await Promise.all([page.setUp(), run()]);
      if (!expected && !this.isShown) inBackground(this.#endPopUpInTime(targetId));
      expected?.arrive(page);
    } else await run();
  }

  /** macOS takes the site's browser for the user's own, which it often is. In the window, a new tab of the site may stay. */
  #isFromOutside({ url, openerId }: Protocol.Target.TargetInfo): boolean {
    const isOfSite = this.isShown && isWebPage(url) && this.#options.mayVisit(url);
    return process.platform === 'darwin' && !openerId && !isOfSite;
  }

  #mayOpen({ url, openerId = '' }: Protocol.Target.TargetInfo): boolean {
    // The user can open the browser's own pages, such as a new tab. They have no place beside the site.
    if (this.isShown) return !url.startsWith('chrome:');
    const opener = this.#expected.get(openerId);
    return !opener || opener.view === this.#options.mainView;
  }

  async #endPopUpInTime(targetId: string): Promise<void> {
    await pause(POP_UP_LIMIT_MS, undefined, { ref: false });
    this.#endPopUp(targetId);
  }

  #endPopUp(targetId: string): void {
    if (this.#pages.has(targetId) && !this.#expected.has(targetId)) inBackground(this.#closePage(targetId));
  }

  async #closePage(targetId: string): Promise<void> {
    await this.#process.connection.send('Target.closeTarget', { targetId });
  }
}

export function endedError(): Error {
  return new Error("The site's browser has ended.");
}
