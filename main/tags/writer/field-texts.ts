import { Refusal } from '../../../common/refusal';
import type { TagValues, WritableMetadata } from '../../../common/tags';
import { joinNames } from '../../files/formats/joined-names';

export type WritableField = keyof WritableMetadata;

/** In the order in which they are written and named. */
export const WRITABLE_FIELDS = [
  'title',
  'artist',
  'album',
  'year',
  'genre',
  'bpm',
  'key',
  'label',
  'grouping',
  'comment',
  'composer',
  'remixer',
  'trackNumber',
  'rating',
] as const satisfies WritableField[];

/** What a file is to have for each of these fields. One without a text loses its place in the file. */
export type FieldTexts = ReadonlyMap<WritableField, string[]>;

/** Other names under which programs keep a field. Where a file has them, they follow: whoever reads them sees no old value. */
const OTHER_NAMES: Partial<Record<WritableField, string[]>> = {
  artist: ['ARTISTS'],
  year: ['YEAR', 'DATE'],
  bpm: ['BPM', 'TEMPO'],
  key: ['INITIALKEY', 'INITIAL KEY', 'KEY'],
  label: ['LABEL', 'ORGANIZATION', 'PUBLISHER'],
  grouping: ['GROUPING'],
  comment: ['COMMENT'],
  remixer: ['REMIXEDBY', 'REMIXER', 'MIXARTIST'],
};

/** The names that a field has in a file, of all that the file uses. The names are in capitals. */
export function namesIn(names: string[], field: WritableField): string[] {
  return [...new Set(names.filter((name) => OTHER_NAMES[field]?.includes(name)))];
}

export function fieldTexts(values: TagValues): FieldTexts {
  const named = WRITABLE_FIELDS.filter((field) => values[field] !== undefined);
  return new Map(named.map((field) => [field, textsOf(field, values[field])]));
}

function textsOf(field: WritableField, value: unknown): string[] {
  if (typeof value === 'number') return value > 0 ? [String(wholeNumber(field, value))] : [];
  const texts = [value ?? []].flat().map(String).filter(Boolean);
  return field === 'remixer' && texts.length > 1 ? [joinNames(texts)] : texts;
}

function wholeNumber(field: WritableField, value: number): number {
  if (field === 'rating') return Math.min(Math.max(Math.round(value), 1), 5);
  const number = field === 'bpm' ? Math.round(value) : value;
  if (!Number.isInteger(number) || number >= 2 ** 32) throw new Refusal('no-such-value', { value, field });
  return number;
}

/** Years of more than four digits have no place in most tags. */
export const shortYear = (texts: string[]) => texts.filter((text) => text.length <= 4);

/** Some tags keep ratings as a percentage. */
export const percent = (texts: string[]) => texts.map((stars) => String(Number(stars) * 20));

/** The number of a track stays beside the number of all: "3/12". */
export function withTotal([number]: string[], stored = '', digits = 1): string[] {
  const [, total] = stored.split('/');
  return number ? [[number.padStart(digits, '0'), ...(total ? [total] : [])].join('/')] : [];
}
