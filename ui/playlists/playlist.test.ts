/*
 * Checks how a credit splits into names: a comma parts them only with white space after it.
 */
import { expect, test } from 'vitest';
import { splitArtists } from './playlist';

test.each([
  ['Ada, Bo & Cy feat. Dee', ['Ada', 'Bo', 'Cy', 'Dee']],
  ['Ada,Bo', ['Ada,Bo']],
  ['Ada FT. Bo&Cy', ['Ada', 'Bo&Cy']],
  [' ', ['Unknown Artist']],
  [undefined, ['Unknown Artist']],
])('the credit %j names %j', (credit, names) => expect(splitArtists(credit)).toEqual(names));
