/*
 * Asks `serveLibraryAudio` for real files in one temporary folder and compares status, headers and
 * bytes. Addresses without an ending get a file as it is, or an AIFF as WAV. Those with `?load=`
 * keep the sound where that address first saw it, so these tests must ask once before they rewrite
 * the file. The `ffmpeg` program has to be installed: it makes the longer files and decodes them
 * for comparison.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { installTestShell } from '../../../platform/testing';
import { writeMetadata } from '../../tags/writer/metadata-writer';
import { serveLibraryAudio } from './library-audio';

let folder: string;

beforeAll(() => {
  installTestShell();
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-audio-'));
});
afterAll(() => rmSync(folder, { recursive: true }));

function request(path: string, range?: string, ending = ''): Promise<Response> {
  const headers = range ? { Range: range } : undefined;
  return serveLibraryAudio(new Request(`harbenlow://audio/${encodeURIComponent(path)}${ending}`, { headers }));
}

async function bytesOf(response: Response): Promise<Buffer> {
  return Buffer.from(await response.arrayBuffer());
}

describe('a library file for the player', () => {
  // With 10 bytes, `-2` starts at 10 - 2 = 8, and 99 is cut to 9. Two ranges do not match the
  // parser's pattern, so the whole is sent with 200. A start of 10 lies behind the last byte, 9,
  // which gives 416.
  it.each([
    ['bytes=2-4', 206, 'cde', 'bytes 2-4/10'],
    ['bytes=7-', 206, 'hij', 'bytes 7-9/10'],
    ['bytes=-2', 206, 'ij', 'bytes 8-9/10'],
    ['bytes=5-99', 206, 'fghij', 'bytes 5-9/10'],
    ['bytes=0-1,4-5', 200, 'abcdefghij', null],
    ['bytes=10-', 416, '', 'bytes */10'],
  ])('answers %s', async (range, status, text, contentRange) => {
    // `#` and `%` would break the address unless the path is encoded, and the ending is found only
    // in lower case.
    const file = join(folder, 'Größe #1 & 50%.MP3');
    writeFileSync(file, 'abcdefghij');
    const response = await request(file, range);
    expect(response.status).toBe(status);
    expect(response.headers.get('Content-Range')).toBe(contentRange);
    expect(await response.text()).toBe(text);
  });

  it('gives away no other kind of file, and tells when one is missing', async () => {
    // This file does not exist either: the ending is judged before anything is opened, hence 403
    // and not 404.
    expect((await request(join(folder, 'notes.txt'))).status).toBe(403);
    expect((await request(join(folder, 'gone.mp3'))).status).toBe(404);
  });

  // Between them these take each way through the sample conversion: bytes reversed, the top bit
  // flipped for 8 bit, and little-endian samples left alone.
  it.each([
    ['16 bit', 'pcm_s16be', 'aiff'],
    ['24 bit', 'pcm_s24be', 'aif'],
    ['8 bit', 'pcm_s8', 'aiff'],
    ['little-endian', 'pcm_s16le', 'aiff'],
    ['floating point', 'pcm_f32be', 'aiff'],
  ])('turns %s AIFF into WAV with the same sound', async (_name, codec, extension) => {
    const source = join(folder, `${codec}.${extension}`);
    const sine = 'aevalsrc=0.5*sin(440*2*PI*t)|0.3*sin(660*2*PI*t):s=44100:d=3';
    ffmpeg('-f', 'lavfi', '-i', sine, '-metadata', 'title=Odd', '-c:a', codec, source);

    const response = await request(source);
    expect(response.headers.get('Content-Type')).toBe('audio/wav');
    const wav = await bytesOf(response);
    expect(wav.length).toBe(Number(response.headers.get('Content-Length')));
    const copy = join(folder, `${codec}.wav`);
    writeFileSync(copy, wav);
    expect(soundOf(copy)).toBe(soundOf(source));

    // The first range crosses from the 44-byte header into the samples, and the second is a single
    // byte of a sample. The third is longer than one piece of 196,608 bytes, so it takes a second
    // read, and with 24 bit it starts inside a sample: 196,650 - 44 = 196,606, one more than a
    // multiple of 3. For 8 bit it runs past the end, where both sides are cut alike.
    for (const [start, end] of [
      [10, 60],
      [44, 44],
      [196_650, 393_300],
      [wav.length - 5, wav.length - 1],
    ] as const) {
      const part = await bytesOf(await request(source, `bytes=${start}-${end}`));
      expect(part.equals(wav.subarray(start, end + 1)), `bytes ${start} to ${end}`).toBe(true);
    }
  });

  it('leaves the sound of an M4A file where the player found it, when new tags have moved it', async () => {
    const file = join(folder, 'song.m4a');
    // The length fits in one byte only while it stays below 128, since larger character codes
    // become two bytes in UTF-8.
    const atom = (type: string, content: string) =>
      Buffer.from(`\0\0\0${String.fromCharCode(8 + content.length)}${type}${content}`);
    const write = (...atoms: Buffer[]) => writeFileSync(file, Buffer.concat(atoms));
    const read = async (range: string) => (await request(file, range, '?load=1')).text();
    // `moov` takes bytes 0 to 11 and `mdat` 12 to 24, with its sound at 20; `free` brings the size
    // to 36.
    write(atom('moov', 'tags'), atom('mdat', 'sound'), atom('free', 'end'));
    expect(await read('bytes=12-')).toMatch(/mdatsound.*end$/);
    write(atom('moov', 'longer tags'), atom('mdat', 'sound'));
    expect(await read('bytes=20-24')).toBe('sound');
    // The sound now lies at 27 in the file but is still shown at 20. What surrounds `mdat` is
    // filled with zeros: two before it, and eleven after it up to the old size of 36.
    expect(await read('bytes=10-')).toBe(`\0\0\0\0\0\rmdatsound${'\0'.repeat(11)}`);
    write(atom('moov', 'tags'), atom('mdat', 'another song'));
    // Sound of another length counts as another song for the old address, while a new address
    // starts afresh.
    expect((await request(file, 'bytes=20-24', '?load=1')).status).toBe(410);
    expect((await request(file, 'bytes=20-24', '?load=2')).status).toBe(206);
  });

  it('leaves the sound of an MP3 file there as well', async () => {
    const file = join(folder, 'song.mp3');
    const write = (tag: string, rest: string) =>
      writeFileSync(file, `ID3\x03\0\0\0\0\0${String.fromCharCode(tag.length)}${tag}${rest}`);
    const read = async (range: string) => (await request(file, range, '?load=1')).text();
    // Ten bytes of header and three of tag put the sound at 13, and the size at 22.
    write('tag', 'the sound');
    expect(await read('bytes=0-')).toMatch(/tagthe sound$/);
    write('a longer tag', 'the sound and more');
    // 17 is 13 + 4, the "s" of "sound"; what lies beyond the first size of 22 is not shown.
    expect(await read('bytes=17-')).toBe('sound');
    write('', 'the sou');
    // A shorter rest is padded: byte 12 lies before the sound, and 20 and 21 are no longer covered
    // by it.
    expect(await read('bytes=12-')).toBe('\0the sou\0\0');
  });

  it.each(['flac', 'ogg'])(
    'leaves the sound of a %s file there, and reads no more of it than it sends',
    async (ending) => {
      const file = join(folder, `long.${ending}`);
      // Noise hardly compresses, so 80 seconds exceed the 2 MiB that one answer may hold.
      ffmpeg('-f', 'lavfi', '-i', 'anoisesrc=d=80', '-ar', '44100', ...(ending === 'ogg' ? ['-q:a', '10'] : []), file);
      const ask = (range: string) => request(file, range, '?load=1');
      const first = await ask('bytes=0-');
      const part = await bytesOf(first);
      const { size } = statSync(file);
      expect(first.headers.get('Content-Range')).toBe(`bytes 0-${2 * 1024 * 1024 - 1}/${size}`);
      const later = await bytesOf(await ask('bytes=1000000-1999999'));
      expect(later.equals(part.subarray(1_000_000, 2_000_000))).toBe(true);

      await writeMetadata(file, { title: 'x'.repeat(20_000) });
      expect(statSync(file).size).not.toBe(size);
      const moved = await bytesOf(await ask('bytes=1000000-1999999'));
      // The pages of an Ogg file are numbered anew.
      const same = moved.filter((byte, index) => byte === later[index]).length;
      // For FLAC all 1,000,000 bytes have to agree; Ogg may differ in fewer than 10,000.
      expect(same).toBeGreaterThan(ending === 'flac' ? 999_999 : 990_000);
    },
  );

  it('leaves a damaged AIFF as it is', async () => {
    const file = join(folder, 'damaged.aiff');
    // At 16 bytes it ends before the first chunk header is complete, so no WAV view comes about.
    writeFileSync(file, 'FORM????AIFFCOMM');
    expect(await bytesOf(await request(file))).toEqual(readFileSync(file));
  });
});

function ffmpeg(...args: string[]): string {
  return execFileSync('ffmpeg', ['-loglevel', 'error', '-y', ...args]).toString();
}

/**
 * Hashes the decoded samples, so that header and byte order make no difference.
 */
function soundOf(file: string): string {
  return ffmpeg('-i', file, '-c:a', 'pcm_s32le', '-f', 'md5', '-');
}
