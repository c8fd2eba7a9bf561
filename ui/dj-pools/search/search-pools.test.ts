import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { PoolSearchVariant } from '../../../common/dj-pool-recipes';
import { Refusal } from '../../../common/refusal';
import { type KnownPools, poolRoutes } from '../../../tests/cloud/dj-pools';
import { StandInCloud } from '../../../tests/stand-in-cloud';
import { answerFrom, pool, variant } from '../testing';

const known: KnownPools = { recipes: {}, probes: [], searches: [], reports: [] };
const cloud = await StandInCloud.start([poolRoutes(known)]);
afterAll(() => cloud.stop());
// The cloud has to be running by now, since its address goes into the settings. `vi.doMock` is not
// hoisted, so the search and the store are imported dynamically after it; a static import would
// load them with the real settings.
vi.doMock('../../config/build-settings', () => ({ API_URL: cloud.url, hasHostedCloud: true }));
vi.doMock('../../accounts/accounts', () => ({ accounts: { idToken: async () => 'token' } }));
const { searchPoolsForTrack } = await import('./search-pools');
const { useDjPoolStore } = await import('../store/dj-pool-store');

const RECIPE = { version: 2, selectors: { searchInputSelector: '#find', resultRowSelector: '.row' } };
const wanted = { artist: 'Drake', title: 'One & Only' };
const hit = variant('Drake', 'One & Only');
/**
 * The options are spread last, so that a test can put another `query` in place of `wanted`.
 */
const search = (slugs: string[], options = {}) =>
  searchPoolsForTrack({
    enabledPools: slugs.map((slug) => ({ slug, displayName: slug, summary: pool(slug) })),
    query: wanted,
    ...options,
  });

let sites: Record<string, () => PoolSearchVariant[]>;
let main: ReturnType<typeof answerFrom>;
beforeEach(() => {
  // Changed in place, because the routes were handed this very object. Recipes and searches both
  // start anew: a version set by one test, or an answer shared by it, would otherwise reach the
  // next.
  Object.assign(known, { recipes: { zipdj: RECIPE }, searches: [] });
  sites = { zipdj: () => [variant('Drake', 'God’s Plan'), hit] };
  main = answerFrom({ 'dj:pools:search-track': ({ slug }) => sites[slug]?.() ?? [] });
});

test('a pool is searched by its recipe of today, and what it answers is shared', async () => {
  const [result] = await search(['zipdj'], { interactive: false });
  // The site also answers with another song by the same artist; ranking against the wanted title
  // drops it.
  expect(result).toMatchObject({ variants: [hit], matchConfidence: 'high', noRecipe: false });
  expect(main.askedFor('dj:pools:search-track')).toMatchObject([
    { slug: 'zipdj', ...wanted, interactive: false, recipe: { searchInputSelector: '#find' } },
  ]);
  // The search does not wait for its answer to be shared. Without this poll the next search could
  // come too early to find it.
  await expect.poll(() => known.searches).toHaveLength(1);

  // Somebody else asks.
  expect((await search(['zipdj']))[0]?.variants).toEqual([hit]);
  expect(main.askedFor('dj:pools:search-track')).toHaveLength(1);
  // With another recipe, or on request, the site is asked itself.
  await search(['zipdj'], { forceRefresh: true });
  // The shared answer belongs to version 2 and no longer fits. So the site is asked three times in
  // all: at first, on the forced refresh, and now.
  known.recipes.zipdj = { ...RECIPE, version: 3 };
  await search(['zipdj']);
  expect(main.askedFor('dj:pools:search-track')).toHaveLength(3);
});

test('each pool answers for itself, whatever becomes of the others', async () => {
  sites.djcity = () => {
    throw new Refusal('pool-signed-out');
  };
  const told: string[] = [];
  const results = await search(['djcity', 'heavy-hits', 'zipdj'], {
    onPoolResult: ({ poolSlug }: { poolSlug: string }) => told.push(poolSlug),
  });
  // The results keep the order of the slugs, whichever pool is done first. `heavy-hits` has
  // neither a recipe nor a hit, and only both together give `noRecipe`.
  expect(results).toMatchObject([
    { poolSlug: 'djcity', variants: [], failure: { error: expect.stringContaining('Not signed in') } },
    { poolSlug: 'heavy-hits', variants: [], noRecipe: true },
    { poolSlug: 'zipdj', variants: [hit] },
  ]);
  expect(told).toHaveLength(3);
  // The account may still count as signed in.
  expect(useDjPoolStore.getState().sessionVerifyNonce).toBe(1);
  expect(Object.values(useDjPoolStore.getState().runningSearches)).toEqual([0, 0, 0]);
});

test('without the cloud the pools are searched all the same, and long answers stay here', async () => {
  // One more than the 100 variants that may be shared.
  sites.zipdj = () => Array.from({ length: 101 }, () => hit);
  await search(['zipdj']);
  cloud.troubles = { '/dj-pools/zipdj/recipe': [{ status: 500 }] };
  sites.zipdj = () => [];
  // When the request for the recipe fails, the version stays undefined: no shared answer is read
  // or written, and `noRecipe` is false although nothing was found.
  const [result] = await search(['zipdj']);
  expect(result).toMatchObject({ variants: [], noRecipe: false });
  expect(main.askedFor('dj:pools:search-track').at(-1)).not.toHaveProperty('recipe.mode');
  expect(known.searches.filter(({ results }) => results.length > 100)).toEqual([]);
});

test('a song without an artist is searched by its title', async () => {
  const [result] = await search(['zipdj'], { query: { artist: 'Unknown Artist', title: 'One & Only' } });
  expect(result?.variants).toEqual([hit]);
  expect(main.askedFor('dj:pools:search-track')).toMatchObject([{ artist: '', title: 'One & Only' }]);
});
