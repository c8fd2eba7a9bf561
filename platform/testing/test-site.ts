/*
 * Plays a web site and its views without a browser, with answers that the test supplies as
 * functions and fields. Work in a view first passes `#use`, which refuses it if the site is shown
 * and the view is not the window's own, then marks the site as running. A page that comes is
 * reported through the site's emitter, so listeners on the site hear of every view. `show`, `hide`
 * and `end` change the state that the views consult.
 */
import { EventEmitter } from 'node:events';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Rectangle, Unsubscribe } from '../desktop-shell';
import {
  type Site,
  type SiteDownloadOptions,
  type SiteEvents,
  type SiteFile,
  type SiteOptions,
  type SiteRequest,
  SiteShownError,
  type SiteView,
} from '../shell-sites';

/** A site without a browser. A test says how its pages answer scripts, and makes its events happen with `emit`. */
export class TestSite implements Site {
  /**
   * The one view that may work while the site is shown. It is made before the fields below are
   * set, so its constructor may only store the site.
   */
  readonly view = new TestSiteView(this, true);
  /** Every view that was opened beside the first, oldest first. */
  readonly openedViews: TestSiteView[] = [];
  /** What a script yields in a view's page. */
  answerScript: (code: string, view: TestSiteView) => unknown = () => undefined;
  /** The status of a page, or the reason why none comes. */
  answerPage: (url: string) => number | Error = () => 200;
  /** What the site offers when a download begins. */
  offeredFile: { name: string; content: string } | undefined;
  cookies: Record<string, string> = {};
  place: Rectangle | undefined;
  isShown = false;
  isRunning = false;
  isForgotten = false;
  readonly #events = new EventEmitter();
  #fileCount = 0;

  constructor(readonly options: SiteOptions) {}

  on<Name extends keyof SiteEvents>(event: Name, listener: (...details: SiteEvents[Name]) => void): Unsubscribe {
    this.#events.on(event, listener);
    return () => this.#events.off(event, listener);
  }

  emit<Name extends keyof SiteEvents>(event: Name, ...details: SiteEvents[Name]): void {
    this.#events.emit(event, ...details);
  }

  /** A request of the first view's page, such as a post of its form. */
  ask(url: string, { body, ...details }: Partial<SiteRequest> & { body?: string } = {}): void {
    // An empty body counts as none and makes this a GET.
    const request = { view: this.view, isPage: true, kind: 'document', method: body ? 'POST' : 'GET', url };
    // The details come last, so a test can replace any default, such as `view` with undefined for
    // a window that the site opened. Only the event happens; no page is loaded.
    this.emit('request', { ...request, readBody: async () => body, ...details });
  }

  openView(): TestSiteView {
    const view = new TestSiteView(this, false);
    this.openedViews.push(view);
    return view;
  }

  async keepRunning(signal?: AbortSignal): Promise<() => void> {
    signal?.throwIfAborted();
    this.isRunning = true;
    // Releasing does nothing: `isRunning` stays true until `end`.
    return () => undefined;
  }

  async show({ home, place }: { home: string; place: Rectangle }): Promise<void> {
    // Set even when the window is open already, so a second `show` moves it but loads nothing.
    this.place = place;
    if (this.isShown) return;
    // Set before the load, so that listeners of `load` find the site shown.
    this.isShown = true;
    await this.view.load(this.view.lastUrl ?? home);
  }

  async focus(): Promise<void> {}

  async setPlace(place: Rectangle): Promise<void> {
    this.place = place;
  }

  /** The user closes the window in the same way. */
  async hide(): Promise<void> {
    // Keeps `window-closed` to one event for each time the site was shown.
    if (!this.isShown) return;
    this.isShown = false;
    this.emit('window-closed');
  }

  async download(
    begin: () => Promise<unknown>,
    { folder, signal, onProgress }: SiteDownloadOptions,
  ): Promise<SiteFile> {
    // The file is looked for only after `begin`, which may therefore be what sets `offeredFile`.
    // An abort during `begin` leaves no file behind.
    await begin();
    signal?.throwIfAborted();
    if (!this.offeredFile) throw new Error('The site offers no file.');
    const { name, content } = this.offeredFile;
    // The counter keeps names apart within this site: `download-1`, then `download-2`, whatever
    // name was offered.
    const path = join(folder, `download-${++this.#fileCount}`);
    writeFileSync(path, content);
    onProgress?.({ received: content.length, total: content.length });
    return { path, offeredName: name };
  }

  async hasCookies(): Promise<boolean> {
    return Object.keys(this.cookies).length > 0;
  }

  async visitorHeaders(): Promise<Record<string, string>> {
    // Cookies a=1 and b=2 give `a=1; b=2`; without cookies the header is an empty string.
    const cookie = Object.entries(this.cookies).map(([name, value]) => `${name}=${value}`);
    return { 'User-Agent': 'Test engine', Cookie: cookie.join('; ') };
  }

  async forget(): Promise<void> {
    // Ends first, so listeners of `window-closed` still find the cookies.
    await this.end();
    this.cookies = {};
    this.isForgotten = true;
  }

  async end(): Promise<void> {
    await this.hide();
    this.isRunning = false;
    // `lastUrl` stays, which lets a view come back to its page at the next use.
    for (const view of [this.view, ...this.openedViews]) view.url = undefined;
  }
}

class TestSiteView implements SiteView {
  url: string | undefined;
  lastUrl: string | undefined;
  status: number | undefined;
  isOpen = true;
  /** Every address that was loaded, and every script that ran, oldest first. */
  readonly loaded: string[] = [];
  readonly scripts: string[] = [];
  readonly #site: TestSite;
  readonly #isShowable: boolean;

  constructor(site: TestSite, isShowable: boolean) {
    this.#site = site;
    this.#isShowable = isShowable;
  }

  async load(url: string, signal?: AbortSignal): Promise<void> {
    await this.#use(signal);
    this.loaded.push(url);
    const answer = this.#site.answerPage(url);
    // The address is in `loaded` by now, but `url`, `lastUrl` and `status` keep their old values
    // and no `load` event follows.
    if (answer instanceof Error) throw answer;
    this.status = answer;
    this.goTo(url);
  }

  /** The page leads somewhere else. */
  goTo(url: string): void {
    this.url = this.lastUrl = url;
    this.#site.emit('load', this, url);
  }

  async whenLoaded(signal?: AbortSignal): Promise<void> {
    signal?.throwIfAborted();
  }

  async runScript(code: string, signal?: AbortSignal): Promise<unknown> {
    await this.#use(signal);
    // After `clear` or `end` the page is simply there again, without a `load` event or an entry in
    // `loaded`.
    this.url ??= this.lastUrl;
    this.scripts.push(code);
    return this.#site.answerScript(code, this);
  }

  async glance(code: string): Promise<unknown> {
    // Goes round `#use`: it neither starts the site nor fails while the site is shown, and
    // `scripts` does not list the code.
    return this.url === undefined ? undefined : this.#site.answerScript(code, this);
  }

  async capturePage(): Promise<Uint8Array> {
    await this.#use();
    return new Uint8Array();
  }

  /**
   * Without an argument the view returns to where it stood; with one, the next script runs at that
   * address.
   */
  async clear(nextUrl = this.lastUrl): Promise<void> {
    if (this.#site.isShown) return;
    this.url = undefined;
    this.lastUrl = nextUrl;
  }

  async close(): Promise<void> {
    this.isOpen = false;
    this.url = undefined;
  }

  async #use(signal?: AbortSignal): Promise<void> {
    // Checked before `keepRunning`, so refused work does not mark the site as running.
    if (this.#site.isShown && !this.#isShowable) throw new SiteShownError('The site is open in its own window.');
    await this.#site.keepRunning(signal);
  }
}
