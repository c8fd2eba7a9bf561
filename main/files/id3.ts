import type { ReadAt } from './mp4-atoms';

export interface Id3Frame {
  id: string;
  content: Buffer;
}

/** The ID3 tag that MP3 files have in front of their sound, and AIFF and WAV files among their chunks. */
export async function readId3Frames(read: ReadAt): Promise<Id3Frame[]> {
  const header = await read(0, 10);
  const tagSize = id3TagSize(header);
  if (tagSize !== undefined) return [...framesInTag(await read(0, tagSize))];
  const container = header.toString('latin1', 0, 4);
  return container === 'FORM' || container === 'RIFF' ? readChunkFrames(read, container) : [];
}

/** With its header, but without the footer that some tags have. Undefined when no tag begins here. */
export function id3TagSize(header: Buffer): number | undefined {
  const isTag = header.length >= 10 && header.toString('latin1', 0, 3) === 'ID3';
  return isTag ? 10 + readSyncSafeInt(header, 6) : undefined;
}

/** Four bytes of seven bits each. */
export function readSyncSafeInt(bytes: Uint8Array, offset: number): number {
  let value = 0;
  for (const byte of bytes.subarray(offset, offset + 4)) value = (value << 7) | (byte & 0x7f);
  return value;
}

/** Only the chunks' headers are read on the way to the tag. */
async function readChunkFrames(read: ReadAt, container: 'FORM' | 'RIFF'): Promise<Id3Frame[]> {
  let position = 12;
  for (;;) {
    const header = await read(position, 8);
    if (header.length < 8) return [];
    const size = container === 'FORM' ? header.readUInt32BE(4) : header.readUInt32LE(4);
    position += 8;
    if (header.toString('latin1', 0, 4).toUpperCase() === 'ID3 ') {
      const chunk = await read(position, size);
      // Some programs leave the tag's own header out.
      return [...(id3TagSize(chunk) === undefined ? framesIn(chunk, true) : framesInTag(chunk))];
    }
    position += size + (size % 2);
  }
}

function framesInTag(tag: Buffer): Iterable<Id3Frame> {
  return framesIn(tag.subarray(10, id3TagSize(tag)), tag[3] === 4);
}

/** Ends at the first frame whose size cannot be. */
function* framesIn(frames: Buffer, sizesAreSyncSafe: boolean): Generator<Id3Frame> {
  let position = 0;
  while (position + 10 < frames.length) {
    const id = frames.toString('latin1', position, position + 4);
    const size = sizesAreSyncSafe ? readSyncSafeInt(frames, position + 4) : frames.readUInt32BE(position + 4);
    const start = position + 10;
    position = start + size;
    if (size === 0 || position > frames.length) return;
    yield { id, content: frames.subarray(start, position) };
  }
}
