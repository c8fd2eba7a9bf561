import { expect, test } from 'vitest';
import { formatDayHeading, formatZoneRange, formatZoneTimeWithName, pickTimeZone } from './zone-time';

const at = (time: string) => new Date(`${time}Z`);
/** Some locales part the time and "PM" by a blank that does not break. */
const plain = (text: string) => text.replaceAll('\u202f', ' ');

test('a time is shown where the venue is, else at home', () => {
  expect(pickTimeZone('Europe/Paris', 'Asia/Tokyo')).toBe('Europe/Paris');
  expect([pickTimeZone('', 'Asia/Tokyo'), pickTimeZone(null, 'Asia/Tokyo')]).toEqual(['Asia/Tokyo', 'Asia/Tokyo']);
});

test.each([
  ['2024-03-02T02:30', 'America/New_York', 'March 1st, 2024 (2024-03-01)'],
  ['2024-03-02T02:30', 'UTC', 'March 2nd, 2024 (2024-03-02)'],
  ['2024-12-12T12:00', 'UTC', 'December 12th, 2024 (2024-12-12)'],
  ['2024-12-22T20:00', 'Asia/Tokyo', 'December 23rd, 2024 (2024-12-23)'],
])('%s in %s is the day %s', (time, zone, heading) => {
  expect(formatDayHeading(at(time), zone)).toBe(heading);
});

test('a set tells its day once, and both when it goes on past midnight', () => {
  expect(plain(formatZoneRange(at('2024-05-04T19:00'), at('2024-05-04T21:30'), 'Europe/Paris'))).toBe(
    'May 4, 2024, 9:00 PM – 11:30 PM GMT+2',
  );
  // The clocks go forward in this night.
  expect(plain(formatZoneRange(at('2024-03-30T22:10'), at('2024-03-31T01:40'), 'Europe/Paris'))).toBe(
    'Mar 30, 2024, 11:10 PM – Mar 31, 2024, 3:40 AM GMT+2',
  );
});

test('an unknown zone is that of this computer, without a name', () => {
  const time = new Date(2024, 4, 4, 21, 5);
  expect(plain(formatZoneTimeWithName(time, 'Nowhere/Land'))).toBe('9:05 PM');
});
