/*
 * Runs VirtualDJ syncs against a database file, playlists and day lists that each test writes as
 * text, and checks markers, colours, crates and plays in the database. Much of it is about who
 * wins when a cue point was changed both here and in VirtualDJ: a test syncs once, edits the
 * tables by SQL, rewrites the XML and syncs again. The repeated runs matter, because each sync
 * also stores what it last saw of the program and compares with that the next time.
 */
import { hash } from 'node:crypto';
import { rmSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { ProgramLocation } from '../program-sync';
import { TestSync } from '../testing';

let bench: TestSync;
let vdj: ProgramLocation;
beforeEach(() => {
  bench = new TestSync();
  const basePath = join(bench.folder, 'VirtualDJ');
  vdj = { slug: 'virtualdj', path: join(basePath, 'database.xml'), type: 'master', basePath };
});
afterEach(() => bench.end());

const pathOf = (track: string) => join(bench.folder, 'MUSIC', track);
const song = (track: string, ...parts: string[]) => `<Song FilePath="${pathOf(track)}">${parts.join('')}</Song>`;
/**
 * Without a number the Num attribute is left out. Numbers in the file start at 1 and slots here at
 * 0, so cue(2, 2) becomes `cue 1 2000`.
 */
const cue = (seconds: number, number?: number) =>
  `<Poi Pos="${seconds}" Type="cue" ${number ? `Num="${number}"` : ''} Color="4278190335" />`;
/**
 * The length is given in beats. With the half second per beat of the scan below, four beats last
 * two seconds, so a loop at 8 ends at 10000 ms.
 */
const loop = (seconds: number, slot: number) => `<Poi Pos="${seconds}" Type="loop" Num="-1" Size="4" Slot="${slot}" />`;
const beat = '<Scan Bpm="0.5" />';
const writeDatabase = (...songs: string[]) =>
  bench.write('VirtualDJ/database.xml', `<VirtualDJ_Database>${songs.join('')}</VirtualDJ_Database>`);
const writePlaylist = (path: string, ...tracks: string[]) =>
  bench.write(
    `VirtualDJ/MyLists/${path}.vdjfolder`,
    `<VirtualFolder noDuplicates="yes">${tracks.map((track) => `<song path="${pathOf(track)}" />`)}</VirtualFolder>`,
  );

/**
 * One line of text for each marker, so that slot and position are compared at once. The order is
 * that of text, with cues before loops.
 */
const markers = () =>
  bench.db
    .query<{ slot: string }>(
      `SELECT 'cue ' || "index" || ' ' || positionMs AS slot FROM dj_cue_points
      UNION ALL SELECT 'loop ' || "index" || ' ' || startMs || '-' || endMs FROM dj_loops ORDER BY slot`,
    )
    .map(({ slot }) => slot);

test('brings in cue points, loops and colours, also where two have one number', async () => {
  bench.addDrive('MUSIC', 'a.mp3', 'b.mp3');
  const color = '<Infos Color="4294901760" />';
  // The first two cues have no number and both fall into slot 0. The first one gets it, the second
  // ends up as an error in the result, and the rest of the track still comes in.
  writeDatabase(song('a.mp3', color, beat, cue(1), cue(2), cue(3, 40), loop(8, 2)), song('b.mp3'), song('c.mp3'));
  const [result] = await bench.run('fullSync', vdj);
  // The song c.mp3 is in the database but not on the drive, hence three found and two matched.
  expect(result).toMatchObject({ tracksFound: 3, tracksMatched: 2, cuePointsImported: 2, loopsImported: 1 });
  expect(result?.errors).toEqual([expect.stringContaining(`Error importing track data for ${pathOf('a.mp3')}: `)]);
  expect(markers()).toEqual(['cue 0 1000', 'cue 39 3000', 'loop 1 8000-10000']);
  const colors = () => bench.db.query('SELECT trackColor AS color FROM dj_track_data ORDER BY trackId');
  // 4294901760 is FFFF0000 in hexadecimal. The leading FF is dropped and ff0000 remains.
  expect(colors()).toEqual([{ color: '#ff0000' }, { color: null }]);

  // Markers that are gone from the file go here, too, but a missing colour does not clear the one
  // that is stored.
  writeDatabase(song('a.mp3', beat, cue(4, 1)), song('b.mp3'));
  await bench.run('fullSync', vdj);
  expect(markers()).toEqual(['cue 0 4000']);
  expect(colors()).toEqual([{ color: '#ff0000' }, { color: null }]);
});

test('a cue point that was set here stays', async () => {
  const [a = 0] = bench.addDrive('MUSIC', 'a.mp3', 'b.mp3');
  writeDatabase(song('a.mp3', cue(1, 1)));
  await bench.run('fullSync', vdj);
  // Slot 5 is not known to VirtualDJ, so this row stands for a cue point set by the user here.
  bench.db.run('INSERT INTO dj_cue_points (djTrackDataId, "index", positionMs) SELECT id, 5, 50 FROM dj_track_data');
  // VirtualDJ gets to know the second track later.
  bench.db.run('INSERT INTO dj_track_data (trackId, djAppId) SELECT ?, djAppId FROM dj_track_data', [a + 1]);
  // The highest id is the row that was just added for the second track.
  bench.db.run(
    'INSERT INTO dj_cue_points (djTrackDataId, "index", positionMs) SELECT max(id), 6, 60 FROM dj_track_data',
  );
  writeDatabase(song('a.mp3', cue(1, 1)), song('b.mp3'));
  // Many runs without any change, as the cue points set here must not be taken for VirtualDJ's own
  // at some later sync.
  for (let start = 0; start < 10; start++) await bench.run('fullSync', vdj);
  expect(markers()).toEqual(['cue 0 1000', 'cue 5 50', 'cue 6 60']);

  writeDatabase(song('a.mp3', cue(1, 1), cue(2, 2)), song('b.mp3', cue(3, 7), cue(4, 8)));
  await bench.run('fullSync', vdj);
  // For b.mp3, number 7 means slot 6, which is taken by the cue point set here at 60, so that one
  // stays. Number 8 means slot 7, which is free and gets 4000.
  expect(markers()).toEqual(['cue 0 1000', 'cue 1 2000', 'cue 5 50', 'cue 6 60', 'cue 7 4000']);
});

/**
 * Slot 2 is the one that VirtualDJ calls number 3.
 */
const INSERT_CUE = 'INSERT INTO dj_cue_points (djTrackDataId, "index", positionMs) SELECT id, 2, 50 FROM dj_track_data';

// Each case starts from slots 0 and 1 at 1000 and 2000, applies the edit, and then gives VirtualDJ
// the later cues. A slot follows VirtualDJ as long as it was not touched here. When numbers change
// after a deletion, the position tells which cue is meant: the one at 1000 was deleted here and
// stays away though it returns as number 2, so slot 1 is left empty beside 2000 and 3000.
test.each<[change: string, edit: string, later: string[], expected: string[]]>([
  ['deletes one', '', [cue(2, 2)], ['cue 1 2000']],
  ['moves one', '', [cue(9, 1), cue(2, 2)], ['cue 0 9000', 'cue 1 2000']],
  ['takes the slot of one that was set here', INSERT_CUE, [cue(1, 1), cue(9, 3)], ['cue 0 1000', 'cue 2 50']],
  [
    'deletes and moves those that were moved here',
    'UPDATE dj_cue_points SET positionMs = positionMs + 7',
    [cue(9, 2)],
    ['cue 0 1007', 'cue 1 2007'],
  ],
  [
    'changes others than the one that was deleted here',
    'DELETE FROM dj_cue_points WHERE "index" = 0',
    [cue(1, 1), cue(9, 2)],
    ['cue 1 9000'],
  ],
  [
    'sets a new one in the slot of one that was deleted here',
    'DELETE FROM dj_cue_points WHERE "index" = 0',
    [cue(9, 1), cue(2, 2)],
    ['cue 0 9000', 'cue 1 2000'],
  ],
  [
    'numbers them anew after one was deleted here',
    'DELETE FROM dj_cue_points WHERE "index" = 0',
    [cue(2, 1), cue(1, 2), cue(3, 3)],
    ['cue 0 2000', 'cue 2 3000'],
  ],
  [
    'changes something after an update from an earlier version',
    `UPDATE dj_track_data SET sourceHash = 'aGFzaA=='; ${INSERT_CUE}`,
    [cue(9, 1)],
    ['cue 0 9000', 'cue 1 2000', 'cue 2 50'],
  ],
])('when VirtualDJ %s, all that was done here stays', async (_change, edit, later, expected) => {
  bench.addDrive('MUSIC', 'a.mp3');
  writeDatabase(song('a.mp3', cue(1, 1), cue(2, 2)));
  await bench.run('fullSync', vdj);
  // One of the edits consists of two statements, hence exec.
  bench.db.handle.exec(edit);
  writeDatabase(song('a.mp3', ...later));
  // The second run shows that the outcome is stable and that what the first one stored does not
  // undo it.
  for (let sync = 0; sync < 2; sync++) await bench.run('fullSync', vdj);
  expect(markers()).toEqual(expected);
});

test('what VirtualDJ has set in the slot of one that was set here comes in once that is deleted', async () => {
  bench.addDrive('MUSIC', 'a.mp3');
  writeDatabase(song('a.mp3', cue(1, 1), cue(2, 2)));
  await bench.run('fullSync', vdj);
  bench.db.run(INSERT_CUE);
  // Number 3 occurs twice, and its slot is already taken by the cue point set here at 50. Neither
  // of the two comes in for now.
  writeDatabase(song('a.mp3', cue(1, 1), cue(2, 2), cue(9, 3), cue(8, 3)));
  for (let sync = 0; sync < 2; sync++) await bench.run('fullSync', vdj);
  expect(markers()).toEqual(['cue 0 1000', 'cue 1 2000', 'cue 2 50']);
  // Deletes slot 1, which came from VirtualDJ, and slot 2, which was set here.
  bench.db.run('DELETE FROM dj_cue_points WHERE "index" > 0');
  for (let sync = 0; sync < 2; sync++) await bench.run('fullSync', vdj);
  // Slot 1 stays deleted, since VirtualDJ's cue had been here and was removed. The one at 9000 had
  // never come in, so it now takes the free slot, being the first of the two with that number.
  expect(markers()).toEqual(['cue 0 1000', 'cue 2 9000']);
});

test('the hash of an earlier version gives way to the markers that it stands for', async () => {
  bench.addDrive('MUSIC', 'a.mp3');
  writeDatabase(song('a.mp3', cue(1, 1)));
  await bench.run('fullSync', vdj);
  const stored = () => bench.db.query<{ sourceHash: string }>('SELECT sourceHash FROM dj_track_data')[0]?.sourceHash;
  const markersOfProgram = stored() ?? '';
  // Puts a SHA-1 of the stored value in its place, which is the form that the sync has to
  // recognise.
  bench.db.run('UPDATE dj_track_data SET sourceHash = ?', [hash('sha1', markersOfProgram, 'base64')]);
  bench.db.run('DELETE FROM dj_cue_points');
  await bench.run('fullSync', vdj);
  // The full value is back, and the deleted cue point is not: the markers of the file matched the
  // hash, so nothing in VirtualDJ counted as new.
  expect([stored(), markers()]).toEqual([markersOfProgram, []]);
});

test('the entry of a file that was moved gives way to that of the track itself', async () => {
  bench.addDrive('MUSIC', 'new/a.mp3');
  // Both entries lead to the same track, the second only because the file name is alike. The exact
  // path wins although the other entry comes later.
  writeDatabase(song('new/a.mp3', cue(1, 1)), song('old/a.mp3', cue(2, 1)));
  await bench.run('fullSync', vdj);
  expect(markers()).toEqual(['cue 0 1000']);
});

test('the cue points of a song on a drive come from the library of that drive, not from where the song once was', async () => {
  const [a] = bench.addDrive('MUSIC', 'a.mp3');
  // The path points to a place where there is no file, so this entry can reach the track only by a
  // looser match.
  const database = writeDatabase(song('../old/a.mp3', cue(1, 1)));
  const volumePath = join(bench.folder, 'MUSIC');
  const basePath = join(volumePath, 'VirtualDJ');
  const onDrive: ProgramLocation = {
    ...{ slug: 'virtualdj', path: join(basePath, 'database.xml'), type: 'local', basePath, volumePath },
  };
  // A path without a drive, which is resolved against the volume that the database lies on.
  const own = '<Song FilePath="\\a.mp3"><Poi Pos="2" Type="cue" Num="1" /></Song>';
  bench.write('MUSIC/VirtualDJ/database.xml', `<VirtualDJ_Database>${own}</VirtualDJ_Database>`);
  await bench.run('fullSync', vdj, onDrive);
  expect(markers()).toEqual(['cue 0 2000']);

  // What was set here stays, too, when only the other one has changed.
  bench.db.run(
    'INSERT INTO dj_cue_points (djTrackDataId, "index", positionMs) SELECT id, 5, 50 FROM dj_track_data WHERE trackId = ?',
    [a ?? 0],
  );
  // Only the database beside the drive gets a new time. Its cue at 1000 must not replace the 2000
  // from the drive's own library.
  const later = new Date(Date.now() + 5000);
  utimesSync(database, later, later);
  await bench.run('incrementalSync', vdj, onDrive);
  // Nothing comes back while the drive is away.
  await bench.run('fullSync', vdj);
  // The drive is back, and both its cue point and the one set here are as before.
  await bench.run('fullSync', vdj, onDrive);
  expect(markers()).toEqual(['cue 0 2000', 'cue 5 50']);
});

test('mirrors playlists, which stay when their file is gone', async () => {
  bench.addDrive('MUSIC', 'a.mp3', 'b.mp3');
  const database = writeDatabase(song('a.mp3'));
  // The unknown x.mp3 and the second b.mp3 fall away, and the order of the playlist is kept.
  writePlaylist('House', 'b.mp3', 'x.mp3', 'a.mp3', 'b.mp3');
  writePlaylist('House/Deep', 'a.mp3');
  writePlaylist('Techno/Minimal');
  bench.write('VirtualDJ/MyLists/New.vdjfolder', '<VirtualFolder><FilterFolder Filter="year>2020" /></VirtualFolder>');
  // Four files, three imported: the one that is only a filter is passed over without an error.
  expect(await bench.run('fullSync', vdj)).toMatchObject([{ playlistsImported: 3, errors: [] }]);
  const playlists = { House: 'MUSIC/b.mp3 MUSIC/a.mp3', 'House/Deep': 'MUSIC/a.mp3', 'Techno/Minimal': '' };
  expect(bench.crates('virtualdj')).toEqual(playlists);
  expect(bench.db.query('SELECT path FROM dj_crates WHERE parentId IS NOT NULL')).toEqual([{ path: 'House/Deep' }]);

  // Unlike a Serato crate, the playlist must survive the loss of its file.
  rmSync(join(bench.folder, 'VirtualDJ/MyLists/House.vdjfolder'));
  const later = new Date(Date.now() + 5000);
  utimesSync(writePlaylist('Techno/Minimal', 'a.mp3'), later, later);
  // No tracks are found because only a playlist has changed and the database is not read again.
  expect(await bench.run('incrementalSync', vdj)).toMatchObject([{ playlistsImported: 1, tracksFound: 0, errors: [] }]);
  expect(bench.crates('virtualdj')).toEqual({ ...playlists, 'Techno/Minimal': 'MUSIC/a.mp3' });
  utimesSync(database, later, later);
  // The other way round, a newer database brings its tracks but no playlist, as their files are
  // unchanged.
  expect(await bench.run('incrementalSync', vdj)).toMatchObject([{ playlistsImported: 0, tracksFound: 1, errors: [] }]);
});

const two = (number: number) => String(number).padStart(2, '0');
/**
 * Uses the local day, because the importer also takes the name of a list as a day where the user
 * is.
 */
const dayOf = (date: Date) => `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
/**
 * The time is written in seconds, whereas getTime counts milliseconds.
 */
const writeList = (day: string, ...plays: [track: string, at: Date][]) =>
  bench.write(
    `VirtualDJ/History/${day}.m3u`,
    plays
      .map(([track, at]) => `#EXTVDJ:<lastplaytime>${at.getTime() / 1000}</lastplaytime>\n${pathOf(track)}\n`)
      .join(''),
  );

test('takes in the plays of each day once, and what was played before the first of them', async () => {
  bench.addDrive('MUSIC', 'a.mp3', 'b.mp3');
  const lastPlay = (at: Date) => `<Infos LastPlay="${at.getTime() / 1000}" />`;
  const [old, evening] = [new Date(2020, 0, 5, 22), new Date(2024, 4, 4, 22)];
  writeDatabase(song('a.mp3', lastPlay(old)), song('b.mp3', lastPlay(evening)));
  writeList(dayOf(evening), ['b.mp3', evening]);
  writeList(dayOf(new Date()), ['a.mp3', new Date(2024, 4, 5)]);
  bench.running.add('virtualdj');
  // One play comes from the list of the evening and one from the database, the old one of a.mp3.
  // The last play of b.mp3 is not taken from the database, as it falls on the first day that has a
  // list. The list of today waits while VirtualDJ is running.
  expect(await bench.run('fullSync', vdj)).toMatchObject([{ historyEntriesImported: 2 }]);
  expect(await bench.run('fullSync', vdj)).toMatchObject([{ historyEntriesImported: 0 }]);
  bench.running.clear();
  // Now that VirtualDJ has stopped, the list of today brings its play.
  expect(await bench.run('fullSync', vdj)).toMatchObject([{ historyEntriesImported: 1 }]);

  // The list of that old day turns up.
  writeList(dayOf(old), ['a.mp3', old]);
  // The play is already known from the database, so it does not count as new.
  expect(await bench.run('incrementalSync', vdj)).toMatchObject([{ historyEntriesImported: 0, errors: [] }]);
  // The list still adds what the database could not tell: the play now belongs to the session of
  // that day and has a length. The last row is left open, since its session depends on the day the
  // test runs.
  expect(
    bench.db.query('SELECT sessionId, playDurationSec AS seconds FROM dj_play_history ORDER BY playedAt'),
  ).toMatchObject([{ sessionId: 20_200_105, seconds: 180 }, { sessionId: 20_240_504 }, {}]);
  expect(bench.db.query('SELECT setId FROM dj_sets')).toHaveLength(3);
});
