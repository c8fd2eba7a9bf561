/*
 * Keeps at most one browser on a profile and lets views, downloads and cookie readers share it.
 * Work holds the browser by a use count, which starts it if need be; two minutes after the last
 * hold out of sight, it ends. Starts, ends and window changes queue up behind each other, while
 * `isShown` changes at once, so queued steps check it again. Opening the window aborts unseen work
 * and replaces the browser with one that has a window.
 */
import { EventEmitter } from 'node:events';
import { rm } from 'node:fs/promises';
import type { Rectangle, Unsubscribe } from '../../desktop-shell';
import {
  type Site,
  type SiteDownloadOptions,
  type SiteEvents,
  type SiteFile,
  type SiteOptions,
  SiteShownError,
  type SiteView,
} from '../../shell-sites';
import { inBackground } from '../background';
import { AwaitedFrames } from './awaited-frames';
import { cookieHeader } from './cookie-header';
import { endedError, SiteBrowser, type SiteBrowserOptions } from './site-browser';
import { ChromiumSiteView } from './site-view';
import type { Turns, TurnTaker } from './turns';

const IDLE_LIMIT_MS = 120_000;

export interface SiteSurroundings {
  turns: Turns;
  /** As the browser calls itself in a window. */
  userAgent(): string;
  switches: string[];
}

/**
 * Nobody cuts a job short from outside: it has to heed `stop` itself, or its caller waits on.
 */
type Job<Result> = (browser: SiteBrowser, stop: AbortSignal) => Promise<Result>;

export class ChromiumSite implements Site, TurnTaker {
  readonly view = new ChromiumSiteView(this);
  isShown = false;
  /** Done when the window that was opened last has come to its first page, or to none. */
  opened: Promise<void> = Promise.resolve();
  /**
   * The time in milliseconds at which the last use ended out of sight. A new use clears it.
   */
  idleSince: number | undefined;
  #browser: SiteBrowser | undefined;
  /** Its browser starts and ends in turn: two at once on one profile refuse to run. */
  #turn: Promise<unknown> = Promise.resolve();
  #useCount = 0;
  #idleTimer: NodeJS.Timeout | undefined;
  /** Stops the work out of sight when the window opens. */
  #unseenWork = new AbortController();
  readonly #events = new EventEmitter();
  readonly #awaitedFrames = new AwaitedFrames(this);
  readonly #options: SiteOptions;
  readonly #surroundings: SiteSurroundings;

  constructor(options: SiteOptions, surroundings: SiteSurroundings) {
    this.#options = options;
    this.#surroundings = surroundings;
  }

  on<Name extends keyof SiteEvents>(event: Name, listener: (...details: SiteEvents[Name]) => void): Unsubscribe {
    this.#events.on(event, listener);
    return () => this.#events.off(event, listener);
  }

  openView(): SiteView {
    return new ChromiumSiteView(this);
  }

  async keepRunning(signal?: AbortSignal): Promise<() => void> {
    const stop = this.#unlessShown(signal);
    // Counted before the wait for a turn: an idle end already in the queue then finds `idleSince`
    // cleared and leaves the browser alone.
    this.#use();
    let isReleased = false;
    // A second call must not count down again, or it would take away the hold of another job.
    const release = () => {
      if (!isReleased) this.#endUse();
      isReleased = true;
    };
    try {
      await this.#inTurn(() => this.#startUnseen(stop));
    } catch (error) {
      // After a failed start the caller gets no function to release with, so the hold ends here.
      release();
      throw error;
    }
    return release;
  }

  /** Runs what a view does. Only one of them works while the site is shown. */
  async work<Result>(view: ChromiumSiteView, signal: AbortSignal | undefined, job: Job<Result>): Promise<Result> {
    if (this.isShown && view !== this.view) throw shownError();
    return this.#whileRunning(signal, job);
  }

  async show(options: { home: string; place: Rectangle }): Promise<void> {
    if (this.isShown) return this.focus();
    const isOpen = this.#open(options);
    // Views wait on a promise that never rejects; the failure goes to the caller of `show`.
    this.opened = isOpen.catch(() => undefined);
    await isOpen;
  }

  async #open({ home, place }: { home: string; place: Rectangle }): Promise<void> {
    this.isShown = true;
    this.#unseenWork.abort(shownError());
    // An aborted signal stays aborted. Without a new controller the first page of the window would
    // be stopped too.
    this.#unseenWork = new AbortController();
    try {
      await this.#inTurn(() => this.#openWindow(place));
    } catch (error) {
      // Sets `isShown` back and tells the listeners, as with a window that was closed.
      await this.hide();
      throw error;
    }
    // The window may have been closed while it was still opening.
    if (!this.isShown) return;
    await this.view.begin(this.view.lastUrl ?? home).catch((error) => {
      // The window can be closed, opened anew or led elsewhere before its page is there.
      const isOver = !this.isShown || error instanceof SiteShownError || /ERR_ABORTED/.test(error.message);
      if (!isOver) throw error;
    });
  }

  async focus(): Promise<void> {
    if (this.isShown) await this.#inTurn(async () => this.#browser?.focus());
  }

  async setPlace(place: Rectangle): Promise<void> {
    if (this.isShown) await this.#inTurn(async () => this.#browser?.setPlace(place));
  }

  async hide(): Promise<void> {
    if (!this.isShown) return;
    this.isShown = false;
    // Queued before the event goes out, so that a listener which starts new work at once comes
    // after the end of this browser.
    const isEnded = this.#inTurn(() => this.#endBrowser());
    this.#events.emit('window-closed');
    await isEnded;
  }

  download(begin: () => Promise<unknown>, options: SiteDownloadOptions): Promise<SiteFile> {
    return this.#whileRunning(options.signal, ({ downloads, gone }, stop) => {
      // `stop` already contains the caller's signal. The browser's own end is added, since no file
      // can arrive after it.
      const signal = AbortSignal.any([stop, gone]);
      return downloads.take(begin, { ...options, signal }, this.#awaitedFrames.addresses);
    });
  }

  async hasCookies(): Promise<boolean> {
    return (await this.#cookies()).length > 0;
  }

  async visitorHeaders(url: string): Promise<Record<string, string>> {
    const cookie = cookieHeader(await this.#cookies(), new URL(url));
    return { 'User-Agent': this.#surroundings.userAgent(), ...(cookie && { Cookie: cookie }) };
  }

  async forget(): Promise<void> {
    await this.end();
    // In turn, so that no browser of this site starts while its folder is being deleted. A folder
    // that does not exist is no error.
    await this.#inTurn(() => rm(this.#options.profileFolder, { recursive: true, force: true, maxRetries: 5 }));
  }

  async end(): Promise<void> {
    await this.hide();
    // `hide` does nothing for a browser out of sight, so that one is ended here. After a window
    // there is nothing left to end.
    await this.#inTurn(() => this.#endBrowser());
  }

  async endIdle(): Promise<void> {
    await this.#inTurn(async () => {
      // Asked only when the turn comes: a use or a window may have begun during the wait.
      if (this.idleSince !== undefined && !this.isShown) await this.#endBrowser();
    });
  }

  async #startUnseen(signal: AbortSignal): Promise<void> {
    // A browser with a window will do as well, so the main view goes on working in it.
    if (this.#browser) return;
    const { turns } = this.#surroundings;
    await turns.take(this, signal);
    await this.#run(() => SiteBrowser.startUnseen(this.#browserOptions()));
  }

  async #openWindow(place: Rectangle): Promise<void> {
    // Calls `#endBrowser` and not `hide` or `end`: those wait for a turn, and this step would wait
    // for itself.
    await this.#endBrowser();
    if (!this.isShown) return;
    // Unlike `take`, this is not awaited: the window does not queue for its place.
    this.#surroundings.turns.takeAtOnce(this);
    await this.#run(async () => {
      const { browser, page } = await SiteBrowser.startShown(this.#browserOptions(), place);
      this.view.take(page);
      // The user closes the window, but on some systems its browser stays.
      void page.whenGone.then(() => this.#browser === browser && inBackground(this.hide()));
      return browser;
    });
  }

  async #run(start: () => Promise<SiteBrowser>): Promise<void> {
    const { turns } = this.#surroundings;
    try {
      const browser = await start();
      this.#browser = browser;
      void browser.ended.then(() => {
        turns.giveBack(this);
        // `#endBrowser` clears the field first, so an end on purpose stops here. What gets past is
        // a browser that ended by itself.
        if (this.#browser !== browser) return;
        this.#browser = undefined;
        // A browser that crashes takes its window with it.
        if (browser.isShown) inBackground(this.hide());
      });
    } catch (error) {
      // No browser came about whose end would give the turn back.
      turns.giveBack(this);
      throw error;
    }
  }

  async #endBrowser(): Promise<void> {
    const browser = this.#browser;
    this.#browser = undefined;
    await browser?.end();
  }

  #browserOptions(): SiteBrowserOptions {
    const { userAgent, switches } = this.#surroundings;
    const tell = <Name extends keyof SiteEvents>(name: Name, ...details: SiteEvents[Name]) =>
      void this.#events.emit(name, ...details);
    return { ...this.#options, userAgent: userAgent(), switches, mainView: this.view, tell };
  }

  #cookies() {
    return this.#whileRunning(undefined, (browser) => browser.cookies());
  }

  /** The job stops with the signal. What began out of sight stops when the window opens as well. */
  async #whileRunning<Result>(signal: AbortSignal | undefined, job: Job<Result>): Promise<Result> {
    // Made before the browser starts, so it is bound to the controller of this moment. A window
    // that opens during the start then stops this job too.
    const stop = this.#unlessShown(signal);
    const release = await this.keepRunning(signal);
    try {
      stop.throwIfAborted();
      // The browser can end between its start and this line.
      if (!this.#browser) throw endedError();
      return await job(this.#browser, stop);
    } catch (error) {
      // What was stopped fails in many ways.
      stop.throwIfAborted();
      throw error;
    } finally {
      // A hold that was never released would keep the count above zero, and the browser would not
      // become idle.
      release();
    }
  }

  #unlessShown(signal?: AbortSignal): AbortSignal {
    return AbortSignal.any([this.#unseenWork.signal, ...(signal ? [signal] : [])]);
  }

  #use(): void {
    this.#useCount++;
    this.idleSince = undefined;
    clearTimeout(this.#idleTimer);
  }

  #endUse(): void {
    this.#useCount--;
    // With two holds the first release leaves 1 and returns; the second leaves 0 and starts the
    // timer. A browser with a window never counts as idle.
    if (this.#useCount > 0 || this.isShown) return;
    this.idleSince = Date.now();
    // `unref` lets the application exit without waiting for the timer.
    this.#idleTimer = setTimeout(() => inBackground(this.endIdle()), IDLE_LIMIT_MS).unref();
    this.#surroundings.turns.tellChange();
  }

  #inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const result = this.#turn.then(work);
    // The caller gets the failure, the queue a copy without it. Otherwise one failed step would
    // keep all later ones from running.
    this.#turn = result.catch(() => undefined);
    return result;
  }
}

function shownError(): SiteShownError {
  return new SiteShownError('The site is open in its own window.');
}
