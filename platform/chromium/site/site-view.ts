import type { SiteView } from '../../shell-sites';
import type { ChromiumSite } from './site';
import type { SiteBrowser } from './site-browser';
import type { SitePage } from './site-page';

const NEVER = new AbortController().signal;

/** A view that the application holds on to. Its page comes and goes with the site's browser. */
export class ChromiumSiteView implements SiteView {
  #page: SitePage | undefined;
  #opening: Promise<SitePage> | undefined;
  #urlOfEarlierPage: string | undefined;
  readonly #site: ChromiumSite;

  constructor(site: ChromiumSite) {
    this.#site = site;
  }

  get url(): string | undefined {
    return this.#page?.url;
  }

  get lastUrl(): string | undefined {
    return this.#page?.lastUrl ?? this.#urlOfEarlierPage;
  }

  get status(): number | undefined {
    return this.#page?.status;
  }

  async load(url: string, signal?: AbortSignal): Promise<void> {
    await this.#work(signal, (page, stop) => page.load(url, stop));
  }

  /** The first page of a window: the empty one before it is no place to go back to. */
  async begin(url: string): Promise<void> {
    await this.#work(undefined, async (page, stop) => {
      await page.announce(url);
      await page.load(url, stop);
      await page.forgetHistory();
    });
  }

  async whenLoaded(signal?: AbortSignal): Promise<void> {
    await this.#work(signal, (page, stop) => page.whenLoaded(stop, this.#site.opened));
  }

  async runScript(code: string, signal?: AbortSignal): Promise<unknown> {
    return this.#work(signal, async (page, stop) => {
      await this.#returnToPlace(page, stop);
      return page.runScript(code, stop);
    });
  }

  async glance(code: string): Promise<unknown> {
    // The next glance may have more luck.
    return this.url ? this.#page?.runScript(code, NEVER).catch(() => undefined) : undefined;
  }

  async capturePage({ maxWidth }: { maxWidth: number }): Promise<Uint8Array> {
    return this.#work(undefined, async (page, stop) => {
      await this.#returnToPlace(page, stop);
      return page.capture(maxWidth, stop);
    });
  }

  async clear(nextUrl?: string): Promise<void> {
    if (this.#page && !this.#page.isGone) await this.#page.clear(nextUrl);
  }

  async close(): Promise<void> {
    if (this.#page && !this.#page.isGone) await this.#page.close();
  }

  /** The page of the site's window belongs to this view. */
  take(page: SitePage): SitePage {
    if (page !== this.#page) this.#urlOfEarlierPage = this.lastUrl;
    this.#page = page;
    return page;
  }

  async #work<Result>(
    signal: AbortSignal | undefined,
    job: (page: SitePage, stop: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    return this.#site.work(this, signal, async (browser, stop) => {
      const page = await this.#getPage(browser);
      try {
        return await job(page, stop);
      } catch (error) {
        // What the page was doing would go on otherwise.
        if (stop.aborted && !page.isGone) await page.clear();
        throw error;
      }
    });
  }

  /** Two first uses at once end with one page. */
  async #getPage(browser: SiteBrowser): Promise<SitePage> {
    if (this.#page && !this.#page.isGone) return this.#page;
    this.#opening ??= browser.openPage(this).finally(() => {
      this.#opening = undefined;
    });
    return this.take(await this.#opening);
  }

  async #returnToPlace(page: SitePage, stop: AbortSignal): Promise<void> {
    if (!page.url && this.#site.isShown) await page.whenLoaded(stop, this.#site.opened);
    if (!page.url && this.lastUrl) await page.load(this.lastUrl, stop);
  }
}
