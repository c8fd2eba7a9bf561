/*
 * Builds library files as they stood after a given migration, puts rows into them, takes them
 * further with runMigrations and compares what is left with what should be left. One group starts
 * from every earlier number and compares the whole schema and the content, while a table of cases
 * looks at what a single migration does to chosen rows. The remaining tests cover derived data,
 * the names of released migrations, a run that fails and a process that ends midway. The tests
 * share a temporary folder, a counter that names the files in it and a list of connections, which
 * are closed before the folder is removed.
 */
import { cpSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Database } from 'better-sqlite3';
import { afterAll, describe, expect, it } from 'vitest';
import { openConnection } from '../connection';
import { registerFtsSanitizer } from '../full-text/clean-fts';
import { databaseMigrations, workOutDerivedData } from '.';
import type { Migration } from './migration';
import { runMigrations } from './run-migrations';

const folder = mkdtempSync(join(tmpdir(), 'harbenlow-migrations-'));
/**
 * Holds every connection that open() made, also those that a test has closed itself: closing one a
 * second time does nothing.
 */
const opened: Database[] = [];
afterAll(() => {
  // Windows removes no file that is open.
  for (const library of opened) library.close();
  rmSync(folder, { recursive: true });
});

let files = 0;
/**
 * The counter keeps the libraries of all tests apart, though they lie in one folder.
 */
const newPath = () => join(folder, `${files++}.db`);

/**
 * The default is worked out at each call, so open() begins a new file, while open(path) takes up
 * one that exists.
 */
function open(path: string = newPath()): Database {
  const library = openConnection(path);
  // The test of a process that ends midway copies the files "-wal" and "-shm" too, which exist in
  // this mode only.
  library.pragma('journal_mode = WAL');
  // Has to come before the migrations and before any row is written, since triggers that old
  // migrations make call this function.
  registerFtsSanitizer(library);
  opened.push(library);
  return library;
}

/**
 * Leading zeros fall away: "AddMetadataChangeLog0000000000025" yields 25.
 */
const numberOf = ({ name }: Migration) => Number(name.slice(-13));
/**
 * Compares numbers, not places in the list, so the gap at 4 shifts nothing.
 */
const upTo = (number: number) => databaseMigrations.filter((migration) => numberOf(migration) <= number);

/** A library as the version that ended with this migration left it. Those up to 59 made the text index in another way. */
function libraryAt(number: number): Database {
  const library = open();
  const { textIndex } = workOutDerivedData;
  // Derived data without a function here are skipped by runMigrations. The sets are therefore not
  // worked out at any number: the code for them is today's, and the schema may be older.
  runMigrations(library, upTo(number), number < 60 ? {} : { textIndex });
  return library;
}

/**
 * Passes the functions for derived data as well. Tests that call runMigrations without them see
 * what the migrations do by themselves.
 */
const bringUpToDate = (library: Database) => runMigrations(library, databaseMigrations, workOutDerivedData);

/**
 * The column sql holds the text of each CREATE statement, so two schemas are equal only if their
 * columns also stand in the same order and are worded alike. Sorting makes the order in which
 * tables were created irrelevant.
 */
function schemaOf(library: Database) {
  return library.prepare('SELECT type, name, tbl_name, sql FROM sqlite_master ORDER BY type, name').all();
}

/**
 * The type "table" leaves out views, virtual tables and the tables behind them, so the text index
 * does not count as content. The table migrations is left out because its rows grow with every
 * run.
 */
function tablesOf(library: Database): string[] {
  return library
    .prepare<[], string>(
      `SELECT name FROM pragma_table_list WHERE schema = 'main' AND type = 'table'
       AND name NOT LIKE 'sqlite_%' AND name <> 'migrations' ORDER BY name`,
    )
    .pluck()
    .all();
}

/** Two rows in every table, each with a value in every column; the first rows refer to each other, and the second. */
function fill(library: Database): void {
  // Tables are filled in the order of their names, so a row may refer to one that is not there
  // yet. Once all are filled, both ends exist.
  library.pragma('foreign_keys = OFF');
  for (const table of tablesOf(library)) {
    const columns = library.pragma(`table_info(${table})`) as { name: string; type: string }[];
    // REPLACE lets a sample take the place of a row that a migration has already put there under
    // the same key. A list inside a template is joined with commas: columns id and path give
    // ("id","path") VALUES (?,?).
    const insert = library.prepare(
      `INSERT OR REPLACE INTO ${table} (${columns.map(({ name }) => `"${name}"`)}) VALUES (${columns.map(() => '?')})`,
    );
    for (const row of [1, 2]) insert.run(columns.map((column) => sample(column, row)));
  }
  library.pragma('foreign_keys = ON');
}

/**
 * Numbers are the row itself, which is what links the tables: in row 2 both the id of a folder and
 * the folderId of a track are 2. A varchar column path gets "path 2", and a datetime gets the
 * second of March.
 */
function sample({ name, type }: { name: string; type: string }, row: number): unknown {
  // Columns for which a value made from the name or type would not do. The tags must be JSON with
  // a title, or the text index would have nothing to take from the track; the two values of
  // fileType let survivors() tell the rows apart.
  const known: Record<string, unknown> = {
    tags: JSON.stringify({ title: `Title ${row}`, artist: [`Artist ${row}`] }),
    confidence: 'high',
    fileType: row === 1 ? 'database' : 'crate',
    isLoaded: 0,
  };
  if (name in known) return known[name];
  if (/date/i.test(type)) return `2025-03-0${row} 20:00:00.000`;
  return /char|text/i.test(type) ? `${name} ${row}` : row;
}

type Row = Record<string, unknown>;

const contentOf = (library: Database) =>
  new Map(tablesOf(library).map((table) => [table, library.prepare<[], Row>(`SELECT * FROM ${table}`).all()]));

/** What reaches today's schema: the library was begun anew once, the play history twice. */
function survivors(table: string, rows: Row[], from: number): Row[] {
  // The number is that of the last migration already run, so 23 still has 24 ahead, which empties
  // the library, and 24 has it behind. In the same way, 46 still loses its play history and 47
  // keeps it.
  if (from < 24 || (from < 47 && table === 'dj_play_history')) return [];
  // Of the two sample rows, the second is the one with "crate", so one row is expected here.
  if (from < 47 && table === 'dj_sync_state') return rows.filter(({ fileType }) => fileType === 'crate');
  // Which set a play belongs to is worked out again.
  return rows.map(({ setId, setIndex, sessionKind, ...row }) => row);
}

describe('a library of every earlier version', () => {
  const newest = open();
  bringUpToDate(newest);
  const today = schemaOf(newest);

  // The last number is left out, as a library there has no migration ahead.
  it.each(databaseMigrations.slice(0, -1).map(numberOf))('comes to today’s schema from migration %i', (from) => {
    const library = libraryAt(from);
    fill(library);
    const before = contentOf(library);

    bringUpToDate(library);

    expect(schemaOf(library)).toEqual(today);
    // Switching enforcement on again does not look at rows that are already there, so references
    // broken during the migrations show up only through this check.
    expect(library.pragma('foreign_key_check')).toEqual([]);
    const after = contentOf(library);
    // The sample rows of this table do not last: sets are worked out anew from the plays.
    before.delete('dj_sets');
    for (const [table, rows] of before) {
      const name = table === 'duplicate_ignores' ? 'duplicate_hidden' : table;
      // Columns added later may be present, but the number and order of the rows must agree. A
      // table that has vanished fails as well, even where no rows are expected, because undefined
      // does not match an empty list.
      expect(after.get(name), name).toMatchObject(survivors(name, rows, from));
    }
  });
});

it('what today’s code works out is worked out once, when the schema is the newest', () => {
  const library = libraryAt(30);
  fill(library);
  // The name needs 13 digits at its end, since runMigrations stores them as a number, here 9999.
  const column = { name: 'AddMoodToDjSets0000000009999', steps: ['ALTER TABLE dj_sets ADD COLUMN mood text'] };
  const moods: unknown[] = [];
  runMigrations(library, [...databaseMigrations, column], {
    ...workOutDerivedData,
    // Takes the place of the real function. Its query would throw if it ran before the last
    // migration had added the column mood.
    sets: (connection) => moods.push(connection.prepare('SELECT mood FROM dj_sets').all()),
  });
  // One call that found no rows: the outer list counts the calls, the inner one holds the rows.
  expect(moods).toEqual([[]]);
  // Finds both sample tracks, "Title 1" by "Artist 1" and "Title 2" by "Artist 2", if the index
  // was filled from the migrated tracks.
  const found = library.prepare("SELECT rowid FROM tracks_fts WHERE tracks_fts MATCH 'title* AND artist*'");
  expect(found.all()).toHaveLength(2);
});

interface Case {
  fact: string;
  migration: number;
  /**
   * SQL that runs on the library one migration earlier, so it has to fit the schema of that time.
   */
  before: string;
  /**
   * One statement that yields rows. It may write too, as the INSERT with RETURNING does.
   */
  see: string;
  expected: unknown[][];
}

/**
 * The values go into the SQL as they stand, so a text brings its own quotes and a missing session
 * is the word NULL.
 */
const play = (...values: unknown[]) =>
  `INSERT INTO dj_play_history (djAppId, originalFilePath, sessionId, playedAt) VALUES (1, '/a.mp3', ${values.join()});`;

// Several cases sit right at a limit. Plays at 20:00, 20:05, 20:15 and 20:26 have pauses of 5, 10
// and 11 minutes: exactly ten does not part a set, so three plays stay together and the last
// stands alone. Among the wishes, "ARTIST" gives way to "Artist", while "Ärtist" stays, as its
// first letter is outside A to Z.
it.each<Case>([
  {
    fact: 'tracks without a folder belong to the first one, whether or not it is there',
    migration: 2,
    before: "INSERT INTO tracks (filePath, tags) VALUES ('/a.mp3', '{}')",
    see: 'SELECT filePath, tags, folderId FROM tracks',
    expected: [['/a.mp3', '{}', 1]],
  },
  {
    fact: 'of the tracks with one path the oldest stays',
    migration: 9,
    before: `INSERT INTO tracks (id, filePath, folderId) VALUES (7, '/a.mp3', 1), (3, '/a.mp3', 1), (9, '/A.mp3', 1)`,
    see: 'SELECT id, filePath FROM tracks ORDER BY id',
    expected: [
      [3, '/a.mp3'],
      [9, '/A.mp3'],
    ],
  },
  {
    fact: 'rebuilding the tracks leaves the rows that refer to them',
    migration: 11,
    before: `INSERT INTO tracks (id, filePath, folderId) VALUES (7, '/a.mp3', 1);
      INSERT INTO duplicate_ignores (track1Path, track2Path, track1Id, reason) VALUES ('/a.mp3', '/b.mp3', 7, '')`,
    see: 'SELECT track1Id, isDeleted FROM duplicate_ignores JOIN tracks ON tracks.id = track1Id',
    expected: [[7, 0]],
  },
  {
    fact: 'ignored pairs are hidden ones',
    migration: 12,
    before: `INSERT INTO duplicate_scans (status, totalTracks, threshold, startedAt) VALUES ('completed', 2, 70, '');
      INSERT INTO duplicate_groups
        (scanId, confidence, confidenceScore, status, track1Path, track1Metadata, track2Path, track2Metadata)
        VALUES (1, 'high', 90, 'ignored', 'a', '{}', 'b', '{}'), (1, 'high', 90, 'pending', 'a', '{}', 'c', '{}');
      INSERT INTO duplicate_actions (groupId, action) VALUES (1, 'ignore'), (2, 'keep_both')`,
    see: 'SELECT status, action FROM duplicate_groups JOIN duplicate_actions ON groupId = duplicate_groups.id',
    expected: [
      ['hidden', 'hide'],
      ['pending', 'keep_both'],
    ],
  },
  {
    fact: 'a library that is begun anew counts from 1',
    migration: 24,
    before: "INSERT INTO folders (id, path) VALUES (70, '/music')",
    see: "INSERT INTO folders (path) VALUES ('/music') RETURNING id",
    expected: [[1]],
  },
  {
    fact: 'of the wishes that differ in the case of A to Z only, the oldest stays',
    migration: 29,
    before: `INSERT INTO wishlist_items (id, artist, title) VALUES (3, 'Artist', 'T'), (5, 'ARTIST', 't'), (9, 'Ärtist', 'T')`,
    see: 'SELECT id FROM wishlist_items ORDER BY id',
    expected: [[3], [9]],
  },
  {
    fact: 'five plays at one moment of a session were only loaded',
    migration: 41,
    before: [...'12345'].map(() => play(12, "'20:00'")).join('') + play(12, "'20:04'") + play('NULL', "'20:00'"),
    see: 'SELECT sessionId, playedAt, isLoaded, count(*) FROM dj_play_history GROUP BY 1, 2, 3 ORDER BY 3 DESC, 1',
    expected: [
      [12, '20:00', 1, 5],
      [null, '20:00', null, 1],
      [12, '20:04', null, 1],
    ],
  },
  {
    fact: 'a play is kept once, also without a session',
    migration: 42,
    before: play('NULL', "'20:00'") + play('NULL', "'20:00'") + play(1, "'20:00'"),
    see: 'SELECT id FROM dj_play_history ORDER BY id',
    expected: [[1], [3]],
  },
  {
    fact: 'a pause of more than ten minutes begins a new set',
    migration: 43,
    before: ['20:00', '20:05', '20:15', '20:26'].map((time) => play(42, `'2025-03-07 ${time}:00.000'`)).join(''),
    see: 'SELECT setId, count(*) FROM dj_play_history GROUP BY setId',
    expected: [
      ['1:42:1', 3],
      ['1:42:2', 1],
    ],
  },
  {
    fact: 'a deleted file has the title, artists and size of its track',
    migration: 60,
    before: `INSERT INTO tracks (id, filePath, isVideo, folderId, tags) VALUES
      (1, 'a', 0, 1, '{"title":"One","artist":["A","B"],"fileSize":7}'), (2, 'b', 0, 1, '{"artist":"AC/DC"}'), (3, 'c', 0, 1, NULL);
      INSERT INTO deleted_files (trackId, originalPath, deletedPath, deletionSource, deletedAt)
      VALUES (1, 'a', 'd', 'my_music', ''), (2, 'b', 'e', 'my_music', ''), (3, 'c', 'f', 'my_music', '')`,
    see: 'SELECT title, artist, fileSize FROM deleted_files ORDER BY id',
    expected: [
      ['One', '["A","B"]', 7],
      [null, '["AC/DC"]', null],
      [null, null, null],
    ],
  },
  {
    fact: 'names that stood outside a list are lists, also in what undo puts back',
    migration: 63,
    before: `INSERT INTO tracks (id, filePath, isVideo, folderId, tags) VALUES
        (1, 'a', 0, 1, '{"title":"One","artist":"AC/DC","genre":["House"],"remixer":""}'), (2, 'b', 0, 1, NULL), (3, 'c', 0, 1, '{');
      INSERT INTO metadata_change_log (trackId, filePath, field, oldValue, newValue, batchId, source) VALUES
        (1, 'a', 'genre', '"House"', '["Techno"]', '', ''), (1, 'a', 'title', '"One"', NULL, '', '')`,
    see: 'SELECT tags, NULL FROM tracks UNION ALL SELECT oldValue, newValue FROM metadata_change_log',
    expected: [
      ['{"title":"One","artist":["AC/DC"],"genre":["House"],"remixer":[]}', null],
      [null, null],
      ['{', null],
      ['["House"]', '["Techno"]'],
      ['"One"', null],
    ],
  },
  {
    fact: 'tags that nothing can read are read from their file again',
    migration: 66,
    before: `INSERT INTO tracks (id, filePath, isVideo, folderId, scannedAt, tags) VALUES
      (1, 'a', 0, 1, 'then', '{"title":"One"}'), (2, 'b', 0, 1, 'then', '{'), (3, 'c', 0, 1, 'then', NULL)`,
    see: 'SELECT scannedAt, tags FROM tracks ORDER BY id',
    expected: [
      ['then', '{"title":"One"}'],
      [null, null],
      ['then', null],
    ],
  },
  {
    fact: 'notes on sets know when these began, also those that the user took out',
    migration: 68,
    before: `${['20:00', '20:05', '20:16'].map((time) => play(42, `'2025-03-07 ${time}:00.000'`)).join('')}
      INSERT INTO set_metadata (setId, customName, kindOverride) VALUES
        ('1:42:1', 'Club', NULL), ('1:42:2', NULL, 'not_a_set'), ('1:43:1', 'Gone', NULL)`,
    see: 'SELECT setId, djAppId, startedAt, customName, kindOverride FROM set_metadata ORDER BY setId',
    expected: [
      ['1:42:1', 1, '2025-03-07 20:00:00.000', 'Club', null],
      ['1:42:2', 1, '2025-03-07 20:16:00.000', null, 'not_a_set'],
      ['1:43:1', null, null, 'Gone', null],
    ],
  },
  {
    fact: 'songs that were read are read once more, in the background',
    migration: 72,
    before: `INSERT INTO tracks (id, filePath, isVideo, folderId, scannedAt, tags) VALUES
      (1, 'a', 0, 1, 'then', '{"title":"One","sampleRate":44100}'), (2, 'b', 0, 1, NULL, NULL)`,
    see: 'SELECT scannedAt, tags FROM tracks ORDER BY id',
    expected: [
      ['then', '{"title":"One"}'],
      [null, null],
    ],
  },
  {
    fact: 'a stick that lay in the place of one of the same name does not keep it',
    migration: 73,
    before: `INSERT INTO volumes (id, mountPath, volumeName, volumeType, lastSeenAt, fileSystemId) VALUES
        (1, '/media/A', 'A', 'removable', 'then', 'other'), (2, '/media/B', 'B', 'removable', 'then', 'own');
      INSERT INTO folders (id, path, volumeId) VALUES (1, '/media/A/Music', 1), (2, '/media/B/Music', 2);
      INSERT INTO tracks (filePath, isVideo, folderId, isMissing) VALUES
        ('a', 0, 1, 1), ('b', 0, 1, 1), ('c', 0, 1, 0), ('d', 0, 2, 1), ('e', 0, 2, 0), ('f', 0, 2, 0)`,
    see: 'SELECT fileSystemId FROM volumes ORDER BY id',
    expected: [[null], ['own']],
  },
])('migration $migration: $fact', ({ migration, before, see, expected }) => {
  const library = libraryAt(migration - 1);
  // Cases may name rows that do not exist, such as a track in folder 1 of a library without
  // folders.
  library.pragma('foreign_keys = OFF');
  library.exec(before);
  library.pragma('foreign_keys = ON');
  // Stops at the migration in question, so that no later one can change the result.
  runMigrations(library, upTo(migration));
  // raw() yields each row as a list in the order of the selected columns, which is the form of the
  // expected rows.
  expect(library.prepare(see).raw().all()).toEqual(expected);
});

// A database skips a migration by its name alone, so a renamed one would run a second time on
// libraries that have it. The comparison covers the beginning of the list: new migrations can
// follow at the end, but none can be put in between.
it('released migrations keep their names, by which a library knows them', () => {
  const released = readFileSync(join(import.meta.dirname, 'released-names.txt'), 'utf8')
    .trim()
    .split('\n');
  expect(databaseMigrations.slice(0, released.length).map(({ name }) => name)).toEqual(released);
});

it('a migration that fails leaves the library as it was, and the next start tries again', () => {
  const library = libraryAt(24);
  fill(library);
  // Stands in the way of a later migration that creates a table of this name, so the run fails
  // after others have already done their work.
  library.exec('CREATE TABLE pending_file_deletions (id)');
  const before = [schemaOf(library), contentOf(library)];

  expect(() => runMigrations(library, databaseMigrations)).toThrow('pending_file_deletions already exists');

  expect([schemaOf(library), contentOf(library)]).toEqual(before);
  // Enforcement is switched on again in a finally block, hence also after a failure.
  expect(library.pragma('foreign_keys', { simple: true })).toBe(1);
  library.exec('DROP TABLE pending_file_deletions');
  // The first name is that of 25, the earliest one pending: migrations that had succeeded before
  // the failure were undone with it and are not recorded.
  expect(runMigrations(library, databaseMigrations)[0]).toBe('AddMetadataChangeLog0000000000025');
});

it('a process that ends between any two migrations leaves the library whole', () => {
  const path = newPath();
  const library = open(path);
  runMigrations(library, upTo(24));
  fill(library);
  const before = contentOf(library);
  // With so little memory, the changes reach the disk long before they are committed.
  library.pragma('cache_size = 1');
  const left: string[] = [];
  // Runs as the last step of a migration, inside the transaction that is still open, and copies
  // the files as a process that ended there would leave them.
  const leaveBehind = () => {
    const copy = newPath();
    // The log belongs to the library: without it, a copy could lack rows that were committed but
    // not yet taken into the main file.
    for (const part of ['', '-wal', '-shm']) cpSync(path + part, copy + part);
    left.push(copy);
  };

  // The new objects carry no outdates, so nothing is worked out anew and the run consists of
  // migrations alone.
  runMigrations(
    library,
    databaseMigrations.map(({ name, steps }) => ({ name, steps: [...steps, leaveBehind] })),
  );

  // The first migrations, up to 24, are already recorded and do not run again, so their added step
  // leaves no copy.
  expect(left).toHaveLength(databaseMigrations.length - upTo(24).length);
  for (const copy of left) {
    const found = open(copy);
    expect(found.pragma('integrity_check', { simple: true })).toBe('ok');
    // Changes without a commit in the log do not count when the copy is opened, however many of
    // them are on the disk.
    expect(contentOf(found)).toEqual(before);
    // Every copy still lacks all the migrations after 24, including those whose steps were through
    // when it was made.
    expect(runMigrations(found, databaseMigrations)).toHaveLength(left.length);
    found.close();
  }
});
