import { dateLocale, windowLanguage } from '../../locales/date-locale';

/** Times as they were where a set was played. A zone that this computer does not know counts as its own. */

/** For a system that does not tell which zones it knows. */
const COMMON_TIME_ZONES = [
  'America/Toronto',
  'America/New_York',
  'America/Chicago',
  'America/Denver',
  'America/Los_Angeles',
  'Europe/London',
  'Europe/Paris',
  'Asia/Dubai',
  'Asia/Tokyo',
  'Australia/Sydney',
  'UTC',
];

export function listTimeZones(): string[] {
  return Intl.supportedValuesOf?.('timeZone') ?? COMMON_TIME_ZONES;
}

/** Where the venue is, or at home. */
export function pickTimeZone(venueZone: string | null | undefined, homeZone: string): string {
  return venueZone || homeZone;
}

export function formatZoneTime(date: Date, zone: string): string {
  return textOf(partsOf(date, zone, 'time'));
}

export function formatZoneTimeWithName(date: Date, zone: string): string {
  return `${formatZoneTime(date, zone)} ${zoneName(date, zone)}`.trimEnd();
}

/** As in "GMT+1", which a summer's time is not. */
function zoneName(date: Date, zone: string): string {
  return partOf(partsOf(date, zone, 'zoneName'), 'timeZoneName');
}

export function formatZoneDate(date: Date, zone: string): string {
  return textOf(partsOf(date, zone, 'date'));
}

export function formatZoneDateTime(date: Date, zone: string): string {
  return `${formatZoneDate(date, zone)}, ${formatZoneTimeWithName(date, zone)}`;
}

export function formatZoneRange(start: Date, end: Date, zone: string): string {
  const [startDay, endDay] = [formatZoneDate(start, zone), formatZoneDate(end, zone)];
  const endTime = formatZoneTimeWithName(end, zone);
  // The clocks can change in between: from 2:30 to 2:02 is half an hour in October.
  const startTime = zoneName(start, zone) === zoneName(end, zone) ? formatZoneTime : formatZoneTimeWithName;
  return `${startDay}, ${startTime(start, zone)} – ${startDay === endDay ? endTime : `${endDay}, ${endTime}`}`;
}

/** "March 3rd, 2024 (2024-03-03)", and "3 mars 2024 (2024-03-03)" in a French window. */
export function formatDayHeading(date: Date, zone: string): string {
  const parts = partsOf(date, zone, 'numbers');
  const [year, month, day] = [partOf(parts, 'year'), partOf(parts, 'month'), partOf(parts, 'day')];
  if (!year) return '';
  const monthName = partOf(partsOf(date, zone, 'monthName'), 'month');
  const number = Number(day);
  const heading =
    windowLanguage() === 'fr'
      ? `${number === 1 ? '1er' : number} ${monthName} ${year}`
      : `${monthName} ${ordinal(number)}, ${year}`;
  return `${heading} (${year}-${month}-${day})`;
}

function ordinal(day: number): string {
  const isTeen = day >= 11 && day <= 13;
  return day + ((!isTeen && ['th', 'st', 'nd', 'rd'][day % 10]) || 'th');
}

const FORMATS = {
  time: { hour: 'numeric', minute: '2-digit' },
  date: { dateStyle: 'medium' },
  zoneName: { timeZoneName: 'short' },
  numbers: { year: 'numeric', month: '2-digit', day: '2-digit' },
  monthName: { month: 'long' },
} satisfies Record<string, Intl.DateTimeFormatOptions>;

type Format = keyof typeof FORMATS;
type Parts = Intl.DateTimeFormatPart[];

/** Making one takes far longer than using it, and a page shows dozens of times. */
const formatters = new Map<string, Intl.DateTimeFormat | undefined>();

/** None of a date that could not be read, nor of the name of an unknown zone. */
function partsOf(date: Date, zone: string, format: Format): Parts {
  const locale = format === 'numbers' ? 'en-US' : format === 'monthName' ? windowLanguage() : dateLocale();
  const key = `${locale} ${format} ${zone}`;
  if (!formatters.has(key)) formatters.set(key, makeFormatter(locale, zone, format));
  return Number.isNaN(date.getTime()) ? [] : (formatters.get(key)?.formatToParts(date) ?? []);
}

function makeFormatter(locale: string, timeZone: string, format: Format): Intl.DateTimeFormat | undefined {
  try {
    return new Intl.DateTimeFormat(locale, { ...FORMATS[format], timeZone });
  } catch {
    return format === 'zoneName' ? undefined : new Intl.DateTimeFormat(locale, FORMATS[format]);
  }
}

const textOf = (parts: Parts) => parts.map(({ value }) => value).join('');
const partOf = (parts: Parts, type: Intl.DateTimeFormatPartTypes) =>
  parts.find((part) => part.type === type)?.value ?? '';
