import type { PoolRecipe, PoolSearchVariant } from '../../../common/dj-pool-recipes';
import type { WantedTrack } from '../../../common/dj-pools';
import { isRefusal } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { SiteShownError, type SiteView } from '../../../platform/shell-sites';
import { isLoginUrl } from '../catalogue/login-address';
import type { CaptchaDetector } from '../sites/captcha-detector';
import type { PoolSession } from '../sites/pool-session';
import { searchTrackViaApi } from './api-search';
import { PageSearch, type PageSearchOptions, type SearchOutcome } from './page-search';

export interface ReplayOptions extends PageSearchOptions {
  /** Left out: the catalogue's. */
  recipe?: PoolRecipe;
  /** One out of sight, signed in as far as it can be. Left out: the pool's own. */
  view?: SiteView;
  /** Does not look whether the user is signed in, nor sign them in. */
  skipSignInGate?: boolean;
}

/** Searches a pool's site for a track, as the pool's recipe says. */
export class RecipeReplayer {
  readonly #captcha: CaptchaDetector;

  constructor(captcha: CaptchaDetector) {
    this.#captcha = captcha;
  }

  /** An empty list only when the site has said so. When it asks for a person, or does not answer in time, this fails. */
  async searchTrack(
    session: PoolSession,
    track: WantedTrack,
    signal: AbortSignal,
    options: ReplayOptions = {},
  ): Promise<PoolSearchVariant[]> {
    const { slug, recipe: ownRecipe } = session.pool;
    const { recipe = ownRecipe, skipSignInGate } = options;
    const view = options.view ?? (await openOwnView(session, signal));
    const signIn = async () => !options.view && !skipSignInGate && (await session.ensureSignedIn(signal));
    if (recipe.mode === 'api' && recipe.apiConfig)
      return searchTrackViaApi({ view, slug, api: recipe.apiConfig, ownRecipe, signal, signIn }, track);

    const isKnownSignedOut = !options.view && !skipSignInGate && session.isSignedIn === false;
    if (isKnownSignedOut && !(await signIn())) throw new Refusal('pool-signed-out');
    const search = () => new PageSearch({ site: session.site, view }, { slug, recipe }, track, signal, options).run();
    const isSignedOut = async (found: SearchOutcome) =>
      isWithout(found) && !this.#captcha.isFresh(slug) && (await looksSignedOut(session, view, signal));
    let found = await search();
    if (await isSignedOut(found)) {
      if (!(await signIn())) throw new Refusal('pool-signed-out');
      found = await search();
      if (await isSignedOut(found)) throw new Refusal('pool-signed-out');
    }
    if (found === 'blocked' || (found.length === 0 && this.#captcha.isFresh(slug)))
      throw new Refusal('search-unfinished');
    return found;
  }
}

const isWithout = (found: SearchOutcome) => found === 'blocked' || found.length === 0;

async function openOwnView(session: PoolSession, signal: AbortSignal): Promise<SiteView> {
  try {
    return await session.ensureViewLoaded(signal);
  } catch (error) {
    signal.throwIfAborted();
    if (error instanceof SiteShownError || isRefusal(error)) throw error;
    throw new Refusal('pool-unreachable', { slug: session.pool.slug }, { cause: error });
  }
}

async function looksSignedOut(session: PoolSession, view: SiteView, signal: AbortSignal): Promise<boolean> {
  const isSignedOut = isLoginUrl(view.url ?? '') || (await session.probeViewSignedOut(view));
  signal.throwIfAborted();
  return isSignedOut;
}
