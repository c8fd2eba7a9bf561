/*
 * Stands in for the author of search recipes. A handler passes what it was sent to `write`, which
 * refuses evidence without the needed marks and otherwise keeps a numbered recipe. `use` then
 * makes a recipe the active one of a pool, in the `known` object that is shared with the pool
 * routes. Recipes from a recording are active at once, those from screenshots only after they are
 * promoted, and rederived ones are just returned.
 */
import type { RecipeRecording, StageCapture, TaughtExample } from '../../common/dj-pool-authoring';
import type { KnownPools } from './dj-pools';
import { Refused, type Routes, signedIn } from './routes';

interface Written {
  selectors: Record<string, string>;
  extractionSchema: object;
}

/** How the tests' record pool is searched. */
export const TRUE_SELECTORS = {
  searchInputSelector: 'header input[name="q"]',
  searchSubmitStrategy: 'enter-key',
  resultRowSelector: '#results li.track',
  variantLabelSelector: '.versions .variant-label',
  artistSelector: '.artist',
  titleSelector: '.title',
  downloadTriggerSelector: '.versions a.download',
};

export interface RecipeAuthor {
  /** What it gets wrong in its next recipes, one after the other. `undefined` lets one be right. */
  mistakes: (Partial<typeof TRUE_SELECTORS> | undefined)[];
}

/** Writes recipes for the tests' record pool from what it is shown. What everybody uses goes into `known`. */
export function recipeAuthorRoutes(known: KnownPools, author: RecipeAuthor): Routes {
  const written: Written[] = [];
  const write = (evidence: unknown, extractionSchema: object = {}) => {
    // Nobody can write what was never shown to them.
    const shown = JSON.stringify(evidence);
    // The evidence is searched as JSON, where quotes inside a string are escaped. The marks
    // therefore contain backslashes: `name="q"` in a page appears as `name=\"q\"`.
    const missing = ['name=\\"q\\"', 'class=\\"track\\"', 'variant-label download'].filter(
      (mark) => !shown.includes(mark),
    );
    if (missing.length > 0) throw new Refused(422, { message: `There is no ${missing.join(' and no ')}.` });
    // Each recipe uses up one mistake, whose selectors replace the true ones. A refusal above uses
    // up none, and an empty list leaves the recipe right.
    const selectors = { ...TRUE_SELECTORS, ...author.mistakes.shift() };
    // `push` yields the new length, so the id is the index in `written`: the first recipe gets 0.
    // Promoting looks it up by that.
    return { id: written.push({ selectors, extractionSchema }) - 1, selectors, extractionSchema };
  };
  const use = (slug = '', { selectors, extractionSchema }: Written) => {
    known.recipes[slug] = { version: `${slug} ${Date.now()}`, selectors, extractionSchema: { ...extractionSchema } };
  };

  return {
    'POST /dj-pools/:slug/recipes/author': (request) => {
      signedIn(request);
      const { capture }: { capture: RecipeRecording } = request.body;
      // Pairs of the text on a download button and its tag, which become the map below. If two
      // variants have the same text, the last one wins.
      const tags = capture.variants?.map(({ tag, downloadStep }) => [downloadStep.target?.textContent, tag]) ?? [];
      const recipe = write(capture, { variantTagMap: Object.fromEntries(tags) });
      use(request.params.slug, recipe);
      return recipe;
    },
    'POST /dj-pools/:slug/recipes/author-vision': (request) => {
      signedIn(request);
      const { stages }: { stages: StageCapture[] } = request.body;
      if (stages.some(({ screenshotPngBase64 }) => !screenshotPngBase64)) throw new Refused(422);
      return write(stages);
    },
    'POST /dj-pools/:slug/recipes/:id/promote': ({ params }) => {
      // An id that is not a number becomes NaN, finds nothing, and is refused like an unknown one.
      const recipe = written[Number(params.id)];
      if (!recipe) throw new Refused(404);
      use(params.slug, recipe);
    },
    'POST /dj-pools/:slug/recipes/rederive': ({ body }) => {
      const { taughtExample, resultsStage }: { taughtExample: TaughtExample; resultsStage: StageCapture } = body;
      // The id is left out, so the caller gets selectors and schema without a handle for promoting
      // them.
      const { id: _id, ...recipe } = write([taughtExample, resultsStage]);
      return recipe;
    },
    'POST /dj-pools/:slug/recipes/teach-verified': ({ params, body }) => use(params.slug, body),
    'POST /dj-pools/:slug/recipes': ({ params, body }) => use(params.slug, body),
  };
}
