import type { FileHandle } from 'node:fs/promises';
import { Refusal } from '../../../common/refusal';
import { type AtomPlace, atomsBetween, atomsOf } from './mp4-atoms';
import { atomBytes } from './mp4-items';
import { type ReadAt, readerOf } from './read-at';
import { spliceFile } from './splice-file';

const NONE = Buffer.alloc(0);
const HIGHEST_SHORT_PLACE = 2 ** 32 - 1;

/** What an MP4 or QuickTime file holds for its users, such as its tags. Undefined when it holds nothing. */
export async function readUserData(file: FileHandle): Promise<Buffer | undefined> {
  const { movie } = await findMovie(file);
  return [...atomsOf(movie.subarray(8))].find(({ type }) => type === 'udta')?.content;
}

/** Changes that. The sound may move: whatever says where it lies is changed as well. */
export async function changeUserData(file: FileHandle, change: (userData: Buffer) => Buffer): Promise<void> {
  const { place, movie } = await findMovie(file);
  const changed = replaceAtom(movie.subarray(8), 'udta', change);
  const shift = changed.length + 8 - movie.length;
  const move = (position: number) => (position >= place.end ? position + shift : position);
  if (shift !== 0) movePlacesInMovie(changed, move);
  await spliceFile(file, place.start, place.end, atomBytes('moov', changed));
  if (shift !== 0) await movePlacesInFragments(file, place.end + shift, move);
}

/** Gives an atom among others new content, or puts it at their end. What follows the last atom stays behind it. */
export function replaceAtom(atoms: Buffer, type: string, change: (content: Buffer) => Buffer): Buffer {
  let position = 0;
  for (const atom of atomsOf(atoms)) {
    const end = position + 8 + atom.content.length;
    if (atom.type === type)
      return Buffer.concat([atoms.subarray(0, position), atomBytes(type, change(atom.content)), atoms.subarray(end)]);
    position = end;
  }
  return Buffer.concat([atoms.subarray(0, position), atomBytes(type, change(NONE)), atoms.subarray(position)]);
}

async function findMovie(file: FileHandle): Promise<{ place: AtomPlace; movie: Buffer }> {
  const read = readerOf(file);
  for await (const place of atomsBetween(read, 0, (await file.stat()).size)) {
    if (place.type !== 'moov') continue;
    const movie = await read(place.start, place.end - place.start);
    if (place.content - place.start !== 8 || [...atomsOf(movie.subarray(8))].some(({ type }) => type === 'cmov')) break;
    return { place, movie };
  }
  throw new Refusal('mp4-fixed');
}

/** Each track lists where its pieces lie in the file. The movie's own bytes are changed. */
function movePlacesInMovie(movie: Buffer, move: (position: number) => number): void {
  for (const table of atomsAt(movie, 'trak', 'mdia', 'minf', 'stbl').flatMap((content) => [...atomsOf(content)])) {
    const size = { stco: 4, co64: 8 }[table.type];
    if (!size) continue;
    const count = Math.min(table.content.readUInt32BE(4), Math.floor((table.content.length - 8) / size));
    for (let index = 0; index < count; index += 1) movePlace(table.content, 8 + index * size, size, move);
  }
}

/** A film that was made to be sent in pieces has such places in every piece. */
async function movePlacesInFragments(
  file: FileHandle,
  start: number,
  move: (position: number) => number,
): Promise<void> {
  const read: ReadAt = readerOf(file);
  for await (const { type, content, end } of atomsBetween(read, start, (await file.stat()).size)) {
    if (type !== 'moof' && type !== 'mfra') continue;
    const bytes = await read(content, end - content);
    if (type === 'mfra') for (const index of atomsAt(bytes, 'tfra')) moveIndex(index, move);
    for (const header of atomsAt(bytes, 'traf', 'tfhd')) {
      const hasPlace = (header.readUInt32BE(0) & 1) === 1;
      if (hasPlace) movePlace(header, 8, 8, move);
    }
    await file.write(bytes, 0, bytes.length, content);
  }
}

/** The list by which players jump: a time and a place each, then three numbers whose lengths the header tells. */
function moveIndex(index: Buffer, move: (position: number) => number): void {
  const size = index[0] === 1 ? 8 : 4;
  const lengths = index.readUInt32BE(8);
  const entrySize = 2 * size + [4, 2, 0].reduce((sum, shift) => sum + ((lengths >>> shift) & 3) + 1, 0);
  const count = Math.min(index.readUInt32BE(12), Math.floor((index.length - 16) / entrySize));
  for (let entry = 0; entry < count; entry += 1) movePlace(index, 16 + entry * entrySize + size, size, move);
}

function movePlace(bytes: Buffer, at: number, size: number, move: (position: number) => number): void {
  const position = move(size === 8 ? Number(bytes.readBigUInt64BE(at)) : bytes.readUInt32BE(at));
  if (size === 8) bytes.writeBigUInt64BE(BigInt(position), at);
  else if (position <= HIGHEST_SHORT_PLACE) bytes.writeUInt32BE(position, at);
  else throw new Refusal('mp4-full');
}

/** The contents of all atoms at the end of a path. They share their bytes with the whole. */
function atomsAt(bytes: Buffer, ...path: string[]): Buffer[] {
  const [next, ...rest] = path;
  if (!next) return [bytes];
  return [...atomsOf(bytes)].flatMap(({ type, content }) => (type === next ? atomsAt(content, ...rest) : []));
}
