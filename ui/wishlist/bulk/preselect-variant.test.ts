/*
 * Checks which found titles count as the wanted song: near misses such as a plural or another
 * numeral are refused, while guests, punctuation, case and version notes do not matter.
 */
import { expect, it } from 'vitest';
import type { PoolSearchVariant } from '../../../common/dj-pool-recipes';
import { preselectBulkVariant } from './preselect-variant';

it.each([
  ['Girl', 'Girls', false],
  ['Higher Love', 'Higher Level', false],
  ['Interlude I', 'Interlude II (Clean)', false],
  ["Don't Go", 'DONT GO (Intro - Dirty)', true],
  ['Northbound', 'Northbound ft. Kilo Marsh', true],
  ['Slow Signal (Tideline Remix)', 'Slow Signal - Tideline Remix', true],
  ['Белая ночь', 'Белая Ночь (Clean)', true],
])('proposes for "%s" "%s": %s', (title, found, isProposed) => {
  const variants = [{ title: found } as PoolSearchVariant];
  const results = [{ poolSlug: 'zipdj', poolDisplayName: 'ZIPDJ', variants, matchConfidence: 'high' as const }];
  // Without genre or rules and with a "high" match, only the comparison of names can decide.
  expect(preselectBulkVariant({ title, genre: null }, results, []) !== undefined).toBe(isProposed);
});
