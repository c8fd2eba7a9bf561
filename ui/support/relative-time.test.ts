/*
 * Checks the limits between the units of formatRelativeTime against a fixed now. The text function
 * merely joins the key and its values, so no translations are involved.
 */
import { expect, test } from 'vitest';
import { formatRelativeTime } from './relative-time';

const NOW = Date.parse('2027-06-08T12:00:00Z');
const text = (key: string, values = {}) => [key, ...Object.values(values)].join(' ');

test.each([
  ['2027-06-08T11:59:30Z', 'support.just-now'],
  ['2027-06-08T11:01:00Z', 'support.minutes-ago 59'],
  ['2027-06-08T11:00:00Z', 'support.hours-ago 1'],
  ['2027-06-02T11:00:00Z', 'support.days-ago 6'],
  ['2027-06-01T12:00:00Z', '6/1/2027'],
])('%s is told as "%s"', (date, told) => expect(formatRelativeTime(date, text, NOW)).toBe(told));
