/*
 * Runs the readers of tracks and playlists, and the search for a library, against real files in a
 * temporary folder. Each reading test builds a small SQLite database from SQL, then opens it by
 * its path as the program would, so schema detection, parsing and closing are covered together.
 * The databases hold broken rows beside good ones, to show that one bad record does not cost the
 * others. The search needs only empty files in the right places, under a home folder made for each
 * case.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, normalize } from 'node:path';
import Database from 'better-sqlite3';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { placesOn } from '../testing';
import { findDatabases } from './find-library';
import { DjayProDatabaseReader } from './library-reader';
import { DjayProPlaylistReader } from './playlist-reader';

/**
 * Shared by all tests and removed with everything in it at the end, so a connection left open
 * could get in the way of that.
 */
let folder: string;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-djay-'));
});
afterAll(() => rmSync(folder, { recursive: true }));

/**
 * Used for a .m4a file, so no MP3 correction applies: 12.5 s comes out as 12 500 ms.
 */
const CUES = JSON.stringify([{ time: 12.5 }]);
/** Without columns for titles and albums. */
const CORE_DATA = `
  CREATE TABLE ZTRACK (Z_PK INTEGER PRIMARY KEY, zlocation, ZGENRE, ZBPM, ZLASTPLAYED, ZPLAYCOUNT, ZUSERDATA);
  INSERT INTO ZTRACK VALUES
    (1, 'file:///Users/a/One%20%231.m4a', 'House', 126.5, 0, 3, CAST('${CUES}' AS BLOB)),
    (2, '/Users/a/..two.mp3', 'Techno', 'fast', NULL, NULL, zeroblob(10485761)),
    (3, '/Users/a/../b.mp3', NULL, NULL, NULL, NULL, NULL),
    (5, X'00FF', NULL, NULL, NULL, NULL, NULL),
    (6, '', NULL, NULL, NULL, NULL, NULL);
  CREATE TABLE ZPLAYLIST (Z_PK INTEGER PRIMARY KEY, ZUUID, ZNAME, ZPARENT);
  INSERT INTO ZPLAYLIST VALUES
    (1, 'zulu', 'Zulu', NULL), (2, NULL, 'Deep', 1), (3, 'x', NULL, NULL), (4, 'y', 'Below none', 3),
    (5, 'c', 'Circle', 6), (6, 'd', 'Round', 5);
  CREATE TABLE Z_1TRACKS (Z_1PLAYLISTS, Z_2TRACKS);
  INSERT INTO Z_1TRACKS VALUES (2, 2), (2, 1), (2, 2), (2, 99), (1, 1);`;

/**
 * The connection is returned open, and the test has to close it. While it is open, it plays the
 * part of a running djay.
 */
function makeLibrary(name: string, sql: string): { path: string; connection: Database.Database } {
  const path = join(folder, name, 'MediaLibrary.db');
  // Fails if the folder exists, so each test needs a name of its own.
  mkdirSync(dirname(path));
  const connection = new Database(path);
  // New changes go into a second file beside the database until they are moved over, which happens
  // at the latest when the last connection closes normally.
  connection.pragma('journal_mode = WAL');
  connection.exec(sql);
  return { path, connection };
}

async function read(path: string) {
  const reader = new DjayProDatabaseReader(path);
  // Comes first, as the playlists are read through the reader's own connection and schema.
  await reader.open();
  try {
    const tracks = await reader.readTracks();
    const location = { path, type: 'standard', basePath: dirname(path) } as const;
    const playlists = await new DjayProPlaylistReader(reader.connection, reader.schema, location).readAllPlaylists();
    return { tracks, playlists };
  } finally {
    // Closes the file even when reading fails, so that the test can still overwrite or remove it.
    reader.close();
  }
}

describe('a library with a table for each kind of record', () => {
  it('gives its tracks and playlists', async () => {
    const { path, connection } = makeLibrary('tables', CORE_DATA);
    connection.close();
    const { tracks, playlists } = await read(path);
    // Two of five rows remain. A path that climbs with '/../', one that is a blob and an empty one
    // are left out, while '..two.mp3' is an ordinary name. In row 2 the tempo 'fast' is dropped,
    // and the preset is one byte over the limit, which costs the markers but not the track. A last
    // play of 0 is the beginning of 2001, not a missing date.
    expect(tracks).toMatchObject([
      {
        zUuid: 'djay-1',
        filePath: normalize('/Users/a/One #1.m4a'),
        title: undefined,
        genre: 'House',
        bpm: 126.5,
        playCount: 3,
        lastPlayed: new Date('2001-01-01T00:00:00Z'),
        cuePoints: [{ index: 0, positionMs: 12_500 }],
      },
      {
        zUuid: 'djay-2',
        filePath: normalize('/Users/a/..two.mp3'),
        genre: 'Techno',
        bpm: undefined,
        cuePoints: [],
        loops: [],
      },
    ]);
    // Playlist 3 has no name and is left out, so its child 'Below none' moves to the top. 'Circle'
    // and 'Round' are each other's parent, and their paths stop after one step instead of running
    // on for ever. 'Deep' keeps its order and the track that is in it twice, but loses the unknown
    // track 99. Its missing identifier is made from its key, 2.
    expect(playlists.map(({ path, parentPath, uuid, trackUuids }) => [path, parentPath, uuid, trackUuids])).toEqual([
      ['Below none', null, 'y', []],
      ['Circle/Round', 'Circle', 'd', []],
      ['Round/Circle', 'Round', 'c', []],
      ['Zulu', null, 'zulu', ['djay-1']],
      ['Zulu/Deep', 'Zulu', 'djay-pl-2', ['djay-2', 'djay-1', 'djay-2']],
    ]);
  });

  it('is left as it is, and read with its latest changes while djay runs', async () => {
    const { path, connection } = makeLibrary('untouched', CORE_DATA);
    const files = () => readdirSync(dirname(path)).map((name) => [name, statSync(join(dirname(path), name)).mtimeMs]);
    // Written while the connection stays open, so the row may still be in the second file only.
    // The reader must find it there: two good tracks and this one make three.
    connection.exec("INSERT INTO ZTRACK (Z_PK, zlocation) VALUES (7, '/Users/a/new.mp3')");
    expect((await read(path)).tracks).toHaveLength(3);
    connection.close();
    // Taken after closing, because closing itself changes the files. From here on only the reader
    // could.
    const before = files();
    expect((await read(path)).tracks).toHaveLength(3);
    // Neither a new file beside the database nor a changed time is allowed.
    expect(files()).toEqual(before);
  });

  it('gives what is left of it when some of its bytes are rubbish', async () => {
    const { path, connection } = makeLibrary(
      'half',
      'CREATE TABLE ZTRACK (Z_PK INTEGER PRIMARY KEY, ZLOCATION, ZUSERDATA)',
    );
    // The 100 bytes for each row spread the table over many pages, so that the damage hits some
    // rows and spares others.
    const add = connection.prepare('INSERT INTO ZTRACK VALUES (?, ?, zeroblob(100))');
    for (let track = 1; track <= 1000; track++) add.run(track, `/Users/a/${track}.mp3`);
    // Moves all rows into the main file; otherwise the damage below would miss those still in the
    // second one.
    connection.close();
    const bytes = readFileSync(path);
    // Overwrites the second half. The header and the table definitions stand at the beginning and
    // survive, so the library still opens and reading fails midway.
    writeFileSync(path, bytes.fill(0xee, bytes.length / 2));
    const { tracks } = await read(path);
    // The limits are wide, as the exact number depends on how SQLite lays out its pages. Some
    // tracks must survive, but not all of them.
    expect(tracks.length).toBeGreaterThan(100);
    expect(tracks.length).toBeLessThan(1000);
  });

  it('is refused when it is none', async () => {
    const { path, connection } = makeLibrary('other', 'CREATE TABLE songs (path)');
    connection.close();
    // A sound database whose tables are unknown is refused with their names in the message.
    await expect(read(path)).rejects.toThrow('Unknown djay Pro database format. Tables: songs...');
    // SQLite itself refuses this one, because the file does not begin with its header.
    writeFileSync(path, 'This is no database, whatever its name says.');
    await expect(read(path)).rejects.toThrow('file is not a database');
  });
});

it('reads a library with all records in one table', async () => {
  const { path, connection } = makeLibrary(
    'records',
    `CREATE TABLE database2 (rowid INTEGER PRIMARY KEY, collection, key, data, metadata);
     INSERT INTO database2 (collection, key, data) VALUES
       ('mediaItems', 'm', CAST('{"path": "/Users/a/item.mp3"}' AS BLOB)),
       ('localMediaItemLocations', 'a', CAST('TSAFfile:///Users/a/My%20Song.mp3' AS BLOB)),
       ('localMediaItemLocations', 'b', CAST('TSAF' AS BLOB)),
       ('localMediaItemLocations', 'c', NULL),
       ('localMediaItemLocations', '', CAST('{"path": "/Users/a/b.mp3", "cues": [1]}' AS BLOB));`,
  );
  connection.close();
  const { tracks, playlists } = await read(path);
  // Two of five records become tracks. The one under 'mediaItems' is not listed, and 'b' and 'c'
  // have no path. The empty key is replaced by one made from the row number, 5, and the cue 1 is
  // dropped as it is no record.
  expect(tracks).toMatchObject([
    { zUuid: 'a', filePath: normalize('/Users/a/My Song.mp3'), isAnalyzed: false, cuePoints: [], loops: [] },
    { zUuid: 'djay-5', filePath: normalize('/Users/a/b.mp3'), cuePoints: [], loops: [] },
  ]);
  expect(playlists).toEqual([]);
});

describe('the search for a library', () => {
  const store = 'Library/Containers/com.algoriddim.djay-setlist-mac/Data/Library/Application Support/Algoriddim';
  // Reported as 'standard' all the same; of these cases only the container on macOS gives
  // 'appstore'.
  const fromStore = 'AppData/Local/Packages/59BEBC1A.djayPro_e3tqh/LocalCache/Local/Algoriddim/djay';
  it.each([
    { platform: 'darwin', files: [`${store}/medialibrary.db`], found: { type: 'appstore', basePath: store } },
    {
      platform: 'darwin',
      files: [
        `${store}/medialibrary.db`,
        'Music/djay/medialibrary.db',
        'Music/djay/djay Media Library.djayMediaLibrary/medialibrary.db',
      ],
      found: { type: 'standard', basePath: 'Music/djay/djay Media Library.djayMediaLibrary' },
    },
    { platform: 'win32', files: [`${fromStore}/medialibrary.db`], found: { type: 'standard', basePath: fromStore } },
    { platform: 'linux', files: ['Music/djay/medialibrary.db'], found: undefined },
  ] as const)('on $platform among $files.length', async ({ platform, files, found }) => {
    // A new home for each case, so that files of an earlier one are not found.
    const home = mkdtempSync(join(folder, 'home-'));
    for (const file of files) {
      mkdirSync(dirname(join(home, file)), { recursive: true });
      // Empty files are enough, as the search goes by place and name.
      writeFileSync(join(home, file), '');
    }
    const places = placesOn(platform, home, { localApplicationData: join(home, 'AppData', 'Local') });
    const expected = found && { ...found, basePath: join(home, found.basePath) };
    // The length of the list counts too: with three candidates on macOS just the one in the
    // library folder may come back, and on Linux none, though a file is there.
    expect(await findDatabases(places)).toMatchObject(expected ? [expected] : []);
  });
});
