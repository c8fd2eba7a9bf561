/*
 * Turns the text of an M3U playlist into songs with a path and a duration. readEntries pairs each
 * path with the description above it, and splitAtDash parts that description, or the file name
 * where there is none. The file names are stripped in one go, because a number in front of one is
 * judged by its neighbours too.
 */
import { Refusal } from '../../../common/refusal';
import { MOST_LINES, toLines } from './lines';
import { stripTrackNumbers } from './list-marks';
import type { ParsedPlaylistTrack } from './parsed-playlist';
import { type Names, splitAtDash } from './split-names';

interface Entry {
  path: string;
  duration: number;
  /** What the playlist itself says of the song. */
  info: string;
}

/** M3U and extended M3U. */
export function parseM3U(text: string): ParsedPlaylistTrack[] {
  const entries = readEntries(toLines(text));
  // Counts songs, not lines: 50,000 paths with a description each make 100,000 lines and still
  // pass.
  if (entries.length > MOST_LINES) throw new Refusal('playlist-lines');
  const fileNames = stripTrackNumbers(entries.map(({ path }) => toFileName(path)));
  return entries.map(({ info, ...entry }, index) => {
    const fileName = fileNames[index] ?? '';
    const named = splitAtDash(info || fileName);
    return { ...(named.artist ? named : withArtistOf(fileName, named)), ...entry, rawLine: info || fileName };
  });
}

function readEntries(lines: string[]): Entry[] {
  const entries: Entry[] = [];
  let described = { duration: 0, info: '' };
  for (const line of lines.map((text) => text.trim())) {
    const [, duration, info = ''] = /^#EXTINF:([^,]*),?(.*)$/i.exec(line) ?? [];
    if (duration !== undefined) described = { duration: Number.parseInt(duration, 10) || 0, info: info.trim() };
    if (line.startsWith('#')) continue;
    entries.push({ path: line, ...described });
    // A description holds for one path. Kept any longer, it would also name the next file that has
    // none.
    described = { duration: 0, info: '' };
  }
  return entries;
}

/** Without its folder and its ending. */
function toFileName(path: string): string {
  const name = decodeAddress(path).split(/[/\\]/).at(-1) ?? '';
  const end = name.lastIndexOf('.');
  const bare = end > 0 ? name.slice(0, end) : name;
  if (bare.includes(' ')) return bare;
  const spaced = bare.replaceAll('_', ' ');
  // Only the first hyphen is widened: "blue_canal-harbour" becomes "blue canal - harbour", which
  // splitAtDash can part.
  return spaced.includes(' - ') ? spaced : spaced.replace('-', ' - ');
}

/** Some programs write "file:///Music/Some%20Song.mp3". */
function decodeAddress(path: string): string {
  if (!/^[a-z]{2,}:\/\//i.test(path)) return path;
  try {
    return decodeURIComponent(path);
  } catch {
    return path;
  }
}

/** The file is often named more fully than the playlist tells. */
function withArtistOf(fileName: string, { title }: Names): Names {
  const named = splitAtDash(fileName);
  return named.title.toLowerCase() === title.toLowerCase() ? { artist: named.artist, title } : { artist: '', title };
}
