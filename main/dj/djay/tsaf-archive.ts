import type { DjayProMediaItemFields } from './blob-decoder';
import { decodePercents } from './stored-path';

const NUMBER_MARK = 0x13;
const BOOKMARK_TEXT = Buffer.from([1, 1, 0, 0]);

const URLS = /file:\/\/(?:localhost)?(\P{Cc}+)/gu;
const UP_TO_EXTENSION = /^.*\.(?:mp3|m4a|wav|flac|aiff?|aac|ogg)(?!.*\/)/isu;
const PLAIN_PATH = /\/(?:Users|Volumes)\P{Cc}+\.(?:mp3|m4a|wav|flac|aiff?)/iu;

/**
 * Finds the song's file and its tags in one of djay's own archives. In these, a value stands before its name: a text as
 * 08, the text, 00; a number as 13 and eight bytes; the name as a text again.
 */
export function readTsafFields(blob: Buffer): DjayProMediaItemFields | undefined {
  const text = blob.toString();
  const filePath = pathInUrl(text) ?? pathInBookmark(blob) ?? PLAIN_PATH.exec(text)?.[0];
  if (!filePath) return undefined;
  const duration = numberNamed(blob, 'duration');
  const bpm = numberNamed(blob, 'bpm');
  return {
    filePath,
    title: textNamed(text, 'title'),
    artist: textNamed(text, 'artist'),
    duration: duration > 0 && duration < 100_000 ? duration : undefined,
    bpm: bpm > 0 && bpm < 500 ? Math.round(bpm * 100) / 100 : undefined,
  };
}

/** Every archive also names the disk, as "file:///". In a bookmark, the next byte can look like one letter more. */
function pathInUrl(text: string): string | undefined {
  const paths = Array.from(text.matchAll(URLS), ([, path = '']) => UP_TO_EXTENSION.exec(path)?.[0] ?? path);
  const song = paths.find((path) => /[^/]{2}$/.test(path));
  return song && decodePercents(song);
}

/**
 * Songs of the Music app have their path only in a bookmark of the system: the names of the folders and of the file, one
 * after the other, until something of another kind follows.
 */
function pathInBookmark(blob: Buffer): string | undefined {
  const bookmark = blob.indexOf('book');
  let kind = bookmark < 0 ? -1 : blob.indexOf(BOOKMARK_TEXT, bookmark + 8);
  if (kind < 0) return undefined;
  const names: string[] = [];
  while (blob.subarray(kind, kind + 4).equals(BOOKMARK_TEXT)) {
    const length = blob.readUInt32LE(kind - 4);
    const name = blob.subarray(kind + 4, kind + 4 + length);
    if (name.length < length) return undefined;
    names.push(name.toString());
    kind += 8 + Math.ceil(length / 4) * 4;
  }
  return `/${names.join('/')}`;
}

function textNamed(text: string, name: string): string | undefined {
  const before = new RegExp(`\x08(?!file:)([^\0\x08]+)\0\x08${name}\0`);
  // There are archives with the text behind its name.
  const behind = new RegExp(`\x08${name}\0([^\0\x08]+)`);
  return (before.exec(text) ?? behind.exec(text))?.[1]?.trim() || undefined;
}

function numberNamed(blob: Buffer, name: string): number {
  const place = blob.indexOf(`\x08${name}\0`);
  const mark = place < 9 ? -1 : blob.lastIndexOf(NUMBER_MARK, place - 9);
  return mark < 0 || place - mark > 16 ? Number.NaN : blob.readDoubleBE(mark + 1);
}
