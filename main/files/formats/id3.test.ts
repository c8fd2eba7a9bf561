/*
 * Checks reading and changing ID3 frames on files that are put together byte by byte: tags in
 * front of the sound, behind it and inside AIFF and WAV chunks. Most tests hand a buffer to
 * `changeTitle`, which writes it to the one shared path, changes the title there and returns the
 * new bytes. These are then read from memory and compared, both as frames and as raw bytes. Since
 * all tests use the same path, they must not run at the same time.
 */
import { mkdtempSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { deflateSync } from 'node:zlib';
import { afterAll, describe, expect, it } from 'vitest';
import { bytes, id3Frame, id3Tag, syncSafe, u32 } from '../../../tests/tag-bytes';
import { changeId3Frames, readId3Frames } from './id3';
import { commentFrame, commentIn, textFrame, textsIn, withoutCorruptFrames } from './id3-frames';
import { replaceItems } from './replace-items';

const folder = mkdtempSync(join(tmpdir(), 'harbenlow-id3-'));
afterAll(() => rmSync(folder, { recursive: true }));
const path = join(folder, 'song');

/** Looks like sound, and holds what a careless reader would take for tags. */
const SOUND = bytes(0xff, 0xfb, 0x90, 0, 'ID3TIT2', Buffer.alloc(5000, 7), 'TAG', Buffer.alloc(125, 0x20));

/**
 * Past the end `subarray` returns fewer bytes or none, just as a read at the end of a file does.
 */
const framesOf = (file: Buffer) => readId3Frames((position, length) => file.subarray(position, position + length));

/** The file after its title was changed, or taken away. */
async function changeTitle(file: Buffer, title?: string): Promise<Buffer> {
  writeFileSync(path, file);
  await changeId3Frames(path, ({ frames, version }) =>
    replaceItems(frames, ({ id }) => id === 'TIT2', title === undefined ? [] : [textFrame('TIT2', [title], version)]),
  );
  return readFileSync(path);
}

const PICTURE = bytes(0, 'image/png', 0, 3, 0, Buffer.alloc(300, 0xff), 0);
/**
 * The last bytes hold the three cases in which 0xff needs a zero behind it: before a zero, before
 * 0xe0 or more, and at the very end.
 */
const OBJECT = bytes(0, 'application/octet-stream', 0, 0, 'Serato Analysis', 0, 0xff, 0, 0xff, 0xe1, 0xff);
const OTHERS = [['GEOB', OBJECT] as const, ['APIC', PICTURE] as const, ['XYZW', bytes('unknown', 0xff)] as const];

/**
 * Does the same as the code under test, but on its own, so that a mistake there shows. The bytes
 * ff e1 ff become ff 00 e1 ff 00, while ff 41 stays as it is.
 */
const unsynchronised = (content: Buffer) =>
  bytes(...[...content].flatMap((byte, at) => (byte === 0xff && !inSync(content[at + 1]) ? [byte, 0] : [byte])));
const inSync = (next = 0) => next > 0 && next < 0xe0;
const shortFrame = (id: string, content: Buffer) => bytes(id, u32(content.length).subarray(1), content);
const tag = (version: number, flags: number, ...body: Buffer[]) =>
  bytes('ID3', version, 0, flags, syncSafe(bytes(...body).length), ...body);

const title = bytes(0, 'Old');
const frames3 = [id3Frame('TIT2', title), ...OTHERS.map(([id, content]) => id3Frame(id, content))];
const frames4 = [id3Frame('TIT2', title, syncSafe), ...OTHERS.map(([id, content]) => id3Frame(id, content, syncSafe))];
/**
 * In 2.4 each frame is unsynchronised by itself: its size counts the zeros put in, and the flag 2
 * tells of them. In 2.3 this happens to the whole body at once.
 */
const unsynchronised4 = frames4.map((frame) => {
  const content = unsynchronised(frame.subarray(10));
  return bytes(frame.subarray(0, 4), syncSafe(content.length), 0, 2, content);
});

describe('only the named frame of a tag changes', () => {
  it.each<[kind: string, tag: Buffer, kept: Buffer[]]>([
    [
      '2.2',
      tag(
        2,
        0,
        shortFrame('TT2', title),
        shortFrame('GEO', OBJECT),
        shortFrame('PIC', PICTURE),
        shortFrame('XYZ', title),
      ),
      [shortFrame('GEO', OBJECT), shortFrame('PIC', PICTURE), shortFrame('XYZ', title)],
    ],
    ['2.3', tag(3, 0, ...frames3), frames3.slice(1)],
    ['2.3 with room to spare', tag(3, 0, ...frames3, Buffer.alloc(2000)), frames3.slice(1)],
    ['2.3 with an extended header', tag(3, 0x40, u32(6), bytes(0, 0), u32(0), ...frames3), frames3.slice(1)],
    ['2.3 that only announces one', tag(3, 0x40, ...frames3), frames3.slice(1)],
    [
      '2.3, unsynchronised',
      tag(3, 0x80, unsynchronised(bytes(...frames3))),
      [unsynchronised(bytes(...frames3.slice(1)))],
    ],
    ['2.4', tag(4, 0, ...frames4), frames4.slice(1)],
    ['2.4 with an extended header', tag(4, 0x40, syncSafe(6), bytes(1, 0), ...frames4), frames4.slice(1)],
    [
      '2.4 with a footer',
      bytes(tag(4, 0x10, ...frames4), '3DI', 4, 0, 0x10, syncSafe(bytes(...frames4).length)),
      frames4.slice(1),
    ],
    ['2.4, unsynchronised', tag(4, 0x80, ...unsynchronised4), unsynchronised4.slice(1)],
    ['2.4 with the sizes of 2.3', tag(4, 0, ...frames3), frames4.slice(1)],
    [
      '2.4 beside another',
      bytes(tag(4, 0, ...frames4), tag(3, 0, ...frames3)),
      [...frames4.slice(1), ...frames3.slice(1)],
    ],
    [
      '2.3 with a frame that claims too much',
      tag(3, 0, ...frames3, bytes('TYER', u32(90_000), 0, 0, '02001')),
      frames3.slice(1),
    ],
  ])('%s', async (_kind, tag, kept) => {
    const before = await framesOf(tag);
    // The first text fits into the old tag or nearly so, the second outgrows even the 2000 spare
    // bytes, and the third cannot be written as Latin-1. Each starts from the original tag.
    for (const text of ['New', 'Lä'.repeat(2000), 'シ']) {
      const written = await changeTitle(bytes(tag, SOUND), text);
      const after = await framesOf(written);
      // Where two tags stand side by side, both had a title, yet only one may be found afterwards.
      expect(after.filter(({ id }) => id === 'TIT2').map(textsIn)).toEqual([[text]]);
      const others = ({ id, content }: { id: string; content: Buffer }) => (id === 'TIT2' ? [] : [[id, content]]);
      expect(after.flatMap(others)).toEqual(before.flatMap(others));
      // Equal contents are not enough: the stored form, with its header and flags, must have
      // survived as well. For 2.4 with the sizes of 2.3, that form has the corrected sizes. The
      // picture's 314 bytes would read as 186 there, which ends amid its data, so the plain
      // reading wins.
      for (const frame of kept) expect(written.includes(frame)).toBe(true);
      expect(written.subarray(-SOUND.length).equals(SOUND)).toBe(true);
    }
  });
});

it('takes the room of a tag before it moves the sound, and leaves some when it does', async () => {
  // The title grows from 4 bytes to 201, and the 197 more fit into the 200 zeros. With 301 they do
  // not, so the tag takes 1024 to spare, which then holds the 700 more of the last title.
  const roomy = bytes(tag(3, 0, ...frames3, Buffer.alloc(200)), SOUND);
  expect((await changeTitle(roomy, 'x'.repeat(200))).length).toBe(roomy.length);
  const grown = await changeTitle(roomy, 'x'.repeat(300));
  expect(grown.length).toBeGreaterThan(roomy.length);
  expect((await changeTitle(grown, 'x'.repeat(1000))).length).toBe(grown.length);
});

it('gives a tag to a file without one, and touches nothing when nothing changes', async () => {
  expect((await framesOf(await changeTitle(SOUND, 'New'))).map(textsIn)).toEqual([['New']]);
  expect(await changeTitle(SOUND)).toEqual(SOUND);
});

it('takes a frame out of a tag behind the sound, too', async () => {
  const size = syncSafe(bytes(...frames4).length);
  const trailing = bytes(tag(4, 0x10, ...frames4), '3DI', 4, 0, 0x10, size);
  const old = bytes('TAG', Buffer.alloc(125));
  const written = await changeTitle(bytes(SOUND, trailing, old), 'New');
  const rest = bytes(...frames4.slice(1));
  // The title's 14 bytes are gone, and both header and footer give the smaller size. Nothing is
  // padded, and the old tag still comes last.
  const expected = bytes(SOUND, tag(4, 0x10, rest), '3DI', 4, 0, 0x10, syncSafe(rest.length), old);
  expect(written.subarray(-expected.length).equals(expected)).toBe(true);
});

it('reads what a frame has packed', async () => {
  const packed = deflateSync(bytes(0, 'Album'));
  const flagged = (id: string, flags: number, ...content: Buffer[]) =>
    bytes(id, syncSafe(bytes(...content).length), 0, flags, ...content);
  // The flag 9 means compressed and preceded by the unpacked length, and 0x40 means that a group
  // byte comes first. The last frame claims to be compressed but is not: its four bytes are taken
  // for the length, nothing is left to unpack, and it counts as corrupt.
  const frames = [
    flagged('TALB', 9, syncSafe(6), packed),
    flagged('TCOM', 0x40, bytes(1, 0, 'Writer')),
    flagged('TPE1', 9, title),
  ];
  const read = await framesOf(tag(4, 0, ...frames));
  expect(read.map(textsIn)).toEqual([['Album'], ['Writer'], []]);
  expect(withoutCorruptFrames(read).corrupt).toEqual(['TPE1']);
});

it.each([3, 4] as const)('keeps texts of all scripts in a tag of 2.%i', (version) => {
  const texts = ['Café', 'Техно 演歌 🎧', ''];
  expect(textsIn(textFrame('TCON', texts, version))).toEqual(texts.slice(0, 2));
  // One encoding serves both parts, so the description decides how the text is written, too.
  const comment = { language: 'eng', description: 'Ключ', text: 'ü' };
  expect(commentIn(commentFrame(comment, version))).toEqual(comment);
});

describe('among the chunks of a file', () => {
  const chunk = (name: string, content: Buffer, order: 'FORM' | 'RIFF', size = content.length) =>
    bytes(name, order === 'FORM' ? u32(size) : u32(size).reverse(), content, Buffer.alloc(size % 2));
  const file = (order: 'FORM' | 'RIFF', ...chunks: Buffer[]) => {
    const content = bytes(order === 'FORM' ? 'AIFF' : 'WAVE', ...chunks);
    return chunk(order, content, order);
  };
  // The odd length calls for a filler byte. As 0x49 is the letter I, any four of these bytes could
  // also pass for the name of a chunk.
  const sound = Buffer.alloc(3001, 0x49);
  const wav = (...more: Buffer[]) => file('RIFF', chunk('fmt ', Buffer.alloc(16), 'RIFF'), ...more);
  const data = chunk('data', sound, 'RIFF');

  it.each<[string, Buffer, found: string]>([
    ['a WAV file without a tag', wav(data), 'data, id3 '],
    ['an AIFF file without a tag', file('FORM', chunk('SSND', sound, 'FORM')), 'SSND, ID3 '],
    ['a tag before the sound', wav(chunk('ID3 ', id3Tag(3, ...frames3), 'RIFF'), data), 'ID3 , data'],
    [
      'a tag without its header',
      file('FORM', chunk('SSND', sound, 'FORM'), chunk('ID3 ', bytes(...frames4), 'FORM')),
      'SSND, ID3 ',
    ],
    ['a last chunk that is not filled up', wav(data).subarray(0, -1), 'data, id3 '],
    [
      'a recording that was cut off',
      wav(chunk('data', sound, 'RIFF', 0xffffffff).subarray(0, 3009)).subarray(0, -1),
      'data, id3 ',
    ],
  ])('%s', async (_case, before, found) => {
    for (const text of ['New', 'x'.repeat(5001)]) {
      const written = await changeTitle(before, text);
      expect((await framesOf(written)).filter(({ id }) => id === 'TIT2').map(textsIn)).toEqual([[text]]);
      const isForm = before[0] === 0x46;
      const sizeAt = (at: number) => (isForm ? written.readUInt32BE(at) : written.readUInt32LE(at));
      expect(sizeAt(4)).toBe(written.length - 8);
      const names: string[] = [];
      // Follows the sizes as a player would. One wrong size or missing filler leads to a place
      // where no expected name stands.
      for (let at = 12; at < written.length; at += 8 + sizeAt(at + 4) + (sizeAt(at + 4) % 2)) {
        const name = written.toString('latin1', at, at + 4);
        if (name !== 'fmt ') names.push(name);
        // This also demands that the recording that was cut off now gives its true size of 3001
        // instead of 0xffffffff.
        if (/data|SSND/.test(name)) expect(written.subarray(at + 8, at + 8 + sizeAt(at + 4)).equals(sound)).toBe(true);
      }
      expect(names.join()).toBe(found.replace(', ', ','));
    }
  });

  it('nothing is written where the sizes cannot tell the truth', async () => {
    await expect(changeTitle(wav(chunk('data', Buffer.alloc(0), 'RIFF'), sound), 'New')).rejects.toThrow(
      'its length is not known',
    );
    // Stretching the file makes it 4 GB long without writing that much. `changeTitle` would
    // overwrite it first, so the change is called directly.
    writeFileSync(path, wav(data));
    truncateSync(path, 2 ** 32);
    await expect(changeId3Frames(path, () => [textFrame('TIT2', ['New'], 3)])).rejects.toThrow('4 GB');
    // Unlike plain sound, which gets a tag in front, these beginnings must be refused.
    await expect(changeTitle(bytes('RF64', u32(0), 'WAVE'), 'New')).rejects.toThrow('a file of this kind');
    await expect(changeTitle(bytes(u32(8), 'ftypM4A '), 'New')).rejects.toThrow('a file of this kind');
  });
});
