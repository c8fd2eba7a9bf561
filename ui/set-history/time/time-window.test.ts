/*
 * Checks where a window of history begins when the clock stands at a given local time.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { rangeToWindow, type SetHistoryRange } from './time-window';

afterEach(() => vi.useRealTimers());

// Three months before 31 May is 31 February, which runs over into March: to the 3rd in 2023, to
// the 2nd in the leap year 2024.
test.each<[range: SetHistoryRange, now: string, start: string]>([
  ['30d', '2024-03-15 21:30', '2024-02-14 21:30'],
  ['3m', '2023-05-31 08:00', '2023-03-03 08:00'],
  ['3m', '2024-05-31 08:00', '2024-03-02 08:00'],
  ['6m', '2024-03-15 21:30', '2023-09-15 21:30'],
  ['1y', '2024-02-29 12:00', '2023-03-01 12:00'],
])('%s before %s is %s', (range, now, start) => {
  vi.useFakeTimers({ now: new Date(now) });
  expect(rangeToWindow(range)).toEqual({ start: new Date(start), end: new Date(now) });
});
