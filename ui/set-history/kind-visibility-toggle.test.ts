/*
 * Replays rows of clicks through the toggle's rule, starting from gigs alone, and compares the
 * kinds that the store derives from the outcome.
 */
import { expect, test } from 'vitest';
import { visibilityAfterClick } from './kind-visibility-toggle';
import { kindsFromVisibility } from './set-history-store';

const GIG = { gig: true, prep: false, other: false };

test.each<[clicks: Parameters<typeof visibilityAfterClick>[1][], kinds: string]>([
  [[], 'gig'],
  [['all', 'gig'], 'gig'],
  [['gig'], 'gig, prep, unknown'],
  [['prep'], 'prep'],
  [['prep', 'prep'], 'gig, prep, unknown'],
])('after %j on the kinds, sets of %s count', (clicks, kinds) => {
  // An empty row leaves GIG itself, since reduce then returns its start value.
  expect(kindsFromVisibility(clicks.reduce(visibilityAfterClick, GIG)).join(', ')).toBe(kinds);
});

test('of two kinds that count, the clicked one stays', () => {
  expect(visibilityAfterClick({ gig: true, prep: true, other: false }, 'gig')).toEqual(GIG);
});
