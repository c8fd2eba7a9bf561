import type { PoolRecipe, PoolSearchVariant } from '../../../common/dj-pool-recipes';
import type { VariantDownloadRequest, VariantText, WantedTrack } from '../../../common/dj-pools';
import { isRefusal } from '../../../common/failures';
import { scoreMatch } from '../../../common/pool-match';
import { Refusal } from '../../../common/refusal';
import { type SiteFile, SiteShownError } from '../../../platform/shell-sites';
import { logger } from '../../logger';
import { isLoginUrl } from '../catalogue/login-address';
import { buildClickScript, type ClickAnswer } from '../search/page-scripts';
import { explained, type PoolSearches } from '../search/pool-searches';
import type { PoolSession } from '../sites/pool-session';
import { type Arrival, watchArrival } from './arrival-watch';

/** Where a version stands in the list of results, and how that list is read. */
interface Place {
  variant: PoolSearchVariant;
  recipe: PoolRecipe;
}

/** The page shows something else by now. */
class PageChangedError extends Error {}

/**
 * Downloads a version as a visitor does: by a click in the list of results. The list may have changed since the user chose
 * from it, so only a row with the very same texts is clicked. If there is none, the track is searched for once more.
 */
export class PageDownload {
  readonly #searches: PoolSearches;
  readonly #request: VariantDownloadRequest;
  readonly #arrival: Arrival;
  readonly #chosen: VariantText | undefined;

  constructor(searches: PoolSearches, request: VariantDownloadRequest, arrival: Arrival) {
    this.#searches = searches;
    this.#request = request;
    this.#arrival = arrival;
    this.#chosen =
      request.variant ?? searches.latestOf(request.slug)?.variants.find(({ id }) => id === request.variantId);
  }

  async run(): Promise<{ file: SiteFile; variant: VariantText }> {
    // The page may lead elsewhere as soon as the file begins to arrive.
    const begun = await this.#searches.inOwnView(this.#request.slug, async (session) => {
      const place = this.#findInLatest() ?? (await this.#searchAgain(session));
      try {
        return await this.#begin(session, place);
      } catch (error) {
        const isSignedOut = isRefusal(error, 'pool-signed-out');
        if (!isSignedOut && !(error instanceof PageChangedError)) throw error;
        if (isSignedOut && !(await this.#signIn(session))) throw error;
        logger.info(`[dj-pools] ${this.#request.slug} shows another page than before, so it is searched again`);
        return this.#begin(session, await this.#searchAgain(session));
      }
    });
    return { file: await begun.file, variant: begun.variant };
  }

  #signIn(session: PoolSession): Promise<boolean> {
    return watchArrival(this.#request, this.#arrival, ({ signal }) => session.ensureSignedIn(signal));
  }

  #findInLatest(): Place | undefined {
    const latest = this.#searches.latestOf(this.#request.slug);
    const variant = latest && this.#pick(latest.variants);
    return variant && { variant, recipe: latest.recipe };
  }

  async #searchAgain(session: PoolSession): Promise<Place> {
    const { slug, variantId, recipe = session.pool.recipe } = this.#request;
    const track = this.#wantedTrack();
    if (!track) throw new Refusal('no-search-before', { slug });
    const variants = await this.#searches.searchOwnView(session, track, this.#arrival.signal, recipe);
    const variant = this.#pick(variants, track);
    if (!variant) throw new Refusal('variant-gone', { slug, variant: variantId });
    return { variant, recipe };
  }

  #wantedTrack(): WantedTrack | undefined {
    const { artist, title } = this.#request;
    return artist !== undefined && title !== undefined ? { artist, title } : this.#chosen;
  }

  /** Without its texts, a version is known only by its place, where now a wholly different song may stand. */
  #pick(variants: PoolSearchVariant[], track?: WantedTrack): PoolSearchVariant | undefined {
    const chosen = this.#chosen;
    const { variantId } = this.#request;
    if (!chosen)
      return variants.find((variant) => variant.id === variantId && track && scoreMatch(track, variant).isMatch);
    const alike = variants.filter((variant) => isSame(variant, chosen));
    return alike.find(({ id }) => id === variantId) ?? alike[0];
  }

  /** Yields when the file begins to arrive. */
  async #begin(session: PoolSession, { variant, recipe }: Place) {
    let tellBegun = () => {};
    const begun = new Promise<void>((resolve) => {
      tellBegun = resolve;
    });
    const { url: listUrl } = session.view;
    const file = watchArrival(this.#request, this.#arrival, ({ folder, signal, onProgress }) =>
      session.site.download(() => this.#click(session, { variant, recipe }, signal), {
        folder,
        signal,
        onProgress: (progress) => {
          onProgress(progress);
          tellBegun();
        },
      }),
    );
    try {
      await Promise.race([begun, file]);
    } catch (error) {
      // What the page still prepares would be taken for the next download, and the file's own address for a page to search
      // in. The user's own window is left alone.
      if (!session.site.isShown) await session.view.clear(listUrl);
      throw error;
    }
    const isWhole = file.catch((error) => {
      if (isRefusal(error)) throw error;
      if (error instanceof SiteShownError) throw explained(error, session);
      throw new Refusal('download-interrupted', { slug: this.#request.slug }, { cause: error });
    });
    return { file: isWhole, variant };
  }

  async #click({ view }: PoolSession, { variant, recipe }: Place, signal: AbortSignal): Promise<void> {
    const { slug, variantId } = this.#request;
    const { url: listUrl } = view;
    const answer = (await view.runScript(buildClickScript(recipe, variant, variant), signal)) as ClickAnswer;
    if (answer === 'changed') throw new PageChangedError();
    if (answer !== 'clicked') throw new Refusal('download-not-clicked', { slug, variant: variantId });
    await view.whenLoaded(signal);
    if (isLoginUrl(view.url ?? '')) throw new Refusal('pool-signed-out');
    // The site is out of order, or refuses this song: no file would come.
    if (view.url !== listUrl && (view.status ?? 200) >= 400) throw new Refusal('download-no-song', { slug });
  }
}

export function isSame(one: VariantText, other: VariantText): boolean {
  return one.artist === other.artist && one.title === other.title && one.variantLabel === other.variantLabel;
}
