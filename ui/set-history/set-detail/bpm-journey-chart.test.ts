/*
 * Checks tempoScale on a wide and a narrow set.
 */
import { expect, test } from 'vitest';
import { tempoScale } from './bpm-journey-chart';

test('the scale of a set ends a little beyond its tempos, and marks each number once', () => {
  expect(tempoScale([100.4, 128.2])).toEqual({ min: 96, max: 137, ticks: [100, 107, 115, 122, 129] });
  // The steps round to 126, 126, 127, 127, 127, so two ticks remain.
  expect(tempoScale([126, 127])).toEqual({ min: 122, max: 135, ticks: [126, 127] });
});
