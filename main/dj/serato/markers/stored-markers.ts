/*
 * Fetches the raw values of Serato's marker tags from an audio file. The extension chooses a
 * reader, which gets a bounded read function and not the file handle, so opening and closing stay
 * in findStoredMarkers. ID3 and MP4 files can yield the newer and the older tag, FLAC files just
 * the newer. An unsupported or untagged file gives an empty list, whereas one that cannot be
 * opened makes the promise reject.
 */
import { open } from 'node:fs/promises';
import { extname } from 'node:path';
import { id3TagSize, readId3Frames } from '../../../files/formats/id3';
import { objectIn } from '../../../files/formats/id3-frames';
import { atomsOf, type ReadAt, readMovieAtom } from '../../../files/formats/mp4-atoms';
import { MARKERS2_NAME, OLDER_MARKERS_NAME } from './envelope';
import type { MarkerLog } from './marker-log';

/** The values of Serato's marker tags as a file holds them, still wrapped. */
export interface StoredMarkers {
  /**
   * A list, because an ID3 tag may hold several such objects; the FLAC and MP4 readers put in one
   * at most.
   */
  markers2: Buffer[];
  olderId3?: Buffer;
  olderMp4?: Buffer;
}

/**
 * The same object goes out to many callers, so it must not be changed. Readers that collect values
 * start from a new one.
 */
const NOTHING: StoredMarkers = { markers2: [] };
/**
 * Limits the loop when a damaged count claims far more comments than a file would have.
 */
const MOST_COMMENTS = 1000;
const MOST_LEADING_ID3_TAGS = 4;

const READERS: Record<string, (read: ReadAt, fileSize: number) => Promise<StoredMarkers>> = {
  '.mp3': readFromId3,
  '.flac': readFromFlac,
  '.m4a': readFromM4a,
  '.mp4': readFromM4a,
  '.aac': readFromM4a,
  '.aiff': readFromId3,
  '.aif': readFromId3,
  '.wav': readFromId3,
};
const CHUNKED = ['.aiff', '.aif', '.wav'];
/**
 * Applies to the extensions in CHUNKED only; larger files are reported and not searched.
 */
const LARGEST_CHUNKED_FILE = 250 * 1024 * 1024;

export async function findStoredMarkers(path: string, log: MarkerLog): Promise<StoredMarkers> {
  const extension = extname(path).toLowerCase();
  const reader = READERS[extension];
  if (!reader) {
    log.debug(`Unsupported format for Serato markers: ${extension}`);
    return NOTHING;
  }
  const file = await open(path);
  try {
    const { size } = await file.stat();
    if (CHUNKED.includes(extension) && size > LARGEST_CHUNKED_FILE) {
      log.warn(`File too large for Serato parsing: ${size} bytes`);
      return NOTHING;
    }
    // Reads at a given position and may return fewer bytes than asked for, none at all past the
    // end. Callers have to check the length.
    const read: ReadAt = async (position, length) => {
      // A damaged size must not ask for more memory than the file could fill.
      const bytes = Buffer.alloc(Math.max(0, Math.min(length, size - position)));
      const { bytesRead } = await file.read(bytes, 0, bytes.length, position);
      return bytes.subarray(0, bytesRead);
    };
    // The await matters: without it the finally block would close the file while the reader is
    // still at work.
    return await reader(read, size);
  } finally {
    await file.close();
  }
}

async function readFromId3(read: ReadAt): Promise<StoredMarkers> {
  const found: StoredMarkers = { markers2: [] };
  for (const frame of await readId3Frames(read)) {
    if (frame.id !== 'GEOB') continue;
    const { description, data } = objectIn(frame);
    if (description === MARKERS2_NAME) found.markers2.push(data);
    // The first older object wins, while all newer ones are kept in their order.
    if (description === OLDER_MARKERS_NAME) found.olderId3 ??= data;
  }
  return found;
}

async function readFromFlac(read: ReadAt): Promise<StoredMarkers> {
  let position = 0;
  for (let tags = 0; tags < MOST_LEADING_ID3_TAGS; tags++) {
    // ID3 tags may stand before the FLAC data. They are passed one by one until a header is not a
    // tag or the limit is reached.
    const header = await read(position, 10);
    const tagSize = id3TagSize(header);
    if (tagSize === undefined) break;
    // This flag announces a footer of another 10 bytes behind the tag, which is added to the
    // distance.
    const hasFooter = ((header[5] ?? 0) & 0x10) !== 0;
    position += tagSize + (hasFooter ? 10 : 0);
  }
  if ((await read(position, 4)).toString('latin1') !== 'fLaC') return NOTHING;
  position += 4;
  for (;;) {
    const header = await read(position, 4);
    // Fewer than four bytes mean the end of the file. This also stops the loop when a damaged size
    // has led beyond it.
    if (header.length < 4) return NOTHING;
    const kind = header.readUInt8(0);
    const size = header.readUIntBE(1, 3);
    // The lower seven bits are the kind of block, 4 being the comments. The top bit marks the last
    // block, so the search ends there.
    if ((kind & 0x7f) === 4) return markersInComments(await read(position + 4, size));
    if (kind & 0x80) return NOTHING;
    position += 4 + size;
  }
}

function markersInComments(block: Buffer): StoredMarkers {
  const field = 'SERATO_MARKERS_V2=';
  if (block.length < 4) return NOTHING;
  // Steps over the vendor text, which has its length in front.
  let position = 4 + block.readUInt32LE(0);
  if (position + 4 > block.length) return NOTHING;
  const count = Math.min(block.readUInt32LE(position), MOST_COMMENTS);
  position += 4;
  for (let comment = 0; comment < count && position + 4 <= block.length; comment++) {
    const start = position + 4;
    // The end of this comment is also where the next begins. If it lies outside the block, the
    // length is damaged and the search stops.
    position = start + block.readUInt32LE(position);
    if (position > block.length) break;
    // Latin-1 gives one character for each byte, so the slice is as long as the field name. Field
    // names ignore case, hence the upper-casing.
    if (block.toString('latin1', start, start + field.length).toUpperCase() === field)
      return { markers2: [block.subarray(start + field.length, position)] };
  }
  return NOTHING;
}

async function readFromM4a(read: ReadAt, fileSize: number): Promise<StoredMarkers> {
  const movie = await readMovieAtom(read, fileSize);
  return movie ? findSeratoAtoms(movie) : NOTHING;
}

function findSeratoAtoms(atoms: Buffer): StoredMarkers {
  const found: StoredMarkers = { markers2: [] };
  for (const { name, value } of freeformItems(atoms)) {
    // The first item of each name counts, and later ones are ignored.
    if (name === 'markersv2' && found.markers2.length === 0) found.markers2.push(value);
    if (name === 'markers') found.olderMp4 ??= value;
  }
  return found;
}

/**
 * Walks down through the atoms that lead to the tag items and passes over the rest, such as the
 * audio tracks.
 */
function* freeformItems(atoms: Buffer): Generator<{ name: string; value: Buffer }> {
  for (const { type, content } of atomsOf(atoms)) {
    if (type === 'moov' || type === 'udta' || type === 'ilst') yield* freeformItems(content);
    // Version and flags come before what is inside.
    else if (type === 'meta') yield* freeformItems(content.subarray(4));
    else if (type === '----') {
      // The first four bytes of each part are cut off, so 'mean' and 'name' can be compared as
      // plain text. If a part occurs twice, the Map keeps the last.
      const parts = new Map([...atomsOf(content)].map((part) => [part.type, part.content.subarray(4)]));
      const value = parts.get('data');
      if (value && parts.get('mean')?.toString() === 'com.serato.dj')
        yield { name: parts.get('name')?.toString() ?? '', value };
    }
  }
}
