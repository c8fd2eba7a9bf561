/*
 * Translates between a recipe as the cloud keeps it, with optional and loosely typed selectors,
 * and the flat record of strings that the editor's inputs need. On the way in, gaps become empty
 * strings or a guess of the catalogue; on the way out, the empty strings are dropped again.
 */
import type { PoolSummary, SearchSubmitStrategy } from '../../../../common/dj-pool-recipes';
import type { ServerRecipe } from '../../pool-cloud';

/**
 * The editor draws its inputs in this order and takes their labels from these names, as in
 * "editor.artistSelector".
 */
export const recipeSelectorFields = [
  'searchInputSelector',
  'searchSubmitButtonSelector',
  'searchFormSelector',
  'resultRowSelector',
  'variantLabelSelector',
  'artistSelector',
  'titleSelector',
  'downloadTriggerSelector',
  'previewSelector',
] as const;

export const submitStrategyOptions: readonly SearchSubmitStrategy[] = ['enter-key', 'submit-form', 'click-button'];

type Field = (typeof recipeSelectorFields)[number];
export type RecipeFields = Record<Field, string> & { searchSubmitStrategy: SearchSubmitStrategy };

/** What the editor begins with. Of the catalogue's guesses, only those without which nothing can be searched. */
export function fieldsOf(recipe: ServerRecipe | undefined, summary: PoolSummary | undefined): RecipeFields {
  const selectors = recipe?.selectors ?? {};
  const read = (field: Field) => (typeof selectors[field] === 'string' ? selectors[field] : '');
  const fields = Object.fromEntries(recipeSelectorFields.map((field) => [field, read(field)])) as Record<Field, string>;
  // A strategy that is not among the options counts as none, and the catalogue's is taken, or else
  // "enter-key".
  const strategy = submitStrategyOptions.find((option) => option === selectors.searchSubmitStrategy);
  // The fallbacks use || and not ??, because a missing selector has already become an empty
  // string. With no row selector in the recipe and ".track" in the catalogue, the field shows
  // ".track".
  return {
    ...fields,
    searchInputSelector: fields.searchInputSelector || summary?.recipe.searchInputSelector || '',
    resultRowSelector: fields.resultRowSelector || summary?.recipe.resultRowSelector || '',
    searchSubmitStrategy: strategy ?? summary?.recipe.searchSubmitStrategy ?? 'enter-key',
  };
}

/** Without the empty ones. */
export function selectorsOf(fields: RecipeFields): Record<string, string> {
  // The submit strategy is among the entries, so it travels with the selectors, which is where
  // fieldsOf looks for it.
  const filled = Object.entries(fields).map(([name, value]) => [name, value.trim()]);
  return Object.fromEntries(filled.filter(([, value]) => value));
}

/** Of one that no page understands, a search would only say that it did not finish. */
export function isSelector(text: string): boolean {
  try {
    // An empty fragment finds nothing but still has the selector parsed, and querySelector throws
    // when it is malformed. An empty text throws as well, so callers leave empty fields out
    // beforehand.
    document.createDocumentFragment().querySelector(text);
    return true;
  } catch {
    return false;
  }
}
