import { open } from 'node:fs/promises';
import { isDeepStrictEqual } from 'node:util';
import { toldAs } from '../../../common/failures';
import { atomsOf } from './mp4-atoms';
import { atomBytes, type Mp4Item, parseMp4Items } from './mp4-items';
import { changeUserData, readUserData, replaceAtom } from './mp4-movie';

/** Yields the items that the tags are to have. Those that it was given and passes on are copied byte by byte. */
type Mp4Change = (items: readonly Mp4Item[]) => Mp4Item[];

/** Room for the next changes, which then need not move the sound. */
const SPARE_BYTES = 2048;
/** Says that the atoms beside it are tags as iTunes writes them. */
const HANDLER = atomBytes('hdlr', Buffer.from('\0\0\0\0\0\0\0\0mdirappl\0\0\0\0\0\0\0\0\0', 'latin1'));

/** Changes the tags of an MP4 file. Only for the copy that `rewriteFile` makes. */
export async function changeMp4Items(copy: string, change: Mp4Change): Promise<void> {
  const file = await open(copy, 'r+');
  try {
    let expected: Mp4Item[] = [];
    const changeList = (list: Buffer) => {
      const { items, rest } = parseMp4Items(list);
      expected = change(items);
      return Buffer.concat([...expected.map(({ bytes }) => bytes), rest]);
    };
    await changeUserData(file, (userData) => replaceAtom(userData, 'meta', (meta) => changeMeta(meta, changeList)));
    const userData = (await readUserData(file)) ?? Buffer.alloc(0);
    const meta = contentOf(userData, 'meta');
    const written = parseMp4Items(contentOf(meta.subarray(versionSize(meta)), 'ilst')).items;
    if (!isDeepStrictEqual(written, expected))
      throw toldAs('not-verified', 'The MP4 tags do not read as they were written');
  } finally {
    await file.close();
  }
}

function contentOf(atoms: Buffer, type: string): Buffer {
  return [...atomsOf(atoms)].find((atom) => atom.type === type)?.content ?? Buffer.alloc(0);
}

/** Some programs leave the version out. */
function versionSize(meta: Buffer): number {
  return meta.toString('latin1', 4, 8) === 'hdlr' ? 0 : 4;
}

/** Keeps the size when the list fits with the free space beside it. */
function changeMeta(meta: Buffer, changeList: (list: Buffer) => Buffer): Buffer {
  const version = meta.length > 0 ? meta.subarray(0, versionSize(meta)) : Buffer.alloc(4);
  const atoms = meta.length > 0 ? meta.subarray(version.length) : HANDLER;
  const used = [...atomsOf(replaceAtom(atoms, 'ilst', changeList))].filter(({ type }) => type !== 'free');
  const bytes = Buffer.concat([version, ...used.map(({ type, content }) => atomBytes(type, content))]);
  const left = meta.length - bytes.length;
  if (left === 0) return bytes;
  return Buffer.concat([bytes, atomBytes('free', Buffer.alloc(left >= 8 ? left - 8 : SPARE_BYTES))]);
}

/** Whether a film has such tags, be it of an older kind. */
export async function hasMp4Items(path: string): Promise<boolean> {
  const file = await open(path);
  try {
    const meta = contentOf((await readUserData(file)) ?? Buffer.alloc(0), 'meta');
    return contentOf(meta.subarray(versionSize(meta)), 'ilst').length > 0;
  } finally {
    await file.close();
  }
}

/** Changes the texts that QuickTime films have in place of tags: four letters, of which the first is "©", and a text. */
export async function changeQuickTimeTexts(copy: string, change: Mp4Change): Promise<void> {
  const file = await open(copy, 'r+');
  try {
    await changeUserData(file, (userData) => {
      const { items, rest } = parseMp4Items(userData);
      return Buffer.concat([...change(items).map(({ bytes }) => bytes), rest]);
    });
  } finally {
    await file.close();
  }
}

export function quickTimeText(id: string, text: string): Mp4Item {
  const value = Buffer.from(text);
  const header = Buffer.alloc(4);
  header.writeUInt16BE(value.length);
  // The language: none in particular.
  header.writeUInt16BE(0x55c4, 2);
  return { id, bytes: atomBytes(id, header, value) };
}
