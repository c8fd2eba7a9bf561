import { type FileHandle, open } from 'node:fs/promises';
import { isDeepStrictEqual } from 'node:util';
import { toldAs } from '../../../common/failures';
import { hasOldTag, OLD_TAG_SIZE } from './id3v1';
import { type ReadAt, readerOf } from './read-at';
import { spliceFile } from './splice-file';

/** One entry of an APE tag, which stands behind the sound: always in APE and Musepack files, in some MP3 files too. */
export interface ApeItem {
  /** In capitals. Programs write it in all ways and mean the same. */
  readonly key: string;
  /** As it stands in the file, key included. */
  readonly bytes: Buffer;
}

/** Yields the items that the tag is to have. Those that it was given and passes on are copied byte by byte. */
type ApeChange = (items: readonly ApeItem[]) => ApeItem[];

interface ApeTag {
  start: number;
  end: number;
  items: ApeItem[];
}

const SIGNATURE = 'APETAGEX';
const FRAME_SIZE = 32;
const ITEM_HEADER_SIZE = 8;
const HAS_HEADER = 2 ** 31;
const IS_HEADER = 2 ** 29;

/** Changes the APE tag of a file, or gives it one when asked to. Only for the copy that `rewriteFile` makes. */
export async function changeApeItems(copy: string, change: ApeChange, { isAdded = false } = {}): Promise<void> {
  const file = await open(copy, 'r+');
  try {
    const tag = await findTag(file, readerOf(file));
    if (tag.end === tag.start && !isAdded) return;
    const items = change(tag.items);
    await spliceFile(file, tag.start, tag.end, buildTag(items));
    const written = await findTag(file, readerOf(file));
    if (!isDeepStrictEqual(written.items, items))
      throw toldAs('not-verified', 'The APE tag does not read as it was written');
  } finally {
    await file.close();
  }
}

export function apeItem(key: string, values: string[]): ApeItem {
  const value = Buffer.from(values.join('\0'));
  const header = Buffer.alloc(ITEM_HEADER_SIZE);
  header.writeUInt32LE(value.length);
  return { key: key.toUpperCase(), bytes: Buffer.concat([header, Buffer.from(`${key}\0`), value]) };
}

/** Empty, and where it would stand, when there is none. Behind it there may only be an old ID3 tag. */
async function findTag(file: FileHandle, read: ReadAt): Promise<ApeTag> {
  const { size } = await file.stat();
  const end = (await hasOldTag(read, size)) ? size - OLD_TAG_SIZE : size;
  const footer = end < FRAME_SIZE ? Buffer.alloc(0) : await read(end - FRAME_SIZE, FRAME_SIZE);
  if (footer.toString('latin1', 0, 8) !== SIGNATURE) return { start: end, end, items: [] };
  const itemsStart = end - footer.readUInt32LE(12);
  const start = footer.readUInt32LE(20) >= HAS_HEADER ? itemsStart - FRAME_SIZE : itemsStart;
  if (start < 0 || itemsStart > end - FRAME_SIZE) throw toldAs('damaged', 'The APE tag is damaged');
  const bytes = await read(itemsStart, end - FRAME_SIZE - itemsStart);
  return { start, end, items: parseItems(bytes, footer.readUInt32LE(16)) };
}

function parseItems(bytes: Buffer, count: number): ApeItem[] {
  const items: ApeItem[] = [];
  for (let position = 0; items.length < count; ) {
    const keyStart = position + ITEM_HEADER_SIZE;
    const keyEnd = bytes.indexOf(0, keyStart);
    const end = keyEnd < 0 ? Number.POSITIVE_INFINITY : keyEnd + 1 + bytes.readUInt32LE(position);
    if (end > bytes.length) throw toldAs('damaged', 'The APE tag is damaged');
    items.push({ key: bytes.toString('latin1', keyStart, keyEnd).toUpperCase(), bytes: bytes.subarray(position, end) });
    position = end;
  }
  return items;
}

function buildTag(items: ApeItem[]): Buffer {
  if (items.length === 0) return Buffer.alloc(0);
  const content = Buffer.concat(items.map(({ bytes }) => bytes));
  const frame = (flags: number) => {
    const bytes = Buffer.alloc(FRAME_SIZE);
    bytes.write(SIGNATURE, 'latin1');
    bytes.writeUInt32LE(2000, 8);
    bytes.writeUInt32LE(content.length + FRAME_SIZE, 12);
    bytes.writeUInt32LE(items.length, 16);
    bytes.writeUInt32LE(flags, 20);
    return bytes;
  };
  return Buffer.concat([frame(HAS_HEADER + IS_HEADER), content, frame(HAS_HEADER)]);
}
