import { type FileHandle, open } from 'node:fs/promises';
import { isDeepStrictEqual } from 'node:util';
import { toldAs } from '../../../common/failures';
import { type AsfItem, type AsfPlace, buildAsfItems, parseAsfItems } from './asf-items';
import { readerOf } from './read-at';
import { spliceFile } from './splice-file';

/** Yields the items that the file is to have. Those that it was given and passes on are copied byte by byte. */
type AsfChange = (items: readonly AsfItem[]) => AsfItem[];

/** What the header is made of. */
interface AsfObject {
  id: string;
  content: Buffer;
}

interface Header {
  start: Buffer;
  objects: AsfObject[];
  size: number;
}

const HEADER = '3026b2758e66cf11a6d900aa0062ce6c';
const FILE_FACTS = 'a1dcab8c47a9cf118ee400c00c205365';
const PADDING = '74d40618dfca0945a4ba9aabcb96aae8';
/** Holds further objects, among them one place of items. */
const EXTENSION = 'b503bf5f2ea9cf118ee300c00c205365';
const PLACES: Record<string, AsfPlace> = {
  '3326b2758e66cf11a6d900aa0062ce6c': 'texts',
  '40a4d0d207e3d21197f000a0c95ea850': 'list',
  '941c23449894d149a1411d134e457054': 'library',
};
/** These are made where a file has none. */
const MAIN_PLACES = Object.keys(PLACES).slice(0, 2);

const OBJECT_HEADER = 24;
/** Behind that of the header itself stand the number of its objects and two bytes that never change. */
const HEADER_SIZE = OBJECT_HEADER + 6;
/** In front of the objects of the extension. Its last four bytes are their length. */
const EXTENSION_START = 22;
/** Where the facts of a file hold its size. */
const FILE_SIZE_PLACE = 16;
/** Room for the next changes, which then need not move the sound. */
const SPARE_BYTES = 2048;

/** Changes the tags of a WMA or WMV file. Only for the copy that `rewriteFile` makes. */
export async function changeAsfItems(copy: string, change: AsfChange): Promise<void> {
  const file = await open(copy, 'r+');
  try {
    const { start, objects, size } = await readHeader(file);
    const missing = MAIN_PLACES.filter((id) => !objects.some((object) => object.id === id));
    const all = [...objects, ...missing.map((id) => ({ id, content: Buffer.alloc(10) }))];
    const changed = withItems(all, change(itemsIn(all)));
    const { size: fileSize } = await file.stat();
    await spliceFile(file, 0, size, buildHeader(start, changed, size, fileSize));
    if (!isDeepStrictEqual(itemsIn((await readHeader(file)).objects), itemsIn(changed)))
      throw toldAs('not-verified', 'The tags of the WMA file do not read as they were written');
  } finally {
    await file.close();
  }
}

async function readHeader(file: FileHandle): Promise<Header> {
  const read = readerOf(file);
  const start = await read(0, HEADER_SIZE);
  const size = start.length === HEADER_SIZE ? Number(start.readBigUInt64LE(16)) : 0;
  const bytes = await read(0, size);
  if (start.toString('hex', 0, 16) !== HEADER || bytes.length < size)
    throw toldAs('damaged', 'This is no WMA or WMV file');
  return { start, objects: parseObjects(bytes.subarray(HEADER_SIZE)), size };
}

function parseObjects(bytes: Buffer): AsfObject[] {
  const objects: AsfObject[] = [];
  for (let position = 0; position < bytes.length; ) {
    const rest = bytes.subarray(position);
    const size = rest.length < OBJECT_HEADER ? 0 : Number(rest.readBigUInt64LE(16));
    if (size < OBJECT_HEADER || size > rest.length) throw toldAs('damaged', 'The header of the WMA file is damaged');
    objects.push({ id: rest.toString('hex', 0, 16), content: rest.subarray(OBJECT_HEADER, size) });
    position += size;
  }
  return objects;
}

function buildObjects(objects: AsfObject[]): Buffer {
  const parts = objects.flatMap(({ id, content }) => {
    const header = Buffer.alloc(OBJECT_HEADER, id, 'hex');
    header.writeBigUInt64LE(BigInt(OBJECT_HEADER + content.length), 16);
    return [header, content];
  });
  return Buffer.concat(parts);
}

function itemsIn(objects: AsfObject[]): AsfItem[] {
  return objects.flatMap(({ id, content }) => {
    if (id === EXTENSION) return itemsIn(parseObjects(content.subarray(EXTENSION_START)));
    const place = PLACES[id];
    return place ? parseAsfItems(place, content) : [];
  });
}

function withItems(objects: AsfObject[], items: AsfItem[]): AsfObject[] {
  return objects.map(({ id, content }) => {
    const place = PLACES[id];
    if (place) return { id, content: buildAsfItems(place, items) };
    if (id !== EXTENSION) return { id, content };
    const start = Buffer.from(content.subarray(0, EXTENSION_START));
    const inner = buildObjects(withItems(parseObjects(content.subarray(EXTENSION_START)), items));
    start.writeUInt32LE(inner.length, EXTENSION_START - 4);
    return { id, content: Buffer.concat([start, inner]) };
  });
}

/** Fills the room that the header had. What tells the size of the whole file follows. */
function buildHeader(start: Buffer, objects: AsfObject[], room: number, fileSize: number): Buffer {
  const kept = objects.filter(({ id }) => id !== PADDING);
  const needed = HEADER_SIZE + buildObjects(kept).length;
  const left = room - needed - OBJECT_HEADER;
  const padding = { id: PADDING, content: Buffer.alloc(left < 0 ? SPARE_BYTES : left) };
  const all = room === needed ? kept : [...kept, padding];
  const size = HEADER_SIZE + buildObjects(all).length;
  const told = all.map(({ id, content }) => {
    if (id !== FILE_FACTS) return { id, content };
    const facts = Buffer.from(content);
    facts.writeBigUInt64LE(BigInt(fileSize + size - room), FILE_SIZE_PLACE);
    return { id, content: facts };
  });
  const header = Buffer.concat([start, buildObjects(told)]);
  header.writeBigUInt64LE(BigInt(size), 16);
  header.writeUInt32LE(all.length, OBJECT_HEADER);
  return header;
}
