import type { FileHandle } from 'node:fs/promises';
import { type ChunkContainer, readChunks } from './chunks';
import { updateContainerSize } from './container-size';
import { readerOf } from './read-at';
import { spliceFile } from './splice-file';

/**
 * Gives the chunks of odd length the byte behind them that some programs forget. Without it, most readers find nothing
 * of what follows, new tags included.
 */
export async function fillUpChunks(file: FileHandle, container: ChunkContainer): Promise<void> {
  const { size: fileSize } = await file.stat();
  const chunks = await readChunks(readerOf(file), container);
  const ends = chunks.filter(({ start, size, end }) => size % 2 === 1 && end === start + size).map(({ end }) => end);
  if (ends.length === 0) return;
  // From the last to the first, so that none moves before its turn.
  for (const end of ends.reverse()) await spliceFile(file, end, end, Buffer.alloc(1));
  await updateContainerSize(file, container, fileSize);
}
