/*
 * Checks how a panel's search reports to its host, and how the found versions are grouped by song.
 * The pool search is replaced by one that waits, so each test decides when and in what order the
 * answers come. The shared host records the calls, and shown() reads the results that the panel
 * was given last.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { variant } from '../testing';
import type { PoolSearchResult } from '../track-downloads';
import { groupVariantsByTrack, isAnotherTrack, sharedPreview } from './variant-groups';

/** The searches that wait for the test to answer. */
const searches: { answer: (...results: PoolSearchResult[]) => void }[] = [];
// Vitest lifts this above the imports. That works because searches is touched only when a search
// is called, not when the mock is set up.
vi.mock('../search/search-pools', () => ({
  searchPoolsForTrack: ({ onPoolResult }: { onPoolResult: (result: PoolSearchResult) => void }) =>
    new Promise((resolve) => {
      // Entries stand in the order of the calls: searches[0] belongs to the first run of a test,
      // searches[1] to the second.
      searches.push({
        answer: (...results) => {
          // Each result is reported before the promise resolves, so the code under test sees
          // single answers first and the full list afterwards.
          for (const result of results) onPoolResult(result);
          resolve(results);
        },
      });
    }),
}));
/**
 * Loaded here, after searches has been created, and with the mock in place.
 */
const { runPoolSearch } = await import('./pool-search-run');

const result = (poolSlug: string, change: Partial<PoolSearchResult> = {}): PoolSearchResult => ({
  poolSlug,
  poolDisplayName: poolSlug,
  variants: [],
  ...change,
});
const found = result('zipdj', { variants: [variant('Drake', 'One')], matchConfidence: 'high' });
const failed = result('zipdj', { failure: { error: 'timed out' } });

const host = { onLoadingStart: vi.fn(), onLoadingComplete: vi.fn(), onLoadingError: vi.fn(), onSearchSettled: vi.fn() };
/**
 * Each run uses the surface 'wish:1', which makes a second run a newer search of the same panel.
 */
const run = (known: PoolSearchResult[] = []) => {
  const pools = [{ slug: 'zipdj', displayName: 'zipdj' }];
  const wanted = { artist: 'Drake', title: 'One' };
  return runPoolSearch({ surfaceId: 'wish:1', pools, wanted, epoch: 3, known, forceRefresh: false }, host);
};
const shown = () => host.onLoadingComplete.mock.calls.at(-1)?.[0];
// The array is emptied in place, as the mock holds on to this very one. Otherwise searches[0]
// would be a search of an earlier test.
beforeEach(() => {
  vi.clearAllMocks();
  searches.length = 0;
});

test('a search shows each answer as it comes, and never takes back what was found', async () => {
  const first = run();
  expect(host.onLoadingStart).toHaveBeenCalledOnce();
  // Even before an answer, the pool is listed through onLoadingComplete, marked as searching.
  expect(shown()).toMatchObject([{ poolSlug: 'zipdj', searching: true }]);
  searches[0]?.answer(found);
  await first;
  expect(host.onLoadingComplete).toHaveBeenLastCalledWith([found], 3);
  expect(host.onSearchSettled).toHaveBeenCalledWith({ found: true, foundPoolSlug: 'zipdj', confidence: 'high' });

  // The earlier result goes in as known. The failed answer ends the searching but leaves its
  // variants standing.
  const second = run([found]);
  searches[1]?.answer(failed);
  await second;
  expect(shown()).toMatchObject([{ variants: found.variants, searching: false }]);
});

test('a newer search of the same panel silences the one before', async () => {
  // Both start before either is answered. The newer one answers first, so the late failure of the
  // older would overwrite it if it still counted.
  const runs = [run(), run()];
  searches[1]?.answer(found);
  searches[0]?.answer(failed);
  await Promise.all(runs);
  expect(shown()).toEqual([found]);
  expect(host.onSearchSettled).toHaveBeenCalledOnce();
});

test('versions stand with their song, each once, and share a preview where they have but one', () => {
  const previewUrl = 'https://zipdj.example/1.mp3';
  const clean = { ...variant('Drake', 'One', 'Clean'), previewUrl };
  // Case and outer blanks do not matter, so 'drake ' with 'clean ' falls together with the first:
  // four versions of One become 3. The two without a version name differ in their last argument
  // and both stay.
  const groups = groupVariantsByTrack([
    clean,
    variant('drake ', 'one', 'clean '),
    variant('Drake', 'One', '', 1),
    variant('Drake', 'One', '', 2),
    { ...variant('Drake', 'One Dance', 'Clean', 3), previewUrl },
    { ...variant('Drake', 'One Dance', 'Dirty', 4), previewUrl: 'https://zipdj.example/2.mp3' },
  ]);
  expect(groups.map(({ title, variants }) => [title, variants.length])).toEqual([
    ['One', 3],
    ['One Dance', 2],
  ]);
  // In One a single version has a preview, which then serves the group. One Dance has two
  // different ones, so none is shared.
  expect(groups.map(sharedPreview)).toEqual([clean, undefined]);
  const [one = []] = [groups.slice(0, 1)];
  expect(isAnotherTrack(one, { artist: 'DRAKE', title: 'One ' })).toBe(false);
  expect(isAnotherTrack(one, { artist: 'Drake', title: 'One More' })).toBe(true);
  // More than one song among the results counts as another track, even though the wanted one is
  // there.
  expect(isAnotherTrack(groups, { artist: 'Drake', title: 'One' })).toBe(true);
});
