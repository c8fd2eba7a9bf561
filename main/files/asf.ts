import { type FileHandle, open } from 'node:fs/promises';
import { isDeepStrictEqual } from 'node:util';
import { readerOf } from './read-at';
import { spliceFile } from './splice-file';

/** One text or value in the tags of a WMA or WMV file. */
export interface AsfItem {
  readonly name: string;
  /** Title, author and a few more have a place of their own, as text alone. */
  readonly isFixed: boolean;
  /** As it stands in the file. */
  readonly bytes: Buffer;
}

/** Yields the items that the file is to have. Those that it was given and passes on are copied byte by byte. */
export type AsfChange = (items: readonly AsfItem[]) => AsfItem[];

interface AsfObject {
  id: string;
  content: Buffer;
}

const HEADER = '3026b2758e66cf11a6d900aa0062ce6c';
const FIXED_TEXTS = '3326b2758e66cf11a6d900aa0062ce6c';
const MORE_ITEMS = '40a4d0d207e3d21197f000a0c95ea850';
const FILE_FACTS = 'a1dcab8c47a9cf118ee400c00c205365';
const PADDING = '74d40618dfca0945a4ba9aabcb96aae8';
const FIXED_NAMES = ['Title', 'Author', 'Copyright', 'Description', 'Rating'];
const OBJECT_HEADER = 24;
/** Behind that of the header itself stand the number of its objects and two bytes that never change. */
const HEADER_SIZE = OBJECT_HEADER + 6;
/** Where the facts of a file hold its size. */
const FILE_SIZE_PLACE = 16;
/** Room for the next changes, which then need not move the sound. */
const SPARE_BYTES = 2048;

/** Changes the tags of a WMA or WMV file. Only for the copy that `rewriteFile` makes. */
export async function changeAsfItems(copy: string, change: AsfChange): Promise<void> {
  const file = await open(copy, 'r+');
  try {
    const { start, objects, size } = await readHeader(file);
    const items = change(itemsIn(objects));
    const { size: fileSize } = await file.stat();
    const header = buildHeader(start, withItems(objects, items), size, fileSize);
    await spliceFile(file, 0, size, header);
    const written = itemsIn((await readHeader(file)).objects);
    if (!isDeepStrictEqual(sorted(written), sorted(items)))
      throw new Error('The tags of the WMA file do not read as they were written');
  } finally {
    await file.close();
  }
}

export function asfText(name: string, text: string, isFixed = FIXED_NAMES.includes(name)): AsfItem {
  const value = Buffer.from(`${text}\0`, 'utf16le');
  if (isFixed) return { name, isFixed, bytes: value };
  const ownName = Buffer.from(`${name}\0`, 'utf16le');
  return {
    name,
    isFixed,
    bytes: Buffer.concat([uint16(ownName.length), ownName, uint16(0), uint16(value.length), value]),
  };
}

/** The text of an item that stands among the further ones. */
export function textOf({ bytes }: AsfItem): string {
  const valueStart = 2 + bytes.readUInt16LE(0) + 4;
  return bytes.toString('utf16le', valueStart).replace(/\0$/, '');
}

async function readHeader(file: FileHandle): Promise<{ start: Buffer; objects: AsfObject[]; size: number }> {
  const read = readerOf(file);
  const start = await read(0, HEADER_SIZE);
  const size = start.length === HEADER_SIZE ? Number(start.readBigUInt64LE(16)) : 0;
  const bytes = await read(0, size);
  if (start.toString('hex', 0, 16) !== HEADER || bytes.length < size) throw new Error('This is no WMA or WMV file');
  const objects: AsfObject[] = [];
  for (let position = HEADER_SIZE; position < size; ) {
    const end = position + (size - position < OBJECT_HEADER ? 0 : Number(bytes.readBigUInt64LE(position + 16)));
    if (end < position + OBJECT_HEADER || end > size) throw new Error('The header of the WMA file is damaged');
    objects.push({
      id: bytes.toString('hex', position, position + 16),
      content: bytes.subarray(position + OBJECT_HEADER, end),
    });
    position = end;
  }
  return { start, objects, size };
}

function itemsIn(objects: AsfObject[]): AsfItem[] {
  return objects.flatMap(({ id, content }) => {
    if (id === FIXED_TEXTS) return fixedItems(content);
    return id === MORE_ITEMS ? moreItems(content) : [];
  });
}

function fixedItems(content: Buffer): AsfItem[] {
  let position = 2 * FIXED_NAMES.length;
  return FIXED_NAMES.flatMap((name, index) => {
    const start = position;
    position += content.readUInt16LE(2 * index);
    return position > start ? { name, isFixed: true, bytes: content.subarray(start, position) } : [];
  });
}

function moreItems(content: Buffer): AsfItem[] {
  const items: AsfItem[] = [];
  for (let position = 2; items.length < content.readUInt16LE(0); ) {
    const nameEnd = position + 2 + content.readUInt16LE(position);
    const end = nameEnd + 4 + content.readUInt16LE(nameEnd + 2);
    const name = content.toString('utf16le', position + 2, nameEnd).replace(/\0$/, '');
    items.push({ name, isFixed: false, bytes: content.subarray(position, end) });
    position = end;
  }
  return items;
}

/** Both objects keep their places, or come to the end of the header. */
function withItems(objects: AsfObject[], items: AsfItem[]): AsfObject[] {
  const fixed = FIXED_NAMES.map(
    (name) => items.find((item) => item.isFixed && item.name === name)?.bytes ?? Buffer.alloc(0),
  );
  const more = items.filter(({ isFixed }) => !isFixed).map(({ bytes }) => bytes);
  const contents: Record<string, Buffer> = {
    [FIXED_TEXTS]: Buffer.concat([...fixed.map(({ length }) => uint16(length)), ...fixed]),
    [MORE_ITEMS]: Buffer.concat([uint16(more.length), ...more]),
  };
  const missing = Object.keys(contents).filter((id) => !objects.some((object) => object.id === id));
  return [...objects, ...missing.map((id) => ({ id, content: Buffer.alloc(0) }))].map(({ id, content }) => ({
    id,
    content: contents[id] ?? content,
  }));
}

/** Fills the room that the header had. What tells the size of the whole file follows. */
function buildHeader(start: Buffer, objects: AsfObject[], room: number, fileSize: number): Buffer {
  const kept = objects.filter(({ id }) => id !== PADDING);
  const needed = kept.reduce((sum, { content }) => sum + OBJECT_HEADER + content.length, HEADER_SIZE);
  const left = room - needed - OBJECT_HEADER;
  const padding = { id: PADDING, content: Buffer.alloc(left < 0 ? SPARE_BYTES : left) };
  const all = room === needed ? kept : [...kept, padding];
  const size = room === needed ? needed : needed + OBJECT_HEADER + padding.content.length;
  const parts = all.flatMap(({ id, content }) => {
    const header = Buffer.alloc(OBJECT_HEADER, id, 'hex');
    header.writeBigUInt64LE(BigInt(OBJECT_HEADER + content.length), 16);
    const facts = Buffer.from(content);
    if (id === FILE_FACTS) facts.writeBigUInt64LE(BigInt(fileSize + size - room), FILE_SIZE_PLACE);
    return [header, id === FILE_FACTS ? facts : content];
  });
  const header = Buffer.concat([start, ...parts]);
  header.writeBigUInt64LE(BigInt(size), 16);
  header.writeUInt32LE(all.length, OBJECT_HEADER);
  return header;
}

const sorted = (items: AsfItem[]) => [
  ...items.filter(({ isFixed }) => isFixed),
  ...items.filter(({ isFixed }) => !isFixed),
];

function uint16(value: number): Buffer {
  if (value > 0xffff) throw new Error('A text is too long for the tags of a WMA file');
  const bytes = Buffer.alloc(2);
  bytes.writeUInt16LE(value);
  return bytes;
}
