/*
 * Boils search variants down to counts and ratios with computeFieldStats, which evaluateResults
 * then turns into a verdict with the names of the checks that failed. Apart from that path,
 * classifyEmptyPreview picks a reason for an empty preview from signs of the page.
 */
import type { EmptyReason, FieldStats, ResultsAssertion, ResultsEvaluation } from '../../../common/dj-pool-authoring';
import type { PoolSearchVariant } from '../../../common/dj-pool-recipes';
import { isLoginUrl } from '../catalogue/login-address';

const isFilled = (text: unknown) => typeof text === 'string' && text.trim() !== '';

export function computeFieldStats(variants: PoolSearchVariant[]): FieldStats {
  const rowCount = variants.length;
  // Variants with the same rowIndex are one track: rows 0, 0 and 1 give a rowCount of 3 and a
  // trackCount of 2.
  const trackCount = new Set(variants.map(({ rowIndex }) => rowIndex)).size;
  const titles = variants.map(({ title }) => title).filter(isFilled);
  const artists = variants.filter(({ artist }) => isFilled(artist));
  const distinctTitles = new Set(titles.map((title) => title.trim()));
  // Dividing by at least 1 gives empty input ratios of 0 instead of NaN.
  return {
    rowCount,
    trackCount,
    titleFilledRatio: titles.length / (rowCount || 1),
    artistFilledRatio: artists.length / (rowCount || 1),
    distinctTitleRatio: distinctTitles.size / (trackCount || 1),
  };
}

/** Whether these look like the songs of a list, or like something else of the page. */
export function evaluateResults(stats: FieldStats): ResultsEvaluation {
  const hard: [ResultsAssertion, boolean][] = [
    ['rowCount', stats.trackCount >= 2],
    ['titleFilledRatio', stats.titleFilledRatio >= 0.8],
    ['distinctTitleRatio', stats.distinctTitleRatio >= 0.5],
  ];
  const failedAssertions = hard.filter(([, holds]) => !holds).map(([name]) => name);
  if (failedAssertions.length > 0) return { verdict: 'unverifiable', stats, failedAssertions };
  // Reached only once the hard checks hold, so missing artists alone lower the verdict no further
  // than partial.
  if (stats.artistFilledRatio < 0.8) return { verdict: 'partial', stats, failedAssertions: ['artistFilledRatio'] };
  return { verdict: 'verified', stats, failedAssertions };
}

interface EmptyPage {
  currentUrl: string;
  signedOutProbe: boolean;
  captchaFresh: boolean;
  hasResultsContainer: boolean;
}

export function classifyEmptyPreview(page: EmptyPage): EmptyReason {
  // The first sign that applies wins, so a challenge outranks a login address.
  if (page.captchaFresh) return 'challenge';
  if (isLoginUrl(page.currentUrl)) return 'wrong-page';
  if (page.signedOutProbe) return 'signed-out';
  return page.hasResultsContainer ? 'clean-empty' : 'wrong-page';
}
