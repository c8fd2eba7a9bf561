/*
 * Runs Serato syncs against files that each test writes itself, and compares what the crate, play
 * and set tables hold afterwards. The helpers at the top build binary Serato files from tagged
 * entries, and the bench supplies drives, a database and a way to run one kind of sync for one or
 * more locations. The bench is new for each test, but the runs within one test build on each
 * other. Where a file must count as changed, its modification time is set by hand.
 */
import { renameSync, rmSync, truncateSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { adatEntry } from '../../serato/adat';
import { containerEntry, type SeratoTlvEntry, serializeEntries, textEntry } from '../../serato/tlv';
import { SyncLibrary } from '../import/sync-library';
import { openSync } from '../open-sync';
import type { ProgramLocation } from '../program-sync';
import { TestSync } from '../testing';

let bench: TestSync;
beforeEach(() => {
  bench = new TestSync();
});
afterEach(() => bench.end());

/**
 * The path is the root of the drive. The helpers below put `_Serato_` under it themselves.
 */
const locationOf = (drive: string): ProgramLocation => ({ slug: 'serato', path: join(bench.folder, drive) });
/**
 * Gives back the path of the written file, which the tests pass on to utimesSync.
 */
const writeEntries = (path: string, ...entries: SeratoTlvEntry[]) =>
  bench.write(path, Buffer.concat(serializeEntries([textEntry('vrsn', '1.0'), ...entries])));
/**
 * A database and a crate hold the same container and differ only in the tag of the path: pfil
 * there, ptrk here.
 */
const tracks = (tag: string, paths: string[]) => paths.map((path) => containerEntry('otrk', [textEntry(tag, path)]));
const writeDatabase = (drive: string, ...paths: string[]) =>
  writeEntries(`${drive}/_Serato_/database V2`, ...tracks('pfil', paths));
/**
 * A `%%` in the name parts the levels of the tree, so `House%%Deep` is the crate House/Deep.
 */
const crateFile = (drive: string, name: string) => `${drive}/_Serato_/Subcrates/${name}.crate`;
const writeCrate = (drive: string, name: string, ...paths: string[]) =>
  writeEntries(crateFile(drive, name), ...tracks('ptrk', paths));
const removeCrate = (drive: string, name: string) => rmSync(join(bench.folder, crateFile(drive, name)));

test('mirrors the tree of crates, and drops what Serato has no longer', async () => {
  bench.addDrive('USB', 'a.mp3', 'b.mp3');
  writeDatabase('USB', 'a.mp3', 'b.mp3', 'elsewhere.mp3');
  writeCrate('USB', 'House', 'b.mp3', 'elsewhere.mp3', 'a.mp3', 'b.mp3');
  writeCrate('USB', 'House%%Deep', 'a.mp3');
  writeCrate('USB', 'Lost%%Child', 'a.mp3');
  const usb = locationOf('USB');
  // Database and crates together name three different paths. The library has no elsewhere.mp3, so
  // two of them match.
  expect(await bench.run('fullSync', usb)).toMatchObject([{ tracksFound: 3, tracksMatched: 2, cratesImported: 3 }]);
  // The order of the crate counts, not that of the database. House loses the unknown song and the
  // second b.mp3.
  expect(bench.crates('serato')).toEqual({
    House: 'USB/b.mp3 USB/a.mp3',
    'House/Deep': 'USB/a.mp3',
    'Lost/Child': 'USB/a.mp3',
  });
  // Lost has no crate file of its own, so Lost/Child comes in without a parent.
  const parents = 'SELECT path FROM dj_crates WHERE parentId IS NOT NULL';
  expect(bench.db.query(parents)).toEqual([{ path: 'House/Deep' }]);

  // House/Deep must outlive its parent and lose only the link to it.
  removeCrate('USB', 'House');
  removeCrate('USB', 'Lost%%Child');
  await bench.run('fullSync', usb);
  expect(bench.crates('serato')).toEqual({ 'House/Deep': 'USB/a.mp3' });
  expect(bench.db.query(parents)).toEqual([]);

  // A folder that cannot be listed says nothing.
  renameSync(join(bench.folder, 'USB/_Serato_/Subcrates'), join(bench.folder, 'USB/_Serato_/Other'));
  await bench.run('fullSync', usb);
  expect(bench.crates('serato')).toEqual({ 'House/Deep': 'USB/a.mp3' });
});

test('takes a crate as it is by then, when it changes while others are read', async () => {
  bench.addDrive('USB', 'deleted.mp3', 'kept.mp3');
  writeDatabase('USB');
  writeCrate('USB', 'House', 'deleted.mp3');
  const usb = locationOf('USB');
  // By the time the crates stage is reported, fullSync has already read each crate once to collect
  // paths. Writing here therefore falls between that reading and the import, which must not use
  // the earlier content.
  await openSync(usb, new SyncLibrary(bench.db, [usb])).fullSync?.(({ stage }) => {
    if (stage === 'crates') writeCrate('USB', 'House', 'kept.mp3');
  });
  expect(bench.crates('serato')).toEqual({ House: 'USB/kept.mp3' });
});

test('tells the songs of a cloned drive from those of the first', async () => {
  bench.addDrive('USB', 'a.mp3');
  bench.addDrive('CLONE', 'a.mp3');
  // Both libraries store the same relative path, so only the drive that a library lies on can tell
  // the two songs apart.
  for (const drive of ['USB', 'CLONE']) {
    writeDatabase(drive, 'a.mp3');
    writeCrate(drive, `On ${drive}`, 'a.mp3');
  }
  await bench.run('fullSync', locationOf('USB'), locationOf('CLONE'));
  expect(bench.crates('serato')).toEqual({ 'On CLONE': 'CLONE/a.mp3', 'On USB': 'USB/a.mp3' });
});

test('puts together a crate that is on several drives, and keeps what is on one that is away', async () => {
  bench.addDrive('HOME', 'h.mp3', 'i.mp3');
  bench.addDrive('USB', 'u.mp3');
  for (const drive of ['HOME', 'USB']) writeDatabase(drive);
  writeCrate('HOME', 'Set', 'h.mp3', 'i.mp3');
  writeCrate('USB', 'Set', 'u.mp3');
  const [home, usb] = [locationOf('HOME'), locationOf('USB')];
  await bench.run('fullSync', home, usb);
  // The tracks follow the order of the drives, first those of HOME, then those of USB.
  expect(bench.crates('serato')).toEqual({ Set: 'HOME/h.mp3 HOME/i.mp3 USB/u.mp3' });
  // A second run over the same files must not write anything to the database.
  const before = bench.changes();
  await bench.run('fullSync', home, usb);
  expect(bench.changes()).toBe(before);

  // USB is offline and is not passed to the next runs either. HOME then drops h.mp3, which must
  // go, while u.mp3 stays although no crate that can be read names it.
  bench.db.run("UPDATE volumes SET isOnline = 0 WHERE volumeName = 'USB'");
  writeCrate('HOME', 'Set', 'i.mp3');
  await bench.run('fullSync', home);
  expect(bench.crates('serato')).toEqual({ Set: 'HOME/i.mp3 USB/u.mp3' });
  // Even without a file on HOME, the crate lives on for the track of the absent drive.
  removeCrate('HOME', 'Set');
  await bench.run('fullSync', home);
  expect(bench.crates('serato')).toEqual({ Set: 'USB/u.mp3' });

  // With both drives there and neither holding the file, nothing keeps the crate any more.
  bench.db.run('UPDATE volumes SET isOnline = 1');
  removeCrate('USB', 'Set');
  await bench.run('fullSync', home, usb);
  expect(bench.crates('serato')).toEqual({});
});

test('takes in single crates that have changed, and everything once the database has', async () => {
  bench.addDrive('USB', 'a.mp3', 'b.mp3');
  const database = writeDatabase('USB', 'a.mp3');
  writeCrate('USB', 'One', 'a.mp3');
  writeCrate('USB', 'Two', 'a.mp3');
  const usb = locationOf('USB');
  // The first incremental run knows no earlier state and reads everything, which tracksFound
  // shows.
  expect(await bench.run('incrementalSync', usb)).toMatchObject([{ cratesImported: 2, tracksFound: 1 }]);
  expect(await bench.run('incrementalSync', usb)).toMatchObject([{ cratesImported: 0, errors: [] }]);
  // Five seconds ahead, so that the time surely differs from the one noted in the first run.
  const later = new Date(Date.now() + 5000);
  utimesSync(writeCrate('USB', 'Two', 'b.mp3'), later, later);
  // A deleted crate file is not noticed as long as the database is unchanged, so One is still
  // there after the next run.
  removeCrate('USB', 'One');
  expect(await bench.run('incrementalSync', usb)).toMatchObject([{ cratesImported: 1, errors: [] }]);
  expect(bench.crates('serato')).toEqual({ One: 'USB/a.mp3', Two: 'USB/b.mp3' });
  // A newer time is enough, the content stays the same. It leads to a full sync, and that removes
  // One.
  utimesSync(database, later, later);
  await bench.run('incrementalSync', usb);
  expect(bench.crates('serato')).toEqual({ Two: 'USB/b.mp3' });
  // Both kinds of sync report a missing database in their result instead of throwing, each with
  // its own message.
  rmSync(database);
  expect(await bench.run('incrementalSync', usb)).toMatchObject([{ errors: ['Serato database not found'] }]);
  expect(await bench.run('fullSync', usb)).toMatchObject([{ errors: ['Serato database not found on volume'] }]);
});

const START = Date.UTC(2026, 4, 2, 21);
const at = (minutes: number) => new Date(START + minutes * 60_000);
const play = (path: string, minutes: number, seconds = 180) =>
  containerEntry('oent', [adatEntry({ 2: path, 28: at(minutes), 31: 1, 45: seconds })]);
const writeSession = (id: number, ...entries: SeratoTlvEntry[]) =>
  writeEntries(`USB/_Serato_/History/Sessions/${id}.session`, ...entries);
/**
 * Sorted by session and then by time, so that index 1 is the second play of the first session.
 */
const plays = () =>
  bench.db.query<{ path: string; trackId: number | null }>(
    'SELECT originalFilePath AS path, trackId FROM dj_play_history ORDER BY sessionId, playedAt',
  );

test('takes in each play once, and leaves the session of now until it ends', async () => {
  const [a] = bench.addDrive('USB', 'a.mp3');
  const song = join(bench.folder, 'USB/a.mp3');
  writeDatabase('USB');
  writeSession(1, play(song, 0), play('/new.mp3', 3));
  // Its later modification time makes session 2 the current one, which is held back while Serato
  // counts as running.
  const current = writeSession(2, play(song, 90));
  const later = new Date(Date.now() + 5000);
  utimesSync(current, later, later);
  bench.running.add('serato');
  const usb = locationOf('USB');
  const imported = (historyEntriesImported: number, sessionFilesProcessed: number) => [
    { historyEntriesImported, sessionFilesProcessed, errors: [] },
  ];
  expect(await bench.run('syncHistory', usb)).toEqual(imported(2, 1));
  expect(plays()).toEqual([
    { path: song, trackId: a },
    { path: '/new.mp3', trackId: null },
  ]);
  bench.running.clear();
  expect(await bench.run('syncHistory', usb)).toEqual(imported(1, 1));
  expect(await bench.run('syncHistory', usb)).toEqual(imported(0, 0));

  const latest = new Date(Date.now() + 10_000);
  // The file is read again as a whole, but only the play at minute 95 is new: one entry from one
  // file.
  utimesSync(writeSession(2, play(song, 90), play(song, 95)), latest, latest);
  expect(await bench.run('syncHistory', usb)).toEqual(imported(1, 1));
  // The added play joins the set of its session, so two sessions still make two sets.
  expect(bench.db.query('SELECT setId FROM dj_sets')).toHaveLength(2);

  // A song that comes into the library after it was played.
  const [found] = bench.addDrive('NEW', 'new.mp3');
  // The play was stored without a track. A full sync looks for the tracks of such plays again at
  // its end.
  await bench.run('fullSync', usb);
  expect(plays()[1]).toEqual({ path: '/new.mp3', trackId: found });
});

test('of a load and a play in the same second, the longer one counts', async () => {
  bench.addDrive('USB');
  // The entry of zero seconds comes first for one song and last for the other, so the result
  // cannot hang on their order.
  writeSession(1, play('/a.mp3', 0, 0), play('/a.mp3', 0, 240), play('/b.mp3', 4, 200), play('/b.mp3', 4, 0));
  await bench.run('syncHistory', locationOf('USB'));
  const seconds = bench.db.query('SELECT playDurationSec FROM dj_play_history ORDER BY playedAt');
  expect(seconds).toEqual([{ playDurationSec: 240 }, { playDurationSec: 200 }]);
  // The set lasts 240 + 200 = 440 seconds.
  expect(bench.db.query('SELECT durationSec FROM dj_sets')).toEqual([{ durationSec: 440 }]);
});

test('a log without times that was copied brings its plays only once', async () => {
  bench.addDrive('USB');
  const entries = [containerEntry('otrk', [textEntry('ptrk', '/a.mp3')])];
  writeSession(1, ...entries);
  await bench.run('syncHistory', locationOf('USB'));
  // The copy has the same content but is an hour newer, and that must not make its play look like
  // another one.
  const later = new Date(Date.now() + 3_600_000);
  utimesSync(writeSession(1, ...entries), later, later);
  expect(await bench.run('syncHistory', locationOf('USB'))).toMatchObject([{ historyEntriesImported: 0, errors: [] }]);
  expect(plays()).toHaveLength(1);
});

test('a log that cannot be read now is read the next time', async () => {
  bench.addDrive('USB');
  const damaged = writeSession(1, play('/a.mp3', 0));
  // Nobody can read a file as big as that at once.
  truncateSync(damaged, 3 * 1024 ** 3);
  // Both versions of the file get the same time. Had the failed reading been noted as done, the
  // second version would pass for known and its play would be lost.
  utimesSync(damaged, at(5), at(5));
  expect(await bench.run('syncHistory', locationOf('USB'))).toMatchObject([{ sessionFilesProcessed: 0 }]);
  utimesSync(writeSession(1, play('/a.mp3', 0)), at(5), at(5));
  expect(await bench.run('syncHistory', locationOf('USB'))).toMatchObject([{ historyEntriesImported: 1 }]);
});
