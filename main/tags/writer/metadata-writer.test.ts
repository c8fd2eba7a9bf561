/*
 * Writes tags into real sound files and checks them in three ways: with the app's own reader, with
 * ffprobe, and byte by byte. The files are made by makeSampleAudio in one temporary folder that
 * the tests share, and some are then damaged or given tags built by hand. Besides the new values,
 * the tests check what must not change: the sound, the pictures, and the frames of other programs.
 * ffmpeg and ffprobe have to be on the path.
 */
import { execFile } from 'node:child_process';
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import type { TagValues } from '../../../common/tags';
import { makeSampleAudio } from '../../../tests/sample-audio';
import { bytes, geobFrame, id3Frame, id3Tag } from '../../../tests/tag-bytes';
import { extractMetadata } from '../../library/tags/read-tags';
import { writeMetadata } from './metadata-writer';

const run = promisify(execFile);
const log = { debug: vi.fn(), warn: vi.fn() };

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'harbenlow-writer-'));
});
afterAll(() => rm(folder, { recursive: true }));

/**
 * The order matters: the names of the written fields are compared as a list, which follows
 * WRITABLE_FIELDS. "AC/DC" would show a reader or writer that splits names at a slash, and the
 * Cyrillic and Polish letters one that keeps only Latin-1.
 */
const ALL = {
  title: 'Überfahrt',
  artist: ['AC/DC', 'Łona'],
  album: 'Häfen',
  year: 2019,
  genre: ['Deep House', 'Техно'],
  bpm: 124,
  key: 'F#m',
  label: 'Läbel',
  grouping: 'Group',
  comment: 'Real cömment',
  composer: ['Ann', 'Bob'],
  remixer: ['Cleo', 'Dan'],
  trackNumber: 7,
  rating: 4,
} satisfies TagValues;

/** What another program reads of the tags, and a checksum of the sound and of the pictures. */
async function probe(path: string) {
  const entries = ['-show_entries', 'format_tags:stream_tags', '-of', 'json'];
  const { stdout } = await run('ffprobe', ['-v', 'error', ...entries, path]);
  const { format, streams } = JSON.parse(stdout);
  // All streams are copied without decoding, so the checksum changes as soon as one byte of their
  // packets does.
  const sound = await run('ffmpeg', ['-v', 'error', '-i', path, '-map', '0', '-c', 'copy', '-f', 'md5', '-']);
  // Some formats keep their tags with the stream and others with the file. Both go into one
  // object, where those of the stream win.
  return { tags: { ...format.tags, ...streams[0].tags } as Record<string, string>, streams: sound.stdout };
}

const TAGS = {
  title: 'Old',
  artist: 'Band',
  album: 'Album',
  genre: 'House',
  date: 2001,
  comment: 'Words',
  UNKNOWN: 'x',
};

describe('a file of every kind holds what was written, and all else as before', () => {
  // The last column names the fields for which this kind of file has no place. They are still
  // passed to the writer, which has to leave them out of its answer and succeed all the same.
  it.each<[ending: string, output?: string[], missing?: (keyof typeof ALL)[]]>([
    ['mp3', ['-write_id3v1', '1']],
    ['old.mp3', ['-id3v2_version', '3']],
    ['aiff', ['-write_id3v2', '1']],
    ['wav', [], ['rating']],
    ['aac', [], ['comment', 'rating']],
    ['flac'],
    ['ogg'],
    ['opus.ogg', ['-c:a', 'libopus']],
    ['m4a'],
    ['fast.m4a', ['-movflags', 'faststart']],
    ['pieces.mp4', ['-movflags', 'frag_keyframe+empty_moov']],
    ['mov', [], ['bpm', 'key', 'label', 'grouping', 'remixer', 'trackNumber', 'rating']],
    ['wma', [], ['rating']],
  ])('%s', async (ending, output = [], missing = []) => {
    const path = join(folder, `song.${ending}`);
    await makeSampleAudio(path, { tags: TAGS, output });
    const before = await probe(path);
    const { title: _, ...others } = before.tags;

    // A title of 5000 letters makes the tag far longer than it was. If what stands behind it has
    // to move, the checksum below shows whether other programs still find the sound.
    await writeMetadata(path, { title: 'x'.repeat(5000) });
    const after = await probe(path);
    expect(after.streams).toBe(before.streams);
    // All tags but the title have to be there as before, with UNKNOWN among them where the format
    // took it in. Tags that are new do not matter here.
    expect(after.tags).toMatchObject(others);

    const fields = Object.keys(ALL).filter((field) => !missing.includes(field as keyof typeof ALL));
    expect(await writeMetadata(path, ALL)).toMatchObject({ success: true, fieldsWritten: fields });
    const { tags } = await extractMetadata(path, log);
    for (const field of fields) expect(tags).toHaveProperty(field, ALL[field as keyof typeof ALL]);
    expect((await probe(path)).streams).toBe(before.streams);

    // null clears a field, while a field that is left out would keep its value.
    const nothing = Object.fromEntries(fields.map((field) => [field, null]));
    expect(await writeMetadata(path, nothing)).toMatchObject({ success: true });
    const cleared = (await extractMetadata(path, log)).tags;
    // The title is the one field that still reads as something after all of them were cleared.
    expect(fields.filter((field) => cleared[field as keyof typeof ALL])).toEqual(['title']);
  });
});

/** A song whose tag other programs have filled, with the given frames behind all others. */
async function makeTaggedSong(name: string, ...frames: Buffer[]): Promise<string> {
  const path = join(folder, name);
  // ffmpeg adds no ID3 tag of its own, so the one built here is the only one in the file.
  await makeSampleAudio(path, { output: ['-write_id3v1', '0', '-id3v2_version', '0'] });
  const tag = id3Tag(3, id3Frame('TCON', bytes(0, '(17)Rock')), ...FOREIGN, ...frames);
  await writeFile(path, bytes(tag, await readFile(path)));
  return path;
}

const comment = (language: string, name: string, text: string) => id3Frame('COMM', bytes(0, language, name, 0, text));
/**
 * Each of these has to come through byte for byte: a picture, a named comment, the rating of
 * another program with 9 plays, and a frame with an unknown id. The bytes 0xff and 0xe0 look like
 * the start of an MPEG frame, which a writer might be tempted to escape.
 */
const FOREIGN = [
  id3Frame('APIC', bytes(0, 'image/png', 0, 3, 'front', 0, Buffer.alloc(300, 0xff))),
  geobFrame('Serato Overview', bytes(1, 5, Buffer.alloc(50, 0xff))),
  comment('eng', 'Songs-DB_Custom1', 'ours'),
  id3Frame('POPM', bytes('me@here', 0, 196, 0, 0, 0, 9)),
  id3Frame('PRIV', bytes('x.y', 0, 0xff, 0xe0)),
  id3Frame('XYZW', bytes(0, 'unknown')),
];

describe('in a tag that other programs have filled', () => {
  const text = (id: string, value: string) => id3Frame(id, bytes(0, value));
  // The count of plays takes four bytes with the highest first, so a small number fits into the
  // last one.
  const rating = (byte: number, plays = 0) => id3Frame('POPM', bytes('Serato', 0, byte, 0, 0, 0, plays));
  // The frames of the third column stand in the tag before writing, and those of the last one are
  // expected after it, in both cases behind FOREIGN. A rating of 2.5 is rounded to 3 stars, which
  // is byte 128, and 7 is cut to 5, which is 255. The cleared comment stays as an empty one
  // because FOREIGN holds a comment with a description.
  it.each<[doing: string, values: TagValues, before: Buffer[], after: Buffer[]]>([
    ['a title comes in', { title: 'New' }, [], [text('TIT2', 'New')]],
    ['a title goes', { title: '' }, [text('TIT2', 'Old')], []],
    [
      'one comment takes the place of all that have no name',
      { comment: 'New' },
      [comment('eng', '', 'a'), comment('deu', '', 'b'), comment('XXX', '', 'c')],
      [comment('eng', '', 'New')],
    ],
    ['a cleared comment keeps its place', { comment: null }, [comment('eng', '', 'a')], [comment('eng', '', '')]],
    ['the number of all tracks stays', { trackNumber: 5 }, [text('TRCK', '3/12')], [text('TRCK', '05/12')]],
    ['a year of five digits has no place', { year: 10_000 }, [text('TYER', '1999')], []],
    ['a rating keeps the count of plays', { rating: 2.5 }, [rating(255, 7)], [rating(128, 7)]],
    ['0 stars are no rating', { rating: 0 }, [rating(255)], []],
    ['more stars than there are count as all', { rating: 7 }, [], [rating(255)]],
  ])('%s', async (_doing, values, before, after) => {
    const path = await makeTaggedSong('filled.mp3', ...before);
    // The tag stands in front and may change its length, so the sound is compared from the end.
    const sound = (await readFile(path)).subarray(-5000);

    expect(await writeMetadata(path, values)).toMatchObject({ success: true });

    const frames = bytes(id3Frame('TCON', bytes(0, '(17)Rock')), ...FOREIGN, ...after);
    const written = await readFile(path);
    // The header of an ID3 tag takes 10 bytes, and the frames follow it. "(17)Rock" has to be
    // there as it was, not as a tidied genre.
    expect(written.subarray(10, 10 + frames.length)).toEqual(frames);
    // Behind them there is room to spare, or the sound.
    expect([0, 0xff]).toContain(written[10 + frames.length]);
    expect(written.subarray(-5000)).toEqual(sound);
  });

  // The song has an ID3v2 tag in front, and an APE tag and an ID3v1 tag at its end. All three name
  // the old artist.
  it('the other tags of the file follow', async () => {
    const path = await makeTaggedSong('three-tags.mp3', id3Frame('TXXX', bytes(0, 'Artists', 0, 'Old')));
    // One byte is enough for the length of these short values; the seven zeros are the rest of the
    // length and the flags.
    const item = (key: string, value: string) => bytes(value.length, Buffer.alloc(7), key, 0, value);
    const items = bytes(item('Artist', 'Old'), item('REPLAYGAIN_TRACK_GAIN', '-3 dB'));
    // The size counts the items and the 32 bytes of this footer: 53 + 32 = 85, which still fits
    // into one byte. The 2 is the number of items.
    const footer = bytes('APETAGEX', 0xd0, 7, 0, 0, items.length + 32, 0, 0, 0, 2, Buffer.alloc(15));
    // An ID3v1 tag has 128 bytes: "TAG", 30 for the title, 30 for the artist and 65 for all the
    // rest.
    const oldTag = bytes('TAG', Buffer.alloc(30), 'Old'.padEnd(30, '\0'), Buffer.alloc(65));
    await writeFile(path, bytes(await readFile(path), items, footer, oldTag));

    await writeMetadata(path, { artist: ['Ann', 'Bob'] });

    expect((await extractMetadata(path, log)).tags.artist).toEqual(['Ann', 'Bob']);
    // Latin-1 gives one character for each byte, so positions in the text are positions in the
    // file.
    const written = await readFile(path, 'latin1');
    expect(written).not.toContain('Old');
    expect(written).toContain('REPLAYGAIN_TRACK_GAIN\0-3 dB');
    // The artist starts 33 bytes into the last 128, which is 95 from the end. Several names are
    // joined, as the field holds a single text.
    expect(written.slice(-95, -65)).toBe('Ann; Bob'.padEnd(30, '\0'));
  });
});

it('reads a FLAC file with ID3 tags at both ends, and a comment beside those of other programs, as it was written', async () => {
  const path = join(folder, 'front.flac');
  await makeSampleAudio(path, { tags: TAGS });
  const tag = id3Tag(3, id3Frame('TPE1', bytes(0, 'Old')), comment('eng', 'Songs-DB_Custom1', 'ours'));
  // The comment of an ID3v1 tag starts at byte 97. It has 30 bytes, and one for the genre ends the
  // tag.
  const oldTag = 'TAG'.padEnd(97, '\0') + 'Old comment'.padEnd(31, '\0');
  await writeFile(path, bytes(tag, await readFile(path), oldTag));
  const read = async () => (await extractMetadata(path, log)).tags;
  // Before anything is written, the artist of the ID3 tag in front wins over "Band" in the FLAC
  // tags. A writer that changed only the latter would seem to have done nothing.
  expect(await read()).toMatchObject({ artist: ['Old'] });
  await writeMetadata(path, { artist: ['New'], album: 'Other', comment: 'Mine' });
  expect(await read()).toMatchObject({ artist: ['New'], album: 'Other', comment: 'Mine' });
  await writeMetadata(path, { comment: null });
  // Neither the comment with a description nor the old one at the end may show up in place of the
  // cleared one.
  expect((await read()).comment).toBeUndefined();
});

it('changes the tags of films that have those of iTunes in place of their own', async () => {
  const path = join(folder, 'tagged.mov');
  await makeSampleAudio(path, { tags: TAGS, output: ['-f', 'ipod'] });
  // Both marks have the same length, so no offset in the file shifts. The file now calls itself a
  // QuickTime film but holds items as iTunes writes them.
  await writeFile(path, (await readFile(path, 'latin1')).replace('ftypM4A ', 'ftypqt  '), 'latin1');

  // The tempo is a field that the plain .mov file above has no place for, so it shows that the
  // items decide and not the ending.
  expect(await writeMetadata(path, { title: 'New', bpm: 124 })).toMatchObject({ success: true });

  expect((await extractMetadata(path, log)).tags).toMatchObject({ title: 'New', bpm: 124, album: 'Album' });
});

it.each(['m4a', 'wma'])('tells names with semicolons from several names in a %s file', async (ending) => {
  const path = join(folder, `semicolons.${ending}`);
  const genresOf = async () => (await extractMetadata(path, log)).tags.genre;
  // A joined text from another program counts as several names. Only what the writer itself stored
  // can tell that "House; Deep" is one.
  await makeSampleAudio(path, { tags: { genre: 'House; Techno' } });
  expect(await genresOf()).toEqual(['House', 'Techno']);

  for (const genre of [['House; Deep'], ['House; Deep', 'Techno'], ['House', 'Techno']]) {
    await writeMetadata(path, { genre });
    expect(await genresOf()).toEqual(genre);
    // Other programs see the same joined text, whether a semicolon parts two names or belongs to
    // one.
    expect((await probe(path)).tags.genre).toBe(genre.join('; '));
  }
});

it('keeps the year of a WMA file where other programs look for it', async () => {
  const path = join(folder, 'year.wma');
  await makeSampleAudio(path, { tags: TAGS });
  await writeMetadata(path, { year: 1999 });
  expect((await probe(path)).tags).toMatchObject({ date: '1999', 'WM/Year': '1999' });
  expect((await extractMetadata(path, log)).tags.year).toBe(1999);
});

/** As some programs leave it: the first chunk lacks the byte that fills it up. */
const withOddChunk = (song: Buffer, ...size: number[]) =>
  bytes(song.subarray(0, 12), 'ANNO', ...size, 'x', song.subarray(12));

// The sizes of chunks have their lowest byte first in WAV files and their highest first in AIFF
// files, hence 1, 0, 0, 0 and 0, 0, 0, 1. The MP4 file loses its last 30 percent; with faststart
// its index stands in front of the sound and survives the cut.
it.each<[ending: string, damage: (song: Buffer) => Buffer, output?: string[]]>([
  ['cut.m4a', (song) => song.subarray(0, song.length * 0.7), ['-movflags', 'faststart']],
  ['odd.wav', (song) => withOddChunk(song, 1, 0, 0, 0)],
  ['odd.aiff', (song) => withOddChunk(song, 0, 0, 0, 1), ['-write_id3v2', '1']],
])('%s, a damaged file, has its tags where every program finds them', async (name, damage, output) => {
  const path = join(folder, name);
  await makeSampleAudio(path, { tags: TAGS, output });
  await writeFile(path, damage(await readFile(path)));

  expect(await writeMetadata(path, { title: 'New' })).toMatchObject({ success: true });

  expect((await extractMetadata(path, log)).tags).toMatchObject({ title: 'New', artist: ['Band'] });
  expect((await probe(path)).tags).toMatchObject({ title: 'New', artist: 'Band' });
});

it('keeps the texts of a WAV file that stand behind a damaged one', async () => {
  const path = join(folder, 'damaged.wav');
  await makeSampleAudio(path, { tags: TAGS });
  // The id of the artist's text gets a zero byte in place of a letter. The length stays, so the
  // texts behind it are still where they were.
  await writeFile(path, (await readFile(path, 'latin1')).replace('IART', 'I\0RT'), 'latin1');

  expect(await writeMetadata(path, { year: 2002 })).toMatchObject({ success: true });

  expect((await extractMetadata(path, log)).tags).toMatchObject({ title: 'Old', album: 'Album' });
});

it('tells the programs that read only the texts of a WAV file of a tag that it did not have', async () => {
  const path = join(folder, 'untagged.wav');
  await makeSampleAudio(path, { tags: { title: 'Old' } });

  // The file has neither an album nor a track number, so both have to be added to what ffprobe
  // reads, with the old title still beside them.
  expect(await writeMetadata(path, { album: 'New', trackNumber: 3 })).toMatchObject({ success: true });

  // By its version, the other program reads the one or the other of two places.
  const track = expect.stringMatching(/^0?3$/);
  expect((await probe(path)).tags).toMatchObject({ title: 'Old', album: 'New', track });
});

describe('a file that cannot be written stays as it is, and nothing beside it', () => {
  it.each([
    ['song.txt', 'Unsupported file format: .txt'],
    ['film.mkv', 'The tags of .mkv files cannot be written'],
    ['broken.flac', 'This is no FLAC file'],
    ['broken.m4a', 'The tags of this MP4 file cannot be changed'],
    ['video.mp3', 'An ID3 tag cannot be written into a file of this kind'],
  ])('%s', async (name, error) => {
    const path = join(folder, name);
    // The first four bytes give a length of 24, which is the whole file: a complete first box of
    // an MP4 file with nothing behind it. Every case gets the same bytes, so the ending of the
    // name makes the difference.
    await writeFile(path, '\0\0\0\x18ftypisom and no more');
    expect(await writeMetadata(path, { title: 'New' })).toMatchObject({ success: false, filePath: path, error });
    expect(await readFile(path, 'latin1')).toBe('\0\0\0\x18ftypisom and no more');
    // A name with a dot in front would be a working copy left behind.
    expect((await readdir(folder)).filter((file) => file.startsWith('.'))).toEqual([]);
  });

  it('or was never music', async () => {
    const path = join(folder, 'text.mp3');
    await writeFile(path, 'A shopping list');
    expect(await writeMetadata(path, { title: 'New' })).toMatchObject({ error: 'There is no sound in it' });
    expect(await readFile(path, 'utf8')).toBe('A shopping list');
  });

  it('or is not there', async () => {
    const result = await writeMetadata(join(folder, 'gone.mp3'), { title: 'New' });
    expect(result).toMatchObject({ success: false, error: 'File does not exist' });
  });
});
