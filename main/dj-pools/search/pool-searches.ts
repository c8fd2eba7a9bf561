import type { PoolRecipe, PoolSearchVariant } from '../../../common/dj-pool-recipes';
import type { PoolPageCapture, WantedTrack } from '../../../common/dj-pools';
import { isRefusal } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { SiteShownError } from '../../../platform/shell-sites';
import { inTurn } from '../../files/turns';
import { inBackground } from '../../in-background';
import { jobs } from '../../jobs';
import { logger } from '../../logger';
import { getPoolSearchUrl } from '../catalogue/built-in-pools';
import type { PoolSession } from '../sites/pool-session';
import type { PoolSessionManager } from '../sites/pool-session-manager';
import { withoutTypedValues } from './page-html';
import { buildStopScript } from './page-scripts';
import { RecipeReplayer } from './recipe-replayer';
import { PoolSearchQueue, type QueuedSearch } from './search-queue';

const SEARCH_TIMEOUT_MS = 45_000;
const UNSEEN_SEARCHES_PER_POOL = 2;

interface LatestSearch {
  variants: PoolSearchVariant[];
  /** How its rows were read. */
  recipe: PoolRecipe;
}

/** Searches record pools: in a pool's own view for the user, and in others for what waits in the background. */
export class PoolSearches {
  readonly #sessions: PoolSessionManager;
  readonly #replayer: RecipeReplayer;
  readonly #queue = new PoolSearchQueue((search) => this.#searchUnseen(search), UNSEEN_SEARCHES_PER_POOL);
  readonly #latest = new Map<string, LatestSearch>();

  constructor(sessions: PoolSessionManager) {
    this.#sessions = sessions;
    this.#replayer = new RecipeReplayer(sessions.captcha);
  }

  /** What the pool's own view was last searched for with success. */
  latestOf(slug: string): LatestSearch | undefined {
    return this.#latest.get(slug);
  }

  searchInBackground(search: QueuedSearch): Promise<PoolSearchVariant[]> {
    return this.#queue.submit(search);
  }

  search(slug: string, track: WantedTrack, recipe?: PoolRecipe): Promise<PoolSearchVariant[]> {
    return this.inOwnView(slug, (session, signal) => this.searchOwnView(session, track, signal, recipe));
  }

  /** Searches and clicks in a pool's own view take turns: each relies on the page that it has left there. */
  async inOwnView<Result>(
    slug: string,
    work: (session: PoolSession, signal: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    const session = this.#sessions.getSession(slug);
    return inTurn(`record pool ${slug}`, () =>
      jobs.run(async (signal) => {
        try {
          const release = await session.site.keepRunning(signal);
          return await work(session, signal).finally(release);
        } catch (error) {
          throw explained(error, session);
        }
      }),
    );
  }

  /** For who has the turn already. */
  async searchOwnView(
    session: PoolSession,
    track: WantedTrack,
    signal: AbortSignal,
    recipe: PoolRecipe = session.pool.recipe,
  ): Promise<PoolSearchVariant[]> {
    const { slug } = session.pool;
    // Who answers the site's question needs its page to stay.
    if (session.site.isShown && this.#sessions.captcha.isFresh(slug)) throw new Refusal('search-unfinished');
    try {
      const variants = await withSearchTimeout(slug, signal, (limit) =>
        this.#replayer.searchTrack(session, track, limit, { recipe }),
      );
      this.#latest.set(slug, { variants, recipe });
      return variants;
    } catch (error) {
      // In its window a page is never taken away from the user. What waits there looks whether it is still wanted.
      if (session.site.isShown) await session.view.glance(buildStopScript());
      if (isRefusal(error, 'search-unfinished', 'search-timed-out')) this.#surfaceForCaptcha(slug);
      throw error;
    }
  }

  /** Opens the site where it lists what it has for a track. */
  async openSearch(slug: string, track: WantedTrack, recipe?: PoolRecipe): Promise<void> {
    await this.#sessions.showWindow(slug);
    const address = getPoolSearchUrl(slug, nameOf(track));
    if (address) {
      await this.#sessions.getSession(slug).navigateInteractiveView(address);
      return;
    }
    try {
      await this.search(slug, track, recipe);
    } catch (error) {
      const consequence = '(view still visible for manual search)';
      logger.warn(`[dj-pools] Open-website fallback search failed for pool=${slug} ${consequence}`, error);
    }
  }

  /** The page of a search that does not work, for its makers. */
  async captureForReport(slug: string, track: WantedTrack): Promise<PoolPageCapture> {
    await this.#sessions.showWindow(slug);
    const session = this.#sessions.getSession(slug);
    const address = getPoolSearchUrl(slug, nameOf(track));
    // Whatever the window shows then tells something, too.
    if (address) await session.navigateInteractiveView(address).catch((error) => logger.warn('[dj-pools]', error));
    const { html, screenshotBase64, url } = await session.capturePoolView();
    return { html: withoutTypedValues(html), screenshotBase64, searchUrl: url };
  }

  async #searchUnseen({ slug, track, recipe }: QueuedSearch): Promise<PoolSearchVariant[]> {
    const session = this.#sessions.getSession(slug);
    return jobs.run(async (signal) => {
      try {
        const view = await session.acquireSearchView(signal);
        try {
          return await withSearchTimeout(slug, signal, async (limit) => {
            await session.ensureSearchViewReady(view, limit);
            return this.#replayer.searchTrack(session, track, limit, { recipe, view });
          });
        } finally {
          await session.resetSearchView(view);
          session.releaseSearchView(view);
        }
      } catch (error) {
        throw explained(error, session);
      }
    });
  }

  /** The site wants to know whether somebody is there. Its window comes up, unless the user is busy with another one. */
  #surfaceForCaptcha(slug: string): void {
    if (!this.#sessions.captcha.isFresh(slug) || this.#sessions.getCurrentlyAttachedSlug()) return;
    logger.info(`[dj-pools] RecipeReplayer: ${slug} asks for a person, so its window is shown`);
    inBackground(`showing ${slug} for its captcha`, () => this.#sessions.showWindow(slug));
  }
}

const nameOf = ({ artist, title }: WantedTrack) => `${artist} ${title}`.trim();

/** As the user is told it. */
export function explained(error: unknown, { pool }: PoolSession): unknown {
  return error instanceof SiteShownError ? new Refusal('pool-shown', { pool: pool.displayName }) : error;
}

/** The work has to end with its signal. Nobody else uses its view before it has. */
async function withSearchTimeout<Result>(
  slug: string,
  signal: AbortSignal,
  work: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const limit = new AbortController();
  const timeOut = () => limit.abort(new Refusal('search-timed-out', { slug, seconds: SEARCH_TIMEOUT_MS / 1000 }));
  const timer = setTimeout(timeOut, SEARCH_TIMEOUT_MS);
  try {
    return await work(AbortSignal.any([signal, limit.signal]));
  } finally {
    clearTimeout(timer);
  }
}
