/*
 * Decides which events a filter leaves in the list, and how many it is about. Both functions ask
 * the same table of conditions, but only filterEvents looks at the hidden ids, so a count can
 * exceed the rows.
 */
import type { BrivoraEvent } from '../brivora-records';
import { isPastEvent } from '../event-texts';

export type EventFilter = 'all' | 'upcoming' | 'no-music' | 'has-music' | 'hidden';

/**
 * Missing stats or figures count as zero, so such an event has no music.
 */
export const eventTrackCount = ({ stats }: BrivoraEvent): number =>
  (stats?.totalTracks ?? 0) + (stats?.bucketSongCount ?? 0);

const IN_FILTER: Record<EventFilter, (event: BrivoraEvent, now: number) => boolean> = {
  all: () => true,
  // Being hidden is settled in filterEvents. Here everything passes, so the count for 'hidden' is
  // that of all events.
  hidden: () => true,
  upcoming: (event, now) => !isPastEvent(event, now),
  'no-music': (event, now) => !isPastEvent(event, now) && eventTrackCount(event) === 0,
  'has-music': (event) => eventTrackCount(event) > 0,
};

/** Hidden events are seen among themselves only. */
export function filterEvents(
  events: readonly BrivoraEvent[],
  filter: EventFilter,
  hiddenIds: readonly string[],
  now = Date.now(),
): BrivoraEvent[] {
  // Both sides must agree: a hidden event passes only under 'hidden', any other only under the
  // other filters.
  return events.filter(
    (event) => hiddenIds.includes(event.id) === (filter === 'hidden') && IN_FILTER[filter](event, now),
  );
}

/** How many events a filter is about, hidden ones too. */
export const countEvents = (events: readonly BrivoraEvent[], filter: EventFilter, now = Date.now()): number =>
  events.filter((event) => IN_FILTER[filter](event, now)).length;
