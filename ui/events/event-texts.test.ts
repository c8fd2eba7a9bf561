/*
 * Checks the formatting of event dates and the moment from which an event is past, in a zone far
 * west and one far east of UTC. A bare day has to stay the same day in both, while an event with a
 * time is past once that moment has gone by.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { formatEventDate, isPastEvent } from './event-texts';

afterAll(() => void vi.unstubAllEnvs());

test.each(['Pacific/Honolulu', 'Pacific/Auckland'])(
  'a day without a time is the same and lasts until midnight in %s',
  (zone) => {
    vi.stubEnv('TZ', zone);
    for (const eventDate of ['2027-05-03', '2027-05-03T00:00:00.000Z', '2027-05-03T00:00:00+00:00']) {
      expect(formatEventDate(eventDate)).toBe('May 3, 2027');
      expect(isPastEvent({ eventDate }, new Date(2027, 4, 3, 23, 59).getTime())).toBe(false);
      expect(isPastEvent({ eventDate }, new Date(2027, 4, 4, 0, 1).getTime())).toBe(true);
    }
    expect(isPastEvent({ eventDate: '2027-05-03T18:00:00Z' }, Date.parse('2027-05-03T18:01:00Z'))).toBe(true);
  },
);
