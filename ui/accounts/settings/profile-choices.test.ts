/*
 * Checks that known kinds take the suggested spelling, unknown ones get capitals, and repeats that
 * differ only in case collapse into one.
 */
import { expect, test } from 'vitest';
import { normalizeDjTypes } from './profile-choices';

test.each([
  [['deep house'], ['Deep House']],
  [['my own style'], ['My Own Style']],
  [
    ['House', 'Techno', 'house'],
    ['House', 'Techno'],
  ],
  [
    ['edm', 'drum & bass'],
    ['EDM', 'Drum & Bass'],
  ],
])('%o becomes %o', (typed, kept) => expect(normalizeDjTypes(typed)).toEqual(kept));
