import type { ReadAt } from './read-at';

export type { ReadAt } from './read-at';

export interface Atom {
  type: string;
  content: Buffer;
}

/** What the "moov" atom of an MP4 or QuickTime file holds: everything but the media itself. */
export async function readMovieAtom(read: ReadAt, fileSize: number): Promise<Buffer | undefined> {
  let position = 0;
  while (position + 8 <= fileSize) {
    const header = await read(position, 16);
    const isLong = header.readUInt32BE(0) === 1 && header.length === 16;
    const size = isLong ? Number(header.readBigUInt64BE(8)) : header.readUInt32BE(0);
    if (size < 8 || position + size > fileSize) return undefined;
    if (header.toString('latin1', 4, 8) === 'moov') return (await read(position, size)).subarray(8);
    position += size;
  }
  return undefined;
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
