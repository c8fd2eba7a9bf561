/*
 * Runs each filter over four events set around one fixed moment, and checks both the ids that are
 * left and the number that is counted.
 */
import { expect, test } from 'vitest';
import type { BrivoraEvent } from '../brivora-records';
import { countEvents, type EventFilter, filterEvents } from './event-filter';

const NOW = Date.parse('2027-06-05T12:00:00Z');
const event = (id: string, eventDate: string, songs: number): BrivoraEvent => ({
  id,
  eventName: id,
  eventDate,
  stats: { bucketSongCount: songs },
});
/**
 * The event 'hidden' has no songs and is still to come, which is why 'no-music' leaves one event
 * but counts two.
 */
const EVENTS = [
  event('played', '2027-06-05T11:59:00Z', 4),
  event('tonight', '2027-06-05T20:00:00Z', 0),
  event('next', '2027-06-12T20:00:00Z', 3),
  event('hidden', '2027-06-13T20:00:00Z', 0),
];

test.each<[EventFilter, string[], number]>([
  ['all', ['played', 'tonight', 'next'], 4],
  ['upcoming', ['tonight', 'next'], 3],
  ['no-music', ['tonight'], 2],
  ['has-music', ['played', 'next'], 2],
  ['hidden', ['hidden'], 4],
])('the filter %s leaves %j, and counts hidden events too', (filter, ids, count) => {
  // The id 'gone' belongs to no event and must change nothing.
  expect(filterEvents(EVENTS, filter, ['hidden', 'gone'], NOW).map(({ id }) => id)).toEqual(ids);
  expect(countEvents(EVENTS, filter, NOW)).toBe(count);
});
