/**
 * MP4 and WMA files hold several names as one text, with semicolons between them. A name that has one itself, such as the
 * genre "House; Deep", would come back as two: then the names stand one by one in further entries, which only count as long
 * as they tell the same as the text.
 */
const SEPARATOR = '; ';

const NAMES_FIELDS = ['artist', 'genre', 'composer'] as const;
export type NamesField = (typeof NAMES_FIELDS)[number];

export const joinNames = (names: readonly string[]) => names.join(SEPARATOR);
export const splitNames = (text: string) => text.split(SEPARATOR).filter(Boolean);

export const ASF_NAMES = 'Harbenlow/';
/** Some programs look only at what stands behind the last colon, where "genre" alone would count as the genre. */
export const MP4_NAMES = `----:com.harbenlow:${ASF_NAMES}`;

/** What these entries are to hold: nothing where the text says it all. */
export function namesApart(field: string, names: string[]): string[] {
  const isList = NAMES_FIELDS.some((name) => name === field);
  return isList && names.some((name) => name.includes(SEPARATOR)) ? names : [];
}
