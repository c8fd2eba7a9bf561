import { type FileHandle, open } from 'node:fs/promises';
import { isDeepStrictEqual } from 'node:util';
import { toldAs } from '../../../common/failures';
import { Refusal } from '../../../common/refusal';
import { layOntoPages, type OggPage, packetsOn, pageBytes, readPage } from './ogg-pages';
import { type ReadAt, readerOf } from './read-at';
import { spliceFile } from './splice-file';
import { buildVorbisComment, parseVorbisComment, type VorbisChange, type VorbisEntry } from './vorbis-comment';

/** How a stream of sound begins, and how the packet behind that, which holds the comment. */
interface Codec {
  firstPacket: string;
  commentPacket: string;
  /** Packets in front of the sound, which begins on a page of its own. */
  headers: number;
}

const CODECS: Codec[] = [
  { firstPacket: '\x01vorbis', commentPacket: '\x03vorbis', headers: 3 },
  { firstPacket: 'OpusHead', commentPacket: 'OpusTags', headers: 2 },
];
const DAMAGED = 'The Ogg file is damaged';
/** Pages that are numbered anew between two writes. */
const PAGES_AT_ONCE = 200;

interface Headers {
  codec: Codec;
  /** All pages behind the first, as far as the headers reach. */
  pages: OggPage[];
  packets: Buffer[];
}

/** Changes the comment of a Vorbis or Opus file. Only for the copy that `rewriteFile` makes. */
export async function changeOggComment(copy: string, change: VorbisChange): Promise<void> {
  const file = await open(copy, 'r+');
  try {
    const { codec, pages, packets } = await readHeaders(readerOf(file));
    const [packet = Buffer.alloc(0), ...others] = packets;
    const comment = parseVorbisComment(packet.subarray(codec.commentPacket.length));
    const entries = change(comment.entries);
    const changed = Buffer.concat([Buffer.from(codec.commentPacket), buildVorbisComment({ ...comment, entries })]);
    await replacePages(file, pages, [changed, ...others]);
    await check(file, entries);
  } finally {
    await file.close();
  }
}

/** Where the sound begins. */
export async function findOggSound(read: ReadAt): Promise<number> {
  return (await readHeaders(read)).pages.at(-1)?.end ?? 0;
}

async function readHeaders(read: ReadAt): Promise<Headers> {
  let codec: Codec | undefined;
  let stream: number | undefined;
  const pages: OggPage[] = [];
  for (let position = 0; ; ) {
    const page = await readPage(read, position);
    if (!page) throw codec ? toldAs('damaged', DAMAGED) : new Refusal('ogg-codec');
    position = page.end;
    if (!codec) {
      codec = CODECS.find(({ firstPacket }) => page.body.toString('latin1').startsWith(firstPacket));
      if (codec) stream = page.stream;
      continue;
    }
    if (page.stream !== stream) continue;
    pages.push(page);
    const { packets, isComplete } = packetsOn(pages);
    if (!isComplete || packets.length < codec.headers - 1) continue;
    const isComment = packets[0]?.toString('latin1').startsWith(codec.commentPacket);
    if (!isComment || packets.length >= codec.headers) throw toldAs('damaged', DAMAGED);
    return { codec, pages, packets };
  }
}

/** Puts packets in the place of these pages. When they need more pages or fewer, all later ones get another number. */
async function replacePages(file: FileHandle, pages: OggPage[], packets: Buffer[]): Promise<void> {
  const [first] = pages;
  if (!first) return;
  const replacements = layOntoPages(packets, first);
  const shift = replacements.length - pages.length;
  if (shift !== 0) await renumber(file, pages.at(-1)?.end ?? first.end, first.stream, shift);
  // Pages of another stream can lie in between. From the last to the first, so that none moves before its turn.
  for (const { start, end } of pages.slice(1).reverse()) await spliceFile(file, start, end, Buffer.alloc(0));
  await spliceFile(file, first.start, first.end, Buffer.concat(replacements));
}

async function renumber(file: FileHandle, start: number, stream: number, shift: number): Promise<void> {
  const read = readerOf(file);
  let changed: { position: number; bytes: Buffer }[] = [];
  const write = async () => {
    for (const { position, bytes } of changed) await file.write(bytes, 0, bytes.length, position);
    changed = [];
  };
  for (let page = await readPage(read, start); page; page = await readPage(read, page.end)) {
    if (page.stream === stream) {
      changed.push({ position: page.start, bytes: pageBytes({ ...page, number: page.number + shift }) });
    }
    if (changed.length === PAGES_AT_ONCE) await write();
  }
  await write();
}

async function check(file: FileHandle, expected: VorbisEntry[]): Promise<void> {
  const { codec, packets } = await readHeaders(readerOf(file));
  const { entries } = parseVorbisComment((packets[0] ?? Buffer.alloc(0)).subarray(codec.commentPacket.length));
  if (!isDeepStrictEqual(entries, expected))
    throw toldAs('not-verified', 'The Ogg comment does not read as it was written');
}
