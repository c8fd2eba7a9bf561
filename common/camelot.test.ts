import { expect, it } from 'vitest';
import { camelotKeyColor, KEY_TO_CAMELOT, normalizeKeyToCamelot, pitchClassToCamelot, toCamelotKey } from './camelot';

it.each([
  [' Am ', '8A', '#D85CC8'],
  ['F♯ Minor', '11A', '#5CB8E5'],
  ['E♭', '5B', '#F5B85C'],
  ['12B', '12B', '#5DD9D2'],
  ['13A', '13A', '#999999'],
  ['8a', '8a', '#999999'],
  ['A minor', 'A minor', '#999999'],
  [undefined, '', '#999999'],
])('shows the key "%s" as "%s" in %s', (written, code, color) => {
  expect(toCamelotKey(written)).toBe(code);
  expect(camelotKeyColor(code)).toBe(color);
});

it.each([
  ['08a', '8A'],
  ['F♯m', '11A'],
  ['12B', '12B'],
  ['13A', null],
  ['8C', null],
  ['H minor', null],
  [null, null],
])('writes the key "%s" as %s', (key, code) => {
  expect(normalizeKeyToCamelot(key)).toBe(code);
});

it('knows the same key by its pitch class', () => {
  const keys = ['C', 'Cm', 'D♭', 'C#m', 'D', 'Dm', 'Eb', 'Ebm', 'E', 'Em', 'F', 'Fm'];
  const more = ['F#', 'F#m', 'G', 'Gm', 'Ab', 'Abm', 'A', 'Am', 'Bb', 'Bbm', 'B', 'Bm'];
  for (const [place, key] of [...keys, ...more].entries()) {
    expect(pitchClassToCamelot(Math.floor(place / 2), place % 2 === 0 ? 1 : 0)).toBe(KEY_TO_CAMELOT.get(key));
  }
  expect([pitchClassToCamelot(12, 1), pitchClassToCamelot(-1, 1), pitchClassToCamelot(3, 2)]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});
