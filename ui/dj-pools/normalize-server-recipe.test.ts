/*
 * Exercises normalizeServerRecipe against one catalogue pool, so each expectation shows what comes
 * from the cloud and what from the catalogue. The first cases go the way of selectors, where blank
 * or unknown values give way to the known recipe. The later ones cover the JSON interface and the
 * inputs for which no recipe results at all.
 */
import { expect, test } from 'vitest';
import { normalizeServerRecipe } from './normalize-server-recipe';
import { pool, RECIPE } from './testing';

/**
 * The spaces around #find are deliberate: the expected results hold it trimmed.
 */
const SELECTORS = { searchInputSelector: ' #find ', resultRowSelector: 'li.track' };
const API_CONFIG = {
  searchUrlTemplate: 'https://api.zipdj.example/?q={query}',
  resultsPath: 'items',
  download: { urlTemplate: 'https://api.zipdj.example/{rid}', signedUrlField: 'url' },
};
/**
 * The casts let a case pass values of the wrong type, as an answer from the cloud may hold them.
 */
const normalize = (selectors?: object, schema?: object) =>
  normalizeServerRecipe(selectors as Record<string, unknown>, schema as Record<string, unknown>, pool('zipdj'));

test('the cloud says how a site is searched, the catalogue the rest', () => {
  expect(normalize({ ...SELECTORS, downloadSelector: 'a.dl', artistSelector: '  ' })).toEqual({
    ...RECIPE,
    searchInputSelector: '#find',
    resultRowSelector: 'li.track',
    downloadTriggerSelector: 'a.dl',
  });
});

// A state class goes only as a whole name: ".active-row" stays, since a hyphen follows "active". A
// lone ".active" stays too, because removing it would leave no selector.
test.each([
  ['li.track.is-playing', 'li.track'],
  ['.selected .row', '.row'],
  ['.track.active-row', '.track.active-row'],
  ['.track.Current > td', '.track > td'],
  ['.active', '.active'],
])('the row %s is found whatever its state', (resultRowSelector, kept) => {
  expect(normalize({ ...SELECTORS, resultRowSelector })?.resultRowSelector).toBe(kept);
});

test('what is no usable choice falls back to the catalogue', () => {
  const schema = { allowedNavigationHosts: ['a.example', 1], variantTagMap: { Clean: 1 }, resultLayout: 'cards' };
  expect(normalize({ ...SELECTORS, searchSubmitStrategy: 'hope' }, schema)).toMatchObject({
    searchSubmitStrategy: 'enter-key',
    allowedNavigationHosts: ['zipdj.example'],
  });
});

// Without signedUrlField there is no recipe, even though the selectors are usable. With no
// apiConfig at all, the selectors are used and no mode is set.
test('a JSON interface is used only when it is described as a whole', () => {
  const api = normalize(undefined, { mode: 'api', apiConfig: API_CONFIG });
  expect(api).toMatchObject({ mode: 'api', apiConfig: API_CONFIG, homepageUrl: RECIPE.homepageUrl });
  const download = { urlTemplate: 'https://api.zipdj.example/{rid}' };
  expect(normalize(SELECTORS, { mode: 'api', apiConfig: { ...API_CONFIG, download } })).toBeUndefined();
  expect(normalize(SELECTORS, { mode: 'api' })?.mode).toBeUndefined();
});

test.each([[undefined], [{ searchInputSelector: ' ', resultRowSelector: 'li' }], [{ searchInputSelector: '#find' }]])(
  'the selectors %o lead nowhere',
  (selectors) => expect(normalize(selectors)).toBeUndefined(),
);
