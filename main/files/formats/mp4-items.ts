import type { Atom } from './mp4-atoms';
import { atomsOf } from './mp4-atoms';

/** One entry in the tags of an MP4 file. */
export interface Mp4Item {
  /** Four letters, or "----:owner:name" for one that has a name of its own. */
  readonly id: string;
  /** As it stands in the file, its header included. */
  readonly bytes: Buffer;
}

/** What a value is, as the file says it. */
const TEXT = 1;
const INTEGER = 21;
const PLAIN = 0;

/** Ends at the first thing that is no atom; `rest` is what remains there. */
export function parseMp4Items(list: Buffer): { items: Mp4Item[]; rest: Buffer } {
  const items: Mp4Item[] = [];
  let position = 0;
  for (const atom of atomsOf(list)) {
    const end = position + 8 + atom.content.length;
    items.push({ id: idOf(atom), bytes: list.subarray(position, end) });
    position = end;
  }
  return { items, rest: list.subarray(position) };
}

function idOf({ type, content }: Atom): string {
  if (type !== '----') return type;
  const text = (name: string) => {
    const part = [...atomsOf(content)].find(({ type }) => type === name);
    return part?.content.toString('utf8', 4) ?? '';
  };
  return `----:${text('mean')}:${text('name')}`;
}

export function textItem(id: string, texts: string[]): Mp4Item {
  return item(
    id,
    texts.map((text) => data(TEXT, Buffer.from(text))),
  );
}

export function integerItem(id: string, value: number): Mp4Item {
  const bytes = Buffer.alloc(2);
  bytes.writeUInt16BE(value);
  return item(id, [data(INTEGER, bytes)]);
}

/** For numbers of tracks and the like, whose bytes have a meaning of their own. */
export function plainItem(id: string, value: Buffer): Mp4Item {
  return item(id, [data(PLAIN, value)]);
}

/** The first value of an item, whatever it is. */
export function itemValue({ bytes }: Mp4Item): Buffer | undefined {
  const value = [...atomsOf(bytes.subarray(8))].find(({ type }) => type === 'data');
  return value?.content.subarray(8);
}

function item(id: string, values: Buffer[]): Mp4Item {
  const [type = '', owner = '', ...name] = id.split(':');
  const names = type === '----' ? [fullAtom('mean', owner), fullAtom('name', name.join(':'))] : [];
  return { id, bytes: atomBytes(type, ...names, ...values) };
}

const data = (type: number, value: Buffer) => atomBytes('data', Buffer.from([0, 0, 0, type, 0, 0, 0, 0]), value);
const fullAtom = (type: string, text: string) => atomBytes(type, Buffer.alloc(4), Buffer.from(text));

export function atomBytes(type: string, ...content: Buffer[]): Buffer {
  const size = content.reduce((sum, { length }) => sum + length, 8);
  const header = Buffer.alloc(8);
  header.writeUInt32BE(size);
  header.write(type, 4, 'latin1');
  return Buffer.concat([header, ...content]);
}
