/*
 * Runs the reader, the editor and the serializer of "database.xml" against real files in a
 * temporary folder. A test writes a database, reads or edits it through its path, and then looks
 * at the parsed tracks or at the file itself. Where the whole file is compared, the expected text
 * is the old one with just the wanted pieces replaced, so a change anywhere else fails the test.
 * The folder and the path are shared variables, set anew before each test and removed after it.
 */
import { randomBytes } from 'node:crypto';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { DjLoopMarker } from '../program-markers';
import { VirtualDJDatabaseReader } from './database-reader';
import type { TrackEdit } from './edit-song';
import { type EditedTracks, editTracks } from './edit-tracks';
import { VirtualDJXmlSerializer } from './xml-serializer';

let folder: string;
let path: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-vdj-'));
  // The database lies one level below the temporary folder, so that the folder itself can serve as
  // the root of another drive.
  path = join(folder, 'VirtualDJ', 'database.xml');
  mkdirSync(join(folder, 'VirtualDJ'));
});
afterEach(() => rmSync(folder, { recursive: true }));

/** As VirtualDJ writes it, with all that it alone understands. */
const SONG = [
  ` <Song FilePath="/music/Don't Stop &amp; Go.mp3" FileSize="1000" Flag="16">`,
  `  <Tags Author="Ana" Title="Intro" Year="1900" Bpm="0.468750" Key="8A" Stars="4" Flag="1" />`,
  `  <Infos SongLength="312.455000" FirstSeen="1600000000" LastPlay="1620000000" PlayCount="4" Color="4294901760" Cover="1" />`,
  `  <Comment>8A &lt;energy 7&gt;</Comment>`,
  `  <Scan Version="801" Bpm="0.4723" AltBpm="0.236000" Key="Am" Flag="32768" />`,
  `  <Poi Pos="0.052426" Type="beatgrid" />`,
  `  <Poi Name="Drop" Pos="12.3456" Type="cue" Num="2" Color="4278255360" />`,
  `  <Poi Type="cue" Num="1" />`,
  `  <Poi Pos="60.5" Type="loop" Num="-1" Slot="1" Size="8" />`,
  `  <Poi Name="Out" Pos="90" Type="loop" Num="-1" Slot="3" Size="2000" />`,
  ' </Song>',
];

/**
 * Joined with Windows line ends, which an edit must leave alone in the lines it does not touch.
 */
const database = (...lines: string[]) =>
  [
    '<?xml version="1.0" encoding="UTF-8"?>',
    '<VirtualDJ_Database Version="2025">',
    ...lines,
    '</VirtualDJ_Database>',
    '',
  ].join('\r\n');
const read = () => readFileSync(path, 'utf8');
const tracks = (volume?: string) => new VirtualDJDatabaseReader(path, volume).readTracks();
/**
 * The decoded form of the path that SONG stores with "&amp;". Edits find their track by this form.
 */
const FILE = "/music/Don't Stop & Go.mp3";

const NONE: EditedTracks = { edited: [], missing: [], damaged: [] };
const edit = (file: string, change: TrackEdit, volumePath?: string) =>
  editTracks({ path, volumePath }, new Map([[file, change]]));

test('with the name of a file, every song is read that may have it', async () => {
  const stored = ['/a/Other.mp3', '/a/TOM &amp; Jos\u00e9.mp3', '/b/tom &amp; jose\u0301.mp3', '/a/\u5922.mp3'];
  writeFileSync(path, database(...stored.map((file) => ` <Song FilePath="${file}" />`)));
  const found = async (name: string) => {
    const songs = await new VirtualDJDatabaseReader(path).readTracks(name);
    return songs.map(({ filePath }) => filePath.normalize());
  };
  // The name's longest plain run is "tom", as "Jos" and "mp3" are no longer and the first one
  // wins. It is sought without regard to case, so both spellings of the accent are found.
  expect(await found('Tom & Jose\u0301.mp3')).toEqual(['/a/TOM & Jos\u00e9.mp3', '/b/tom & jos\u00e9.mp3']);
  // Only "mp3" is left of this name to search for, and that stands in all four entries. The answer
  // may hold more songs than the one asked for, so the test asks only that it is among them.
  expect(await found('\u5922.mp3')).toContain('/a/\u5922.mp3');
});

test('reads songs as VirtualDJ writes them', async () => {
  writeFileSync(path, database(' <Song FileSize="1" />', ...SONG, " <Song FilePath='/b.mp3'/>"));
  const [song, other, ...more] = await tracks();
  // Tempo is stored as seconds per beat: 60 / 0.46875 gives 128, and 60 / 0.4723 gives 127.04. The
  // colour 4294901760 is ff ff0000 in hex, of which the last six digits count. Numbers and slots
  // start at 1, indexes at 0. A loop of 8 beats lasts 8 × 0.4723 s, so 60500 ms ends at 64278. The
  // cue without a position stands at 0, and the loop of 2000 beats ends where it starts.
  expect(song).toMatchObject({
    filePath: FILE,
    fileSize: 1000,
    artist: 'Ana',
    year: undefined,
    tagBpm: 128,
    stars: 4,
    comment: '8A <energy 7>',
    lastPlay: new Date('2021-05-03'),
    color: '#ff0000',
    bpm: 127.04,
    cuePoints: [
      { index: 0, positionMs: 0, color: '#CC8800' },
      { index: 1, positionMs: 12346, color: '#00ff00', name: 'Drop' },
    ],
    loops: [
      { index: 0, startMs: 60500, endMs: 64278 },
      { index: 2, startMs: 90000, endMs: 90000, name: 'Out' },
    ],
  });
  expect(other?.filePath).toBe('/b.mp3');
  // The first entry has no file path and yields no track, so nothing follows the two.
  expect(more).toEqual([]);
});

test('an edit changes only the attributes that it names', async () => {
  // The neighbours show that an edit stays within its song. The "$$" in the last path would shrink
  // to "$" if the text passed through a replacement pattern.
  const before = database(' <Song FilePath="/a.mp3" />', ...SONG, ' <Song FilePath="/a$$ap.mp3" />');
  writeFileSync(path, before);
  expect(
    await edit(FILE, (track) => ({ ...track, title: "A$$AP & $& 'live'\u0007\ud800 💿", stars: undefined })),
  ).toEqual({
    ...NONE,
    edited: [FILE],
  });
  const title = 'A$$AP &amp; $&amp; &apos;live&apos; 💿';
  // The replacement is a function because "$$" and "$&" in a plain string would be read as
  // patterns. The control character and the lone surrogate are gone from the title, and the
  // cleared rating takes its whole attribute along.
  expect(read()).toBe(before.replace('"Intro"', () => `"${title}"`).replace(' Stars="4"', ''));

  writeFileSync(path, before);
  await edit(FILE, (track) => ({ ...track, tagBpm: 100, comment: 'two\nlines', album: 'New' }));
  // 60 / 100 gives 0.600000. An attribute that was not there goes behind the existing ones.
  expect(read()).toBe(
    before
      .replace('0.468750', '0.600000')
      .replace('8A &lt;energy 7&gt;', 'two&#10;lines')
      .replace('Flag="1" />', 'Flag="1" Album="New" />'),
  );
  expect((await tracks())[1]).toMatchObject({ comment: 'two\nlines', tagBpm: 100, album: 'New' });
});

test('changes markers in their places, and keeps what it cannot read of them', async () => {
  const before = database(...SONG);
  writeFileSync(path, before);
  // The cue with index 0 is left out and so is to be deleted. Index 4 is held by no stored loop
  // and makes a new element.
  await edit(FILE, (track) => ({
    ...track,
    cuePoints: [{ index: 1, positionMs: 12346, color: '#00ff00', name: 'Break' }],
    loops: [...track.loops.map((loop) => ({ ...loop, name: 'Loop' })), { ...track.loops[0], index: 4 } as DjLoopMarker],
  }));
  // Kept loops retain their "Size", even the one of 2000 beats, since its written value is the
  // same before and after. The new loop is computed from milliseconds: 3778 ms at 127.04 beats a
  // minute are 7.999285 beats. Its colour 13404160 is cc8800 in hex. The beat grid is no marker of
  // the track and stays.
  expect(read()).toBe(
    before
      .replace('"Drop"', '"Break"')
      .replace('\r\n  <Poi Type="cue" Num="1" />', '')
      .replace('Slot="1" Size="8" />', 'Slot="1" Size="8" Name="Loop" />')
      .replace('"Out"', '"Loop"')
      .replace(
        'Size="2000" />',
        'Size="2000" />\n  <Poi Pos="60.500000" Type="loop" Num="-1" Slot="5" Color="13404160" Size="7.999285" />',
      ),
  );
});

test('finds a file by its path on the drive, and keeps that form', async () => {
  const before = database(' <Song FilePath="\\Music\\Café &#38; Bar.mp3" />', ' <Song FilePath="\\..\\b.mp3"></Song>');
  writeFileSync(path, before);
  const file = join(folder, 'Music', 'Cafe\u0301 & Bar.mp3');
  // Stored paths are resolved against the root of the drive. The one that climbs out of it with
  // ".." comes back as it is stored.
  expect((await tracks(folder)).map(({ filePath }) => filePath)).toEqual([file.normalize(), '\\..\\b.mp3']);
  const { edited } = await edit(file, (track) => ({ ...track, artist: 'Ana' }), folder);
  expect(edited).toEqual([file]);
  // The path is asked for with a decomposed accent, yet the stored spelling stays. The song had no
  // content, so its tag is opened to take the new element.
  expect(read()).toBe(before.replace('.mp3" />', '.mp3">\n  <Tags Author="Ana" />\n </Song>'));
});

test('edits thousands of songs at once, in both places where one stands there twice', async () => {
  const files = Array.from({ length: 5000 }, (_, index) => `/music/${index}.mp3`);
  writeFileSync(
    path,
    database(...[...files, '/music/7.mp3'].map((file) => ` <Song FilePath="${file}"><Tags Stars="1" /></Song>`)),
  );
  const rate: TrackEdit = (track) => ({ ...track, stars: 5 });
  // Both edits start at once on the same file. If one wrote back what it had read before the other
  // finished, either the title or the ratings would be lost.
  const both = [
    editTracks({ path }, new Map([...files, '/none'].map((file) => [file, rate]))),
    edit('/music/8.mp3', (track) => ({ ...track, title: 'Eight' })),
  ];
  const [{ edited, ...rest }] = (await Promise.all(both)) as [EditedTracks, EditedTracks];
  // A path is reported once, however many entries it has: 5000 paths, but 5001 changed songs.
  expect(edited.length).toBe(5000);
  expect(rest).toEqual({ missing: ['/none'], damaged: [] });
  const songs = await tracks();
  expect(songs.filter(({ stars }) => stars === 5).length).toBe(5001);
  expect(songs[8]).toMatchObject({ title: 'Eight', stars: 5 });
});

const whole = Buffer.from(database(...SONG, ...SONG));
// The first cut falls inside the second song, which is still read. The second takes off 25 bytes,
// the end tag with the line break on either side. The rubbish begins with "?" so that the random
// bytes cannot happen to start like XML.
test.each([
  ['cut off', whole.subarray(0, 1500), 2],
  ['without its end tag', whole.subarray(0, -25), 2],
  ['in UTF-16', Buffer.from(`\ufeff${database(...SONG)}`, 'utf16le'), undefined],
  ['of rubbish', Buffer.concat([Buffer.from('?'), randomBytes(50_000)]), undefined],
  ['that is empty', Buffer.alloc(0), undefined],
])('reads what it can of a database %s, and writes nothing into it', async (_kind, bytes, songs) => {
  writeFileSync(path, bytes);
  if (songs === undefined) await expect(tracks()).rejects.toThrow('is no XML file');
  else expect((await tracks()).length).toBe(songs);
  await expect(edit(FILE, (track) => ({ ...track, title: 'New' }))).rejects.toThrow('database.xml');
  expect(readFileSync(path).equals(bytes)).toBe(true);
  // A refused edit leaves no temporary file beside the database.
  expect(readdirSync(join(folder, 'VirtualDJ'))).toEqual(['database.xml']);
});

test('one damaged song keeps no other from being edited', async () => {
  // The first four lines lack the song's end tag, so the next song begins while this one is still
  // open.
  const before = database(...SONG.slice(0, 4), ' <Song FilePath="/b.mp3"><Tags Title="Old" /></Song>');
  writeFileSync(path, before);
  const rename: TrackEdit = (track) => ({ ...track, title: 'New' });
  const edited = await editTracks({ path }, new Map([FILE, '/b.mp3'].map((file) => [file, rename])));
  expect(edited).toEqual({ ...NONE, edited: ['/b.mp3'], damaged: [FILE] });
  expect(read()).toBe(before.replace('"Old"', '"New"'));
});

test('bytes that are no character stay as they are', async () => {
  // A lone byte, a valid two-byte character and a sequence that breaks off, one after the other.
  const stray = 'Zo\xe9 \xc3\xa9 \xe2\x82';
  const before = database(...SONG)
    .replace('Intro', 'TITLE')
    .replace('Ana', 'ARTIST')
    .replace('energy', 'ENERGY');
  // In latin1 each character becomes one byte, which allows bytes that are not valid UTF-8. The
  // comparison is made on buffers, since decoding would turn different stray bytes into the same
  // replacement character.
  const databaseWith = (title: string) =>
    Buffer.from(before.replace('TITLE', title).replace('ARTIST', stray).replace('ENERGY', '\xff\x80'), 'latin1');
  writeFileSync(path, databaseWith('Old'));
  expect(await edit(FILE, (track) => ({ ...track, title: 'é' }))).toMatchObject({ edited: [FILE] });
  expect(readFileSync(path).equals(databaseWith('\xc3\xa9'))).toBe(true);
});

test('puts a whole track into the text of a database, in its place or as a new song', async () => {
  const serializer = new VirtualDJXmlSerializer();
  writeFileSync(path, serializer.generateDatabase([]));
  const track = {
    filePath: '/a & b.mp3',
    fileSize: 5,
    title: 'One',
    tagBpm: 128,
    bpm: 128,
    comment: 'good',
    cuePoints: [{ index: 0, positionMs: 12_500, color: '#ff0000' }],
    loops: [],
  };
  // The first round adds the song to an empty database, the second finds it by its path and
  // replaces it, so one song is left.
  for (const title of ['One', 'Two']) {
    const updated = await serializer.updateTrackInDatabase(path, { ...track, title });
    expect(await serializer.atomicWrite(path, updated.success ? updated.xml : '')).toEqual({ success: true });
  }
  expect(read()).toBe(`<?xml version="1.0" encoding="UTF-8"?>
<VirtualDJ_Database Version="8.5">
 <Song FilePath="/a &amp; b.mp3" FileSize="5">
  <Tags Title="Two" Bpm="0.468750" />
  <Comment>good</Comment>
  <Scan Bpm="0.468750" />
  <Poi Pos="12.500000" Type="cue" Num="1" Color="16711680" />
 </Song>
</VirtualDJ_Database>`);
  expect(await serializer.updateTrackInDatabase(join(folder, 'none'), track)).toMatchObject({ success: false });
});
