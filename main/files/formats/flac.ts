/*
 * Rewrites the Vorbis comments of a FLAC file and leaves the sound as it is, though it may move.
 * The blocks between the signature and the sound are read into memory, changed, laid out again
 * with padding and spliced over the old stretch. The same handle then reads them back for a
 * comparison, so a failed check throws when the copy has already changed. Finding the sound takes
 * the same walk over the blocks.
 */
import { type FileHandle, open } from 'node:fs/promises';
import { isDeepStrictEqual } from 'node:util';
import { toldAs } from '../../../common/failures';
import { findLeadingTags } from './id3-places';
import { type ReadAt, readerOf } from './read-at';
import { spliceFile } from './splice-file';
import { buildVorbisComment, NEW_COMMENT, parseVorbisComment, type VorbisChange } from './vorbis-comment';

interface Block {
  type: number;
  content: Buffer;
}

interface Blocks {
  start: number;
  end: number;
  blocks: Block[];
}

const PADDING = 1;
const COMMENT = 4;
const HEADER_SIZE = 4;
/**
 * A block's length is stored in three bytes, so its content must stay below this.
 */
const LARGEST_BLOCK = 2 ** 24;
/** Room for the next changes, which then need not move the sound. */
const SPARE_BYTES = 4096;

/** Changes the comment of a FLAC file. Only for the copy that `rewriteFile` makes. */
export async function changeFlacComment(copy: string, change: VorbisChange): Promise<void> {
  const file = await open(copy, 'r+');
  try {
    const { start, end, blocks } = await readBlocks(readerOf(file));
    const changed = changeComments(blocks, change);
    // The bytes are complete before the first write, so a block that is too large throws while the
    // copy is still as it was.
    await spliceFile(file, start, end, fill(changed, end - start));
    await check(file, changed);
  } finally {
    await file.close();
  }
}

async function readBlocks(read: ReadAt): Promise<Blocks> {
  // Some programs put an ID3 tag in front.
  const signature = (await findLeadingTags(read)).at(-1)?.end ?? 0;
  if ((await read(signature, 4)).toString('latin1') !== 'fLaC') throw toldAs('damaged', 'This is no FLAC file');
  const start = signature + 4;
  const blocks: Block[] = [];
  for (let position = start; ; ) {
    const header = await read(position, HEADER_SIZE);
    // A header that was cut short counts as zero here, since reading three bytes from it could
    // throw a range error before the check below.
    const size = header.length === HEADER_SIZE ? header.readUIntBE(1, 3) : 0;
    const content = await read(position + HEADER_SIZE, size);
    if (header.length < HEADER_SIZE || content.length < size) throw toldAs('damaged', 'The FLAC file is damaged');
    const [kind = 0] = header;
    blocks.push({ type: kind & 0x7f, content });
    position += HEADER_SIZE + size;
    if (kind & 0x80) return { start, end: position, blocks };
  }
}

/** Where the sound begins. */
export async function findFlacSound(read: ReadAt): Promise<number> {
  return (await readBlocks(read)).end;
}

/** Some files have several comments. All of them lose the entries that go; new ones come into the first. */
function changeComments(blocks: Block[], change: VorbisChange): Block[] {
  const hasComment = blocks.some(({ type }) => type === COMMENT);
  const all = hasComment ? blocks : [...blocks, { type: COMMENT, content: buildVorbisComment(NEW_COMMENT) }];
  const first = all.find(({ type }) => type === COMMENT);
  return all.map((block) => {
    if (block.type !== COMMENT) return block;
    const comment = parseVorbisComment(block.content);
    // The first comment takes whatever the change returns, the others only what they held before.
    // When A becomes B, a second comment with A ends up with neither, unless it had B already.
    const entries = change(comment.entries).filter((entry) => block === first || comment.entries.includes(entry));
    return { type: COMMENT, content: buildVorbisComment({ ...comment, entries }) };
  });
}

/** The blocks with as much padding as fills the room that they had. */
function fill(blocks: Block[], room: number): Buffer {
  const kept = blocks.filter(({ type }) => type !== PADDING);
  const needed = kept.reduce((sum, { content }) => sum + HEADER_SIZE + content.length, 0);
  // With a room of 1000 and 900 needed, a header of 4 and 96 zeros fill it exactly. With a room of
  // 902 not even the header fits, so the padding becomes 4096 and the sound moves.
  const left = room - needed - HEADER_SIZE;
  const padding = left < 0 || left >= LARGEST_BLOCK ? SPARE_BYTES : left;
  const all = room === needed ? kept : [...kept, { type: PADDING, content: Buffer.alloc(padding) }];
  return Buffer.concat(
    all.flatMap(({ type, content }, index) => [header(type, content, index === all.length - 1), content]),
  );
}

function header(type: number, { length }: Buffer, isLast: boolean): Buffer {
  if (length >= LARGEST_BLOCK) throw toldAs('no-more-room', 'The tags of a FLAC file cannot be that large');
  const bytes = Buffer.of(isLast ? type | 0x80 : type, 0, 0, 0);
  bytes.writeUIntBE(length, 1, 3);
  return bytes;
}

async function check(file: FileHandle, expected: Block[]): Promise<void> {
  const { blocks } = await readBlocks(readerOf(file));
  // Padding is left out on both sides, since `expected` still has the old one.
  const contentOf = (all: Block[]) => all.filter(({ type }) => type !== PADDING);
  if (!isDeepStrictEqual(contentOf(blocks), contentOf(expected)))
    throw toldAs('not-verified', 'The FLAC comment does not read as it was written');
}
