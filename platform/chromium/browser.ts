import puppeteer, { type Browser, type CDPSession } from 'puppeteer-core';
import type { PageHost } from '../page-host';
import { findBrowser } from './find-browser';

/** How long a browser may take to write its files and end by itself. */
const END_LIMIT = 5000;

export interface BrowserLaunch {
  pages: PageHost;
  profileFolder: string;
  /** The address of the one application window that opens with the browser. */
  address: string;
  switches: string[];
}

/** One process of an installed browser, started for one application window and steered over a pipe. */
export class BrowserProcess {
  readonly #ended: Promise<void>;

  private constructor(
    private readonly browser: Browser,
    /** Speaks to the browser itself, not to a page. */
    readonly session: CDPSession,
  ) {
    this.#ended = new Promise((resolve) => {
      const process = browser.process();
      if (!process || process.exitCode !== null || process.signalCode !== null) resolve();
      else process.once('exit', () => resolve());
    });
  }

  static async launch({ pages, profileFolder, address, switches }: BrowserLaunch): Promise<BrowserProcess> {
    const browser = await puppeteer.launch({
      executablePath: findBrowser(),
      pipe: true,
      // Its own defaults turn off the protection of stored cookies, among others.
      ignoreDefaultArgs: true,
      defaultViewport: null,
      waitForInitialPage: false,
      handleSIGINT: false,
      handleSIGTERM: false,
      handleSIGHUP: false,
      args: [
        `--app=${address}`,
        `--user-data-dir=${profileFolder}`,
        '--remote-debugging-pipe',
        '--no-first-run',
        '--no-default-browser-check',
        // Whoever else listens on the page server's port: its address leads to our server, and to no other.
        `--host-resolver-rules=MAP ${new URL(pages.address).host} 127.0.0.1:${pages.port}`,
        // Hides the warning that this mapping brings up.
        '--test-type',
        '--autoplay-policy=no-user-gesture-required',
        ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
        ...switches,
      ],
    });
    return new BrowserProcess(browser, await browser.target().createCDPSession());
  }

  /** A session of our own with the window's page. */
  async attachToWindow(): Promise<{ targetId: string; session: CDPSession }> {
    const target = await this.browser.waitForTarget((candidate) => candidate.type() === 'page');
    const session = await target.createCDPSession();
    const { targetInfo } = await session.send('Target.getTargetInfo');
    return { targetId: targetInfo.targetId, session };
  }

  /** Done when the process is gone. */
  get ended(): Promise<void> {
    return this.#ended;
  }

  async end(): Promise<void> {
    const limit = setTimeout(() => this.browser.process()?.kill('SIGKILL'), END_LIMIT);
    // It may have begun to end by itself, with its last window.
    await this.session.send('Browser.close').catch(() => undefined);
    await this.#ended;
    clearTimeout(limit);
  }
}
