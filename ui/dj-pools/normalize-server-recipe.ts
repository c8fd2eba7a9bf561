/*
 * Merges what the cloud says about searching a pool with the recipe from the catalogue. A
 * described JSON interface is looked at first and settles the result alone; otherwise the
 * selectors are taken one by one. Small readers turn each untyped value into a usable one or
 * undefined, so that ?? can fall back to the known value. Fields that stay undefined on both sides
 * are dropped at the end.
 */
import type { PoolApiConfig, PoolRecipe, PoolSummary, SearchSubmitStrategy } from '../../common/dj-pool-recipes';
import type { ServerRecipe } from './pool-cloud';

const SUBMIT_STRATEGIES: readonly SearchSubmitStrategy[] = ['enter-key', 'submit-form', 'click-button'];
const RESULT_LAYOUTS: readonly NonNullable<PoolRecipe['resultLayout']>[] = ['rows', 'multi-download-row', 'expandable'];

/** Classes of a row that was being played or had been downloaded when somebody showed the application where it stands. */
const STATE_CLASS = /\.(?:downloaded|selected|active|playing|current|is-[\w-]+)(?![\w-])/gi;

type Texts = Record<string, unknown>;

/**
 * The recipe by which the main process searches and downloads: the cloud's own where it says something usable, the
 * catalogue's for the rest. Where the site is, which hosts belong to it and how previews are found is never the cloud's to
 * say alone. Nothing when the cloud's recipe cannot be used.
 */
export function normalizeServerRecipe(
  selectors: ServerRecipe['selectors'],
  extractionSchema: ServerRecipe['extractionSchema'],
  { recipe: known }: PoolSummary,
): PoolRecipe | undefined {
  // This comes before the check for selectors, since a JSON interface needs none. An apiConfig
  // that is present but incomplete ends in undefined and does not fall through to the selectors; a
  // mode of "api" without apiConfig does.
  if (extractionSchema?.mode === 'api' && extractionSchema.apiConfig) {
    return isApiConfig(extractionSchema.apiConfig) ? apiRecipe(known, extractionSchema.apiConfig) : undefined;
  }
  if (!selectors) return undefined;

  const schema = extractionSchema ?? {};
  const searchInputSelector = usable(selectors.searchInputSelector);
  const rowSelector = usable(selectors.resultRowSelector);
  // These two have no fallback to the catalogue: a blank one makes the whole recipe unusable.
  if (!searchInputSelector || !rowSelector) return undefined;

  // State classes are cut from the row selector, so that it matches rows in any state: ".selected
  // .row" becomes " .row", trimmed to ".row". Where nothing is left, as for ".active", the uncut
  // selector is kept.
  return withoutGaps({
    homepageUrl: known.homepageUrl,
    allowedNavigationHosts: hostsOf(schema) ?? known.allowedNavigationHosts,
    allowedSubresourceHosts: known.allowedSubresourceHosts,
    searchInputSelector,
    searchSubmitButtonSelector: usable(selectors.searchSubmitButtonSelector) ?? known.searchSubmitButtonSelector,
    searchFormSelector: usable(selectors.searchFormSelector) ?? known.searchFormSelector,
    searchSubmitStrategy: oneOf(SUBMIT_STRATEGIES, selectors.searchSubmitStrategy) ?? known.searchSubmitStrategy,
    resultRowSelector: rowSelector.replace(STATE_CLASS, '').trim() || rowSelector,
    variantLabelSelector: usable(selectors.variantLabelSelector) ?? known.variantLabelSelector,
    artistSelector: usable(selectors.artistSelector) ?? known.artistSelector,
    titleSelector: usable(selectors.titleSelector) ?? known.titleSelector,
    downloadTriggerSelector:
      usable(selectors.downloadTriggerSelector) ?? usable(selectors.downloadSelector) ?? known.downloadTriggerSelector,
    variantTagMap: tagsOf(schema) ?? known.variantTagMap,
    previewSelector: usable(selectors.previewSelector) ?? known.previewSelector,
    previewUrlAttribute: known.previewUrlAttribute,
    previewUrlTemplate: known.previewUrlTemplate,
    previewHosts: known.previewHosts,
    previewResolve: known.previewResolve,
    resultLayout: oneOf(RESULT_LAYOUTS, schema.resultLayout) ?? known.resultLayout,
  });
}

/**
 * Takes only apiConfig from the cloud. Selectors sent along with it are ignored in favour of the
 * catalogue's.
 */
function apiRecipe(known: PoolRecipe, apiConfig: PoolApiConfig): PoolRecipe {
  return withoutGaps({
    homepageUrl: known.homepageUrl,
    allowedNavigationHosts: known.allowedNavigationHosts,
    allowedSubresourceHosts: known.allowedSubresourceHosts,
    previewHosts: known.previewHosts,
    mode: 'api',
    apiConfig,
    searchInputSelector: known.searchInputSelector,
    searchSubmitStrategy: known.searchSubmitStrategy,
    resultRowSelector: known.resultRowSelector,
    variantLabelSelector: known.variantLabelSelector,
    artistSelector: known.artistSelector,
    titleSelector: known.titleSelector,
    downloadTriggerSelector: known.downloadTriggerSelector,
  });
}

/**
 * Checks just the four texts named here; other fields pass unexamined. The value must not be null
 * or undefined, which the caller's truthiness test ensures, while a missing download is replaced
 * by an empty object and so fails the check without throwing.
 */
function isApiConfig(value: unknown): value is PoolApiConfig {
  const { searchUrlTemplate, resultsPath, download } = value as Texts;
  const { urlTemplate, signedUrlField } = (download ?? {}) as Texts;
  return [searchUrlTemplate, resultsPath, urlTemplate, signedUrlField].every(usable);
}

/**
 * All or nothing: ['a.example', 1] gives undefined, as does an empty list.
 */
function hostsOf({ allowedNavigationHosts: hosts }: Texts): string[] | undefined {
  const isList = Array.isArray(hosts) && hosts.length > 0 && hosts.every((host) => typeof host === 'string');
  return isList ? hosts : undefined;
}

/**
 * Unlike hostsOf, this drops single bad entries and keeps the rest: { Clean: 1, Dirty: 'x' } gives
 * { Dirty: 'x' }, and { Clean: 1 } alone gives undefined.
 */
function tagsOf({ variantTagMap: tags }: Texts): Record<string, string> | undefined {
  if (!tags || typeof tags !== 'object' || Array.isArray(tags)) return undefined;
  const texts = Object.entries(tags).filter(([, tag]) => typeof tag === 'string');
  return texts.length > 0 ? Object.fromEntries(texts) : undefined;
}

/**
 * A blank text becomes undefined through ||. Returned as '', it would get past the callers' ?? and
 * hide the catalogue's value.
 */
function usable(value: unknown): string | undefined {
  return (typeof value === 'string' && value.trim()) || undefined;
}

/**
 * Compares the trimmed value, so " rows " is found as "rows"; case has to match.
 */
function oneOf<Choice extends string>(choices: readonly Choice[], value: unknown): Choice | undefined {
  return choices.find((choice) => choice === usable(value));
}

/**
 * Leaves out the keys that hold undefined. The cast means that the compiler won't notice if a
 * required field goes missing here.
 */
function withoutGaps(recipe: PoolRecipe): PoolRecipe {
  return Object.fromEntries(Object.entries(recipe).filter(([, value]) => value !== undefined)) as unknown as PoolRecipe;
}
