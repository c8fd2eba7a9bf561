import type { FileHandle } from 'node:fs/promises';
import { type AtomPlace, atomsBetween } from '../files/mp4-atoms';
import { readerOf } from '../files/read-at';
import type { ByteSource } from './byte-range';

/** A file as the player has read its beginning. */
interface SeenFile {
  version: string;
  size: number;
  /** Undefined where the sound does not lie in one piece. */
  sound: AtomPlace | undefined;
}

/** More than are ever in the player at once. */
const MOST_SEEN = 20;
const seenFiles = new Map<string, SeenFile>();

/**
 * M4A and MP4 files hold a list of where each piece of sound lies. New tags, as for a cue point, can move the sound while
 * it plays, and by the list that it has the player would play noise. So under one address the sound stays where it was.
 * Undefined when the file has become another one.
 */
export async function viewAsFirstSeen(address: string, file: FileHandle): Promise<ByteSource | undefined> {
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
      // What lies around the sound has been read.
      if (start < was.start) yield Buffer.alloc(Math.min(end, was.start) - start);
      const shift = is.start - was.start;
      yield* readBytes(file, Math.max(start, was.start) + shift, Math.min(end, was.end) + shift);
      if (end > was.end) yield Buffer.alloc(end - Math.max(start, was.end));
    },
  };
}

async function* readBytes(file: FileHandle, start: number, end: number): AsyncGenerator<Buffer> {
  if (start < end) yield* file.createReadStream({ start, end: end - 1, autoClose: false });
}

async function findSound(file: FileHandle, size: number): Promise<AtomPlace | undefined> {
  let sound: AtomPlace | undefined;
  for await (const atom of atomsBetween(readerOf(file), 0, size)) {
    if (atom.type !== 'mdat') continue;
    if (sound) return undefined;
    sound = atom;
  }
  return sound;
}
