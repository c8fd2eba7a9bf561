/*
 * Defines the columns of the events table. Each column has a plain value and, where text alone is
 * not enough, a cell that draws it; the wording comes from the shared event texts. Before they are
 * returned, all visible columns are wrapped so that past events look faded, and a helper column
 * with the searchable text of a row is put in front.
 */
import Chip from '@mui/material/Chip';
import { createSearchHelperColumn, type TableColumn } from '../../kit/table/columns';
import { compareNumeric } from '../../kit/table/sorting';
import { TwoLines } from '../../kit/values/two-lines';
import type { Text } from '../../locales/use-text';
import type { BrivoraEvent } from '../brivora-records';
import { ContactAvatar } from '../contact-avatar';
import {
  contactDisplayName,
  formatEventDate,
  formatEventTimeRange,
  isPastEvent,
  joined,
  primaryVenue,
  wordChip,
} from '../event-texts';
import { eventTrackCount } from './event-filter';

type Column = TableColumn<BrivoraEvent>;

/**
 * Headings and words are fixed in the language of the given text function, so the columns have to
 * be built anew when it changes.
 */
export function eventTableColumns(text: Text): Column[] {
  const columns: Column[] = [
    {
      id: 'eventName',
      header: text('events.event'),
      size: 230,
      minSize: 120,
      value: ({ eventName }) => eventName?.trim() || text('untitled'),
    },
    {
      id: 'contact',
      header: text('events.contact'),
      size: 200,
      minSize: 140,
      value: ({ contact }) => contactDisplayName(contact),
      // The dash appears when there is neither a name nor an email. A contact with only an email
      // still gets its avatar, with an empty first line.
      cell: ({ contact }) => {
        const name = contactDisplayName(contact);
        if (!contact || !(name || contact.email)) return '—';
        return (
          <span className="contact">
            <ContactAvatar contact={contact} />
            <TwoLines first={name} second={contact.email} />
          </span>
        );
      },
    },
    {
      id: 'eventType',
      header: text('events.type'),
      size: 110,
      minSize: 90,
      value: ({ eventType }) => wordChip(eventType, text).label,
      // An event without a type gets no chip. A type that the app does not know still gets one,
      // with its words made readable.
      cell: ({ eventType }) => eventType && <Chip size="small" variant="outlined" {...wordChip(eventType, text)} />,
    },
    {
      id: 'eventDate',
      header: text('events.date'),
      // As much as the times of an evening take.
      size: 150,
      minSize: 150,
      // Moments written this way stand in the order of their texts.
      value: ({ eventDate }) => eventDate,
      // The times are shown only when both start and end are there. One alone leaves the second
      // line empty.
      cell: ({ eventDate, eventTime, endTime }) => (
        <TwoLines
          first={formatEventDate(eventDate)}
          second={eventTime && endTime && formatEventTimeRange(eventTime, endTime)}
        />
      ),
    },
    {
      id: 'venue',
      header: text('events.venue'),
      size: 200,
      minSize: 120,
      // Takes the first venue only. The search text below covers the others too.
      value: ({ venues }) => joined(', ', primaryVenue(venues).name, primaryVenue(venues).location),
      cell: ({ venues }) => <TwoLines first={primaryVenue(venues).name} second={primaryVenue(venues).location} />,
    },
    countColumn('guestCount', text('events.guests'), 80, ({ guestCount }) => guestCount ?? 0),
    countColumn('tracks', text('events.tracks'), 80, eventTrackCount),
    countColumn('timelineItems', text('events.timeline'), 90, ({ stats }) => stats?.timelineItemCount ?? 0),
  ];
  // The helper column is not wrapped by fadedWhenPast: it carries text to search in, not something
  // to fade.
  return [createSearchHelperColumn((event) => searchText(event, text)), ...columns.map(fadedWhenPast)];
}

const countColumn = (id: string, header: string, size: number, value: (event: BrivoraEvent) => number): Column => ({
  id,
  header,
  size,
  // As much as its heading takes.
  minSize: 77,
  align: 'end',
  sort: compareNumeric,
  value,
  // Zero is drawn as a dash, while value stays 0 and keeps its place in the numeric sort.
  cell: (event) => value(event) || '—',
});

const fadedWhenPast = (column: Column): Column => ({
  ...column,
  // Falls back to the plain value for columns without a cell, such as the event's name. Without
  // that, wrapping would leave them blank. The class "past" gets its look from the styles around
  // the table.
  cell: (event, row) => {
    const content = column.cell ? column.cell(event, row) : column.value?.(event);
    return isPastEvent(event) ? <span className="past">{content}</span> : content;
  },
});

/**
 * Holds the type and date as the table words them, so a search for what is on screen finds the
 * row. Empty parts are dropped by joined, and all venues count.
 */
function searchText({ eventName, contact, eventType, eventDate, status, venues }: BrivoraEvent, text: Text): string {
  return joined(
    ' ',
    eventName,
    contact?.firstName,
    contact?.lastName,
    contact?.email,
    wordChip(eventType, text).label,
    formatEventDate(eventDate),
    status,
    ...(venues ?? []).flatMap(({ name, city, state }) => [name, city, state]),
  );
}
