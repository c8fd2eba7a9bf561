import type { ReadAt } from './read-at';

export interface Chunk {
  name: string;
  /** Where its content begins, behind its name and size. */
  start: number;
  /** As it claims: a file that was cut off can be shorter. */
  size: number;
  /** Where the next one begins. */
  end: number;
}

/** AIFF files are made of chunks with the highest byte of a number first, WAV files with the lowest first. */
export type ChunkContainer = 'FORM' | 'RIFF';

export const CHUNK_HEADER_SIZE = 8;
/** Behind the name and size of the container, and what it holds. */
export const FIRST_CHUNK = 12;
const MOST_CHUNKS = 10_000;

/** All chunks of a file, of which only the headers are read. Ends at the first thing that is no chunk. */
export async function readChunks(read: ReadAt, container: ChunkContainer): Promise<Chunk[]> {
  const chunks: Chunk[] = [];
  for (let position = FIRST_CHUNK; chunks.length < MOST_CHUNKS; ) {
    const header = await read(position, CHUNK_HEADER_SIZE);
    if (header.length < CHUNK_HEADER_SIZE || !isChunkName(header)) break;
    const size = readChunkSize(header.subarray(4), container);
    const start = position + CHUNK_HEADER_SIZE;
    position = start + size;
    if (size % 2 === 1 && !(await lacksFiller(read, position, container))) position += 1;
    chunks.push({ name: header.toString('latin1', 0, 4), start, size, end: position });
  }
  return chunks;
}

/**
 * A chunk of odd length is followed by a byte that fills it up. Some programs forget it, and some write any byte, which
 * can look like the first letter of a name.
 */
async function lacksFiller(read: ReadAt, position: number, container: ChunkContainer): Promise<boolean> {
  const next = await read(position, CHUNK_HEADER_SIZE + 1);
  if (!isChunkName(next)) return false;
  const usual = next.subarray(1);
  if (usual.length < CHUNK_HEADER_SIZE || !isChunkName(usual)) return true;
  // A chunk ends where the file does, or where another one begins.
  const size = readChunkSize(usual.subarray(4), container);
  const end = await read(position + CHUNK_HEADER_SIZE + size, 6);
  return end.length === 0 || (end.length > 2 && !isChunkName(end.subarray(1 + (size % 2))));
}

function isChunkName(bytes: Buffer): boolean {
  return /^[A-Za-z0-9(][ -~]{3}/.test(bytes.toString('latin1', 0, 4));
}

export function readChunkSize(bytes: Buffer, container: ChunkContainer): number {
  return container === 'FORM' ? bytes.readUInt32BE() : bytes.readUInt32LE();
}

export function chunkSize(size: number, container: ChunkContainer): Buffer {
  const bytes = Buffer.alloc(4);
  if (container === 'FORM') bytes.writeUInt32BE(size);
  else bytes.writeUInt32LE(size);
  return bytes;
}
