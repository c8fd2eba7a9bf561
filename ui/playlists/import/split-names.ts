export interface Names {
  artist: string;
  title: string;
}

/** Many names hold such a letter, as "AC/DC" does. It parts two names with words around it on either side, or none. */
const weak = (letter: string) => new RegExp(`${letter}(?:(?<=\\s\\S*)(?=\\S*\\s)|(?<=^\\S*)(?=\\S*$))`);

/** The surest first. Those of one line are equals: "A – B - Live" is by A. */
const SEPARATORS = [
  /\t| (?:--?|[–—]|\|) /,
  / \/\/? /,
  / ::? |: /,
  / [-–—]|[-–—] /,
  /\|/,
  weak('-'),
  weak(':(?![/\\d])'),
  weak('/'),
  /;/,
];

const LONGEST_PART = 200;
/** A bracket with one of these words belongs to the title. */
const VERSION =
  /\b(mix|remix|rmx|edit|version|remaster(ed)?|live|feat|ft|featuring|with|dub|vip|bootleg|mashup|instrumental|acoustic|acapella|extended|original|radio|clean|dirty|explicit|intro|outro|demo|cover|rework|reprise|pt|part|\d{4})\b/i;

/** Reads a song as people write it: "Artist - Title", in whatever way they part the two. Else all of it is the title. */
export function splitArtistTitle(text: string): Names {
  for (const separator of SEPARATORS) {
    const names = splitAt(text, separator);
    if (names) return withoutQuotes(names);
  }
  return splitBracketed(text.trim()) ?? { artist: '', title: text.trim() };
}

/** What stands in quotation marks is the title, also where it comes first. */
function withoutQuotes({ artist, title }: Names): Names {
  const [quotedArtist, quotedTitle] = [artist, title].map((name) => /^["“„«](.+)["”“»]$/.exec(name)?.[1]);
  if (quotedArtist && !quotedTitle) return { artist: title, title: quotedArtist };
  return { artist: quotedArtist ?? artist, title: quotedTitle ?? title };
}

/** For names that programs write. They put the artist first, and a dash behind it. */
export const splitAtDash = (text: string): Names =>
  splitAt(text, / [-–—] /) ?? splitAt(text, / [-–—]|[-–—] /) ?? { artist: '', title: text };

/** At the first of them. Nothing when there is none, or nothing beside it. */
function splitAt(text: string, separator: RegExp): Names | undefined {
  const found = separator.exec(text);
  if (!found) return undefined;
  const artist = text.slice(0, found.index).trim();
  const title = text.slice(found.index + found[0].length).trim();
  return artist && title ? { artist, title } : undefined;
}

/** The title stands in brackets or quotation marks, before or after the artist. */
function splitBracketed(text: string): Names | undefined {
  const [, artist, title] = /^([^("“]+)[("“](.+)[)"”]$/.exec(text) ?? [];
  const [, titleFirst, artistLast] = /^[("“]([^)"”]+)[)"”](?:\s*by\s)?(.+)$/i.exec(text) ?? [];
  const names = { artist: (artist ?? artistLast ?? '').trim(), title: (title ?? titleFirst ?? '').trim() };
  const isVersion = !/["“]/.test(text) && VERSION.test(names.title);
  const fits = [names.artist, names.title].every((part) => part && part.length <= LONGEST_PART);
  return fits && !isVersion ? names : undefined;
}
