/*
 * Pins down what `toSearchText` folds together and what it keeps apart.
 */
import { expect, it } from 'vitest';
import { toSearchText } from './search-text';

// In the last row NFD splits both Й and が, but only marks from U+0300 to U+036F are dropped: the
// breve goes, U+3099 stays.
it.each([
  ['Café del Mar', 'cafe del mar'],
  ['Cafe\u0301', 'cafe'],
  ['Don’t Stop ‘Til', 'dont stop til'],
  ["Don't", 'dont'],
  ['Kølsch', 'kolsch'],
  ['TRENTEMØLLER & ÆTHER', 'trentemoller & aether'],
  ['Straße İstanbul', 'strasse istanbul'],
  ['Йога 演歌 が', 'иога 演歌 \u304b\u3099'],
])('%s is searched as %s', (text, expected) => {
  expect(toSearchText(text)).toBe(expected);
});
