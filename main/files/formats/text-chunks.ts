import { type FileHandle, open } from 'node:fs/promises';
import { CHUNK_HEADER_SIZE, type Chunk, type ChunkContainer, chunkSize, FIRST_CHUNK, readChunks } from './chunks';
import { updateContainerSize } from './container-size';
import { containerOf } from './id3-places';
import { type ReadAt, readerOf } from './read-at';
import { spliceFile } from './splice-file';

/** New texts by the four letters of their names. An empty one goes. */
type ChunkTexts = ReadonlyMap<string, string>;

const LIST_NAME = /^I/;

/**
 * Changes the texts that AIFF and WAV files can have beside their tag. A file without any gets none, but the list of a
 * WAV file is made complete: many programs read nothing else there. Only for the copy that `rewriteFile` makes.
 */
export async function changeTextChunks(copy: string, texts: ChunkTexts): Promise<void> {
  const file = await open(copy, 'r+');
  try {
    const read = readerOf(file);
    const container = containerOf(await read(0, 12));
    if (!container) return;
    const { size: fileSize } = await file.stat();
    // From the last to the first, so that none moves before its turn.
    for (const chunk of (await readChunks(read, container)).reverse()) {
      const text = texts.get(chunk.name);
      const isList = chunk.name === 'LIST' && (await read(chunk.start, 4)).toString('latin1') === 'INFO';
      if (container === 'FORM' && text !== undefined)
        await replaceChunk(file, chunk, text ? textChunk(chunk.name, text, container) : Buffer.alloc(0));
      if (isList) await replaceChunk(file, chunk, await changeList(await read(chunk.start, chunk.size), texts));
    }
    await updateContainerSize(file, container, fileSize);
  } finally {
    await file.close();
  }
}

async function replaceChunk(file: FileHandle, { start, end }: Chunk, bytes: Buffer): Promise<void> {
  await spliceFile(file, start - CHUNK_HEADER_SIZE, Math.min(end, (await file.stat()).size), bytes);
}

/** WAV files keep all of them in one chunk. */
async function changeList(list: Buffer, texts: ChunkTexts): Promise<Buffer> {
  // As if they stood where the chunks of a file stand.
  const shift = 8;
  const read: ReadAt = (position, length) => list.subarray(position - shift, position - shift + length);
  const parts: Buffer[] = [list.subarray(0, 4)];
  const chunks = await readChunks(read, 'RIFF');
  for (const { name, start, end } of chunks) {
    const text = texts.get(name);
    if (text === undefined) parts.push(evened(list.subarray(start - CHUNK_HEADER_SIZE - shift, end - shift)));
    else if (text) parts.push(textChunk(name, `${text}\0`, 'RIFF'));
  }
  for (const [name, text] of texts)
    if (text && LIST_NAME.test(name) && !chunks.some((chunk) => chunk.name === name))
      parts.push(textChunk(name, `${text}\0`, 'RIFF'));
  // Behind a damaged one, other programs may still find some.
  const rest = list.subarray((chunks.at(-1)?.end ?? FIRST_CHUNK) - shift);
  return chunkBytes('LIST', Buffer.concat([...parts, rest]), 'RIFF');
}

const textChunk = (name: string, text: string, container: ChunkContainer) =>
  chunkBytes(name, Buffer.from(text), container);

function chunkBytes(name: string, content: Buffer, container: ChunkContainer): Buffer {
  const header = [Buffer.from(name, 'latin1'), chunkSize(content.length, container)];
  return evened(Buffer.concat([...header, content]));
}

/** Chunks begin at even places. */
const evened = (bytes: Buffer) => Buffer.concat([bytes, Buffer.alloc(bytes.length % 2)]);
