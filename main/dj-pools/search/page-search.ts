import { setTimeout as pause } from 'node:timers/promises';
import type { PoolRecipe, PoolSearchVariant } from '../../../common/dj-pool-recipes';
import type { WantedTrack } from '../../../common/dj-pools';
import { scoreMatch } from '../../../common/pool-match';
import { type Site, SiteShownError, type SiteView } from '../../../platform/shell-sites';
import { logger } from '../../logger';
import { getPoolSearchUrl, resultsRenderAsync } from '../catalogue/built-in-pools';
import { isLoginUrl } from '../catalogue/login-address';
import { OpenFetches } from './open-fetches';
import {
  buildExtractScript,
  buildLookScript,
  buildNativeFormSubmitScript,
  buildPollScript,
  buildSubmitScript,
  type ExtractedRow,
  type PageLook,
  type PollAnswer,
} from './page-scripts';
import { buildQueryCandidates, cleanQuery, significantTokens } from './query-candidates';
import { toVariants } from './result-rows';

const POLL_INTERVAL_MS = 100;
const RESULT_WAIT_TIMEOUT_MS = 8000;
const RESULT_WAIT_TIMEOUT_ASYNC_MS = 12_000;
const RESULT_EMPTY_SETTLE_MS = 2500;
const NAV_SETTLE_TIMEOUT_MS = 6000;
const SEARCH_BOX_WAIT_MS = 2000;
const MORE_ROWS_WAIT_MS = 1500;
/** Another text is tried only when there is time enough for a slow page. */
const LADDER_BUDGET_MS = 35_000;
const MAX_SINGLE_ATTEMPT_MS = 2 * NAV_SETTLE_TIMEOUT_MS + 2 * RESULT_WAIT_TIMEOUT_MS;

export interface PageSearchOptions {
  /** This very text, in place of what is worked out from the track. */
  rawQuery?: string;
  /** Rows count also when none of them is the track. */
  skipRelevanceGate?: boolean;
}

interface PageState extends Partial<PageLook> {
  url: string | undefined;
}

/** "blocked": the site has not said that it lacks the track, only that it did not look. */
export type SearchOutcome = PoolSearchVariant[] | 'blocked';

/** One search in one page of a pool's site, by what the recipe says of it. */
export class PageSearch {
  readonly #view: SiteView;
  readonly #slug: string;
  readonly #recipe: PoolRecipe;
  readonly #track: WantedTrack;
  readonly #signal: AbortSignal;
  readonly #options: PageSearchOptions;
  readonly #fetches: OpenFetches;

  constructor(
    { site, view }: { site: Site; view: SiteView },
    pool: { slug: string; recipe: PoolRecipe },
    track: WantedTrack,
    signal: AbortSignal,
    options: PageSearchOptions = {},
  ) {
    this.#view = view;
    this.#slug = pool.slug;
    this.#recipe = pool.recipe;
    this.#track = track;
    this.#signal = signal;
    this.#options = options;
    this.#fetches = new OpenFetches(site, view);
  }

  async run(): Promise<SearchOutcome> {
    try {
      return await this.#tryTexts();
    } finally {
      this.#fetches.stopWatching();
    }
  }

  /** Ever looser ones, until one finds something. */
  async #tryTexts(): Promise<SearchOutcome> {
    const { rawQuery } = this.#options;
    const texts = rawQuery?.trim() ? [cleanQuery(rawQuery)].filter(Boolean) : buildQueryCandidates(this.#track);
    const lastStart = Date.now() + LADDER_BUDGET_MS - MAX_SINGLE_ATTEMPT_MS;
    for (const [index, text] of texts.entries()) {
      if (index > 0 && Date.now() > lastStart) break;
      const found = await this.#search(text);
      if (found === 'blocked' || found.length > 0) return found;
      if (this.#isAtSignIn()) break;
    }
    return [];
  }

  async #search(text: string): Promise<SearchOutcome> {
    const address = getPoolSearchUrl(this.#slug, text);
    if (address && (await this.#attempt(this.#view.load(address, this.#signal).then(() => true)))) {
      if (this.#isAtSignIn()) return [];
      const { variants, isConclusive } = await this.#readResults();
      if (variants.length > 0 || isConclusive) return variants;
      if (this.#isRefused()) return 'blocked';
    }
    const before = await this.#submit(text);
    if (!before) return 'blocked';
    await this.#waitForResults(before);
    if (this.#isAtSignIn()) return [];
    let results = await this.#readResults();
    if (results.variants.length === 0 && this.#view.url === before.url) {
      await this.#runScript(buildNativeFormSubmitScript(this.#recipe, text));
      await this.#waitForResults(before);
      results = await this.#readResults();
    }
    const { variants, isReadable } = results;
    return variants.length === 0 && (!isReadable || this.#isRefused()) ? 'blocked' : variants;
  }

  /** Yields what the page was like before. Where it has no search, that of the home page is used; nothing without any. */
  async #submit(text: string): Promise<PageState | undefined> {
    for (const isHome of [false, true]) {
      if (isHome) await this.#attempt(this.#view.load(this.#recipe.homepageUrl, this.#signal));
      // Pages that draw themselves have their fields only after a while.
      for (const end = Date.now() + SEARCH_BOX_WAIT_MS; Date.now() < end; await this.#rest()) {
        const before = await this.#look();
        // Nothing is said by a page that is left at once.
        if ((await this.#runScript(buildSubmitScript(this.#recipe, text))) !== false) return before;
        if (this.#isRefused() || this.#isAtSignIn()) break;
      }
    }
    return undefined;
  }

  /** `isConclusive`: the page has loaded and shows no results; `isReadable`: it has at least loaded. */
  async #readResults(): Promise<{ variants: PoolSearchVariant[]; isConclusive: boolean; isReadable: boolean }> {
    const answer = await this.#poll();
    if (answer !== 'rows') {
      // What the page still waits for may be the results.
      const isWhole = !this.#fetches.areThere;
      // Where a site has moved its results, the page for them is an error.
      const { status = 200 } = this.#view;
      const isConclusive = isWhole && answer === 'empty' && status < 400;
      return { variants: [], isConclusive, isReadable: isWhole && (answer === 'empty' || answer === 'timeout') };
    }
    const rows = (await this.#runScript(buildExtractScript(this.#recipe))) as ExtractedRow[] | undefined;
    const variants = toVariants(this.#slug, this.#recipe, Array.isArray(rows) ? rows : []);
    // Sites without the track like to show others.
    const isAbout = this.#options.skipRelevanceGate || variants.some((row) => scoreMatch(this.#track, row).isMatch);
    return { variants: isAbout ? variants : [], isConclusive: false, isReadable: rows !== undefined };
  }

  /**
   * A page that is left while it is looked at leads to another one, where the results may be. One that still fetches
   * something may show more of them.
   */
  async #poll(): Promise<PollAnswer | undefined> {
    const isLate = resultsRenderAsync(this.#slug);
    const patience = {
      intervalMs: POLL_INTERVAL_MS,
      settleMs: isLate ? RESULT_WAIT_TIMEOUT_ASYNC_MS : RESULT_EMPTY_SETTLE_MS,
    };
    let answer: PollAnswer | undefined;
    let end = Date.now() + (isLate ? RESULT_WAIT_TIMEOUT_ASYNC_MS : RESULT_WAIT_TIMEOUT_MS);
    for (let waitMs = end - Date.now(); waitMs > 0; waitMs = end - Date.now()) {
      const before = answer;
      const script = buildPollScript(this.#recipe.resultRowSelector, { ...patience, waitMs });
      answer = (await this.#runScript(script)) as PollAnswer | undefined;
      if (answer && !this.#fetches.areThere) return answer;
      if (!answer) await this.#attempt(this.#view.whenLoaded(this.#signal));
      if (answer === 'rows' && before !== 'rows') end = Date.now() + MORE_ROWS_WAIT_MS;
    }
    return answer;
  }

  async #look(): Promise<PageState> {
    const look = (await this.#runScript(buildLookScript(this.#recipe.resultRowSelector))) as PageLook | undefined;
    return { ...look, url: this.#view.url };
  }

  /** Until there is another page, or this one has other results. Some pages show those of the last search for a while. */
  async #waitForResults(before: PageState): Promise<void> {
    const words = significantTokens(`${this.#track.artist} ${this.#track.title}`, 3);
    const start = Date.now();
    while (Date.now() < start + NAV_SETTLE_TIMEOUT_MS) {
      await this.#attempt(this.#view.whenLoaded(this.#signal));
      if (this.#isAtSignIn()) return;
      const { document, rows, url } = await this.#look();
      if (document !== before.document || (rows && rows !== before.rows)) return;
      const address = readable(url);
      const isAboutTrack = url !== before.url && (words.length === 0 || words.some((word) => address.includes(word)));
      if (isAboutTrack && (!before.rows || Date.now() > start + RESULT_EMPTY_SETTLE_MS)) return;
      await this.#rest();
    }
  }

  async #rest(): Promise<void> {
    await pause(POLL_INTERVAL_MS, undefined, { signal: this.#signal }).catch(() => this.#signal.throwIfAborted());
  }

  #isAtSignIn(): boolean {
    return isLoginUrl(this.#view.url ?? '');
  }

  #isRefused(): boolean {
    const { status = 200 } = this.#view;
    return status === 403 || status === 429 || status >= 500;
  }

  #runScript(code: string): Promise<unknown> {
    return this.#attempt(this.#view.runScript(code, this.#signal));
  }

  /** A script fails when its page is left, which the search is there for. Only who stops the search ends it. */
  async #attempt<Result>(work: Promise<Result>): Promise<Result | undefined> {
    try {
      return await work;
    } catch (error) {
      this.#signal.throwIfAborted();
      if (error instanceof SiteShownError) throw error;
      logger.debug(`[dj-pools] RecipeReplayer: a step of the search on ${this.#slug} failed:`, error);
      return undefined;
    }
  }
}

function readable(url = ''): string {
  try {
    return decodeURIComponent(url).toLowerCase();
  } catch {
    return url.toLowerCase();
  }
}
