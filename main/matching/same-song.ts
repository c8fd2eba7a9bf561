import type { TrackMatchQuery } from '../../common/library';
import { toSearchText } from '../../common/search-text';
import { creditsOf, parseArtistString } from './artist-names';
import { calculateStrictFieldSimilarity, sanitizeTitleForMatching, toWords } from './text-similarity';

interface FoundSong {
  title: string;
  artists: string[];
}

type Judged<Song> = Song & { isDoubtful: boolean };

/** How alike, at least, the titles of one song are in two of its versions. */
const SAME_SONG = 85;

/**
 * Says of each song that was found for a name whether it may well be another one, which nobody should take unasked. All
 * versions of the right song are right.
 */
export function markDoubtful<Song extends FoundSong>(asked: TrackMatchQuery, found: Song[]): Judged<Song>[] {
  const right = new Set(findRight(asked, found));
  return found.map((song) => ({ ...song, isDoubtful: !right.has(song) }));
}

function findRight<Song extends FoundSong>({ term, artist, title = '' }: TrackMatchQuery, found: Song[]): Song[] {
  if (term) return found;
  if (!artist) return findOnlyOne(title, found);
  const names = parseArtistString(artist);
  const isImitated = (song: Song) => isImitation(song) && !isImitation({ title, artists: names });
  const songs = found.filter(
    (song) => namesSameSong(title, song.title) && isBy(names, song.artists) && !isImitated(song),
  );
  // The artist can be a guest on somebody else's song of the same name.
  const own = songs.filter(({ artists }) => isBy(names.slice(0, 1), artists.slice(0, 1)));
  return own.length > 0 ? own : songs;
}

/** Without an artist, a title says enough only when one song has it. */
function findOnlyOne<Song extends FoundSong>(title: string, found: Song[]): Song[] {
  const songs = found.filter((song) => writtenNames(song).some((name) => namesSameSong(title, name)));
  const names = songs[0]?.artists.flatMap(parseArtistString) ?? [];
  return songs.every(({ artists }) => isBy(names, artists)) ? songs : [];
}

/** A part that two titles share is not enough: "One" is not "One Dance", and "Part 1" is not "Part 2". */
function namesSameSong(one: string, other: string): boolean {
  const [name, otherName] = [toSongName(one), toSongName(other)];
  const [numbers, otherNumbers] = [numbersIn(name), numbersIn(otherName)];
  if (numbers && otherNumbers && numbers !== otherNumbers) return false;
  const [part, otherPart] = [partIn(one), partIn(other)];
  if (part && otherPart && part !== otherPart) return false;
  return calculateStrictFieldSimilarity(name, otherName) >= SAME_SONG;
}

/** Stricter, for where something is lost with a wrong answer: "Girl" is not "Girls", and "Interlude I" not "Interlude II". */
export const hasSameName = (one: string, other: string) => toWords(toSongName(one)) === toWords(toSongName(other));

const numbersIn = (name: string) => name.match(/\d+/g)?.map(Number).join(' ');

const ROMAN = ['i', 'ii', 'iii', 'iv', 'v', 'vi', 'vii', 'viii', 'ix', 'x'];

/** Parts of a song are often told apart in brackets only: "Glass (Part 2)", "Glass - Pt. II". */
function partIn(title: string): number | undefined {
  const [, part = ''] = /\b(?:part|pt|vol|volume)\b\.?\s*(\d+|[ivx]+)\b/i.exec(title) ?? [];
  return Number(part) || ROMAN.indexOf(part.toLowerCase()) + 1 || undefined;
}

/** Other people playing the song, with the name of its artist so that it is found. */
const isImitation = ({ title, artists }: FoundSong): boolean =>
  /\b(?:karaoke|tribute|in the style of|made famous by|originally performed by)\b/i.test([title, ...artists].join(' '));

/** "Y.M.C.A." is "YMCA". */
const joinInitials = (name: string) =>
  name.replace(/(?<!\p{L})(?:\p{L}\.)+\p{L}(?!\p{L})\.?/gu, (initials) => initials.replaceAll('.', ''));

const toSongName = (title: string) => toSearchText(joinInitials(sanitizeTitleForMatching(title)));

/** The text index also finds a name whose words belong to several artists, and one that only begins like it. */
function isBy(names: readonly string[], artists: readonly string[]): boolean {
  const credits = artists.flatMap(parseArtistString).map((credit) => toNameWords(credit));
  return names.some((name) => credits.some((credit) => toNameWords(name).every((word) => credit.includes(word))));
}

const toNameWords = (name: string) => toWords(toSearchText(joinInitials(name))).split(' ');

/** What people call a song when they do not write its artist apart. */
function writtenNames({ title, artists }: FoundSong): string[] {
  const name = sanitizeTitleForMatching(title);
  return [name, ...creditsOf(artists).flatMap((artist) => [`${artist} ${name}`, `${name} ${artist}`])];
}
