/*
 * Checks how moments are written in a time zone: the choice of the zone, day headings, ranges and
 * the fallback for an unknown zone. The moments are given in UTC, so what is expected follows from
 * the zone that is passed along.
 */
import { expect, test, vi } from 'vitest';
import { systemTimeZone } from '../../config/user-preferences';
import { formatDayHeading, formatZoneRange, formatZoneTime, formatZoneTimeWithName, pickTimeZone } from './zone-time';

const at = (time: string) => new Date(`${time}Z`);

test('a time is shown where the venue is, else at home', () => {
  expect(pickTimeZone('Europe/Paris', 'Asia/Tokyo')).toBe('Europe/Paris');
  expect([pickTimeZone('', 'Asia/Tokyo'), pickTimeZone(null, 'Asia/Tokyo')]).toEqual(['Asia/Tokyo', 'Asia/Tokyo']);
});

// 2:30 in UTC is still 21:30 of the day before in New York, and 20:00 is already 5:00 of the next
// day in Tokyo. The 12th ends in 2 but takes "th", as the teens do.
test.each([
  ['2024-03-02T02:30', 'America/New_York', 'March 1st, 2024 (2024-03-01)'],
  ['2024-03-02T02:30', 'UTC', 'March 2nd, 2024 (2024-03-02)'],
  ['2024-12-12T12:00', 'UTC', 'December 12th, 2024 (2024-12-12)'],
  ['2024-12-22T20:00', 'Asia/Tokyo', 'December 23rd, 2024 (2024-12-23)'],
])('%s in %s is the day %s', (time, zone, heading) => {
  expect(formatDayHeading(at(time), zone)).toBe(heading);
});

test.each([
  ['2024-03-01T12:00', '1er mars 2024 (2024-03-01)'],
  ['2024-08-12T12:00', '12 août 2024 (2024-08-12)'],
])('%s is the day %s in a French window', (time, heading) => {
  // Formatters are kept by locale, so the English month names made in the tests above are not used
  // again here.
  vi.stubGlobal('document', { documentElement: { lang: 'fr' } });
  expect(formatDayHeading(at(time), 'UTC')).toBe(heading);
  expect(formatZoneTime(at('2024-03-01T21:05'), 'UTC')).toBe('21:05');
  vi.unstubAllGlobals();
});

test('a set tells its day once, and both when it goes on past midnight', () => {
  // Counting the year counts the dates. Paris is two hours ahead in May, so the first set ends at
  // 23:30 and the second at 0:30 of the next day.
  const yearsIn = (start: string, end: string) => formatZoneRange(at(start), at(end), 'Europe/Paris').match(/2024/g);
  expect(yearsIn('2024-05-04T19:00', '2024-05-04T21:30')).toHaveLength(1);
  expect(yearsIn('2024-05-04T21:30', '2024-05-04T22:30')).toHaveLength(2);
});

test('a set names both of its zones when the clocks change in it', () => {
  // Paris goes from GMT+2 back to GMT+1 at 1:00 UTC that night. A start at 0:30 lies before the
  // change and is named with its own zone; one at 1:10 shares the zone of the end, which is then
  // named once.
  const zonesOf = (start: string) => formatZoneRange(at(start), at('2024-10-27T01:30'), 'Europe/Paris').match(/GMT/g);
  expect(zonesOf('2024-10-27T00:30')).toHaveLength(2);
  expect(zonesOf('2024-10-27T01:10')).toHaveLength(1);
});

test('an unknown zone is that of this computer, without a name', () => {
  const time = at('2024-05-04T21:05');
  expect(formatZoneTimeWithName(time, 'Nowhere/Land')).toBe(formatZoneTime(time, systemTimeZone()));
});
