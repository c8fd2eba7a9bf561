import { toldAs } from '../../../common/failures';
import { fileKey } from '../../files/paths';
import { giveWay } from '../../long-work';
import { resolveStoredPath } from './stored-path';
import { attributesOf, parseXml } from './xml';

/** The bytes of one song, from its start tag up to that of the next. */
export interface SongPlace {
  start: number;
  end: number;
}

const SONG = '<Song';
const END_TAG = '</VirtualDJ_Database';
/** Some 5 ms of reading. */
const GROUP_SIZE = 256 * 1024;

/**
 * Finds the songs of a database, which can be larger than 100 MB. It never becomes one text: only a song at a time does,
 * and between two groups of songs others get their turn.
 */
export async function* songPlaces(bytes: Buffer): AsyncGenerator<SongPlace[]> {
  let group: SongPlace[] = [];
  let start = nextSong(bytes, 0);
  while (start < bytes.length) {
    const end = nextSong(bytes, start + SONG.length);
    group.push({ start, end });
    if (end - (group[0]?.start ?? 0) > GROUP_SIZE) {
      yield group;
      group = [];
      await giveWay();
    }
    start = end;
  }
  if (group.length > 0) yield group;
}

function nextSong(bytes: Buffer, from: number): number {
  let start = bytes.indexOf(SONG, from);
  while (start >= 0 && !' \t\r\n/>'.includes(String.fromCharCode(bytes[start + SONG.length] ?? 0))) {
    start = bytes.indexOf(SONG, start + 1);
  }
  return start < 0 ? bytes.length : start;
}

/** Where the songs of some files stand, for each path in the order of the database: a file can have several. */
export async function findTracks(
  bytes: Buffer,
  paths: Iterable<string>,
  volumePath?: string,
): Promise<Map<string, SongPlace[]>> {
  const wanted = new Map([...paths].map((path) => [fileKey(path), path]));
  const found = new Map<string, SongPlace[]>();
  for await (const group of songPlaces(bytes)) {
    for (const place of group) {
      const tag = bytes.toString('utf8', place.start, bytes.indexOf('<', place.start + 1));
      const [song] = parseXml(tag);
      const stored = song && attributesOf(song).get('FilePath');
      const path = stored && wanted.get(fileKey(resolveStoredPath(stored, volumePath)));
      if (path) found.set(path, [...(found.get(path) ?? []), place]);
    }
  }
  return found;
}

/** Where the end tag of the database begins. Fails when there is none: the file was cut off. */
export function endOfSongs(bytes: Buffer): number {
  const end = bytes.lastIndexOf(END_TAG);
  if (end < bytes.lastIndexOf(SONG) || end < 0)
    throw toldAs('left-damaged', 'Invalid database.xml: missing VirtualDJ_Database closing tag');
  return end;
}

/** The content with other texts in some places, in pieces: so much of it is as it was. */
export function withTexts(bytes: Buffer, texts: readonly { place: SongPlace; text: Buffer }[]): Buffer[] {
  const pieces: Buffer[] = [];
  let position = 0;
  for (const { place, text } of [...texts].sort((a, b) => a.place.start - b.place.start)) {
    pieces.push(bytes.subarray(position, place.start), text);
    position = place.end;
  }
  return [...pieces, bytes.subarray(position)];
}
