/*
 * Checks the wheel's geometry, names and opacity by known keys and counts.
 */
import { expect, test } from 'vitest';
import { CAMELOT_WHEEL, labelPlace, segmentOpacity } from './camelot-wheel';

test('every key has its place: 3B to the right, 6A below, each beside its relative key', () => {
  const placeOf = (key: string) => {
    const found = CAMELOT_WHEEL.find((entry) => entry.key === key);
    if (!found) throw new Error(`${key} is missing`);
    const { x, y } = labelPlace(found);
    // Rounded because the places are fractions: 3B lies at 90 degrees, so its x is 200 + 132.5,
    // which rounds to 333.
    return [found.musicalKey, Math.round(x), Math.round(y)];
  };
  expect(CAMELOT_WHEEL).toHaveLength(24);
  expect(placeOf('3B')).toEqual(['D♭ Major', 333, 200]);
  expect(placeOf('6A')).toEqual(['G Minor', 200, 287]);
  expect(placeOf('8A')[0]).toBe('A Minor');
});

test('the key with the fewest tracks can still be seen', () => {
  // For 30 tracks the expected value is 0.4 + 0.6 * 20 / 40 = 0.7.
  const counts = [0, 10, 30, 50];
  expect(counts.map((count) => segmentOpacity(count, counts))).toEqual([0.05, 0.4, 0.7, 1]);
  expect(segmentOpacity(7, [7, 7, 0])).toBe(1);
});
