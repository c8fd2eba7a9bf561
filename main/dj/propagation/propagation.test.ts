/*
 * Runs edits of tags through the real propagation services against library files in a temporary
 * folder tree, then reads those files back. Only the backups and the listing of processes are
 * mocked, so a test decides whether a backup fails and whether a program seems to run. Before each
 * test, VirtualDJ gets a main library with two songs and a drive library with one of them. Serato
 * starts without a library, and the tests that need one create it themselves.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openTestDatabase } from '../../database/testing';
import { logger } from '../../logger';
import { DjBackupCoordinator } from '../backup/backup-coordinator';
import type { DjBackupResult } from '../backup/backup-service';
import { DjAppDetector } from '../detection/dj-app-detector';
import { SeratoDatabaseReader } from '../serato/database-reader';
import { SeratoDatabaseWriter } from '../serato/database-writer';
import { fromRoot, TestMac } from '../testing';
import { VirtualDJDatabaseReader } from '../virtualdj/database-reader';
import { makeLibraryEdit } from './library-edit';
import { PropagationServices } from './propagation-services';

const done: DjBackupResult = { success: true, backupId: 'id', backupPath: '', filesCopied: 1, totalSize: 1 };
/**
 * Takes the folder as a parameter so that a test can read from the calls which libraries were
 * backed up, and in which order.
 */
const createBackup = vi.fn(async (_folder: string): Promise<DjBackupResult> => done);
const running = vi.fn(async (_lister: string, _args: string[]): Promise<string> => '');

let mac: TestMac;
let db: ReturnType<typeof openTestDatabase>;
let services: PropagationServices;
let masterXml: string;
let driveXml: string;
beforeEach(() => {
  vi.spyOn(logger, 'warn').mockReturnValue();
  vi.spyOn(logger, 'error').mockReturnValue();
  createBackup.mockClear();
  // A rejected listing stands for a program that is not running. Tests that need an open program
  // let it resolve to a process id instead.
  running.mockRejectedValue(new Error('no such process'));
  mac = new TestMac();
  db = openTestDatabase();
  // Both kinds of backup share one mock, so a copy of an SQLite library would show up in the same
  // list of calls.
  const backup = { createBackup, createSqliteBackup: createBackup };
  services = new PropagationServices(
    {
      detector: new DjAppDetector({ places: () => mac.places, listProcesses: running }),
      backups: new DjBackupCoordinator({ serato: backup, virtualdj: backup }),
      places: () => mac.places,
    },
    db,
  );
  // The values besides the title are there to show that an edit leaves alone what it does not
  // name.
  const song = (path: string) =>
    ` <Song FilePath="${path}" FileSize="1"><Tags Title="Old" Genre="Pop" Stars="4" Flag="1" /><Comment>Loud</Comment></Song>`;
  const library = (...songs: string[]) =>
    ['<VirtualDJ_Database Version="2025">', ...songs, '</VirtualDJ_Database>'].join('\n');
  masterXml = mac.write(
    join(mac.places.applicationData, 'VirtualDJ', 'database.xml'),
    library(song(atHome()), song(onUsb())),
  );
  // The drive's library has its song under a path without the drive, so its reader needs mac.usb
  // as well to give the full path.
  driveXml = mac.write(join(mac.usb, 'VirtualDJ', 'database.xml'), library(song('\\Music\\b.mp3')));
});
afterEach(() => {
  db.close();
  mac.remove();
  vi.restoreAllMocks();
});

/**
 * These are functions because mac is made anew before each test and does not exist yet when this
 * line runs.
 */
const atHome = () => join(mac.home, 'Music', 'a.mp3');
const onUsb = () => join(mac.usb, 'Music', 'b.mp3');

test('carries tags into every library that holds the track, each written once, and clears what was cleared', async () => {
  for (const [volume, filePath] of [
    [mac.home, atHome()],
    [mac.usb, onUsb()],
  ] as const)
    await new SeratoDatabaseWriter(volume, mac.places).changeTracks([{ ensure: { filePath, tags: { title: 'Old' } } }]);
  // The first two files cover a list of genres, a cleared rating, a cleared comment and a rating
  // between two stars. The third is in no library and must be passed over without an error.
  const files = [
    { filePath: atHome(), changes: { title: 'New', genre: ['House', 'Techno'], rating: 0 } },
    { filePath: onUsb(), changes: { title: 'Other', comment: '', rating: 4.6 } },
    { filePath: join(mac.usb2, 'unknown.mp3'), changes: { title: 'None' } },
  ];
  for (const program of ['serato', 'virtualdj'] as const)
    expect(await services.propagator.propagateBatch(program, files)).toEqual(new Map());

  // A rating of 4.6 is rounded to 5 and the empty comment is read back as undefined, while the
  // genre stays "Pop" because the edit did not name it.
  const edited = { filePath: onUsb(), title: 'Other', comment: undefined, genre: 'Pop', stars: 5 };
  expect(await new VirtualDJDatabaseReader(masterXml).readTracks()).toMatchObject([
    { filePath: atHome(), title: 'New', genre: 'House, Techno', comment: 'Loud', stars: undefined },
    edited,
  ]);
  expect(await new VirtualDJDatabaseReader(driveXml, mac.usb).readTracks()).toMatchObject([edited]);
  expect(await new SeratoDatabaseReader(mac.home).readTracks()).toMatchObject([{ title: 'New' }]);
  expect(await new SeratoDatabaseReader(mac.usb).readTracks()).toMatchObject([{ title: 'Other' }]);
  // One backup for each VirtualDJ folder, though the main library had two tracks to edit. Serato's
  // track lists add no call, as its writer backs up only the newer SQLite library.
  expect(createBackup.mock.calls.map(([folder]) => folder)).toEqual([join(masterXml, '..'), join(driveXml, '..')]);
});

test('finds a song on Macs and on Windows also after the user has changed the capitals of its folder', async () => {
  const { platform } = process;
  const serato = new SeratoDatabaseWriter(mac.home, mac.places);
  await serato.changeTracks([{ ensure: { filePath: atHome(), tags: { title: 'Old' } } }]);
  const updates = [{ filePath: join(mac.home, 'MUSIC', 'a.mp3'), metadata: { title: 'New' } }];
  const edits = [
    { program: 'serato', volumePath: mac.home, places: mac.places, updates },
    { program: 'virtualdj', path: masterXml, updates },
  ] as const;
  // Linux tells capitals apart in paths, so there the platform is changed for the test. The edits
  // are made by makeLibraryEdit on this thread, where the changed value is seen, and not through a
  // worker.
  if (platform === 'linux') Object.defineProperty(process, 'platform', { value: 'darwin' });
  try {
    for (const edit of edits) expect(await makeLibraryEdit(edit)).toMatchObject({ edited: 1 });
  } finally {
    // Put back even when an expectation fails, or later tests in this process would run under the
    // wrong platform.
    Object.defineProperty(process, 'platform', { value: platform });
  }
});

test('without its backup, a library of VirtualDJ stays as it is, and the others are still written', async () => {
  const before = readFileSync(masterXml, 'utf8');
  // Only the next backup fails, which is that of the main library. The drive's backup falls back
  // to the successful default, so its library is written although the result as a whole is a
  // failure.
  createBackup.mockResolvedValueOnce({ success: false, error: 'disk full' });
  const result = await services.virtualDj.writeMetadata(onUsb(), { title: 'New' });
  expect(result).toMatchObject({ success: false, error: expect.stringContaining('disk full') });
  expect(readFileSync(masterXml, 'utf8')).toBe(before);
  expect(await new VirtualDJDatabaseReader(driveXml, mac.usb).readTracks()).toMatchObject([{ title: 'New' }]);
});

test('an open VirtualDJ or older Serato is written to, and needs that once more when it is closed', async () => {
  running.mockResolvedValue('4711');
  const files = [{ filePath: atHome(), changes: { title: 'New' } }];
  // No track of Serato could be edited yet, so its running is no reason to report the file.
  expect(await services.propagator.propagateBatch('serato', files)).toEqual(new Map());
  const serato = new SeratoDatabaseWriter(mac.home, mac.places);
  await serato.changeTracks([{ ensure: { filePath: atHome(), tags: { title: 'Old' } } }]);
  const left = await services.propagator.propagateBatch('serato', files);
  // Now one track was edited in the track list, and the file is reported although the edit went
  // in, because Serato may write over it while it is open.
  expect(left.get(atHome())?.message).toBe('Serato DJ is running');
  const untaken = await services.propagator.propagateBatch('virtualdj', files);
  expect(untaken.get(atHome())?.message).toBe('VirtualDJ is running');
  // The title is new although VirtualDJ was reported as running: the entry in the map asks for
  // another try and does not mean that nothing was written.
  expect(await new VirtualDJDatabaseReader(masterXml).readTracks()).toMatchObject([{ title: 'New' }, { title: 'Old' }]);
  // A single write counts as a success while the program is open.
  expect(await services.virtualDj.writeMetadata(atHome(), { stars: 2 })).toMatchObject({ success: true });
});

test('what the newer library of Serato does not take while it is locked or while Serato runs is told', async () => {
  const path = join(mac.home, 'Library', 'Application Support', 'Serato', 'Library', 'master.sqlite');
  mac.write(path);
  const library = new Database(path).exec(
    `CREATE TABLE asset (id INTEGER PRIMARY KEY, portable_id, file_name, name, rating, time_modified);
    INSERT INTO asset (portable_id, file_name, name) VALUES ('${fromRoot(atHome())}', 'a.mp3', 'Old')`,
  );
  // Answers the message for the file, or undefined when the library took the edit.
  const handOn = async () => {
    const files = [{ filePath: atHome(), changes: { title: 'New' } }];
    const untaken = await services.propagator.propagateBatch('serato', files);
    return untaken.get(atHome())?.message;
  };
  running.mockResolvedValue('4711');
  // With the newer library, a running Serato makes the writer skip SQLite altogether, so this
  // attempt does not touch the asset table.
  expect(await handOn()).toBe('Serato DJ is running');
  running.mockRejectedValue(new Error('no such process'));
  // Holds the write lock from this connection, so the writer's own connection is refused until the
  // COMMIT below.
  library.exec('BEGIN IMMEDIATE');
  expect(await handOn()).toBe('database is locked');
  library.exec('COMMIT');
  expect(await handOn()).toBeUndefined();
  // Read through the test's own connection, which shows that the last attempt was committed to the
  // file.
  expect(library.prepare('SELECT name FROM asset').pluck().get()).toBe('New');
  library.close();
});
