/*
 * Checks the three wordings of an age side by side, as message keys with their counts, against a
 * clock that is held still.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Wording } from '../../locales/use-text';
import { absence, lastPlayedAge, trackAge } from './relative-age';

const NOW = new Date('2024-06-01T12:00:00Z');
const daysAgo = (days: number) => new Date(NOW.getTime() - days * 86_400_000);
const short = ([key, values]: Wording) => (values ? `${key} ${values.count}` : key);

beforeEach(() => void vi.useFakeTimers({ now: NOW }));
afterEach(() => vi.useRealTimers());

// After 10 days only the track age counts in weeks, 10 / 7 rounded to 1. After 45 days all three
// count months, 1.5 rounded to 2. A date to come counts as 0 days.
test.each([
  [0.2, 'age.today', 'age.days 0', 'age.today'],
  [3, 'age.days 3', 'age.days 3', 'age.days 3'],
  [10, 'age.weeks 1', 'age.days 10', 'age.days 10'],
  [45, 'age.months 2', 'age.months 2', 'age.months 2'],
  [400, 'age.years 1.1', 'age.years 1.1', 'age.years 1.1'],
  [-1, 'age.today', 'age.days 0', 'age.today'],
])('%d days ago', (days, ...ages) => {
  const date = daysAgo(days);
  expect([trackAge(date), absence(date), lastPlayedAge(date)].map(short)).toEqual(ages);
});

test('what was never played has no age', () => {
  expect([trackAge(undefined), absence(null), lastPlayedAge(null)].map(short)).toEqual([
    'age.none',
    'age.none',
    'age.never',
  ]);
});
