import { toldAs } from '../../../common/failures';

/** One text or value in the tags of a WMA or WMV file. */
export interface AsfItem {
  readonly name: string;
  readonly place: AsfPlace;
  /** As it stands in the file. */
  readonly bytes: Buffer;
}

/**
 * Title, author and a few more have places of their own, as text alone. All else stands in a list; further values of one
 * name, and large ones, in another.
 */
export type AsfPlace = 'texts' | 'list' | 'library';

const NAMES_OF_TEXTS = ['Title', 'Author', 'Copyright', 'Description', 'Rating'];

/** What an object of the header holds. */
export function parseAsfItems(place: AsfPlace, content: Buffer): AsfItem[] {
  const items = place === 'texts' ? parseTexts(content) : parseRecords(content, measures[place]);
  return items.map((item) => ({ ...item, place }));
}

export function buildAsfItems(place: AsfPlace, items: readonly AsfItem[]): Buffer {
  const own = items.filter((item) => item.place === place);
  if (place === 'texts') return buildTexts(own);
  return Buffer.concat([uint16(own.length), ...own.map(({ bytes }) => bytes)]);
}

export function asfText(name: string, text: string): AsfItem {
  const value = Buffer.from(`${text}\0`, 'utf16le');
  if (NAMES_OF_TEXTS.includes(name)) return { name, place: 'texts', bytes: value };
  const ownName = Buffer.from(`${name}\0`, 'utf16le');
  const bytes = Buffer.concat([uint16(ownName.length), ownName, uint16(0), uint16(value.length), value]);
  return { name, place: 'list', bytes };
}

/** The text of an item in the list. */
export function textOf({ bytes }: AsfItem): string {
  const valueStart = 2 + bytes.readUInt16LE(0) + 4;
  return bytes.toString('utf16le', valueStart).replace(/\0$/, '');
}

/** Their lengths come first. */
function parseTexts(content: Buffer): Omit<AsfItem, 'place'>[] {
  let position = 2 * NAMES_OF_TEXTS.length;
  return NAMES_OF_TEXTS.flatMap((name, index) => {
    const start = position;
    position += content.readUInt16LE(2 * index);
    return position > start ? { name, bytes: content.subarray(start, position) } : [];
  });
}

function buildTexts(items: readonly AsfItem[]): Buffer {
  const texts = NAMES_OF_TEXTS.map((name) => items.find((item) => item.name === name)?.bytes ?? Buffer.alloc(0));
  return Buffer.concat([...texts.map(({ length }) => uint16(length)), ...texts]);
}

/** Where the next record of a list has its name, and where it ends. */
type Measure = (record: Buffer) => { nameStart: number; nameEnd: number; end: number };

const measures: Record<Exclude<AsfPlace, 'texts'>, Measure> = {
  list(record) {
    const nameEnd = 2 + record.readUInt16LE(0);
    return { nameStart: 2, nameEnd, end: nameEnd + 4 + record.readUInt16LE(nameEnd + 2) };
  },
  library(record) {
    const nameEnd = 12 + record.readUInt16LE(4);
    return { nameStart: 12, nameEnd, end: nameEnd + record.readUInt32LE(8) };
  },
};

function parseRecords(content: Buffer, measure: Measure): Omit<AsfItem, 'place'>[] {
  const items: Omit<AsfItem, 'place'>[] = [];
  for (let position = 2; items.length < content.readUInt16LE(0); ) {
    const { nameStart, nameEnd, end } = measure(content.subarray(position));
    const bytes = content.subarray(position, position + end);
    items.push({ name: bytes.toString('utf16le', nameStart, nameEnd).replace(/\0$/, ''), bytes });
    position += end;
  }
  return items;
}

function uint16(value: number): Buffer {
  if (value > 0xffff) throw toldAs('no-more-room', 'A text is too long for the tags of a WMA file');
  const bytes = Buffer.alloc(2);
  bytes.writeUInt16LE(value);
  return bytes;
}
