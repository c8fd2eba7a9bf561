import type { FileHandle } from 'node:fs/promises';
import { Refusal } from '../../../common/refusal';
import { CHUNK_HEADER_SIZE, type ChunkContainer, chunkSize, readChunkSize, readChunks } from './chunks';
import { readerOf } from './read-at';

export const CONTAINER_LIMIT = 2 ** 32;

/**
 * Has an AIFF or WAV file say how long it is after one of its chunks has changed. What stands behind the last chunk
 * stays a part of the container, or outside.
 */
export async function updateContainerSize(
  file: FileHandle,
  container: ChunkContainer,
  sizeBefore: number,
): Promise<void> {
  const { size } = await file.stat();
  if (size >= CONTAINER_LIMIT) throw new Refusal('tags-too-large');
  const read = readerOf(file);
  const lastEnd = (await readChunks(read, container)).at(-1)?.end ?? 0;
  const endBefore = Math.min(CHUNK_HEADER_SIZE + readChunkSize(await read(4, 4), container), sizeBefore);
  const end = Math.max(endBefore + size - sizeBefore, Math.min(lastEnd, size));
  await file.write(chunkSize(end - CHUNK_HEADER_SIZE, container), 0, 4, 4);
}
