/*
 * Joins the parts of the Chromium shell into one object and holds the state that they share: the
 * open windows, the current menu, the user agent and the promise that the browsers have ended. The
 * parts mostly get functions instead of values, so they read this state as it is at the moment of
 * the call. A window enters the list once it has opened, and a page's socket is then matched to it
 * by the window's id. What a page reports comes back through `#hear`, which passes it on to the
 * menu, the desktop or the notices.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import type { DesktopShell, MenuItem, ShellDesktop, ShellWindows, WindowOptions } from '../desktop-shell';
import type { PageHost } from '../page-host';
import type { ShellSites } from '../shell-sites';
import { inBackground } from './background';
import { openExternal, showInFileManager } from './desktop';
import { ChromiumDialogs } from './dialogs/dialogs';
import { ChromiumDisplays } from './displays';
import { ApplicationMenu } from './menu';
import { ChromiumMessages } from './messages';
import { Notices } from './notices';
import type { PageNews } from './page/protocol';
import { ChromiumProcess, type ProcessOptions } from './shell-process';
import { ChromiumSites } from './site/sites';
import { ChromiumWindow } from './window';

interface ChromiumShellOptions extends ProcessOptions {
  /** The server behind the window's pages. It listens already, because the browser must know its port. */
  pages: PageHost;
  /** Built from `bridge/bridge.ts`: opens the bridge in the window's page. */
  bridgeScript: string;
  /** Built from `page/page.ts`: the shell's own part in the window's page. */
  pageScript: string;
}

/** The desktop as an installed browser gives it. */
export function createChromiumShell(options: ChromiumShellOptions): DesktopShell {
  return new ChromiumShell(options);
}

class ChromiumShell implements DesktopShell {
  readonly process: ChromiumProcess;
  readonly messages: ChromiumMessages;
  /**
   * The path is a function because field initialisers run before the constructor's body, when
   * `process` is not set yet.
   */
  readonly displays = new ChromiumDisplays(() => join(this.process.userDataFolder, 'displays.json'));
  readonly dialogs: ChromiumDialogs;
  readonly windows: ShellWindows = {
    create: (options) => this.#createWindow(options),
    // Gives a copy, so a caller can close windows while looping over it without the splice in
    // `#createWindow` disturbing the loop.
    all: () => [...this.#windows],
    openHiddenPage: async (options) => {
      const [window] = this.#windows;
      if (!window) throw new Error('No window is open.');
      return window.openHiddenPage(options);
    },
  };
  readonly desktop: ShellDesktop = {
    openExternal,
    showInFileManager,
    // With no window open this passes undefined, and `Notices.show` throws.
    notify: (notice) => this.#notices.show(notice, this.#windows[0]?.world),
  };
  readonly sites: ShellSites;
  /** Known when the first window has opened. */
  #userAgent = '';
  readonly #windows: ChromiumWindow[] = [];
  readonly #notices = new Notices();
  /**
   * Replaced by a wider promise at each closing. It starts resolved, so there is nothing to wait
   * for before the first window has closed.
   */
  #browsersEnded: Promise<unknown> = Promise.resolve();
  #menu = new ApplicationMenu([], () => this.process.quit());
  readonly #options: ChromiumShellOptions;

  constructor(options: ChromiumShellOptions) {
    this.#options = options;
    // `windows.all` can be handed over bare since it is an arrow function. The last argument must
    // be a function too, because the field behind it gets a new promise whenever a window closes.
    this.process = new ChromiumProcess(options, this.windows.all, () => this.#browsersEnded);
    this.messages = new ChromiumMessages(options.pages);
    this.dialogs = new ChromiumDialogs({
      alwaysDrawn: !options.isPackaged && Boolean(process.env.HARBENLOW_WINDOW_DIALOGS),
      isOutOfSight: !options.isPackaged && Boolean(process.env.HARBENLOW_START_HIDDEN),
      // A dialog that names no window goes to the one that has been open longest.
      findWindow: (window) => (window as ChromiumWindow | undefined) ?? this.#windows[0],
    });
    // Splits only at a space that has `--` after it, so a value may contain spaces: `--a=1 2 --b`
    // gives `--a=1 2` and `--b`. A packaged build ignores the variable.
    const switches = process.env.HARBENLOW_SITE_SWITCHES;
    this.sites = new ChromiumSites({
      // Read on demand, since the user agent stays empty until the first window has told it.
      userAgent: () => this.#userAgent,
      switches: switches && !options.isPackaged ? switches.split(/ (?=--)/) : [],
    });
    options.pages.acceptSockets('bridge', (socket, id) => {
      // An id that is not a number becomes NaN, which equals no window's id, so such a socket is
      // closed like one for an unknown window.
      const window = this.#windows.find((candidate) => candidate.id === Number(id));
      if (!window) return socket.close();
      window.connect(socket);
      this.messages.serve(window, socket);
    });
  }

  setApplicationMenu(menu: MenuItem[]): void {
    // Ids start again at 0 with each menu, so the open pages need the new items at once. Documents
    // that load later get them through `onDocument`.
    this.#menu = new ApplicationMenu(menu, () => this.process.quit());
    for (const { world } of this.#windows) inBackground(world.call('setMenu', this.#menu.items));
  }

  async #createWindow(options: WindowOptions): Promise<ChromiumWindow> {
    const { isPackaged, userDataFolder } = this.process;
    const port = process.env.HARBENLOW_WINDOW_PORT;
    // The options come last and win over the centre. A key that is present but undefined would win
    // as well, so a caller who wants the window centred must leave x and y out.
    const { x, y } = { ...this.displays.centre(options), ...options };
    const window = new ChromiumWindow(
      { ...options, x, y },
      {
        pages: this.#options.pages,
        profileFolder: join(userDataFolder, 'browser'),
        displays: this.displays,
        bridgeScript: readFileSync(this.#options.bridgeScript, 'utf8'),
        pageScript: readFileSync(this.#options.pageScript, 'utf8'),
        switches: port && !isPackaged ? [`--remote-debugging-port=${port}`] : [],
        openExternal,
        onNews: (sender, news) => this.#hear(sender, news),
        onDocument: ({ world }) => inBackground(world.call('setMenu', this.#menu.items)),
      },
    );
    await window.open();
    // Stands after the await, so a window that fails to open never gets into the list.
    this.#windows.push(window);
    window.on('closed', () => {
      this.#windows.splice(this.#windows.indexOf(window), 1);
      // Keeps the earlier promise inside the new one, so waiting for the latest covers every
      // window closed so far.
      this.#browsersEnded = Promise.all([this.#browsersEnded, window.browserEnded]);
    });
    // Both questions need a running browser. The caller gets the window after both are answered,
    // so the user agent is known by then.
    await Promise.all([this.#learnDisplays(window, options), this.#learnEngine(window)]);
    return window;
  }

  /** Until now the displays of the last run stood; the window may have to move to one that is there. */
  async #learnDisplays(window: ChromiumWindow, { x, ...size }: WindowOptions): Promise<void> {
    // Must be taken before the refresh, as it is compared below with the centre that the fresh
    // displays give.
    const centre = this.displays.centre(size);
    await this.displays.refresh(window.page);
    window.on('move', () => inBackground(this.displays.refresh(window.page)));
    // Also true when the caller chose x, as such a window is moved only if it is out of sight.
    // Otherwise a changed centre moves it: if x was 360 by the stored displays and is 680 by the
    // fresh ones, the window goes to 680.
    const isCentred = x !== undefined || isDeepStrictEqual(centre, this.displays.centre(size));
    if (!isCentred || !this.displays.isInSight(window.bounds)) await window.setBounds(this.displays.centre(size));
  }

  async #learnEngine({ browser }: ChromiumWindow): Promise<void> {
    const { product, userAgent } = await browser.send('Browser.getVersion');
    // The name that it has out of sight would keep it out of many sites.
    this.#userAgent = userAgent.replace('HeadlessChrome', 'Chrome');
    // `Chrome/1.2.3` gives the name `Chrome` and the version `1.2.3`. Without a slash the version
    // is empty.
    const [name = '', version = ''] = product.split('/');
    Object.assign(this.process, { engineName: name, engineVersion: version });
  }

  #hear(window: ChromiumWindow, news: PageNews): void {
    // The kinds of news are told apart by the key they carry. The window goes along so that the
    // item acts where it was chosen.
    if ('menuItem' in news) inBackground(this.#menu.choose(news.menuItem, window));
    else if ('link' in news) inBackground(openExternal(news.link));
    else this.#notices.click(news.notice);
  }
}
