/*
 * Replays a freshly written recipe on the pool's site and reports what the search brings back.
 * What was authored is first merged with the recipe known for the pool, by one of two rules: one
 * for recipes made from recordings, one for those that may have gaps. Both ways then go through
 * #replay, which searches in a view of its own under a time limit. A replay that fails is logged
 * and becomes an answer, unless the caller of a preview has given up. A preview without results is
 * followed by a look at the pool's usual view, to explain why.
 */
import type {
  AuthoredRecipe,
  EmptyReason,
  PreviewValidationResult,
  RecipeValidationResult,
} from '../../../common/dj-pool-authoring';
import type { PoolRecipe, PoolSearchVariant, SearchSubmitStrategy } from '../../../common/dj-pool-recipes';
import type { WantedTrack } from '../../../common/dj-pools';
import { logger } from '../../logger';
import { timeLimit } from '../../time-limit';
import type { PoolSearches } from '../search/pool-searches';
import { RecipeReplayer, type ReplayOptions } from '../search/recipe-replayer';
import type { PoolSession } from '../sites/pool-session';
import type { PoolSessionManager } from '../sites/pool-session-manager';
import { classifyEmptyPreview, computeFieldStats, evaluateResults } from './results-evaluation';
import { buildResultsSettleScript } from './seed-scripts';

const SEARCH_TIMEOUT_MS = 45_000;

type Texts = Record<string, unknown>;

/** Tries a recipe that the cloud has just written: does it find anything on the pool's site? */
export class RecipeValidation {
  readonly #sessions: PoolSessionManager;
  readonly #searches: PoolSearches;
  readonly #replayer: RecipeReplayer;

  constructor({ sessions, searches }: { sessions: PoolSessionManager; searches: PoolSearches }) {
    this.#sessions = sessions;
    this.#searches = searches;
    this.#replayer = new RecipeReplayer(sessions.captcha);
  }

  async validateRecipe(slug: string, authored: AuthoredRecipe, query: unknown): Promise<RecipeValidationResult> {
    // Anything but a string, and a string of blanks, ends up empty and is refused before a search
    // is made.
    const rawQuery = typeof query === 'string' ? query.trim() : '';
    if (!rawQuery) throw new Error('validate-recipe: query string required');
    // Stands outside the try, so an error from here reaches the caller instead of becoming a
    // failed validation.
    const { pool } = this.#sessions.getSession(slug);
    try {
      const recipe = recordedRecipe(pool.recipe, authored);
      // The whole query goes in as the artist, with an empty title, and once more as the raw
      // query.
      const variants = await this.#replay(slug, { artist: rawQuery, title: '' }, { recipe, rawQuery });
      // A search that runs but finds nothing is put down to step 3. A replay that throws names no
      // step.
      if (variants.length === 0) return { ok: false, failedStep: 3, foundVariantCount: 0 };
      return { ok: true, foundVariantCount: variants.length };
    } catch (error) {
      logger.warn(`[dj-pools] DJ_POOLS_VALIDATE_RECIPE: replay failed for slug=${slug}`, error);
      return { ok: false };
    }
  }

  async validatePreview(
    slug: string,
    authored: AuthoredRecipe & { homepageUrl?: string },
    rawQuery: string,
    wanted: AbortSignal,
  ): Promise<PreviewValidationResult> {
    const session = this.#sessions.getSession(slug);
    const recipe = previewRecipe(session.pool.recipe, authored);
    const options = { recipe, rawQuery, skipSignInGate: true };
    const variants = await this.#replay(slug, { artist: '', title: rawQuery }, options, wanted).catch((error) => {
      // When the caller has given up, its reason is thrown on. Any other failure, the time limit
      // included, counts as no results, so the evaluation and the search for a cause still take
      // place.
      wanted.throwIfAborted();
      logger.warn(`[dj-pools] builder validate-preview extraction failed for ${slug}`, error);
      return [];
    });
    const evaluation = evaluateResults(computeFieldStats(variants));
    // The site is asked for a cause only when nothing was found.
    const emptyReason = variants.length === 0 ? await this.#explainEmpty(session, rawQuery) : undefined;
    // Every verdict but 'unverifiable' passes. The reason is left out altogether where there is
    // none.
    return { variants, ok: evaluation.verdict !== 'unverifiable', ...evaluation, ...(emptyReason && { emptyReason }) };
  }

  #replay(
    slug: string,
    track: WantedTrack,
    options: ReplayOptions,
    wanted?: AbortSignal,
  ): Promise<PoolSearchVariant[]> {
    return this.#searches.inOwnView(slug, (session, stop) => {
      // Whichever comes first ends the replay: the stop of the view, the time limit or the caller.
      // The limit is set inside the callback, so time that passes before the view is handed over
      // does not count.
      const signal = AbortSignal.any([stop, timeLimit(SEARCH_TIMEOUT_MS), ...(wanted ? [wanted] : [])]);
      // The last property wins, so the relevance gate is skipped whatever the options say.
      return this.#replayer.searchTrack(session, track, signal, { ...options, skipRelevanceGate: true });
    });
  }

  async #explainEmpty(session: PoolSession, query: string): Promise<EmptyReason | undefined> {
    const { slug } = session.pool;
    try {
      // A view that already shows an address is looked at as it stands. Only one without any is
      // loaded first.
      const view = session.view.url ? session.view : await session.ensureViewLoaded();
      // The script's answer is read as a number above 0. An answer that is no number becomes NaN,
      // which is not above 0, and so counts as no container.
      return classifyEmptyPreview({
        currentUrl: view.url ?? '',
        signedOutProbe: await session.probeViewSignedOut(view),
        captchaFresh: this.#sessions.captcha.isFresh(slug),
        hasResultsContainer: Number(await view.glance(buildResultsSettleScript(query))) > 0,
      });
    } catch (error) {
      // The cause is only an addition, so when it cannot be found out, the result goes out without
      // it.
      logger.warn(`[dj-pools] builder validate-preview empty-cause probe failed for ${slug}`, error);
      return undefined;
    }
  }
}

/** What the cloud has made of a recording counts as it stands, also where it is empty. */
function recordedRecipe(known: PoolRecipe, { selectors, extractionSchema }: AuthoredRecipe): PoolRecipe {
  // Takes the first source whose value is neither null nor undefined, and the known recipe last.
  // An empty string therefore replaces a known selector, while null lets it stand.
  const read = <Name extends keyof PoolRecipe>(name: Name, ...sources: (Texts | null | undefined)[]) =>
    (sources.map((source) => source?.[name]).find((value) => value !== undefined && value !== null) ??
      known[name]) as PoolRecipe[Name];
  // For both host lists the extraction schema goes before the selectors. The result holds these
  // fields only, so a known previewSelector or variantTagMap is not carried over.
  return {
    homepageUrl: read('homepageUrl', selectors),
    allowedNavigationHosts: read('allowedNavigationHosts', extractionSchema, selectors),
    allowedSubresourceHosts: read('allowedSubresourceHosts', extractionSchema, selectors),
    searchInputSelector: read('searchInputSelector', selectors),
    searchSubmitButtonSelector: read('searchSubmitButtonSelector', selectors),
    searchFormSelector: read('searchFormSelector', selectors),
    searchSubmitStrategy: read('searchSubmitStrategy', selectors),
    resultRowSelector: read('resultRowSelector', selectors),
    variantLabelSelector: read('variantLabelSelector', selectors),
    artistSelector: read('artistSelector', selectors),
    titleSelector: read('titleSelector', selectors),
    downloadTriggerSelector: read('downloadTriggerSelector', selectors),
  };
}

/**
 * Gives the trimmed text, or undefined for blanks and for what is no string: ' .track ' becomes
 * '.track', and '  ' makes way for what follows a ??.
 */
const given = (value: unknown) => (typeof value === 'string' && value.trim()) || undefined;

/** What the cloud has made of pictures may have gaps. The catalogue fills them. */
function previewRecipe(
  known: PoolRecipe,
  { selectors, extractionSchema, homepageUrl }: AuthoredRecipe & { homepageUrl?: string },
): PoolRecipe {
  const read = (name: keyof PoolRecipe & string) => given(selectors?.[name]);
  // Entries with a blank tag are dropped, so { A: 'Clean', B: ' ' } keeps only A.
  const tags = Object.entries(extractionSchema?.variantTagMap ?? {}).filter(([, tag]) => given(tag));
  // An array has entries too, with its indexes as keys, so it has to be ruled out separately.
  // Without usable tags the recipe has no map at all, and a known one is not used instead.
  const hasTags = !Array.isArray(extractionSchema?.variantTagMap) && tags.length > 0;
  // The hosts come from the known recipe alone. The submit button, the form and the preview have
  // no fallback: where none is given they stay undefined, even if the known recipe has them.
  return {
    homepageUrl: given(homepageUrl) ?? known.homepageUrl,
    allowedNavigationHosts: known.allowedNavigationHosts,
    allowedSubresourceHosts: known.allowedSubresourceHosts,
    searchInputSelector: read('searchInputSelector') ?? known.searchInputSelector,
    searchSubmitStrategy: (read('searchSubmitStrategy') as SearchSubmitStrategy) ?? known.searchSubmitStrategy,
    searchSubmitButtonSelector: read('searchSubmitButtonSelector'),
    searchFormSelector: read('searchFormSelector'),
    resultRowSelector: read('resultRowSelector') ?? known.resultRowSelector,
    variantLabelSelector: read('variantLabelSelector') ?? known.variantLabelSelector,
    artistSelector: read('artistSelector') ?? known.artistSelector,
    titleSelector: read('titleSelector') ?? known.titleSelector,
    downloadTriggerSelector: read('downloadTriggerSelector') ?? known.downloadTriggerSelector,
    previewSelector: read('previewSelector'),
    ...(hasTags && { variantTagMap: Object.fromEntries(tags) as Record<string, string> }),
  };
}
