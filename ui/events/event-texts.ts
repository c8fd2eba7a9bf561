import type { ChipProps } from '@mui/material/Chip';
import { dateLocale } from '../locales/date-locale';
import type { MessageKey } from '../locales/locale';
import type { Text } from '../locales/use-text';
import type { BrivoraContact, BrivoraEvent, BrivoraTimelineItem, BrivoraVenue } from './brivora-records';

type Written = string | null | undefined;

const DAY = { month: 'short', day: 'numeric', year: 'numeric' } as const;
const LONG_DAY = { weekday: 'long', month: 'long', day: 'numeric', year: 'numeric' } as const;
const TIME = { hour: 'numeric', minute: '2-digit' } as const;

export const formatEventDate = (date: Written): string => formatDay(date, DAY);
export const formatEventDateLong = (date: Written): string => formatDay(date, LONG_DAY);

function formatDay(date: Written, format: Intl.DateTimeFormatOptions): string {
  return date && isDate(date) ? toMoment(date).toLocaleDateString(dateLocale(), format) : (date ?? '');
}

/** The service writes a day as its midnight in UTC. West of there that is the evening before. */
const WHOLE_DAY = /^(\d{4}-\d\d-\d\d)(T00:00(:00(\.0+)?)?(Z|[+-]00:?00))?$/;

/** The day that the service means is the same one everywhere. */
function toMoment(date: string): Date {
  const [, day] = WHOLE_DAY.exec(date) ?? [];
  return new Date(day ? `${day}T00:00` : date);
}

/** Some events have a time as somebody wrote it, such as "18:30". */
function formatEventTime(time: Written): string {
  return time && isDate(time) ? new Date(time).toLocaleTimeString(dateLocale(), TIME) : (time ?? '');
}

export const formatEventTimeRange = (start: Written, end: Written): string =>
  joined(' – ', formatEventTime(start), formatEventTime(end));

const isDate = (text: string) => !Number.isNaN(Date.parse(text));

/** An event without a time is not past before its day is. */
export function isPastEvent({ eventDate }: Pick<BrivoraEvent, 'eventDate'>, now = Date.now()): boolean {
  if (!eventDate) return false;
  const end = toMoment(eventDate);
  if (WHOLE_DAY.test(eventDate)) end.setDate(end.getDate() + 1);
  return end.getTime() < now;
}

/** "FIRST_DANCE" as "First Dance". */
const humanizeEnum = (word: Written): string =>
  (word ?? '')
    .replaceAll('_', ' ')
    .toLowerCase()
    .replace(/(?<!\p{L})\p{L}/gu, (letter) => letter.toUpperCase());

type Color = ChipProps['color'];

/** What the service calls by a word of its own. Others can be added there any day, and are shown as they are. */
const WORDS: Record<string, { title: MessageKey; color: Color }> = {
  WEDDING: { title: 'events.wedding', color: 'primary' },
  CORPORATE: { title: 'events.corporate', color: 'info' },
  BIRTHDAY: { title: 'events.birthday', color: 'warning' },
  ANNIVERSARY: { title: 'events.anniversary', color: 'secondary' },
  SCHOOL: { title: 'events.school', color: 'success' },
  HOLIDAY: { title: 'events.holiday', color: 'error' },
  OTHER: { title: 'events.other', color: 'default' },
  BRIDE: { title: 'events.bride', color: 'default' },
  GROOM: { title: 'events.groom', color: 'default' },
  APPROVED: { title: 'events.approved', color: 'success' },
  PENDING: { title: 'events.pending', color: 'warning' },
  DENIED: { title: 'events.denied', color: 'error' },
};

/** The type of an event, the role of a contact or the state of a request, as its chip shows it. */
export function wordChip(word: Written, text: Text): { label: string; color: Color } {
  const known = WORDS[word ?? ''];
  return { label: known ? text(known.title) : humanizeEnum(word), color: known?.color ?? 'default' };
}

/** Whom the event is for: the first of its contacts. */
export function primaryEventContact({ contact, eventContacts }: BrivoraEvent): BrivoraContact | null {
  const [first] = eventContacts ?? [];
  if (!first) return contact ?? null;
  if (first.contact) return first.contact;
  return first.firstName || first.lastName || first.email ? first : null;
}

export const contactPhotoUrl = (contact: BrivoraContact | null | undefined): string | undefined =>
  contact?.photoUrl || contact?.imageUrl || contact?.avatarUrl || contact?.profilePhotoUrl || undefined;

export const contactDisplayName = (contact: BrivoraContact | null | undefined): string =>
  joined(' ', contact?.firstName, contact?.lastName);

export function formatVenues(venues: readonly BrivoraVenue[] | null | undefined): string {
  const lines = (venues ?? []).map(({ name, address, city, state, zipCode }) =>
    joined(', ', name, address, city, joined(' ', state, zipCode)),
  );
  return joined(' · ', ...lines);
}

export function primaryVenue(venues: readonly BrivoraVenue[] | null | undefined): { name: string; location: string } {
  const { name, city, state } = venues?.[0] ?? {};
  return { name: name ?? '', location: joined(', ', city, state) };
}

export function eventDisplayName(item: BrivoraTimelineItem, text: Text): string {
  const name = item.name || item.title || item.label || item.description;
  return name?.trim() || humanizeEnum(item.eventType).trim() || text('untitled');
}

/** What there is, with something between. */
export const joined = (between: string, ...parts: Written[]): string => parts.filter(Boolean).join(between);
