/*
 * Runs the writer on real audio files in a temporary folder and checks what the reader and the
 * music-metadata parser then find in them. The tests share one folder, one set of markers and one
 * entry that the markers know nothing of, and each uses file names of its own. Together they cover
 * the round trip per format, the survival of foreign data in tags, and files that cannot be
 * written.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseFile } from 'music-metadata';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { makeSampleAudio } from '../../../../tests/sample-audio';
import { bytes, entry, envelope, geobFrame, geobObject, id3Frame, id3Tag, markers2 } from '../../../../tests/tag-bytes';
import type { SeratoMarkersData } from '../../program-markers';
import { SeratoMarkers2Reader } from './markers2-reader';
import { SeratoMarkers2Writer } from './markers2-writer';
import type { NativeFrames } from './native-frames';

const log = { debug: vi.fn(), warn: vi.fn() };
const writer = new SeratoMarkers2Writer(log);
const reader = new SeratoMarkers2Reader(log);

/**
 * Compared whole after each round trip, so each value must survive exactly: the name has a letter
 * outside ASCII, and the loop colour has eight digits, with alpha 00 in front.
 */
const MARKERS: SeratoMarkersData = {
  cuePoints: [{ index: 0, positionMs: 1234, color: '#cc0000', name: 'Intro é' }],
  loops: [{ index: 1, startMs: 100, endMs: 900, color: '#0027aae1', isLocked: true }],
  trackColor: '#99ff99',
  bpmLock: true,
};
/**
 * An entry with no counterpart in the markers above. Finding its bytes in the decoded payload
 * shows that a write carried it over from the old tag.
 */
const FLIP = entry('FLIP', 0, 1, 2, 3);

let folder: string;
beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'harbenlow-write-'));
});
afterAll(() => rm(folder, { recursive: true }));

const framesOf = async (path: string) => (await parseFile(path)).native as unknown as NativeFrames;

it.each(['mp3', 'flac', 'm4a', 'ogg', 'wav', 'aiff'])(
  'writes into %s files and leaves their other tags',
  async (kind) => {
    const path = join(folder, `song.${kind}`);
    // For aiff the slice keeps both output options; for the other kinds it starts behind the last
    // one and leaves an empty list.
    await makeSampleAudio(path, {
      tags: { title: 'Song', artist: 'Band' },
      output: ['-write_id3v2', '1'].slice(kind === 'aiff' ? 0 : 2),
    });

    expect(await writer.writeToFile(path, MARKERS)).toBe(true);

    expect(reader.readFromNativeFrames(await framesOf(path))).toEqual(MARKERS);
    expect((await parseFile(path)).common).toMatchObject({ title: 'Song', artist: 'Band' });
  },
);

it('replaces its own objects in an ID3 tag and keeps every other byte', async () => {
  const path = join(folder, 'tagged.mp3');
  // The sample is made without ID3 tags, so the tag built below is the only one and the audio can
  // be looked for as one unbroken run of bytes.
  await makeSampleAudio(path, { output: ['-write_id3v1', '0', '-id3v2_version', '0'] });
  const audio = await readFile(path);
  // These must survive byte for byte, header included: another Serato object, binary data, a genre
  // in the old bracketed style and a frame with an unknown name. A tag that was parsed and built
  // anew could easily alter the last two.
  const others = [
    id3Frame('TIT2', bytes(0, 'Song')),
    geobFrame('Serato BeatGrid', bytes(1, 0, 0, 0, 0, 0, 0)),
    id3Frame('PRIV', bytes('owner', 0, 1, 2, 3)),
    id3Frame('TCON', bytes(0, '(17)Rock')),
    id3Frame('XYZW', bytes('known to one program')),
  ];
  // Both objects stand in front of the other frames, so replacing them is tested with data behind
  // them. The older one must be gone afterwards, while the entry inside the newer one must live
  // on.
  const own = [geobFrame('Serato Markers_', bytes(2, 5)), geobFrame('Serato Markers2', geobObject(markers2(FLIP)))];
  await writeFile(path, bytes(id3Tag(3, ...own, ...others), audio));

  await writer.writeToFile(path, MARKERS);

  const written = await readFile(path);
  for (const kept of [...others, audio]) expect(written.includes(kept)).toBe(true);
  expect(written.includes('Serato Markers_')).toBe(false);
  // The key follows from the tag above, which was built as version 3.
  const objects = (await framesOf(path))['ID3v2.3']?.map(
    ({ value }) => value as { description?: string; data: Buffer },
  );
  const object = objects?.find(({ description }) => description === 'Serato Markers2');
  // Decoding starts at offset 2, behind the two version bytes that precede the base64. If the
  // object is missing, the empty buffer makes the check fail.
  expect(Buffer.from(Buffer.from(object?.data ?? []).toString('latin1', 2), 'base64').includes(FLIP)).toBe(true);
});

it('passes on what only Serato understands in a Vorbis comment', async () => {
  const path = join(folder, 'tagged.flac');
  const stored = envelope('Serato Markers2', geobObject(markers2(FLIP)));
  await makeSampleAudio(path, { tags: { SERATO_MARKERS_V2: stored } });

  await writer.writeToFile(path, MARKERS);

  const fields = (await framesOf(path)).vorbis?.filter(({ id }) => id === 'SERATO_MARKERS_V2') ?? [];
  // A second field of the same name would mean that the old value was left beside the new one.
  expect(fields).toHaveLength(1);
  // The outer base64 gives the envelope; what follows the name, its zero byte and the two version
  // bytes is base64 again, which holds the entries.
  const object = Buffer.from(String(fields[0]?.value), 'base64')
    .toString('latin1')
    .split('Serato Markers2\0\x01\x01')[1];
  expect(Buffer.from(object ?? '', 'base64').includes(FLIP)).toBe(true);
});

it('changes both comments of an Ogg file that has the one of Ogg files', async () => {
  const path = join(folder, 'tagged.ogg');
  // The field is stored in lower case and looked up in upper case below, as Vorbis field names
  // ignore case.
  await makeSampleAudio(path, { tags: { serato_markers2: markers2(FLIP).toString('base64') } });

  await writer.writeToFile(path, MARKERS);

  const { vorbis = [] } = await framesOf(path);
  // Each field is read by itself, because the reader stops at the first readable one and would
  // hide a wrong value in the other.
  for (const field of ['SERATO_MARKERS2', 'SERATO_MARKERS_V2'])
    expect(reader.readFromNativeFrames({ vorbis: vorbis.filter(({ id }) => id === field) })).toEqual(MARKERS);
  // This field has no envelope, so decoding it once is enough to reach the entry.
  const plain = vorbis.find(({ id }) => id === 'SERATO_MARKERS2')?.value;
  expect(Buffer.from(String(plain), 'base64').includes(FLIP)).toBe(true);
});

it('leaves a file whole that it cannot write, and kinds that take no markers', async () => {
  const broken = join(folder, 'broken.m4a');
  await writeFile(broken, 'not a song');
  // A known kind with unreadable content rejects, whereas a kind that takes no markers resolves to
  // false, here even though no such file was made.
  await expect(writer.writeToFile(broken, MARKERS)).rejects.toThrow();
  expect(await readFile(broken, 'utf8')).toBe('not a song');
  expect(await writer.writeToFile(join(folder, 'song.aac'), MARKERS)).toBe(false);
  // No name with a leading dot may be left in the folder, neither by the failed write nor by those
  // of the tests before.
  expect((await readdir(folder)).filter((name) => name.startsWith('.'))).toEqual([]);
});
