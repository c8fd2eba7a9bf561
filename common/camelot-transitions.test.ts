import { expect, it } from 'vitest';
import { classifyCamelotTransition } from './camelot-transitions';

it.each([
  ['8A', '8A', 'perfect_match'],
  ['12A', '1A', 'energy_raise'],
  ['1A', '12A', 'energy_drop'],
  ['8A', '3A', 'energy_boost'],
  ['8A', '1A', 'energy_cut'],
  ['8A', '10A', 'out_of_key'],
  ['Am', 'C', 'mood_lift'],
  ['8B', '8A', 'mood_drop'],
  ['8A', '9B', 'diagonal'],
  ['8A', '7B', 'diagonal'],
  ['8A', '10B', 'out_of_key'],
  [' 08a', 'A Minor ', 'perfect_match'],
  ['8A', 'a minor', 'unknown'],
  ['0A', '13B', 'unknown'],
  ['', null, 'unknown'],
])('takes the change from "%s" to "%s" for %s', (from, to, kind) => {
  expect(classifyCamelotTransition(from, to)).toBe(kind);
});
