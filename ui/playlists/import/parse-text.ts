import { readHeader } from './csv-columns';
import { toLimitedLines } from './lines';
import { stripListMarks } from './list-marks';
import type { ParsedPlaylistTrack } from './parsed-playlist';
import { splitArtistTitle } from './split-names';

const LONGEST_ENTRY = 1000;

/** A list as people write or paste it. */
export function parseTextPlaylist(text: string): ParsedPlaylistTrack[] {
  const entries = toLimitedLines(text)
    .map(withoutAddresses)
    .filter((line) => !isNoSong(line.trim()))
    .flatMap(splitSongs)
    .map(shortened);
  const songs = splitAtBy(stripListMarks(withoutGreetings(entries)).map(toSong));
  const [first] = songs;
  const isHeader = first?.artist && readHeader([first.artist, first.title]);
  return isHeader ? songs.slice(1) : songs;
}

const ADDRESS = /(?: [-–—|] )?[(<[]?\bhttps?:\/\/\S+/g;

/** People send a song together with where to hear it. Its number alone is no song. */
function withoutAddresses(line: string): string {
  const rest = line.replace(ADDRESS, '');
  return rest === line || /\p{L}/u.test(rest) ? rest : '';
}

/** Nothing, "My list:", or who wrote in a chat and when: "Anna, [31.12.2026 20:15]". */
const isNoSong = (line: string) => /^$|:$|\[\d+[./-]\d+[./-]\d+,? \d+:\d+(:\d+)?\]$/.test(line);

const COUNTED = /^\s*(\d+)[.)]\s/;

/** A message goes round a list that counts its songs: "Hi Kim" above it, "See you!" below. */
function withoutGreetings(lines: string[]): string[] {
  const numbers = lines.map((line) => Number(COUNTED.exec(line)?.[1] ?? Number.NaN));
  const [first, last] = [numbers.indexOf(1), numbers.findLastIndex((number) => number > 1)];
  const list = numbers.slice(first, last + 1);
  if (first < 0 || !list.every((number, place) => number > (list[place - 1] ?? 0))) return lines;
  const isGreeting = (line: string, place: number) =>
    !/\S [-–—|] \S/.test(line) && (place < first || (place > last && /[!?.]\W*$/.test(line)));
  return last > first ? lines.filter((line, place) => !isGreeting(line, place)) : lines;
}

/** Several songs can stand in one line. Artists have commas too. */
function splitSongs(line: string): string[] {
  const parts = line.split(/[,;]/).filter((part) => part.trim());
  return parts.length > 1 && parts.every((part) => /\S (?:[-–—]|\|) \S/.test(part)) ? parts : [line];
}

/** Without long runs of blanks, in which each mark would be looked for from every place, and no longer than it is read. */
const shortened = (entry: string) => entry.replace(/ {2,}/g, ' ').slice(0, LONGEST_ENTRY + 1);

const BY = /^(.+) by (.+)$/i;

/** "Harbour by Blue Canal", where all of a list is written so: "Stand by Me" is a title. */
function splitAtBy(songs: ParsedPlaylistTrack[]): ParsedPlaylistTrack[] {
  if (songs.length < 2 || !songs.every(({ artist, title }) => !artist && BY.test(title))) return songs;
  return songs.map((song) => {
    const [, title = '', artist = ''] = BY.exec(song.title) ?? [];
    return { ...song, artist, title };
  });
}

function toSong(entry: string): ParsedPlaylistTrack {
  if (entry.length <= LONGEST_ENTRY) return { ...splitArtistTitle(entry), rawLine: entry };
  const rawLine = entry.slice(0, LONGEST_ENTRY);
  return { artist: '', title: `${rawLine}...`, rawLine };
}
