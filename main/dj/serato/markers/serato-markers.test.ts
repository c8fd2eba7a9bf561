/*
 * Checks the readers and encoders of Serato's markers and beat grids against tags put together
 * byte by byte. One payload, PAYLOAD, and its expected result, MARKERS, run through most of it:
 * wrapped as each container does it, encoded anew, and placed inside small audio files written to
 * a temporary folder. Damaged, empty and older tags have cases of their own, in which a reader has
 * to return what is still usable, or null. The helpers that build tags share no code with the
 * encoders shown here, so an error in an encoder cannot hide in the expected bytes.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import {
  bytes,
  entry,
  envelope,
  f32,
  geobFrame,
  geobObject,
  id3Tag,
  markers2,
  syncSafe,
  u32,
} from '../../../../tests/tag-bytes';
import type { SeratoMarkersData } from '../../program-markers';
import { SeratoBeatGridReader } from './beat-grid';
import { encodeMarkers2Binary } from './markers2';
import { SeratoMarkers2Reader } from './markers2-reader';
import { encodeMarkersV1Mp4 } from './older-markers';

/**
 * Stands in for the logger in both readers. No test here looks at what was logged.
 */
const log = { debug: vi.fn(), warn: vi.fn() };
const reader = new SeratoMarkers2Reader(log);
const gridReader = new SeratoBeatGridReader(log);

/**
 * Follows the layout of parseCueEntry: slot at byte 1, position at 2, colour at 7, name from 12.
 * The colour is fixed, so each cue made this way reads as '#cc8800'.
 */
const cue = (slot: number, positionMs: number, name = '') =>
  entry('CUE', 0, slot, u32(positionMs), 0, 0xcc, 0x88, 0, 0, 0, name, 0);
/** As Serato writes a locked loop. */
const loop = (slot: number, start: number, end: number, name = '') =>
  entry('LOOP', 0, slot, u32(start), u32(end), u32(0xffffffff), 0, 0x27, 0xaa, 0xe1, 0, 1, name, 0);
const color = (...rgb: number[]) => entry('COLOR', 0, ...rgb);

/**
 * The cues stand out of slot order and FLIP is an entry the parser does not know, so reading has
 * to keep the stored order and step over FLIP. The é takes two bytes in UTF-8 and shows whether
 * names are decoded as such.
 */
const PAYLOAD = markers2(
  color(0x99, 0xff, 0x99),
  entry('FLIP', 0, 1, 2, 3),
  cue(2, 61_500, 'Drop é'),
  cue(0, 0),
  loop(1, 1000, 5000, 'Break'),
  entry('BPMLOCK', 1),
);
/**
 * Cue 2 comes before cue 0, as in PAYLOAD. The loop colour has eight digits because its leading
 * byte, 0 here, is kept.
 */
const MARKERS: SeratoMarkersData = {
  cuePoints: [
    { index: 2, positionMs: 61_500, color: '#cc8800', name: 'Drop é' },
    { index: 0, positionMs: 0, color: '#cc8800' },
  ],
  loops: [{ index: 1, startMs: 1000, endMs: 5000, color: '#0027aae1', name: 'Break', isLocked: true }],
  trackColor: '#99ff99',
  bpmLock: true,
};
/**
 * What a tag without markers gives. This differs from null, which stands for no readable tag at
 * all.
 */
const NONE: SeratoMarkersData = { cuePoints: [], loops: [], bpmLock: false };

const geob = (description: string, data: Uint8Array) => ({ id: 'GEOB', value: { description, data } });
const inId3 = (object: Uint8Array) => ({ 'ID3v2.3': [geob('Serato Markers2', object)] });

/** An older tag for ID3 files with one cue point in slot 2 and loops in the second and the last loop slot. */
const OLDER_ID3 = (() => {
  // Fourteen entries of 1 + 4 + 1 + 4 + 12 = 22 bytes, the entry size of the ID3 layout. A first
  // byte other than 0 marks a position as unset.
  const slots = Array.from({ length: 14 }, () => bytes(0x7f, u32(0x7f7f7f7f), 0x7f, u32(0x7f7f7f7f), Buffer.alloc(12)));
  // The end comes as five ready-made bytes, flag included, so that a cue can leave it unset.
  const set = (start: number, end: Buffer, rgb: number, type: number, locked: number) =>
    bytes(0, syncSafe(start), end, Buffer.alloc(6), syncSafe(rgb), type, locked);
  slots[2] = set(30_000, bytes(0x7f, u32(0x7f7f7f7f)), 0xcc0000, 1, 0);
  // Slot 6 is the second loop slot, hence index 1 in the expected result.
  slots[6] = set(1000, bytes(0, syncSafe(2000)), 0, 3, 1);
  // This is loop 8, for which the newer tag has no slot. It has to be missing from OLDER_MARKERS.
  slots[13] = set(1000, bytes(0, syncSafe(2000)), 0, 3, 0);
  return bytes(2, 5, u32(14), ...slots, syncSafe(0xffffff));
})();
/**
 * The loop has the default colour, since the older tag stores none for it. White is the default
 * track colour, so trackColor is not expected either.
 */
const OLDER_MARKERS: SeratoMarkersData = {
  cuePoints: [{ index: 2, positionMs: 30_000, color: '#cc0000' }],
  loops: [{ index: 1, startMs: 1000, endMs: 2000, color: '#27aae1', isLocked: true, isActive: false }],
  bpmLock: false,
};

// Each case goes in as the frames a metadata reader would return, so no file is needed.
describe('Serato markers among the frames of a file', () => {
  it.each([
    ['ID3 object', inId3(geobObject(PAYLOAD)), MARKERS],
    [
      'Vorbis comment',
      { vorbis: [{ id: 'SERATO_MARKERS_V2', value: envelope('Serato Markers2', geobObject(PAYLOAD)) }] },
      MARKERS,
    ],
    [
      'MP4 item',
      { iTunes: [{ id: '----:com.serato.dj:markersv2', value: envelope('Serato Markers2', geobObject(PAYLOAD)) }] },
      MARKERS,
    ],
    [
      'Ogg comment, which is newer than the other',
      {
        vorbis: [
          { id: 'SERATO_MARKERS_V2', value: envelope('Serato Markers2', geobObject(markers2())) },
          { id: 'SERATO_MARKERS2', value: PAYLOAD.toString('base64').replace(/.{72}/g, '$&\n') },
        ],
      },
      MARKERS,
    ],
    [
      'loop as older versions of this application wrote it',
      inId3(geobObject(markers2(entry('LOOP', 0, 3, u32(100), u32(300), u32(200), u32(0), 0, 1, 0)))),
      { ...NONE, loops: [{ index: 3, startMs: 100, endMs: 300, color: '#00000000', isLocked: false, isActive: true }] },
    ],
    ['tag without any marker', inId3(geobObject(markers2())), NONE],
    ['track in the default colour', inId3(geobObject(markers2(color(255, 255, 255)))), NONE],
    ['unset positions', inId3(geobObject(markers2(cue(0, 0xffffffff), loop(0, 0xffffffff, 0xffffffff)))), NONE],
    [
      'empty slots of an Ogg file',
      inId3(
        geobObject(
          markers2(entry('CUE', 0, 3, ...Buffer.alloc(11)), entry('LOOP', 0, 3, ...Buffer.alloc(19)), cue(1, 0)),
        ),
      ),
      { ...NONE, cuePoints: [{ index: 1, positionMs: 0, color: '#cc8800' }] },
    ],
    ['cue entry cut before its name ends', inId3(geobObject(markers2(entry('CUE', ...Buffer.alloc(12))))), NONE],
    [
      'payload damaged behind its first cue',
      inId3(geobObject(bytes(1, 1, cue(4, 10), 'CUE', 0, u32(9999), 1))),
      { ...NONE, cuePoints: [{ index: 4, positionMs: 10, color: '#cc8800' }] },
    ],
    [
      'unreadable tag beside an older one',
      { 'ID3v2.4': [geob('Serato Markers_', OLDER_ID3), geob('Serato Markers2', bytes('nonsense'))] },
      OLDER_MARKERS,
    ],
    [
      'older tag of another version',
      { 'ID3v2.4': [geob('Serato Markers_', bytes(2, 4, OLDER_ID3.subarray(2)))] },
      null,
    ],
    ['no markers', { 'ID3v2.4': [{ id: 'TIT2', value: 'Title' }] }, null],
  ])('%s', (_case, frames, expected) => {
    // toEqual treats a key holding undefined like a missing one, so the expected objects can leave
    // out trackColor and names that are not set.
    expect(reader.readFromNativeFrames(frames)).toEqual(expected);
  });
});

describe('Serato markers written anew', () => {
  it('sorts by slot, keeps slots within range and passes on what only Serato understands', () => {
    // Slot 9 does not exist and has to be stored as 7. It comes first in the input and last in the
    // output, which tests the sorting as well.
    const data = { ...MARKERS, cuePoints: [{ index: 9, positionMs: 5, color: '#010203' }, ...MARKERS.cuePoints] };
    // Foreign entries belong after BPMLOCK with their payload unchanged.
    const flip = { name: 'FLIP', payload: bytes(0, 1, 2, 3) };
    expect(encodeMarkers2Binary(data, [flip])).toEqual(
      markers2(
        color(0x99, 0xff, 0x99),
        cue(0, 0),
        cue(2, 61_500, 'Drop é'),
        entry('CUE', 0, 7, u32(5), 0, 1, 2, 3, 0, 0, 0),
        loop(1, 1000, 5000, 'Break'),
        entry('BPMLOCK', 1),
        entry('FLIP', 0, 1, 2, 3),
      ),
    );
  });

  it('fills the slots of the older MP4 tag', () => {
    // The added cue has index 5. The older tag has room for cues 0 to 4, so no trace of it may
    // show in the bytes.
    const payload = encodeMarkersV1Mp4({
      ...MARKERS,
      cuePoints: [...MARKERS.cuePoints, { index: 5, positionMs: 1, color: '#000000' }],
    });
    const unset = u32(0xffffffff);
    // An empty cue slot has type 0 and an empty loop slot type 3, so the type is passed in.
    const empty = (type: number) => bytes(unset, unset, 0, unset, u32(0), type, 0);
    const set = (start: number, rgb: number) => bytes(u32(start), unset, 0, unset, u32(rgb), 1, 0);
    // Five cue slots, then nine for loops: an empty one, loop 1 and seven more empty ones. The
    // track colour closes the tag.
    expect(payload).toEqual(
      bytes(
        ...[2, 5, u32(14), set(0, 0xcc8800), empty(0), set(61_500, 0xcc8800), empty(0), empty(0), empty(3)],
        bytes(u32(1000), u32(5000), 0, unset, u32(0), 3, 1),
        ...Array.from({ length: 7 }, () => empty(3)),
        u32(0x99ff99),
      ),
    );
    // The extra letter no longer fits the Base64 text before it, and the reader has to cope with
    // that.
    const stored = `${envelope('Serato Markers_', payload)}A`;
    const read = reader.readFromNativeFrames({ iTunes: [{ id: '----:com.serato.dj:markers', value: stored }] });
    // Reading gives back cues 0 and 2 but not cue 5, which was left out in writing.
    expect(read?.cuePoints.map(({ positionMs }) => positionMs)).toEqual([0, 61_500]);
    // toMatchObject compares just the fields named here, which leaves room for the colour and
    // active mark that a converted loop also has.
    expect(read?.loops).toMatchObject([{ index: 1, startMs: 1000, endMs: 5000, isLocked: true }]);
  });
});

describe('Serato beat grids', () => {
  // A record is position, beats and tempo, 12 bytes in all; further arguments make it longer, as
  // the case with 13 bytes needs.
  const record = (position: number, beats: number, bpm: number, ...more: number[]) =>
    bytes(f32(position), u32(beats), f32(bpm), ...more);
  // The last marker has no beat count, as no marker follows it. Its numbers, like the others here,
  // fit a 32-bit float exactly, so they can be compared without rounding.
  const final = bytes(f32(8.5), f32(126));
  const two = {
    version: '1.0',
    markers: [
      { position: 0.25, beatsTillNext: 16, bpm: 128 },
      { position: 8.5, bpm: 126 },
    ],
  };

  // In the case without stored tempos they follow from the distance: 16 beats from 0.25 to 8.25
  // seconds are 2 a second, or 120 a minute, and so are 4 beats from 8.25 to 10.25.
  it.each([
    ['a single marker', bytes(1, 0, u32(1), final, 0), { version: '1.0', markers: [{ position: 8.5, bpm: 126 }] }],
    ['a count without the last marker', bytes(1, 0, u32(1), record(0.25, 16, 128), final), two],
    ['a count with the last marker', bytes(1, 0, u32(2), record(0.25, 16, 128), final), two],
    ['records of 13 bytes', bytes(1, 0, u32(2), record(0.25, 16, 128, 0), final), two],
    [
      'tempos that follow from the beats',
      bytes(1, 0, u32(3), f32(0.25), u32(16), f32(8.25), u32(4), f32(10.25), f32(126), 0),
      {
        version: '1.0',
        markers: [
          { position: 0.25, beatsTillNext: 16, bpm: 120 },
          { position: 8.25, beatsTillNext: 4, bpm: 120 },
          { position: 10.25, bpm: 126 },
        ],
      },
    ],
    ['a size that fits no layout', bytes(1, 0, u32(2), Buffer.alloc(18)), null],
    ['too few bytes', bytes(1, 0, u32(1), f32(1)), null],
  ])('%s', (_case, grid, expected) => {
    expect(gridReader.readFromNativeFrames({ 'ID3v2.4': [geob('Serato BeatGrid', grid)] })).toEqual(expected);
  });

  // The same grid is wrapped in four ways below, each of which has to lead back to it.
  const grid = bytes(1, 0, u32(2), record(0.25, 16, 128), final);
  it.each([
    ['plain', grid.toString('base64')],
    ['in an envelope', envelope('Serato BeatGrid', grid)],
    ['with a stray letter', `${envelope('Serato BeatGrid', grid).replace(/=+$/, '')}A`],
    ['encoded twice', envelope('Serato BeatGrid', Buffer.from(grid.toString('base64')))],
  ])('are found in Vorbis comments and MP4 items: %s', (_case, value) => {
    const inVorbis = gridReader.readFromNativeFrames({ vorbis: [{ id: 'SERATO_BEATGRID', value }] });
    const inMp4 = gridReader.readFromNativeFrames({ iTunes: [{ id: '----:com.serato.dj:beatgrid', value }] });
    // Only the first marker is compared, so these cases say nothing about the end of the grid.
    for (const found of [inVorbis, inMp4]) expect(found?.markers[0]).toEqual(two.markers[0]);
  });
});

describe('Serato markers straight from a file', () => {
  let folder: string;
  beforeAll(async () => {
    // Gives each run a folder of its own, so runs at the same time do not touch each other's
    // files.
    folder = await mkdtemp(join(tmpdir(), 'harbenlow-markers-'));
  });
  // The tests leave their files behind, so the folder has to go with its contents.
  afterAll(() => rm(folder, { recursive: true }));

  // FLAC comments and WAV chunks count with the lowest byte first. The bytes are copied before
  // reverse, which works in place.
  const u32le = (value: number) => Buffer.from(u32(value)).reverse();
  // Frame sizes use seven bits to a byte in version 4 and eight in version 3. Confusing the two
  // would misplace the end of a frame this large.
  const tag = (version: 3 | 4) =>
    id3Tag(version, geobFrame('Serato Markers2', geobObject(PAYLOAD), version === 4 ? syncSafe : u32));
  const text = envelope('Serato Markers2', geobObject(PAYLOAD));
  // The length counts characters, which equals the number of bytes only while the lines are plain
  // ASCII.
  const comment = (line: string) => bytes(u32le(line.length), line);
  const flac = (field: string) => {
    const comments = bytes(comment('vendor'), u32le(2), comment('TITLE=T'), comment(`${field}=${text}`));
    // A block of two bytes comes first and has to be skipped. 0x84 is kind 4, the comments, with
    // the top bit marking the last block; its size has three bytes, so the first of the four is
    // cut off.
    return bytes('fLaC', 0, 0, 0, 2, 9, 9, 0x84, u32(comments.length).subarray(1), comments);
  };
  // The size of an atom includes the 8 bytes of its own size and type.
  const atom = (type: string, ...content: (Buffer | string)[]) =>
    bytes(u32(8 + bytes(...content).length), type, ...content);
  const mp4 = (name: string, value: string) => {
    const part = (type: string, content: string) => atom(type, u32(0), content);
    const item = atom('----', part('mean', 'com.serato.dj'), part('name', name), atom('data', u32(1), u32(0), value));
    // A size of 1 means that the real one follows in 64 bits: 8 + 8 bytes of header and 4 of
    // content make 20.
    const media = bytes(u32(1), 'mdat', u32(0), u32(20), 'abcd');
    // The movie atom stands behind the media, so the reader has to get past the 64-bit size to
    // reach it. The four zeros in 'meta' come before the atoms inside it.
    return bytes(atom('ftyp', 'M4A '), media, atom('moov', atom('udta', atom('meta', u32(0), atom('ilst', item)))));
  };
  // A chunk of odd length is followed by a zero that its size does not count. The three bytes of
  // 'odd' test whether the reader steps over it.
  const chunk = (id: string, content: Buffer, size = u32) =>
    bytes(id, size(content.length), content, ...(content.length % 2 ? [0] : []));

  // The names double as file names, and their extension chooses the reader; '.MP3' also shows that
  // case does not matter. The leading ID3 tag holds 300 bytes, too many for a single seven-bit
  // digit in its size, and the FLAC field is in lower case.
  it.each([
    ['ID3v2.3.mp3', tag(3)],
    ['ID3v2.4.MP3', tag(4)],
    ['behind an ID3 tag.flac', bytes(id3Tag(4, Buffer.alloc(300)), flac('serato_markers_v2'))],
    ['media of 64-bit size first.m4a', mp4('markersv2', text)],
    ['odd chunk first.aiff', bytes('FORM', u32(0), 'AIFF', chunk('NAME', bytes('odd')), chunk('ID3 ', tag(4)))],
    ['tag without header.wav', bytes('RIFF', u32(0), 'WAVE', chunk('id3 ', tag(4).subarray(10), u32le))],
  ])('%s', async (name, content) => {
    await writeFile(join(folder, name), content);
    expect(await reader.readFromFile(join(folder, name))).toEqual(MARKERS);
  });

  // Sizes that point far beyond the file, and a format with no reader, have to end in null and not
  // in an exception or a huge allocation.
  it.each([
    ['without a tag.mp3', bytes(0xff, 0xfb, 0, 0)],
    ['damaged sizes.m4a', bytes(u32(8), 'ftyp', u32(0xfffffff0), 'moov', 'rest')],
    ['damaged chunk.wav', bytes('RIFF', u32(0), 'WAVE', 'id3 ', u32(0xffffffff), 'ID3')],
    ['comment beyond its block.flac', bytes('fLaC', 0x84, 0, 0, 12, u32le(0), u32le(1), u32le(999_999))],
    ['unknown.ogg', PAYLOAD],
  ])('finds nothing in %s', async (name, content) => {
    await writeFile(join(folder, name), content);
    expect(await reader.readFromFile(join(folder, name))).toBeNull();
  });
});
