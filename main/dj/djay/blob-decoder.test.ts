/*
 * Checks the decoder against blobs built in memory, so no real library is needed. The helpers
 * write the bytes of each form: keyed archives, plain JSON and property lists, and djay's own
 * binary archive. Presets go through decode, which is also given a path, as an MP3 shifts the
 * times; media items go through decodeYapDbMediaItem, where the path comes out of the bytes
 * themselves. Both groups end with bytes that hold nothing usable and must give an empty result
 * rather than an error.
 */
import createPropertyList from 'bplist-creator';
import { describe, expect, it } from 'vitest';
import { DjayProBlobDecoder } from './blob-decoder';

const decoder = new DjayProBlobDecoder();
const json = (value: unknown) => Buffer.from(JSON.stringify(value));

/** As the system's archiver stores an object: its parts are references into one list. */
function archive(root: object, ...others: unknown[]): Buffer {
  // The position in this list is the number that a reference uses. '$null' is 0 and the root is 1,
  // so the first of the others is 2 and the class comes last: with seven others it stands at 9.
  const objects = ['$null', { ...root, $class: { UID: others.length + 2 } }, ...others, { $classname: 'Item' }];
  return createPropertyList({ $archiver: 'NSKeyedArchiver', $top: { root: { UID: 1 } }, $objects: objects });
}

/**
 * Reference 2 is the list of cue points, 3 and 4 are two cue points, 5 is a name, 6 the list of
 * loops, 7 a loop and 8 the track's colour. A part put in between moves the numbers of all that
 * follow. Cue point 3 is listed twice on purpose, and the loop from 9 to 9 has no length.
 */
const ARCHIVED = archive(
  {
    cuePoints: { UID: 2 },
    loops: { UID: 6 },
    color: { UID: 8 },
    grid: { firstBeatTime: 0.25, bpm: 126, isLocked: true },
  },
  { 'NS.objects': [{ UID: 3 }, { UID: 4 }, { UID: 3 }] },
  { time: 61.5, index: 3, color: 0xff8000, comment: { UID: 5 }, type: 1 },
  { time: 0.01, index: 0, comment: { UID: 0 } },
  'Drop é',
  [{ UID: 7 }, { startTime: 9, endTime: 9, index: 1 }],
  { startTime: 10, endTime: 14, index: 1, color: 255, isActive: true },
  { red: 1, green: 0.5, blue: 0 },
);

describe('a preset', () => {
  it('is read from an archive, with times as other programs count them', () => {
    // In an MP3 26 ms are taken off: 61.5 s gives 61 500 - 26 = 61 474, and 0.01 s would give -16,
    // so it stops at 0. The repeated cue point finds slot 3 taken and moves to 1, the first free
    // one. The reference to '$null' leaves the name out, and the loop without length is dropped.
    expect(decoder.decode(ARCHIVED, '/Music/a.MP3')).toEqual({
      cuePoints: [
        { index: 0, positionMs: 0, positionRaw: 10, color: '#808080', type: 'cue' },
        { index: 1, positionMs: 61_474, positionRaw: 61_500, color: '#ff8000', name: 'Drop é', type: 'memory' },
        { index: 3, positionMs: 61_474, positionRaw: 61_500, color: '#ff8000', name: 'Drop é', type: 'memory' },
      ],
      loops: [{ index: 1, startMs: 9974, endMs: 13_974, color: '#0000ff', isActive: true, isLocked: false }],
      trackColor: '#ff8000',
      gridData: { firstBeatTime: 0.25, bpm: 126, isLocked: true },
    });
  });

  it('is read from plain records, as a list or a property list', () => {
    // The second cue asks for slot 9, which does not exist, and gets the next free one, 1. A
    // negative time and an entry that is no record are dropped. Without a colour a plain cue is
    // black, while an archived one is grey.
    const cues = [{ pos: 2, colour: 255 }, { position: 1, num: 9, label: 'B' }, { start: -1 }, 'no record'];
    const expected = [
      { index: 0, positionMs: 2000, positionRaw: 2000, color: '#0000ff', type: 'cue' },
      { index: 1, positionMs: 1000, positionRaw: 1000, color: '#000000', name: 'B', type: 'cue' },
    ];
    expect(decoder.decode(json(cues), 'a.m4a')).toMatchObject({ cuePoints: expected, loops: [] });
    const fields = createPropertyList({ hotCues: cues, savedLoops: [{ inPoint: 1, outPoint: 2 }] });
    expect(decoder.decode(fields, 'a.m4a')).toMatchObject({
      cuePoints: expected,
      loops: [{ startMs: 1000, endMs: 2000 }],
    });
  });

  it('has one marker for each slot', () => {
    // All twelve ask for slot 3. The first, at time 0, gets it, the next seven fill the free slots
    // from 0 upwards, and the last four find none left.
    const cues = Array.from({ length: 12 }, (_, time) => ({ time, index: 3 }));
    const slots = decoder.decode(json(cues), 'a.m4a').cuePoints.map(({ index, positionMs }) => [index, positionMs]);
    expect(slots).toEqual([
      [0, 1000],
      [1, 2000],
      [2, 3000],
      [3, 0],
      [4, 4000],
      [5, 5000],
      [6, 6000],
      [7, 7000],
    ]);
  });

  it('is empty when the bytes make no sense, and refused when there are too many', () => {
    const none = { cuePoints: [], loops: [] };
    // A property list keeps the table of its contents at its end, so every shortened copy lacks
    // it. The first two lengths, 0 and 7, are turned away before any parsing.
    for (let length = 0; length < ARCHIVED.length; length += 7) {
      expect(decoder.decode(ARCHIVED.subarray(0, length), 'a.mp3')).toEqual(none);
    }
    expect(decoder.decode(Buffer.from('[{"time": 1}, {'), 'a.mp3')).toEqual(none);
    // Exactly the limit is still accepted and fails only for its format; one byte more is an error
    // that the caller must handle.
    expect(decoder.decode(Buffer.alloc(10_485_760, 1), 'a.mp3')).toEqual(none);
    expect(() => decoder.decode(Buffer.alloc(10_485_761), 'a.mp3')).toThrow(
      'Blob too large: 10485761 bytes (max: 10485760)',
    );
  });
});

/**
 * A text is a byte 0x08, its characters and a closing zero.
 */
const text = (value: string) => Buffer.from(`\x08${value}\0`);
const double = (value: number) => {
  // The fill sets the leading 0x13; the eight bytes behind it are then overwritten with the
  // number.
  const bytes = Buffer.alloc(9, 0x13);
  bytes.writeDoubleBE(value, 1);
  return bytes;
};
const bookmarkText = (value: string) => {
  const bytes = Buffer.from(value);
  const length = Buffer.alloc(4);
  length.writeUInt32LE(bytes.length);
  // The length counts bytes, not characters, and leaves out the padding to a multiple of four:
  // 'Users' has 5 bytes and gets 3 zeros, 'ana' gets 1.
  return Buffer.concat([length, Buffer.from([1, 1, 0, 0]), bytes, Buffer.alloc(-bytes.length & 3)]);
};
/**
 * The header takes eight bytes, and the search for an embedded property list starts right behind
 * them.
 */
const tsaf = (...parts: Buffer[]) =>
  Buffer.concat([Buffer.from('TSAF\x03\0\x03\0'), text('ADCMediaItemTitleID'), ...parts]);
/**
 * Each value stands before its name. A reader that pairs them the other way round would take 'Noć'
 * for the title.
 */
const TAGS = [text('Ångström'), text('title'), text('Noć'), text('artist'), double(245.3), text('duration')];
/**
 * The address of the disk alone, which must not pass for the path of a song.
 */
const DISK = Buffer.from('file:///\0\0');

describe('a media item', () => {
  it.each([
    {
      what: "in djay's own archive, where values stand before their names",
      blob: tsaf(...TAGS, text('file:///Users/a/My%20Song.mp3'), text('url'), double(127.996), text('bpm'), DISK),
      fields: { filePath: '/Users/a/My Song.mp3', title: 'Ångström', artist: 'Noć', duration: 245.3, bpm: 128 },
    },
    {
      what: 'from the Music app, with its path in a bookmark',
      blob: tsaf(
        ...TAGS,
        Buffer.from('book\xb8\x02\0\0\0\0\x04\x10\x30\0\0\0', 'latin1'),
        Buffer.alloc(36),
        ...['Users', 'ana', 'Music', 'Café audiobook.m4a'].map(bookmarkText),
        Buffer.from([16, 0, 0, 0, 1, 6, 0, 0]),
        Buffer.from('file:///'),
        bookmarkText('Macintosh'),
        Buffer.from('file:///'),
        bookmarkText('8D1F0E52-0000-4A6B-9C1D-3B5E7F900001'),
      ),
      fields: { filePath: '/Users/ana/Music/Café audiobook.m4a', title: 'Ångström', artist: 'Noć', duration: 245.3 },
    },
    {
      what: 'in an archive with the texts behind their names',
      blob: Buffer.from('TSAF\0\0\0\0file://localhost/Volumes/USB/a.flac\0\x08title\0One\0\x08artist\0Two\0'),
      fields: { filePath: '/Volumes/USB/a.flac', title: 'One', artist: 'Two' },
    },
    {
      what: 'in a property list within an archive',
      blob: tsaf(archive({ fileUrl: { UID: 2 }, tempo: 120, cues: { UID: 3 } }, 'file:///a.m4a', [{ time: 1 }])),
      fields: { filePath: 'file:///a.m4a', bpm: 120, isAnalyzed: false, cuePoints: [{ index: 0, positionMs: 1000 }] },
    },
    {
      what: 'whose place is no text',
      blob: json({ location: { a: 1 }, name: 'One', isAnalyzed: 1, cues: [{ time: 1 }] }),
      fields: { filePath: undefined, title: 'One', isAnalyzed: true },
    },
  ])('is read $what', ({ blob, fields }) => {
    // Compares the listed fields only. The cases also show that a tempo of 127.996 comes back as
    // 128, that 'audiobook' in a file name is not mistaken for the 'book' that opens a bookmark,
    // and that a place that is no text still gives an item, without a path.
    expect(decoder.decodeYapDbMediaItem(blob)).toMatchObject(fields);
  });

  it('is none when there is no song in the bytes', () => {
    // In turn: tags with no file but the disk, a bookmark that breaks off after its first word, a
    // record without a place, a list instead of a record, and bytes in no known format.
    const blobs = [
      tsaf(...TAGS, DISK),
      tsaf(Buffer.from('book')),
      json({ title: 'One' }),
      json([1]),
      Buffer.from('rubbish'),
    ];
    expect(blobs.map((blob) => decoder.decodeYapDbMediaItem(blob))).toEqual(blobs.map(() => undefined));
  });
});
