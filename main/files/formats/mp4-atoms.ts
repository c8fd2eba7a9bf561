import type { ReadAt } from './read-at';

export type { ReadAt } from './read-at';

export interface Atom {
  type: string;
  content: Buffer;
}

/** A piece of a file by its header alone. */
export interface AtomPlace {
  type: string;
  start: number;
  /** Where its content begins. */
  content: number;
  end: number;
}

/** Pictures included. Lengths are claims of the file: a damaged one must not ask for all memory. */
const LARGEST_MOVIE = 32 * 1024 * 1024;

/**
 * What the "moov" atom of an MP4 or QuickTime file says about the whole. Its tracks, which can be long tables, are left
 * out.
 */
export async function readMovieAtom(read: ReadAt, fileSize: number): Promise<Buffer | undefined> {
  for await (const { type, content, end } of atomsBetween(read, 0, fileSize)) {
    if (type === 'moov') return readWithoutTracks(read, content, end);
  }
  return undefined;
}

async function readWithoutTracks(read: ReadAt, start: number, end: number): Promise<Buffer> {
  const parts: Buffer[] = [];
  let size = 0;
  for await (const atom of atomsBetween(read, start, end)) {
    const atomSize = atom.end - atom.start;
    if (atom.type === 'trak' || size + atomSize > LARGEST_MOVIE) continue;
    parts.push(await read(atom.start, atomSize));
    size += atomSize;
  }
  return Buffer.concat(parts);
}

/** Where the last whole atom of a file ends. Behind it, a file that was cut off has a part of another one. */
export async function findWholeEnd(read: ReadAt, fileSize: number): Promise<number> {
  let wholeEnd = 0;
  for await (const { end } of atomsBetween(read, 0, fileSize)) wholeEnd = end;
  return wholeEnd;
}

/** Ends at the first atom whose size cannot be. */
export async function* atomsBetween(read: ReadAt, start: number, end: number): AsyncGenerator<AtomPlace> {
  for (let position = start; position + 8 <= end; ) {
    const header = await read(position, 16);
    const isLong = header.length === 16 && header.readUInt32BE(0) === 1;
    const size = isLong ? Number(header.readBigUInt64BE(8)) : header.readUInt32BE(0);
    const headerSize = isLong ? 16 : 8;
    if (size < headerSize || position + size > end) return;
    const type = header.toString('latin1', 4, 8);
    yield { type, start: position, content: position + headerSize, end: position + size };
    position += size;
  }
}

/** Ends at the first atom whose size cannot be. */
export function* atomsOf(bytes: Buffer): Generator<Atom> {
  let position = 0;
  while (position + 8 <= bytes.length) {
    const size = bytes.readUInt32BE(position);
    if (size < 8 || position + size > bytes.length) return;
    yield {
      type: bytes.toString('latin1', position + 4, position + 8),
      content: bytes.subarray(position + 8, position + size),
    };
    position += size;
  }
}
