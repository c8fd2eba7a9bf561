/*
 * Checks that colours are matched by value, whatever their case or length, and that foreign ones
 * are kept.
 */
import { expect, test } from 'vitest';
import { nextUnusedCueColor, takenCueColors } from './marker-colors';

test('colours in use are known however a DJ program writes them', () => {
  const cues = [{ color: '#cc0000' }, { color: '#c40' }, {}, { color: '#123456' }];
  // The first two colours of the list are taken, so the third is next.
  expect(nextUnusedCueColor(cues)).toBe('#CC8800');
  expect(takenCueColors(cues)).toEqual(['#CC0000', '#CC4400', '#123456']);
});
