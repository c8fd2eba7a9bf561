/*
 * Checks the tag reader against real audio files that are made for each case in one temporary
 * folder. Where ffmpeg can write the tags, ffprobe reads the same file and its answer is the
 * measure. Where older or damaged forms are needed, the tests build the bytes by hand and put them
 * before, into or behind the sample's sound. The last groups need no files: they give small
 * buffers, texts and made-up metadata straight to the functions that work out encoder delay and
 * stars.
 */
import { execFile } from 'node:child_process';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { IAudioMetadata } from 'music-metadata';
import { File, type Mpeg4AppleTag, TagTypes } from 'node-taglib-sharp';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { makeSampleAudio } from '../../../tests/sample-audio';
import { bytes, f32, geobFrame, id3Frame, id3Tag, syncSafe, u32 } from '../../../tests/tag-bytes';
import { lameDelayIn, parseiTunSMPB } from './mp3-encoder-delay';
import { extractMetadata } from './read-tags';
import { buildTrackTags, fallbackTags } from './track-tags';

/**
 * Shared by all tests and not cleared between them, so a check of its calls has to name something
 * that belongs to its own test.
 */
const log = { debug: vi.fn(), warn: vi.fn() };

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'harbenlow-tags-'));
});
afterAll(() => rm(folder, { recursive: true }));

/** What another program reads from the same file. */
async function probe(path: string) {
  const { stdout } = await promisify(execFile)('ffprobe', [
    '-v',
    'error',
    '-of',
    'json',
    '-show_format',
    '-show_streams',
    path,
  ]);
  // The numbers arrive as texts, hence the conversions. The bit rate is divided by 1000 to match
  // the reader's unit, and a tag of the stream wins over one of the same name in the container.
  const { format, streams } = JSON.parse(stdout);
  return {
    duration: Number(format.duration),
    bitrate: Number(streams[0].bit_rate ?? format.bit_rate) / 1000,
    tags: { ...format.tags, ...streams[0].tags },
  };
}

/**
 * The slash, the ampersand and the parentheses are there to tempt a reader into splitting names or
 * looking up genres; artist and genre must each come back as one entry.
 */
const TAGS = {
  title: 'Überfahrt',
  artist: 'AC/DC & Co',
  album: 'Häfen',
  genre: 'Techno (Peak Time / Driving)',
  date: 2019,
};

describe('a file of every kind says what another program reads from it', () => {
  it.each([
    ['mp3', { TBPM: 124.5, TKEY: 'Am' }, []],
    ['old.mp3', { TBPM: 124.5, TKEY: 'Am' }, ['-id3v2_version', '3']],
    ['flac', { BPM: 124.5, INITIALKEY: 'Am' }, []],
    ['ogg', { BPM: 124.5, KEY: 'Am' }, []],
    ['wma', { BPM: 124.5, initialkey: 'Am' }, []],
    ['aiff', { TBPM: 124.5, TKEY: 'Am' }, ['-write_id3v2', '1']],
    ['aif', { TBPM: 124.5, TKEY: 'Am' }, ['-f', 'aiff', '-write_id3v2', '1']],
    ['m4a', { tmpo: 124 }, []],
    ['m4p', { tmpo: 124 }, ['-f', 'ipod']],
    ['mp4', { tmpo: 124 }, []],
    ['m4v', { tmpo: 124 }, ['-f', 'mp4']],
    ['mov', {}, []],
    ['wav', {}, []],
  ])('%s', async (ending, more, output) => {
    const path = join(folder, `tagged.${ending}`);
    await makeSampleAudio(path, { seconds: 10, tags: { ...TAGS, ...more }, output });
    const { duration, bitrate, tags } = await probe(path);

    const read = (await extractMetadata(path, log)).tags;

    const { title, artist, album, genre, date } = tags;
    expect(read).toMatchObject({ title, artist: [artist], album, genre: [genre], year: Number(date) });
    // Rows whose format is given no key spread an empty object here, which demands nothing.
    expect(read).toMatchObject({ ...('TKEY' in more || 'KEY' in more || 'INITIALKEY' in more ? { key: 'Am' } : {}) });
    // The tempo has to stay the first value of each row. Rows without tags of their own give
    // undefined, so for them this checks that no tempo is made up.
    expect(read.bpm).toBe(Object.values(more)[0]);
    expect(Math.abs((read.duration ?? 0) - duration)).toBeLessThan(0.1);
    expect(Math.abs((read.bitrate ?? 0) / bitrate - 1)).toBeLessThan(0.1);
  });

  it.each([
    ['mp2', []],
    ['aac', []],
    ['vob', ['-f', 'vob', '-c:a', 'mp2']],
  ])('%s, which has no tags', async (ending, output) => {
    const path = join(folder, `01. Intro.${ending}`);
    await makeSampleAudio(path, { seconds: 10, output });
    const { duration, bitrate } = await probe(path);

    const { tags } = await extractMetadata(path, log);

    expect(tags.title).toBe('01. Intro');
    // Compared as a ratio: of ten seconds, half a second may be missing or too much.
    expect(Math.abs((tags.duration ?? 0) / duration - 1)).toBeLessThan(0.05);
    expect(Math.abs((tags.bitrate ?? 0) / bitrate - 1)).toBeLessThan(0.1);
  });
});

it.each([
  ['Techno(Raw)', 'Techno(Raw)'],
  ['(Electronic)', '(Electronic)'],
  ['((Electronic)', '(Electronic)'],
  ['(17)', 'Rock'],
  ['1999', '1999'],
])('the genre "%s" of an MP3 or AIFF file is %s', async (genre, name) => {
  // Both endings are tried because the tag of an MP3 is rewritten in a plain form before it is
  // read, while that of an AIFF file is read as it is. In both, "(17)" is a number that stands for
  // Rock, and a doubled parenthesis stands for a single one.
  for (const [ending, output] of [['mp3'], ['aiff', ['-write_id3v2', '1']]] as const) {
    const path = join(folder, `genre.${ending}`);
    await makeSampleAudio(path, { tags: { genre }, output: output && [...output] });

    expect((await extractMetadata(path, log)).tags.genre).toEqual([name]);
  }
});

describe('all that DJs keep in a file is found', () => {
  const ALL = {
    bpm: 123.45,
    key: 'F#m',
    grouping: 'Group',
    comment: 'Real cömment',
    composer: ['Writer'],
    remixer: ['Mixer'],
    label: 'Läbel',
    trackNumber: 7,
    rating: 4,
    acoustid_id: 'id',
    acoustid_fingerprint: 'print',
  };
  // The leading 3 says that the text is UTF-8.
  const text = (id: string, value: string) => id3Frame(id, bytes(3, value));
  const comment = (name: string, value: string) => id3Frame('COMM', bytes(3, 'eng', name, 0, value));

  it('as frames of an ID3 tag', async () => {
    const path = join(folder, 'frames.mp3');
    // Keeps ffmpeg from writing tags, so that the frames below are the only ones in the file.
    await makeSampleAudio(path, { output: ['-write_id3v1', '0', '-id3v2_version', '0'] });
    // The iTunNORM comment stands before the real one and must not be taken for it. "7/12" is
    // track 7 of 12, and the rating frame holds an address, the byte 196 for four stars and a play
    // count of 42.
    const frames = [
      ...[text('TBPM', '123.45'), text('TKEY', 'F#m'), text('TIT1', 'Group'), text('TCOM', 'Writer')],
      ...[comment('iTunNORM', ' 00000A'), comment('', 'Real cömment'), text('TPE4', 'Mixer'), text('TPUB', 'Läbel')],
      ...[text('TRCK', '7/12'), text('TXXX', 'Acoustid Id\0id'), text('TXXX', 'Acoustid Fingerprint\0print')],
      id3Frame('POPM', bytes('me@here', 0, 196, u32(42))),
    ];
    await writeFile(path, bytes(id3Tag(4, ...frames), await readFile(path)));
    expect((await extractMetadata(path, log)).tags).toMatchObject({ ...ALL, playCount: 42 });
  });

  it('as Vorbis comments', async () => {
    const path = join(folder, 'comments.flac');
    // Here a rating of 80 has to come out as the same four stars.
    const { trackNumber: track, ...tags } = { ...ALL, rating: 80 };
    await makeSampleAudio(path, { tags: { ...tags, composer: 'Writer', remixer: 'Mixer', track } });
    expect((await extractMetadata(path, log)).tags).toMatchObject(ALL);
  });
});

it('understands what older programs wrote into ID3 tags', async () => {
  const path = join(folder, 'older.mp3');
  await makeSampleAudio(path, { output: ['-write_id3v1', '0', '-id3v2_version', '0'] });
  const sound = await readFile(path);
  const title = id3Frame('TIT2', bytes(1, 0xff, 0xfe, 'A\0'));
  // In an unsynchronised tag a zero follows each 0xff, so that no reader takes it for the start of
  // sound. The title has six bytes this way, but its frame says 5, the size without the added
  // zero.
  const keptApart = bytes(1, 0xff, 0, 0xfe, 'A\0');
  const unsynchronised = bytes(
    'ID3',
    3,
    0,
    0x80,
    syncSafe(17 + 13),
    'TIT2',
    u32(5),
    0,
    0,
    keptApart,
    id3Frame('TPE1', bytes(0, 'B')),
    0,
  );
  // Sizes below 128 look the same in versions 2.3 and 2.4. The composer's 201 bytes make them
  // differ, and the title and artist behind it are found only if that size is read in the older
  // way.
  const withSizesOf23 = id3Tag(
    4,
    id3Frame('TCOM', bytes(0, Buffer.alloc(200, 'C'))),
    title,
    id3Frame('TPE1', bytes(0, 'B')),
  );
  for (const tag of [unsynchronised, withSizesOf23]) {
    await writeFile(path, bytes(tag, sound));
    expect((await extractMetadata(path, log)).tags).toMatchObject({ title: 'A', artist: ['B'] });
  }
  // A slash with spaces around it does not part two artists, even in a version 2.3 tag.
  await writeFile(path, bytes(id3Tag(3, id3Frame('TPE1', bytes(0, 'A / B'))), sound));
  expect((await extractMetadata(path, log)).tags.artist).toEqual(['A / B']);
});

it('finds the tags of a WAV file that goes by the name of the MP3 sound in it', async () => {
  const path = join(folder, 'wrapped.mp3');
  await makeSampleAudio(path, { tags: { title: 'A', artist: 'B' }, output: ['-c:a', 'libmp3lame', '-f', 'wav'] });
  expect((await extractMetadata(path, log)).tags).toMatchObject({ title: 'A', artist: ['B'] });
});

it('reads a WAV file whose list of texts is a byte longer than it says', async () => {
  const path = join(folder, 'list.wav');
  await makeSampleAudio(path, { tags: { title: 'A' } });
  const song = await readFile(path);
  // The 15 bytes are INFO, ICMT, a size of 4 bytes and the three of "ab" with its zero. The last
  // zero is padding that the size leaves out; a reader that does not step over it loses its place
  // before the title and the sound.
  const list = bytes('LIST', 15, 0, 0, 0, 'INFOICMT', 3, 0, 0, 0, 'ab', 0, 0);
  await writeFile(path, bytes(song.subarray(0, 12), list, song.subarray(12)));
  expect((await extractMetadata(path, log)).tags).toMatchObject({ title: 'A', comment: 'ab', duration: 1 });
});

it.each(['mp3', 'wav'])(
  'has the whole comment of a downloaded %s, beside a field with a million names',
  async (ending) => {
    const path = join(folder, `download.${ending}`);
    // Only the MP3 gets these options; for the WAV file the slice is empty.
    await makeSampleAudio(path, { output: ['-id3v2_version', '0'].slice(0, ending === 'mp3' ? 2 : 0) });
    const comment = 'http://pool.example/song';
    // About two million bytes, far above the limit of twice 64 KiB for one frame. The whole field
    // is dropped, not shortened, so no artist is expected below.
    const names = id3Frame('TPE1', bytes(0, 'a/'.repeat(1_000_000), 'a'));
    const helpers = id3Frame('IPLS', bytes(0, 'a\0'.repeat(1_000_000)));
    const tag = id3Tag(3, names, helpers, id3Frame('TXXX', bytes(0, 'comment', 0, comment, 0)));
    const size = Buffer.alloc(4);
    size.writeUInt32LE(tag.length);
    const sound = await readFile(path);
    const song = ending === 'mp3' ? bytes(tag, sound) : bytes(sound, 'id3 ', size, tag);
    // The outer size counts everything after its own eight bytes. It has to grow with the added
    // chunk, or the tag would lie outside the file's stated content.
    if (ending === 'wav') song.writeUInt32LE(song.length - 8, 4);
    await writeFile(path, song);
    const { tags } = await extractMetadata(path, log);
    expect(tags).toMatchObject({ comment, title: 'download' });
    expect(tags.artist).toBeUndefined();
  },
);

// The command lines of Windows are too short for such a text.
it.skipIf(process.platform === 'win32')(
  'takes no text that is too long for one, and no key from a field of another program',
  async () => {
    const path = join(folder, 'odd.m4a');
    // The title is longer than the 65,536 characters allowed, so the file's name takes its place,
    // while the short artist beside it stays.
    await makeSampleAudio(path, { tags: { title: 'x'.repeat(70_000), artist: 'Band' } });
    const file = File.createFromPath(path);
    const tag = file.getTag(TagTypes.Apple, true) as Mpeg4AppleTag;
    tag.setItunesStrings('com.example.tool', 'key', 'secret');
    file.save();
    file.dispose();
    const { tags } = await extractMetadata(path, log);
    expect(tags).toMatchObject({ title: 'odd', artist: ['Band'] });
    expect(tags.key).toBeUndefined();
  },
);

it('names a file by its name, and in the log, when its title cannot be read', async () => {
  const path = join(folder, 'Damaged. Title.mp3');
  await makeSampleAudio(path, { output: ['-write_id3v1', '0', '-id3v2_version', '0'] });
  // 0xee opens a UTF-8 character of three bytes but can never continue one, so nine in a row hold
  // no readable letter.
  await writeFile(path, bytes(id3Tag(4, id3Frame('TIT2', bytes(3, Buffer.alloc(9, 0xee)))), await readFile(path)));
  expect((await extractMetadata(path, log)).tags.title).toBe('Damaged. Title');
  expect(log.warn).toHaveBeenLastCalledWith(expect.stringContaining(path));
});

it('fails on a file that is no music, which is then known by its name', async () => {
  const path = join(folder, '01. Intro.mp4');
  await writeFile(path, 'not a song');
  await expect(extractMetadata(path, log)).rejects.toThrow();
  await writeFile(join(folder, 'empty.mp3'), '');
  await expect(extractMetadata(join(folder, 'empty.mp3'), log)).rejects.toThrow('There is no sound in it');
  expect(fallbackTags(path)).toEqual({ title: '01' });
  // Cutting the ending off this name would leave nothing, so it is kept whole.
  expect(fallbackTags('/music/.mp3')).toEqual({ title: '.mp3' });
});

it('counts the beats of an MP3 from where its encoder let the music begin', async () => {
  const path = join(folder, 'grid.mp3');
  await makeSampleAudio(path, { output: ['-write_id3v1', '0', '-id3v2_version', '0'] });
  // One marker, half a second into the file, at 128 beats per minute.
  const grid = bytes(1, 0, u32(1), f32(0.5), f32(128), 0);
  await writeFile(path, bytes(id3Tag(3, geobFrame('Serato BeatGrid', grid)), await readFile(path)));

  const { beatGrid } = await extractMetadata(path, log);

  expect(beatGrid?.bpm).toBe(128);
  // The delay of 576 samples is about 0.013 seconds, which puts the first beat near 0.487. The
  // default of 1152 samples would give about 0.474, so this also shows that the delay was found
  // behind the added ID3 tag.
  expect(beatGrid?.firstBeat).toBeCloseTo(0.5 - 576 / 44_100, 6);
});

describe('the encoder delay', () => {
  /** The start of an MPEG-1 stereo file whose information frame names an encoder and the delay that it added. */
  const header = (encoder: string, delay: number) =>
    bytes(
      0,
      0xff,
      0xfb,
      0x90,
      0,
      Buffer.alloc(32),
      'Info',
      u32(1),
      u32(9),
      encoder.padEnd(21, '\0'),
      delay >> 4,
      (delay & 15) << 4,
      Buffer.alloc(40),
    );

  // The delay takes twelve bits: 1105 is 0x451 and is stored as 0x45 and 0x10. A delay of 0 and an
  // encoder that is not on the list both count as no answer.
  it.each([
    ['LAME3.100', 1105, 1105],
    ['LAME3.100', 0, undefined],
    ['Unknown', 1105, undefined],
  ])('of %s with %i samples', (encoder, delay, expected) => {
    expect(lameDelayIn(header(encoder, delay))).toBe(expected);
  });

  // 0x1200 is 4608, the largest delay accepted; one more is refused, as is a text without a second
  // field.
  it.each([
    [' 00000000 00000840 000001C0 0000000000A2BC00', 2112],
    ['00000000 00001200', 4608],
    ['00000000 00001201', undefined],
    ['00000000', undefined],
  ])('in the text %j', (text, expected) => {
    expect(parseiTunSMPB(text)).toBe(expected);
  });
});

describe('stars', () => {
  const starsOf = (rating: number, native = {}) => {
    // Just the parts that building the tags needs, hence the cast.
    const metadata = { common: { track: {}, rating: [{ rating }] }, format: {}, native, quality: { warnings: [] } };
    return buildTrackTags(metadata as unknown as IAudioMetadata, 0).rating;
  };

  // A rating runs from 0 to 1. Half of five stars is 2.5 and becomes 3, and 0 means not rated,
  // which is different from a lowest rating.
  it.each([
    [0.5, 3],
    [0.1, 1],
    [1, 5],
    [0, undefined],
  ])('come from a rating of %f', (rating, expected) => {
    expect(starsOf(rating)).toBe(expected);
  });

  it.each([
    [0, undefined],
    [1, 1],
    [64, 2],
    [128, 3],
    [186, 4],
    [196, 4],
    [255, 5],
  ])('come from the byte %i of an ID3 tag, and from that of Serato first', (rating, expected) => {
    const popm = (email: string, rating: number) => ({ id: 'POPM', value: { email, rating } });
    expect(starsOf(0, { 'ID3v2.3': [popm('me@here', rating)] })).toBe(expected);
    // Serato's entry stands second and must still win over the 30 before it. A byte of 0 is left
    // out here, since it is no rating that could win.
    if (expected) expect(starsOf(0, { 'ID3v2.4': [popm('me@here', 30), popm('Serato', rating)] })).toBe(expected);
  });
});
