import type { FileHandle } from 'node:fs/promises';
import { findFlacSound } from '../../files/formats/flac';
import { id3TagSize } from '../../files/formats/id3';
import { atomsBetween } from '../../files/formats/mp4-atoms';
import { findOggSound } from '../../files/formats/ogg';
import { type ReadAt, readerOf } from '../../files/formats/read-at';
import type { ByteSource } from './byte-range';

interface Place {
  start: number;
  end: number;
}

/** A file as the player has read its beginning. */
interface SeenFile {
  version: string;
  size: number;
  /** Undefined where the sound does not lie in one piece. */
  sound: Place | undefined;
}

export type FindSound = (file: FileHandle, size: number) => Promise<Place | undefined>;

/** More than are ever in the player at once. */
const MOST_SEEN = 20;
const seenFiles = new Map<string, SeenFile>();

/**
 * New tags, as for a cue point, can move the sound of a file while it plays. By the list of places that M4A and MP4 files
 * begin with, the player would then play noise, and in an MP3 file it would jump to a moment before the one that it shows.
 * So under one address the sound stays where it was. Undefined when the file has become another one.
 */
export async function viewAsFirstSeen(
  address: string,
  file: FileHandle,
  findSound: FindSound,
): Promise<ByteSource | undefined> {
  const { ino, size, mtimeMs } = await file.stat();
  const version = [ino, size, mtimeMs].join();
  const seen = seenFiles.get(address);
  if (!seen) {
    seenFiles.set(address, { version, size, sound: await findSound(file, size) });
    for (const [oldest] of seenFiles) if (seenFiles.size > MOST_SEEN) seenFiles.delete(oldest);
  }
  if (!seen || seen.version === version) return { size, read: (start, end) => readBytes(file, start, end + 1) };
  const [was, is] = [seen.sound, await findSound(file, size)];
  if (!was || !is || was.end - was.start !== is.end - is.start) return undefined;
  return {
    size: seen.size,
    async *read(start, last) {
      const end = last + 1;
      const shift = is.start - was.start;
      const soundEnd = Math.min(was.end, size - shift);
      // What lies around the sound has been read.
      if (start < was.start) yield Buffer.alloc(Math.min(end, was.start) - start);
      yield* readBytes(file, Math.max(start, was.start) + shift, Math.min(end, soundEnd) + shift);
      if (end > soundEnd) yield Buffer.alloc(end - Math.max(start, soundEnd));
    },
  };
}

async function* readBytes(file: FileHandle, start: number, end: number): AsyncGenerator<Buffer> {
  if (start < end) yield* file.createReadStream({ start, end: end - 1, autoClose: false });
}

export const findMp4Sound: FindSound = async (file, size) => {
  let sound: Place | undefined;
  for await (const atom of atomsBetween(readerOf(file), 0, size)) {
    if (atom.type !== 'mdat') continue;
    if (sound) return undefined;
    sound = atom;
  }
  return sound;
};

/** In MP3 and AAC files all behind the tag at their beginning counts: of older tags at their end, the player makes nothing. */
export const findSoundBehindTag: FindSound = async (file) => {
  const header = await readerOf(file)(0, 10);
  return { start: id3TagSize(header) ?? 0, end: Number.POSITIVE_INFINITY };
};

/** Undefined in a damaged file, which then plays only as long as it stays what it is. */
const startsAt =
  (find: (read: ReadAt) => Promise<number>): FindSound =>
  (file) =>
    find(readerOf(file)).then(
      (start) => ({ start, end: Number.POSITIVE_INFINITY }),
      () => undefined,
    );
export const findSoundOfFlac = startsAt(findFlacSound);
export const findSoundOfOgg = startsAt(findOggSound);
