const PICTURES = String.raw`(?:\p{Extended_Pictographic}\uFE0F?\s*)+`;

/** What stands before a song in a list, in this order, and what behind it. */
const MARKS = [
  /^[•●◦▪‣·]+\s*/,
  new RegExp(`^${PICTURES}`, 'u'),
  /^[*+>~–—-]\s+/,
  /^\d+\uFE0F?\u20E3\s*/,
  /^\d+(?:\)|\.(?!\d))\s*/,
  /^track\s*\d+[:.)]\s*/i,
  /^0\d+(?:\s*[-–—]\s*|\s+)/,
  /^\[\d+\]\s*/,
  /^#\d+[.):]?\s+/,
  // Played together with the song above it.
  /^w\/\s+/i,
  new RegExp(`\\s${PICTURES}$`, 'u'),
  /\s*[,;]$/,
];
const LIST_NUMBER = /^\W{0,2}(\d+)(?=[\s.):\]–—-])/;
const BARE_NUMBER = /^(\d+)(?:\s*[-–—:]\s*|\s+)/;

const TIME = String.raw`[([]?\d{1,2}:\d{2}(?::\d{2})?[)\]]?`;
const TIME_BEFORE = new RegExp(`^${TIME}\\s*(?:[-–—|]\\s+)?`);
const TIME_BEHIND = new RegExp(`\\s+(?:[-–—|]\\s+)?${TIME}$`);
const DATE = String.raw`\d{1,4}[./-]\d{1,2}[./-]\d{2,4}`;
const CLOCK = String.raw`\d{1,2}:\d{2}(?::\d{2})?(?:\s?[ap]m)?`;
/** "[31.12.26, 20:15:09] Anna: ", "12/31/26, 8:15 PM - Anna: " or "[20:15, 31.12.2026] Anna: ". */
const CHAT = new RegExp(`^\\[?(?:${DATE},? ${CLOCK}|${CLOCK}, ${DATE})\\]?(?: -)? [^:]{1,60}: `, 'i');

const SEPARATOR = / [-–—|] /;

/** The songs of a list without their numbers, bullets and times, and without who sent them. */
export function stripListMarks(lines: readonly string[]): string[] {
  const songs = lines.map((line) => stripTime(line.trim().replace(CHAT, ''), TIME_BEFORE));
  const numbers = songs.map((line) => Number(LIST_NUMBER.exec(line)?.[1] ?? Number.NaN));
  // "2 Unlimited" above "3 Doors Down" is no list with numbers, unless most of its lines count on.
  const isListed = (place: number) =>
    [place - 1, place + 1].some((other) => Math.abs((numbers[other] ?? Number.NaN) - (numbers[place] ?? 0)) === 1);
  const areNumbered = songs.filter((_line, place) => isListed(place)).length > songs.length * 0.7;
  return songs.map((line, place) => {
    const song = stripMarks(line);
    // "3. 3 Doors Down" has lost its number already.
    const hasNumber = !/\d/.test(line.slice(0, line.indexOf(song)));
    const isNumbered =
      areNumbered && hasNumber && isListed(place) && Number(BARE_NUMBER.exec(song)?.[1]) === numbers[place];
    return isNumbered ? stripMarks(song.replace(BARE_NUMBER, '')) : song;
  });
}

function stripMarks(line: string): string {
  const stripped = MARKS.reduce((text, mark) => text.replace(mark, ''), stripTime(line, TIME_BEHIND));
  return stripTime(stripped, TIME_BEFORE) || line;
}

/** A song can be named like a time, which then is all that stands on its side. */
function stripTime(line: string, time: RegExp): string {
  const stripped = line.replace(time, '');
  return stripped && SEPARATOR.test(stripped) === SEPARATOR.test(line) ? stripped : line;
}

/** "1-03 " on a disc, "03 " and "03 - ". */
const TRACK_NUMBER = /^(?:\d{1,2}-\d{2}\s+|0\d{1,2}[\s._)-]+)/;
const ANY_NUMBER = /^\d{1,3}[\s._)-]+/;

/** The names of songs from those of their files, which often begin with the number on the album. */
export function stripTrackNumbers(names: readonly string[]): string[] {
  const areNumbered = names.length > 2 && names.every((name) => ANY_NUMBER.test(name));
  return names.map((name) => {
    const stripped = name.replace(TRACK_NUMBER, '');
    if (stripped !== name) return stripped || name;
    const rest = name.replace(ANY_NUMBER, '');
    // "311 - Down" is by 311.
    const isNumber = areNumbered || (/^\d+\s*[-._)]/.test(name) && SEPARATOR.test(rest));
    return isNumber && rest ? rest : name;
  });
}
