/*
 * Runs the reader and the writer of "database V2" on real files in a temporary volume. Each test
 * writes a file from hand-built records, changes or reads it, and compares tracks, outcomes or the
 * exact bytes. Records that the writer does not know stand among the others, to show that edits
 * carry them along. Damaged files may be read in part but must never be written. The last tests
 * use macOS places to check which paths mean the same track.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { bytes, tlv, u32, utf16 } from '../../../tests/tag-bytes';
import { logger } from '../../logger';
import { systemPlaces } from '../system-places';
import { fromRoot, placesOn } from '../testing';
import { SeratoCrateWriter } from './crate-writer';
import { SeratoDatabaseReader } from './database-reader';
import { SeratoDatabaseWriter } from './database-writer';

let volume: string;
let file: string;
beforeEach(() => {
  vi.spyOn(logger, 'warn').mockReturnValue();
  volume = mkdtempSync(join(tmpdir(), 'harbenlow-serato-'));
  file = new SeratoDatabaseReader(volume).getDatabasePath();
  // The reader only works out the path, so the folder must be made before a test can write the
  // file.
  mkdirSync(dirname(file));
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(volume, { recursive: true });
});

const text = (tag: string, value: string) => tlv(tag, utf16(value));
const track = (path: string, ...more: Buffer[]) => tlv('otrk', text('ttyp', 'mp3'), text('pfil', path), ...more);
const VERSION = text('vrsn', '2.0/Serato Scratch LIVE Database');
/**
 * Tags that neither the reader nor the writer handles; an edit must keep them, byte for byte.
 */
const UNKNOWN = [tlv('ucol', u32(0x99ff99)), tlv('bmis', 1)];
const A = track('Music/a.mp3', text('tsng', 'Café'), text('tart', 'Ann'), ...UNKNOWN);
/**
 * A date of zero is a real value, 1 January 1970, and must not be read as a missing one.
 */
const B = track('Music/b.mp3', tlv('uadd', u32(0)));
const COLUMN = tlv('ovct', text('tvcn', 'song'), tlv('tvcw', u32(200)));
const write = (...entries: Buffer[]) => writeFileSync(file, bytes(...entries));
const read = () => readFileSync(file);

it('reads the tracks, whatever stands around them', async () => {
  // The empty `pfil` does not count as a path, so the reader goes on to `ptrk`.
  const older = tlv('otrk', text('pfil', ''), text('ptrk', 'Music/old.mp3'));
  // The track with only a title has no path and is left out of the result.
  write(VERSION, A, tlv('otrk', text('tsng', 'No path')), COLUMN, B, older);
  expect(await new SeratoDatabaseReader(volume).readTracks()).toEqual([
    { filePath: 'Music/a.mp3', fileType: 'mp3', title: 'Café', artist: 'Ann' },
    { filePath: 'Music/b.mp3', fileType: 'mp3', dateAdded: new Date(0) },
    { filePath: 'Music/old.mp3' },
  ]);
  // A missing file is an error here, not an empty list, so a caller can tell the two apart.
  await expect(new SeratoDatabaseReader(join(volume, 'none')).readTracks()).rejects.toThrow('ENOENT');
});

describe('a damaged file', () => {
  // A copy, since writing into `A` itself would damage it for the other tests.
  const damagedLength = Buffer.from(A);
  // The length stands in the four bytes behind the tag. The new one reaches far beyond the file,
  // but the path comes before the title and can still be read.
  damagedLength.writeUInt32BE(0x7fffffff, damagedLength.indexOf('tsng') + 4);
  // Each row gives the content and the paths that can still be read. The cut of 20 bytes takes the
  // 12 of the date record and 8 of the path before it, so the second track is lost. After a bad
  // length at the top, the reader must find the next entry again. The rubbish comes from a
  // formula, so it is the same in each run.
  it.each([
    ['cut off inside an entry', bytes(VERSION, A, B).subarray(0, -20), ['Music/a.mp3']],
    ['one bad length at the top', bytes(VERSION, 'otrk', u32(0xffffffff), A, B), ['Music/a.mp3', 'Music/b.mp3']],
    ['one bad length in a track', bytes(VERSION, damagedLength, B), ['Music/a.mp3', 'Music/b.mp3']],
    ['stray bytes at the end', bytes(VERSION, A, 1, 2, 3), ['Music/a.mp3']],
    ['nothing in it', Buffer.alloc(0), []],
    ['rubbish', Buffer.from(Array.from({ length: 5000 }, (_, at) => (at * 31 + (at >> 3)) % 251)), []],
  ])('is read as far as possible and never written: %s', async (_case, content, paths) => {
    writeFileSync(file, content);
    const tracks = await new SeratoDatabaseReader(volume).readTracks();
    expect(tracks.map(({ filePath }) => filePath)).toEqual(paths);

    const writer = new SeratoDatabaseWriter(volume);
    // The first rows can still read this track, so the refusals below must come from the damage
    // and not from a track that was not found.
    const track = { filePath: join(volume, 'Music/a.mp3'), tags: { title: 'New' } };
    expect(await writer.ensureTracksHaveMetadata([track])).toMatchObject({ success: false });
    expect(await writer.removeTracksFromDatabase([track.filePath])).toMatchObject({ success: false });
    expect(await writer.updateTrackMetadata(track.filePath, { title: 'New' })).toMatchObject({ success: false });
    expect(read()).toEqual(content);
    // A refused change must not leave a temporary file behind either.
    expect(readdirSync(dirname(file))).toEqual(['database V2']);
  });
});

it('changes only the texts that an edit names', async () => {
  write(VERSION, A, COLUMN, B);
  const writer = new SeratoDatabaseWriter(volume);
  const path = join(volume, 'Music/a.mp3');
  // `fieldsWritten` follows the writer's order of tags, not the order given here, and names the
  // title although its text stays the same.
  expect(await writer.updateTrackMetadata(path, { title: 'Café', bpm: 97.5, artist: ['Ann', 'Bo'] })).toEqual({
    success: true,
    fieldsWritten: ['title', 'artist', 'bpm'],
  });
  // The artist changes where it stands. The tempo had no record yet, so it goes to the end of the
  // entry, behind the unknown ones, with two decimals.
  const edited = track('Music/a.mp3', text('tsng', 'Café'), text('tart', 'Ann, Bo'), ...UNKNOWN, text('tbpm', '97.50'));
  expect(read()).toEqual(bytes(VERSION, edited, COLUMN, B));
  expect(await writer.updateTrackMetadata(join(volume, 'no.mp3'), { title: 'X' })).toMatchObject({
    success: false,
    error: 'Track not found in Serato database: no.mp3',
  });
});

it('lists new tracks with their tags, and writes nothing when all of that is there', async () => {
  // Files that this application made have a zero behind each text, those of Serato none.
  const stored = (tag: string, value: string) => tlv(tag, utf16(value), 0, 0);
  // New entries must end their texts as this version record does, although those of `A` have no
  // zeros.
  const version = stored('vrsn', '2.0/Serato Scratch LIVE Database');
  write(version, A);
  const writer = new SeratoDatabaseWriter(volume, placesOn('linux', volume));
  // An empty genre list and the year 0 count as no value, so neither gets a record.
  const tags = {
    title: 'B',
    artist: ['Ann', 'Bo'],
    genre: [],
    bpm: 128,
    duration: 245.3,
    fileSize: 9_437_184,
    year: 0,
  };
  // The first track is new: its ending is matched in lower case, and 5999 milliseconds are cut to
  // 5 seconds. The second is listed with this title already, and its date is not added, because
  // only new entries get one. The third has no known type and no tags, so its path is all that is
  // written.
  const tracks = [
    { filePath: join(volume, 'Music/b.MP3'), tags, createdAt: new Date(5999) },
    { filePath: join(volume, 'Music/a.mp3'), tags: { title: 'Café' }, createdAt: new Date() },
    { filePath: join(volume, 'c.opus'), tags: null },
  ];
  // The second half of the doubled list must find the entries that the first half has just added,
  // or each new track would be listed twice.
  expect(await writer.ensureTracksHaveMetadata([...tracks, ...tracks])).toEqual({ success: true });
  // 245.3 seconds are 4 minutes and 5.30 seconds, and 9,437,184 bytes are 9 × 1024 × 1024. The
  // order of these keys is the order of the records in the file.
  const texts = { ttyp: 'mp3', pfil: 'Music/b.MP3', tsng: 'B', tart: 'Ann, Bo', tlen: '04:05.30', tsiz: '9.0MB' };
  const entries = Object.entries({ ...texts, tbpm: '128.00', tadd: '5' }).map(([tag, value]) => stored(tag, value));
  expect(read()).toEqual(bytes(version, A, tlv('otrk', ...entries), tlv('otrk', stored('pfil', 'c.opus'))));

  // Putting a new file in place of the old one would show in another inode number.
  const { ino } = statSync(file);
  await writer.ensureTracksHaveMetadata(tracks);
  expect(statSync(file).ino).toBe(ino);
});

it('never takes a copy of a folder, inside the folder of the library, for the folder itself', async () => {
  const kept = join(volume, 'DJ', 'a.mp3');
  mkdirSync(dirname(kept));
  writeFileSync(kept, '');
  // Repeats the whole path of the volume inside the volume, as a backup of the disk might. No file
  // exists there.
  const copy = join(volume, kept);
  const mac = { ...systemPlaces(), platform: 'darwin' as const, mountFolder: '/Volumes' };
  // Stored from the root of the disk, this text names `kept`; taken from the volume, the same text
  // would name `copy`.
  write(VERSION, track(fromRoot(kept)));
  const changes = [{ remove: copy }, { update: copy, fields: { title: 'New' } }];
  expect(await new SeratoDatabaseWriter(volume, mac).changeTracks(changes)).toEqual(['not found', 'not found']);

  // The same path under `ptrk`, the tag that crates use, so that the crate writer can be asked
  // about this file too.
  write(VERSION, tlv('otrk', text('ptrk', fromRoot(kept))));
  const crates = new SeratoCrateWriter(volume, undefined, mac);
  expect(await Promise.all([kept, copy].map((path) => crates.hasTrack(file, path)))).toEqual([true, false]);
});

it('knows a track of the home folder under every form of its path', async () => {
  // NFD writes "é" as a letter and a separate accent, NFC as one character. The update below uses
  // the other form and must still find the track.
  const path = join(volume, 'Café.mp3').normalize('NFD');
  const stored = fromRoot(path);
  const mac = placesOn('darwin', volume);
  const writer = new SeratoDatabaseWriter(volume, mac);
  write(VERSION, B);
  // The update finds the entry that the step before it added, though nothing has been written to
  // the file yet.
  const outcomes = await writer.changeTracks([
    { ensure: { filePath: path, tags: { title: 'Old' } } },
    { update: path.normalize('NFC'), fields: { title: 'New' } },
    { remove: join(volume, 'Music/b.mp3') },
    { remove: '/elsewhere/b.mp3' },
  ]);
  expect(outcomes).toEqual(['added', 'changed', 'removed', 'not found']);
  expect(await new SeratoDatabaseReader(volume).readTracks()).toEqual([
    { filePath: stored, fileType: 'mp3', title: 'New' },
  ]);

  // Four entries for one file: its full path, two from the home folder, with and without a slash,
  // and one from the root. Removing the track must take all of them and leave `B`.
  write(VERSION, track(path), track('/Café.mp3'), track('Café.mp3'), track(stored), B);
  await writer.removeTracksFromDatabase([path]);
  expect(read()).toEqual(bytes(VERSION, B));
});
