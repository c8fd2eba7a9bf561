import { type FileHandle, open } from 'node:fs/promises';
import { isDeepStrictEqual } from 'node:util';
import { toldAs } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { type ChunkContainer, chunkSize, readChunks } from './chunks';
import { CONTAINER_LIMIT, updateContainerSize } from './container-size';
import { fillUpChunks } from './fill-up-chunks';
import {
  chunkPlace,
  containerOf,
  findLeadingTags,
  findTagChunks,
  findTrailingTag,
  leadingPlace,
  type TagPlace,
} from './id3-places';
import { HEADER_SIZE, type Id3Frame, type Id3Tag, id3BodySize, upgradeId3Tag } from './id3-tag';
import { type ReadAt, readerOf } from './read-at';
import { spliceFile } from './splice-file';

export { type Id3Frame, type Id3Version, readSyncSafeInt } from './id3-tag';

/** Yields the frames that the tag is to have. Those that it was given and passes on are copied byte by byte. */
export type Id3Change = (tag: Pick<Id3Tag, 'version' | 'frames'>) => Id3Frame[];

/** Files that go by a wrong ending, or whose sizes this cannot keep. A tag in front would make them useless. */
const OTHER_FORMATS = /^(?:....ftyp|fLaC|OggS|MAC |wvpk|0&\xb2u|RIFF|FORM|RF64|BW64)/s;

const BLOCK_SIZE = 64 * 1024;

/** With its header, but without the footer that some tags have. Undefined when no tag begins here. */
export function id3TagSize(header: Buffer): number | undefined {
  const size = id3BodySize(header);
  return size === undefined ? undefined : HEADER_SIZE + size;
}

/** The frames that MP3 and AAC files have in front of their sound, and AIFF and WAV files among their chunks. */
export async function readId3Frames(read: ReadAt): Promise<Id3Frame[]> {
  const container = containerOf(await read(0, 12));
  const places = container ? await findTagChunks(read, container) : await findLeadingTags(read);
  return places.flatMap(({ tag }) => [...tag.frames]);
}

/**
 * Changes the ID3 tag of an MP3, AAC, AIFF or WAV file, or gives it one. Only for the copy that `rewriteFile` makes:
 * what fails here leaves a broken file.
 *
 * Some files have several tags. All of them lose the frames that go; new ones come into the first.
 */
export async function changeId3Frames(copy: string, change: Id3Change, { leastVersion = 2 } = {}): Promise<void> {
  const file = await open(copy, 'r+');
  try {
    const start = await readerOf(file)(0, 12);
    const container = containerOf(start);
    if (!container && OTHER_FORMATS.test(start.toString('latin1')))
      throw toldAs('damaged', 'An ID3 tag cannot be written into a file of this kind');
    if (container) await fillUpChunks(file, container);
    const findPlaces = () => (container ? placesAmongChunks(file, container) : placesAroundSound(file));
    const places = await findPlaces();
    const tags = places.map(({ tag }, index) =>
      changeTag(tag.version < leastVersion ? upgradeId3Tag(tag) : tag, change, index === 0),
    );
    if (tags.every((tag) => tag === undefined)) return;

    const { size } = await file.stat();
    // From the last to the first, so that none moves before its turn.
    for (const [index, { start, end, write }] of [...places.entries()].reverse()) {
      const tag = tags[index];
      if (tag) await spliceFile(file, start, end, write(tag));
    }
    if (container) await updateContainerSize(file, container, size);
    const expected = places.map(({ tag }, index) => tags[index] ?? tag);
    const written = (await findPlaces()).map(({ tag }) => tag);
    if (!isDeepStrictEqual(contentOf(written), contentOf(expected)))
      throw toldAs('not-verified', 'The ID3 tag does not read as it was written');
  } finally {
    await file.close();
  }
}

/** Nothing when the tag can stay as it is. */
function changeTag(tag: Id3Tag, change: Id3Change, takesNew: boolean): Id3Tag | undefined {
  const frames = change(tag).filter((frame) => takesNew || tag.frames.includes(frame));
  const isSame = frames.length === tag.frames.length && frames.every((frame, index) => frame === tag.frames[index]);
  return isSame ? undefined : { ...tag, frames };
}

function contentOf(tags: Id3Tag[]): Id3Frame[] {
  return tags.flatMap(({ frames }) => frames.map(({ id, content }) => ({ id, content })));
}

async function placesAroundSound(file: FileHandle): Promise<TagPlace[]> {
  const read = readerOf(file);
  const { size } = await file.stat();
  const leading = await findLeadingTags(read);
  if (!(await hasFrameFrom(leading.at(-1)?.end ?? 0, read, size))) throw toldAs('damaged', 'There is no sound in it');
  const trailing = await findTrailingTag(read, size);
  return [...(leading.length > 0 ? leading : [leadingPlace(0, 0)]), ...(trailing ? [trailing] : [])];
}

/** MP3 and AAC are made of frames that begin with eleven set bits. Most files have the first one right there. */
async function hasFrameFrom(start: number, read: ReadAt, fileSize: number): Promise<boolean> {
  for (let position = start; position < fileSize; position += BLOCK_SIZE) {
    const block = await read(position, BLOCK_SIZE + 1);
    for (let at = block.indexOf(0xff); at >= 0; at = block.indexOf(0xff, at + 1))
      if ((block[at + 1] ?? 0) >= 0xe0) return true;
  }
  return false;
}

async function placesAmongChunks(file: FileHandle, container: ChunkContainer): Promise<TagPlace[]> {
  const { size } = await file.stat();
  if (size >= CONTAINER_LIMIT) throw new Refusal('tags-too-large');
  const places = await findTagChunks(readerOf(file), container);
  return places.length > 0 ? places : [await placeBehindChunks(file, container, size)];
}

async function placeBehindChunks(file: FileHandle, container: ChunkContainer, fileSize: number): Promise<TagPlace> {
  const chunks = await readChunks(readerOf(file), container);
  const last = chunks.at(-1);
  if (!last || !chunks.some(({ name, size }) => size > 0 && /^(?:data|SSND)$/.test(name)))
    throw toldAs('damaged', 'There is no sound in it, or its length is not known');
  const size = Math.min(last.size, fileSize - last.start);
  // A recording that was cut off claims a length that would swallow what follows.
  if (size < last.size) await file.write(chunkSize(size, container), 0, 4, last.start - 4);
  const end = Math.min(last.end, fileSize);
  const isFilledUp = size % 2 === 0 || end > last.start + size;
  return chunkPlace(container, { start: end, end, isFilledUp });
}
