/*
 * Follows the data source from before it is built to a library in use. The errors for asking too
 * early must be tested first, since `destroy` closes the data source of the process but leaves it
 * in place. The tests of the open library share one database, and later ones meet the rows that
 * earlier ones left.
 */
import { integer, sqliteTable } from 'drizzle-orm/sqlite-core';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { installTestShell } from '../../platform/testing';
import { AppDataSource, configureDatabasePerformance, type DataSource, initializeDatabase } from './data-source';
import { folders, tracks } from './tables/library';
import { forgottenTracksState } from './tables/set-history';
import { openTestDatabase } from './testing';

it('tells what asks for the library too early how far the start has come', () => {
  const shell = installTestShell();
  shell.process.isReady = false;
  // Reading the property is enough to fail: the proxy throws before there is a method to call.
  expect(() => AppDataSource.query).toThrow(/^Database not initialized\. .* Current app state: not ready$/);
  shell.process.isReady = true;
  expect(() => AppDataSource.query).toThrow(/Current app state: ready$/);
});

it('builds the data source once, and sets its connection up when it is open', () => {
  const built = initializeDatabase();
  expect(initializeDatabase()).toBe(built);
  // Being built is not enough: the settings need an open connection.
  expect(configureDatabasePerformance).toThrow('Cannot configure database: not initialized');
  built.open();
  configureDatabasePerformance();
  const settings = ['journal_mode', 'busy_timeout', 'synchronous', 'cache_size', 'foreign_keys'];
  // `synchronous` answers 1 for NORMAL, and a negative `cache_size` counts KiB: 49152 / 1024 = 48
  // MB. `foreign_keys` comes from `openConnection`, not from the list of settings.
  expect(settings.map((name) => built.handle.pragma(name, { simple: true }))).toEqual(['wal', 5000, 1, -49152, 1]);
  built.destroy();
});

describe('an open library', () => {
  let library: DataSource & { close(): void };
  beforeAll(() => {
    library = openTestDatabase();
  });
  afterAll(() => library.close());

  it('keeps values in the forms that every version of the library reads', () => {
    const evening = new Date('2025-03-07T20:04:05.123Z');
    library.orm.insert(folders).values({ id: 1, path: '/music' }).run();
    const track = { filePath: '/music/a.mp3', isVideo: false, folderId: 1, tags: { title: 'A' }, scannedAt: evening };
    library.orm.insert(tracks).values(track).run();
    library.orm.insert(forgottenTracksState).values({ trackId: 1, snoozedUntil: evening }).run();

    // `query` binds the date in the form with a space and false as 0, so the WHERE clause finds
    // the row. The last column is 1 only when `createdAt` has the form that SQLite's `datetime`
    // gives, without a T or a fraction.
    expect(
      library.query(
        `SELECT isVideo, tags, scannedAt, snoozedUntil, createdAt = datetime(createdAt) AS isClockForm
       FROM tracks JOIN forgotten_tracks_state ON trackId = id WHERE scannedAt = ? AND isMissing = ?`,
        [evening, false],
      ),
    ).toEqual([
      {
        isVideo: 0,
        tags: '{"title":"A"}',
        scannedAt: '2025-03-07 20:04:05.123',
        snoozedUntil: '2025-03-07T20:04:05.123Z',
        isClockForm: 1,
      },
    ]);
    // Either form must read back as the same moment.
    for (const text of ['2025-03-07 20:04:05.123', '2025-03-07T20:04:05.123Z']) {
      library.run('UPDATE tracks SET scannedAt = ?', [text]);
      expect(library.orm.select().from(tracks).get()).toMatchObject(track);
    }
    // Text without a fraction or a zone still counts as UTC, not as local time.
    library.run("UPDATE tracks SET scannedAt = '2025-03-07 20:04:05'");
    expect(library.orm.select().from(tracks).get()?.scannedAt).toEqual(new Date('2025-03-07T20:04:05Z'));
  });

  it('commits all of a transaction or nothing, and one within another can fail alone', () => {
    const add = (path: string) => library.run('INSERT INTO folders (path) VALUES (?)', [path]);
    const fail = () => {
      add('/lost');
      throw new Error('no');
    };
    // The inner failure rolls back to its savepoint, so `/lost` goes and `/kept` stays. `expect`
    // catches the error inside the outer work, which therefore commits.
    library.transaction(() => {
      add('/kept');
      expect(() => library.transaction(fail)).toThrow('no');
    });
    expect(() => library.transaction(fail)).toThrow('no');
    expect(library.query("SELECT path FROM folders WHERE path <> '/music'")).toEqual([{ path: '/kept' }]);
  });

  it('fails when a row cannot be stored, also where that is asked for the row', () => {
    // A drive gets full at the same moment at which these keys are compared.
    library.run('CREATE TABLE songs (folderId integer PRIMARY KEY REFERENCES folders DEFERRABLE INITIALLY DEFERRED)');
    const songs = sqliteTable('songs', { folderId: integer() });
    // The deferred key is checked when the statement finishes. A `get` that stopped at the first
    // row would hide the failure, so the connection's own one reads to the end.
    const add = () => library.orm.insert(songs).values({ folderId: 99 }).returning().get();
    expect(add).toThrow('FOREIGN KEY constraint failed');
  });
});
