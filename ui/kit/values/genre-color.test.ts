/*
 * Pins exact hues, so a changed hash shows: 'abc' hashes to 96354, which modulo 360 is 234.
 */
import { expect, test } from 'vitest';
import { genreColor } from './genre-color';

test('a genre has the same colour in every version', () => {
  expect(['', 'abc', 'Hip-Hop'].map(genreColor)).toEqual([
    'hsl(0, 60%, 58%)',
    'hsl(234, 60%, 58%)',
    'hsl(197, 60%, 58%)',
  ]);
});
