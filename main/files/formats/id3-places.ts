import { CHUNK_HEADER_SIZE, type ChunkContainer, chunkSize, readChunks } from './chunks';
import { buildId3Tag, HEADER_SIZE, type Id3Tag, id3BodySize, parseId3Tag, readSyncSafeInt } from './id3-tag';
import type { ReadAt } from './read-at';

/** Where a file holds a tag, or has room for one. */
export interface TagPlace {
  start: number;
  end: number;
  tag: Id3Tag;
  /** What is to stand there when the tag is this one. */
  write(tag: Id3Tag): Buffer;
}

/** Room for the next changes, which then need not move the sound. */
const SPARE_BYTES = 1024;
const MOST_LEADING_TAGS = 8;
const ID3V1_SIZE = 128;
/** Older players and system tools know it best. */
const NEW_TAG: Id3Tag = { version: 3, frames: [], isUnsynchronised: false, rest: Buffer.alloc(0) };

/** The chunks that AIFF and WAV files are made of, when this is the start of one. */
export function containerOf(header: Buffer): ChunkContainer | undefined {
  const text = header.toString('latin1', 0, 12);
  if (/^FORM....AIF[FC]$/s.test(text)) return 'FORM';
  return /^RIFF....WAVE$/s.test(text) ? 'RIFF' : undefined;
}

/** One after the other, in front of the sound. */
export async function findLeadingTags(read: ReadAt): Promise<TagPlace[]> {
  const places: TagPlace[] = [];
  for (let start = 0; places.length < MOST_LEADING_TAGS; ) {
    const header = await read(start, HEADER_SIZE);
    const bodySize = id3BodySize(header);
    if (bodySize === undefined) break;
    const hasFooter = header[3] === 4 && (Number(header[5]) & 0x10) !== 0;
    const end = start + HEADER_SIZE + bodySize + (hasFooter ? HEADER_SIZE : 0);
    const bytes = await read(start, end - start);
    places.push(leadingPlace(start, start + bytes.length, parseId3Tag(bytes)));
    start = end;
  }
  return places;
}

export function leadingPlace(start: number, end: number, tag = NEW_TAG): TagPlace {
  const room = end - start;
  return { start, end, tag, write: (next) => buildId3Tag(next, { room, spare: SPARE_BYTES }) };
}

/** Few programs write one behind the sound, where only an older tag may follow. Its footer tells how far back it begins. */
export async function findTrailingTag(read: ReadAt, fileSize: number): Promise<TagPlace | undefined> {
  const endStart = Math.max(0, fileSize - ID3V1_SIZE - HEADER_SIZE);
  const fileEnd = await read(endStart, fileSize - endStart);
  for (const end of [fileSize, fileSize - ID3V1_SIZE]) {
    const footer = fileEnd.subarray(Math.max(0, end - HEADER_SIZE - endStart));
    if (footer.length < HEADER_SIZE || footer.toString('latin1', 0, 3) !== '3DI') continue;
    const start = end - 2 * HEADER_SIZE - readSyncSafeInt(footer, 6);
    const bytes = start < 0 ? Buffer.alloc(0) : await read(start, end - start);
    if (id3BodySize(bytes) === undefined) continue;
    const write = (next: Id3Tag) => (next.frames.length > 0 ? buildId3Tag(next, { hasFooter: true }) : Buffer.alloc(0));
    return { start, end, tag: parseId3Tag(bytes), write };
  }
  return undefined;
}

export async function findTagChunks(read: ReadAt, container: ChunkContainer): Promise<TagPlace[]> {
  const places: TagPlace[] = [];
  for (const { name, start, size, end } of await readChunks(read, container)) {
    if (name.toUpperCase() !== 'ID3 ') continue;
    const bytes = await read(start, size);
    const place = { start: start - CHUNK_HEADER_SIZE, end: bytes.length < size ? start + bytes.length : end };
    places.push(chunkPlace(container, { ...place, name, tag: parseId3Tag(bytes) }));
  }
  return places;
}

interface ChunkPlace {
  start: number;
  end: number;
  name?: string;
  tag?: Id3Tag;
  /** Chunks begin at even places. False where the one before lacks the byte that sees to it. */
  isFilledUp?: boolean;
}

export function chunkPlace(
  container: ChunkContainer,
  { start, end, name = container === 'FORM' ? 'ID3 ' : 'id3 ', tag = NEW_TAG, isFilledUp = true }: ChunkPlace,
): TagPlace {
  const room = end - start - CHUNK_HEADER_SIZE;
  const before = Buffer.from(isFilledUp ? name : `\0${name}`, 'latin1');
  const write = (next: Id3Tag) => {
    const bytes = buildId3Tag(next, { room, spare: SPARE_BYTES });
    return Buffer.concat([before, chunkSize(bytes.length, container), bytes, Buffer.alloc(bytes.length % 2)]);
  };
  return { start, end, tag, write };
}
