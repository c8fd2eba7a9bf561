/*
 * Runs a RecipeBuilderRun from its first picture to its preview, with the cloud mocked and the
 * main process answered by stubs, and then looks at the shared store. The tests can share that
 * store because the constructor of a run resets it. The last cases leave the run out and check how
 * a clicked row is matched with found songs.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { PreviewValidationResult, StageCapture } from '../../../../common/dj-pool-authoring';
import { answerFrom, variant } from '../../testing';
import * as cloud from '../recipe-cloud';
import { RecipeBuilderRun, useRecipeBuilder } from './recipe-builder';
import { isAmong, signatureOf } from './signature-match';

vi.mock('../recipe-cloud', () => ({ authorRecipeVision: vi.fn(), promoteRecipe: vi.fn() }));

const pool = { slug: 'zipdj', displayName: 'ZIPDJ', homepageUrl: 'https://www.zipdj.example/' };
const stats = { rowCount: 2, trackCount: 2, titleFilledRatio: 1, artistFilledRatio: 1, distinctTitleRatio: 1 };
const found: PreviewValidationResult = {
  variants: [variant('Ada', 'Rain', 'Clean', 0), variant('Ada', 'Snow', 'Clean', 1)],
  ok: true,
  verdict: 'verified',
  stats,
  failedAssertions: [],
};

beforeEach(() => {
  // The limit on the test search can then pass without real waiting.
  vi.useFakeTimers();
  vi.mocked(cloud.authorRecipeVision).mockResolvedValue({ id: 7, selectors: {}, extractionSchema: {} });
  vi.mocked(cloud.promoteRecipe).mockResolvedValue();
});
afterEach(() => {
  vi.useRealTimers();
  // Clears the recorded calls; otherwise the promotion of the first test would break
  // `not.toHaveBeenCalled` in the second.
  vi.clearAllMocks();
});

/**
 * The capture stub echoes its stage, so the four pictures succeed and just the test search differs
 * between tests.
 */
function build(validate: () => PreviewValidationResult | Promise<PreviewValidationResult>) {
  answerFrom({
    'dj:pools:builder:capture-stage': ({ stage }) => ({ stage }) as StageCapture,
    'dj:pools:builder:validate-preview': validate,
  });
  return new RecipeBuilderRun(pool, new AbortController().signal).start();
}

it('makes a recipe that finds songs the one that everybody searches by', async () => {
  await build(() => found);
  expect(useRecipeBuilder.getState()).toMatchObject({ phase: 'preview', result: found, needsHelp: undefined });
  expect(cloud.promoteRecipe).toHaveBeenCalledWith('zipdj', 7);
});

it('takes a test search that does not end for no proof', async () => {
  const isDone = build(() => new Promise(() => {}));
  // 80 seconds lie beyond the 75 that the run waits. The async form also lets promises settle on
  // the way, without which the timer would not have been set yet.
  await vi.advanceTimersByTimeAsync(80_000);
  await isDone;
  expect(useRecipeBuilder.getState()).toMatchObject({
    phase: 'preview',
    result: { ok: false, verdict: 'unverifiable' },
  });
  expect(cloud.promoteRecipe).not.toHaveBeenCalled();
});

it('tells when the recipe could not be made the one of all', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.mocked(cloud.promoteRecipe).mockRejectedValue(new Error('Busy'));
  await build(() => found);
  // The run does not await the promotion, so its failure may arrive after `build` has ended.
  await expect.poll(() => useRecipeBuilder.getState().promotionFailure).toEqual({ error: 'Busy' });
});

it.each([
  ['BEYONCÉ &amp; Ada feat. Otis', 'Déjà Vu', true],
  ['Мара Лис', 'Белая ночь', true],
  ['Somebody Else', 'Another One', false],
])('finds "%s - %s" in the row that the user has pointed at: %s', (artist, title, isThere) => {
  // In the false case the row holds "Ada" and "Rain", a different song from the one looked for.
  const outerHTML = `<tr><td>${isThere ? artist : 'Ada'}</td><td><b>${isThere ? title : 'Rain'}</b></td></tr>`;
  const signature = signatureOf({ candidateRow: { outerHTML, cssPath: '' }, target: null });
  // The found artist is spelled differently on purpose: "BEYONCÉ &amp; Ada feat. Otis" in the row
  // has to match "beyonce & ada feat. otis".
  expect(isAmong(signature, [{ artist: artist.toLowerCase().replace('é', 'e').replace('&amp;', '&'), title }])).toBe(
    isThere,
  );
});
