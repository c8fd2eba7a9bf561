/*
 * Runs the writer against a real SQLite file in a temporary folder, made anew for each test. The
 * tests keep a connection of their own open beside those of the writer: it fills the tables, holds
 * a lock where one is needed and reads back what was written. Rows are numbered from 1 in the
 * order in which they are added, and the expected ids rest on that.
 */
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import Database from 'better-sqlite3';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { logger } from '../../logger';
import { systemPlaces } from '../system-places';
import { fromRoot } from '../testing';
import { SeratoSqliteWriter } from './sqlite-writer';

/** The tables as far as this application uses them, with a trigger that calls Serato's own functions. */
const SCHEMA = `
  CREATE TABLE asset (id INTEGER PRIMARY KEY, external_id INTEGER, file_name TEXT, portable_id TEXT, name TEXT,
    artist TEXT, "key" TEXT, comments TEXT, rating REAL, sort_name TEXT, key_type INTEGER, time_modified INTEGER);
  CREATE TRIGGER asset_sort AFTER UPDATE OF name, "key" ON asset BEGIN
    UPDATE asset SET sort_name = serato_str_norm(new.name), key_type = serato_raw_key_string_to_key_type(new."key")
    WHERE id = new.id;
  END;
  CREATE TABLE container (id INTEGER PRIMARY KEY, parent_id INTEGER, name TEXT, type INTEGER, list_order INTEGER,
    space_id INTEGER);
  CREATE TABLE location_container (id INTEGER PRIMARY KEY, container_id INTEGER, location_id INTEGER,
    external_container_id INTEGER);
  CREATE TABLE container_asset (asset_id INTEGER, location_container_id INTEGER, space_asset_id INTEGER,
    list_order INTEGER);
  CREATE TABLE space_asset (id INTEGER PRIMARY KEY, asset_id INTEGER, space_id INTEGER);
  CREATE TABLE asset_list_columns ("key" TEXT, column_names TEXT, column_widths TEXT, primary_sort_column TEXT,
    primary_sort_direction INTEGER);
  CREATE TABLE container_asset_list_columns (container_id INTEGER, usage INTEGER, column_names TEXT,
    column_widths TEXT, primary_sort_column TEXT, primary_sort_direction INTEGER, migrated_by INTEGER);
  CREATE TABLE dj_container_metadata (container_id INTEGER, export_state INTEGER, filename TEXT);
  CREATE TABLE updated_container_tree (container_id INTEGER);
  CREATE TABLE container_keep_alive_list (container_id INTEGER, location_id INTEGER);
  INSERT INTO asset_list_columns VALUES
    ('Serato Library - All Crates', 'name' || char(30) || 'type', '200' || char(30) || '1', 'name', 1);
  INSERT INTO container VALUES (5, NULL, 'root', 0, 0, 5), (10, 5, 'House', 1, 3, 5), (11, 10, 'Deep', 1, 1, 5),
    (12, 13, 'Round', 1, 1, 5), (13, 12, 'About', 1, 1, 5);
`;

/**
 * Set anew before each test, so no test sees the rows or files of another.
 */
let folder: string;
let database: Database.Database;
let writer: SeratoSqliteWriter;
beforeEach(() => {
  // Several tests provoke failures on purpose; their warnings and errors stay out of the output.
  vi.spyOn(logger, 'warn').mockReturnValue();
  vi.spyOn(logger, 'error').mockReturnValue();
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-sqlite-'));
  database = new Database(join(folder, 'master.sqlite')).exec(SCHEMA);
  writer = new SeratoSqliteWriter(join(folder, 'master.sqlite'));
});
afterEach(() => {
  vi.restoreAllMocks();
  // Closed before the folder goes, since Windows does not delete a file that is open.
  database.close();
  rmSync(folder, { recursive: true });
});

/**
 * Each row starts with 0.8, which is four stars. The file name is the last part of the path.
 */
function addAssets(...portableIds: string[]): void {
  const insert = database.prepare('INSERT INTO asset (portable_id, file_name, rating) VALUES (?, ?, 0.8)');
  for (const id of portableIds) insert.run(id, id.split('/').at(-1));
}

it('finds the row of a file, and never that of another with the same name', async () => {
  // The one path here that exists on disk; its row is number 6.
  const here = join(folder, 'Moved.mp3');
  addAssets(
    'Other/Intro.mp3',
    'Users/ana/Music/Intro.mp3',
    'USB/Intro.mp3',
    'a/100_%.mp3',
    'Gone/Moved.mp3',
    fromRoot(here),
  );
  writeFileSync(here, '');
  addAssets('Gone/Lost.mp3');
  // Intro.mp3 is found by its full path or by the ending "USB/Intro.mp3", but not by its name
  // alone, which three rows share. Two rows are named Moved.mp3, so that gives none either.
  // Lost.mp3 has a single row whose file is gone, which counts as moved. "100xy" would match
  // "100_%" if the signs worked as wildcards, and "My Lost.mp3" only ends like a known name.
  const found = await Promise.all(
    [
      '/Users/ana/Music/Intro.mp3',
      '/Volumes/USB/Intro.mp3',
      '/elsewhere/Intro.mp3',
      'C:\\a\\100_%.mp3',
      '/a/100xy.mp3',
      '/new place/Moved.mp3',
      '/new place/Lost.mp3',
      '/new place/My Lost.mp3',
    ].map((path) => writer.findAssetByPath(path)),
  );
  expect(found).toEqual([2, 3, null, 4, null, null, 7, null]);
});

// Windows has no folder of mounted drives.
it.skipIf(process.platform === 'win32')(
  'tells the files of a drive from those in folders of the same name elsewhere',
  async () => {
    const drives = join(folder, 'Volumes');
    // The third path leaves the folder of drives again and ends in Music/House, beside it. Its
    // last folder and file name are the same as on the drive.
    const [onDrive, atRoot, elsewhere] = ['USB/House/a.mp3', 'USB/b.mp3', '../Music/House/a.mp3'].map((name) => {
      const path = join(drives, name);
      mkdirSync(dirname(path), { recursive: true });
      writeFileSync(path, '');
      return path;
    }) as [string, string, string];
    // A second way to the first file: its path differs, but the device and file number are the
    // same.
    symlinkSync(join(drives, 'USB', 'House'), join(folder, 'House'));
    // Stored from the root of the drive, without "USB".
    addAssets('House/a.mp3', 'b.mp3');
    const mac = { ...systemPlaces(), mountFolder: drives };
    const files = [onDrive, atRoot, elsewhere, join(folder, 'House', 'a.mp3')];
    const find = (path: string) => new SeratoSqliteWriter(join(folder, 'master.sqlite'), mac).findAssetByPath(path);
    // The file in Music ends like row 1, but that row stands for a different file on the drive, so
    // it gets none. The linked path leads to the very file of row 1 and gets it.
    expect(await Promise.all(files.map(find))).toEqual([1, 2, null, 1]);
  },
);

it('writes ratings and tags of many tracks, each into its own row', async () => {
  addAssets('a.mp3', 'b.mp3', 'c.mp3', 'd.mp3');
  expect(await writer.readRating('/a.mp3')).toEqual({ found: true, assetId: 1, rating: 4 });
  // The stars are rounded and held within range: 3.4 is stored as 0.6, 7 as 1, and 0 clears the
  // rating.
  const ratings = [3.4, 7, 0].map((stars, index) => ({ filePath: `/${'abc'[index]}.mp3`, stars }));
  expect(await writer.updateRatingsBatch([...ratings, { filePath: '/none.mp3', stars: 1 }])).toEqual({
    successCount: 3,
    notFoundCount: 1,
    errorCount: 0,
  });
  // The table has no genre column, and a rating is not taken as a tag; both are left out without
  // an error, and the fourth row keeps its 0.8.
  const tags = { title: 'Café Noir', key: '7A', comment: 'good', genre: 'no such column', rating: 5 };
  expect(await writer.updateMetadata('/d.mp3', tags)).toEqual({ success: true, assetId: 4 });
  // The last two columns are filled by the trigger, which shows that the writer's connection has
  // the functions. "7A" stands at index 6 of the keys.
  expect(database.prepare('SELECT rating, name, comments, sort_name, key_type FROM asset').raw().all()).toEqual([
    [0.6, null, null, null, null],
    [1, null, null, null, null],
    [null, null, null, null, null],
    [0.8, 'Café Noir', 'good', 'cafe noir', 6],
  ]);
  expect(await writer.readRating('/c.mp3')).toEqual({ found: true, assetId: 3 });
  // The third track was cleared and no longer counts as rated.
  expect(await writer.getStats()).toEqual({ assetCount: 4, ratedCount: 3 });
});

it('answers without a change when the library is locked, no library or not there', async () => {
  addAssets('a.mp3');
  // Holds the write lock on the test's own connection, so the writer gives up after its wait.
  database.exec('BEGIN IMMEDIATE');
  expect(await writer.updateRating('/a.mp3', 1)).toMatchObject({ success: false, error: 'database is locked' });
  database.exec('ROLLBACK');
  writeFileSync(join(folder, 'broken'), 'no database at all');
  // One file is there but is no database, the other does not exist.
  for (const name of ['broken', 'none']) {
    const other = new SeratoSqliteWriter(join(folder, name));
    expect(await other.updateRating('/a.mp3', 1)).toMatchObject({ success: false });
    expect([await other.hasTrack('/a.mp3'), await other.containerExists('House')]).toEqual([false, false]);
  }
});

it('makes a crate once, and fills it anew the next time', async () => {
  addAssets('a.mp3');
  // The second track has no row yet, so the first run creates it and the second run finds it.
  const tracks = [{ filePath: '/a.mp3' }, { filePath: '/Music/new.mp3', title: 'New' }];
  expect(await writer.createContainer('Set', 'Set.crate', tracks)).toMatchObject({ tracksAdded: 2, tracksCreated: 1 });
  // In reverse, to show that the new order replaces the old one.
  const again = await writer.createContainer('Set', 'Set.crate', tracks.toReversed());
  expect(again).toMatchObject({ success: true, tracksAdded: 2, tracksCreated: 0 });
  expect(await writer.containerExists('Set')).toBe(true);
  const members = 'SELECT portable_id FROM container_asset JOIN asset ON id = asset_id ORDER BY list_order';
  // Two members and not four: the old ones were removed before the crate was filled again.
  expect(database.prepare(members).pluck().all()).toEqual(['Music/new.mp3', 'a.mp3']);
  // A single pair of rows, since the crate was reused and not added a second time. The hidden
  // "type" is missing from usage 0 only.
  expect(database.prepare('SELECT usage, column_names FROM container_asset_list_columns').raw().all()).toEqual([
    [0, 'name'],
    [1, 'name\u001etype'],
  ]);

  // House, Deep, Round and About. Set has its file name from createContainer, and the root is not
  // of the type of a crate. Round and About lie in each other, and each name still ends after one
  // turn.
  expect(await writer.backfillContainerMetadata()).toBe(4);
  expect(database.prepare('SELECT filename FROM dj_container_metadata').pluck().all()).toEqual([
    'Set.crate',
    'House.crate',
    'House%%Deep.crate',
    'About%%Round.crate',
    'Round%%About.crate',
  ]);
});
