/*
 * Plays the plugging, removal and exchange of equally named sticks against a test database, and
 * reads back where the library's paths have gone. The tests share the database and the two
 * services, which are made anew before each one, and the list `mounted`. `mount` replaces that
 * list and waits for one detection pass. `addFolder` then stores rows under whatever volume is
 * found at the path, so it comes after a `mount`. `pathsOf` reads a drive's paths by its file
 * system id, to be compared with `filesBelow`.
 */
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { installTestShell } from '../../../platform/testing';
import { openTestDatabase } from '../../database/testing';
import { Drives } from './drives';
import type { DetectedVolume } from './mounted-volumes';
import { VolumeDetectionService } from './volume-detection-service';
import { VolumeRepository } from './volume-repository';

/**
 * Has no id and is part of each `mount`: the count of online volumes includes it, and the query
 * for a stick's row leaves out '/'.
 */
const system: DetectedVolume = { mountPath: '/', volumeName: '/', volumeType: 'local' };
/** Where the system mounts the first of two drives that are named alike, and the second. */
const PLACES: Partial<Record<NodeJS.Platform, [string, string]>> = {
  win32: ['E:\\', 'W:\\'],
  darwin: ['/Volumes/UNTITLED', '/Volumes/UNTITLED 1'],
};
/**
 * On Linux and macOS the second path begins with the first. A comparison of starts without a
 * separator would take '/media/ann/UNTITLED1' for something inside '/media/ann/UNTITLED'.
 */
const [PLACE, OTHER_PLACE] = PLACES[process.platform] ?? ['/media/ann/UNTITLED', '/media/ann/UNTITLED1'];
/**
 * Name and type are the same for all sticks, so at one path only the id can tell two of them
 * apart.
 */
const stick = (fileSystemId: string | undefined, mountPath = PLACE): DetectedVolume => {
  return { mountPath, volumeName: 'UNTITLED', volumeType: 'removable', fileSystemId };
};

let library: ReturnType<typeof openTestDatabase>;
/**
 * Both services read the variable anew at each look, so a new list reaches them without making
 * them again.
 */
let mounted: DetectedVolume[];
let detection: VolumeDetectionService;
let drives: Drives;

beforeEach(() => {
  installTestShell();
  library = openTestDatabase();
  const volumes = new VolumeRepository();
  detection = new VolumeDetectionService(volumes, async () => mounted);
  drives = new Drives(volumes, async () => mounted);
});
afterEach(() => library.close());

/**
 * The list is complete: a stick that is not named here has been removed, and `mount()` leaves just
 * the system's drive.
 */
async function mount(...volumes: DetectedVolume[]): Promise<void> {
  mounted = [system, ...volumes];
  await detection.checkVolumesNow();
}

/** A folder of the drive that is mounted there, with one song, and a second one that was deleted. */
async function addFolder(path: string): Promise<void> {
  // More than a lookup: it can hand a known folder over to the stick that is there now, as the
  // test of a folder that is added again shows.
  const volume = await detection.findVolumeOf(path);
  library.run('INSERT INTO folders (path, volumeId) VALUES (?, ?)', [path, volume?.id ?? null]);
  library.run(
    `INSERT INTO tracks (filePath, isVideo, folderId, tags, scannedAt)
    SELECT ?, 0, id, '{}', createdAt FROM folders WHERE path = ?`,
    [join(path, 'song.mp3'), path],
  );
  // The deleted copy lies near the top of the drive and not below `path`, so `path` has to be
  // within PLACE. The one id goes into both drive columns of the deletion.
  const places = [
    join(path, 'deleted.mp3'),
    join(PLACE, 'Harbenlow', 'Deleted', 'x.mp3'),
    volume?.fileSystemId ?? null,
  ];
  library.run(
    `INSERT INTO deleted_files
      (trackId, originalPath, deletedPath, fileSystemId, deletedFileSystemId, deletionSource, deletedAt)
    VALUES (1, ?, ?, ?, ?, 'my_music', 'now')`,
    [...places, places[2] ?? null],
  );
}

/** The paths of all that belongs to a drive. */
const pathsOf = (fileSystemId: string) =>
  library
    .query<{ path: string }>(
      `WITH drive AS (SELECT ? AS id)
      SELECT filePath AS path FROM tracks JOIN folders f ON f.id = folderId JOIN volumes v ON v.id = volumeId, drive
      WHERE fileSystemId = drive.id AND substr(filePath, 1, length(mountPath)) = mountPath
      UNION ALL SELECT originalPath FROM deleted_files JOIN drive ON drive.id = fileSystemId
      UNION ALL SELECT deletedPath FROM deleted_files JOIN drive ON drive.id = deletedFileSystemId`,
      [fileSystemId],
    )
    .map(({ path }) => path);
/**
 * In the order of the three parts of the query in `pathsOf`, because `toEqual` compares by
 * position.
 */
const filesBelow = (place: string, folder: string) => [
  join(place, folder, 'song.mp3'),
  join(place, folder, 'deleted.mp3'),
  join(place, 'Harbenlow', 'Deleted', 'x.mp3'),
];

test('a stick that is named like another counts as away at its place, until it is back', async () => {
  await mount(stick('A'));
  await addFolder(join(PLACE, 'Music'));
  for (const [there, isReplaced] of [
    [stick('A'), false],
    [stick('B'), true],
    // Nothing tells that it is another one.
    [stick(undefined), false],
    [stick('A'), false],
  ] as const) {
    // For one look the place is empty, so each round is a stick that arrives.
    await mount();
    await mount(there);
    expect(await drives.isReplaced(join(PLACE, 'Music', 'song.mp3'))).toBe(isReplaced);
    // It is noted of songs that are deleted now.
    const holder = await drives.findHolder(join(PLACE, 'Music', 'song.mp3'));
    // Rounds with A and with B both expect 'A', since B does not count as holder of what is known
    // of A. The stick without an id expects undefined.
    expect(holder?.fileSystemId).toBe(there.fileSystemId && 'A');
    const [row] = library.query<{ isOnline: number }>("SELECT isOnline FROM volumes WHERE mountPath <> '/'");
    expect(row?.isOnline).toBe(isReplaced ? 0 : 1);
  }
});

test('a stick brings its folders, songs and deletions to the path where it is, and two exchange theirs', async () => {
  await mount(stick('A'));
  await addFolder(join(PLACE, 'Music'));
  // Nothing in the library lies at OTHER_PLACE yet, so no other paths have to make room.
  await mount(stick('A', OTHER_PLACE));
  expect(pathsOf('A')).toEqual(filesBelow(OTHER_PLACE, 'Music'));

  await mount(stick('B'), stick('A', OTHER_PLACE));
  await addFolder(join(PLACE, 'Music'));
  // B is not mounted now, and still its paths have to leave PLACE: they get the path that A has
  // just left.
  await mount(stick('A'));
  expect(pathsOf('A')).toEqual(filesBelow(PLACE, 'Music'));
  expect(pathsOf('B')).toEqual(filesBelow(OTHER_PLACE, 'Music'));
  // Both drives change places at once.
  await mount(stick('A', OTHER_PLACE), stick('B'));
  expect([pathsOf('A'), pathsOf('B')]).toEqual([filesBelow(OTHER_PLACE, 'Music'), filesBelow(PLACE, 'Music')]);
  // The system's drive, A and B: the exchanges leave no further volume behind that counts as
  // online.
  expect(library.query('SELECT * FROM volumes WHERE isOnline = 1')).toHaveLength(3);
});

/** These columns follow the deletions, hold the paths of programs' logs, or the names of crates. */
const STAYING = [
  'pending_file_deletions.originalPath',
  'pending_file_deletions.deletedPath',
  'dj_play_history.originalFilePath',
  'dj_crates.path',
  'volumes.mountPath',
];

// The columns come from the schema itself. A new table with a path column fails here until
// `PATH_COLUMNS` or `DELETION_COLUMNS` moves it, or `STAYING` names it.
test('each path in the library moves with its stick, whatever table holds it', async () => {
  await mount(stick('A'));
  await addFolder(join(PLACE, 'Music'));
  // LIKE ignores the case of ASCII letters in SQLite, so '%path' finds `path` as well as
  // `filePath`.
  const columns = library.query<{ table: string; column: string }>(
    `SELECT tables.name AS "table", columns.name AS "column"
    FROM sqlite_master AS tables JOIN pragma_table_info(tables.name) AS columns
    WHERE tables.type = 'table' AND (columns.name LIKE '%path' OR columns.name LIKE '%crateFile')`,
  );
  const moving = columns.filter(({ table, column }) => !STAYING.includes(`${table}.${column}`));
  // The filler rows refer to rows that do not exist, and their texts are not among the values that
  // a CHECK may ask for.
  library.handle.pragma('foreign_keys = OFF');
  library.handle.pragma('ignore_check_constraints = ON');
  for (const { table, column } of moving) fillRow(table, column, join(PLACE, `${table} ${column}`));
  await mount(stick('A', OTHER_PLACE));
  const left = moving.filter(({ table, column }) => {
    const paths = library.query<{ path: string | null }>(`SELECT ${column} AS path FROM ${table}`);
    // `join` with a blank and `trim` give PLACE with exactly one separator at its end, also for a
    // root such as 'E:\'. Without it, paths that were moved rightly to '/media/ann/UNTITLED1'
    // would count as left behind.
    return paths.some(({ path }) => path?.startsWith(join(PLACE, ' ').trim()));
  });
  expect(left).toEqual([]);
});

/** A row of its own for one path. What else the table needs is nothing in particular. */
function fillRow(table: string, column: string, path: string): void {
  // Quoted, because NOTNULL is also an operator in SQLite. Columns with a default and primary keys
  // are left to the database.
  const needed = library.query<{ name: string; type: string }>(
    `SELECT name, type FROM pragma_table_info(?) WHERE "notnull" AND dflt_value IS NULL AND NOT pk AND name <> ?`,
    [table, column],
  );
  // An array in a template is joined by commas, which makes both the list of columns and that of
  // the placeholders: three names give '?,?,?'.
  const names = [column, ...needed.map(({ name }) => `"${name}"`)];
  // The text contains the name of the column under test, so two rows for two columns of one table
  // differ. It does not begin with PLACE, so it is never counted as a path left behind.
  const values = [path, ...needed.map(({ name, type }) => (/int|real/i.test(type) ? 1 : `${column} ${name}`))];
  library.run(`INSERT INTO ${table} (${names}) VALUES (${names.map(() => '?')})`, values);
}

test('a stick that moves meets nothing of what was once known of its new path', async () => {
  await mount(stick('A'));
  await addFolder(join(PLACE, 'Music'));
  library.run("INSERT INTO dj_apps (slug, name) VALUES ('serato', 'Serato')");
  const read = `INSERT INTO dj_sync_state (djAppId, filePath, fileType, lastModifiedAt, lastSyncedAt)
    SELECT id, ?, 'database', '', '' FROM dj_apps WHERE slug = 'serato'`;
  // The second row stands for what was known of the new path before. It makes `holdsAny` true, so
  // the two rows have to change places.
  for (const place of [PLACE, OTHER_PLACE]) library.run(read, [join(place, '_Serato_', 'database V2')]);
  await mount(stick('A', OTHER_PLACE));
  expect(pathsOf('A')).toEqual(filesBelow(OTHER_PLACE, 'Music'));
  const states = library.query<{ filePath: string }>('SELECT filePath FROM dj_sync_state ORDER BY id');
  // Sorted by id, the stick's own row comes first and is now at OTHER_PLACE; the older knowledge
  // has gone to PLACE.
  expect(states.map(({ filePath }) => filePath.startsWith(OTHER_PLACE))).toEqual([true, false]);
});

test('a stick that came together with the one whose place it has gets folders of its own', async () => {
  await mount(stick('A'));
  await addFolder(join(PLACE, 'Music'));
  // B appears in the same look in which A is found elsewhere, so A's rows must have left PLACE
  // before the same folder is added for B.
  await mount(stick('B'), stick('A', OTHER_PLACE));
  await addFolder(join(PLACE, 'Music'));
  expect([pathsOf('A'), pathsOf('B')]).toEqual([filesBelow(OTHER_PLACE, 'Music'), filesBelow(PLACE, 'Music')]);
});

test('a stick that has exchanged its place with one with folders is there for its own first folder', async () => {
  await mount(stick('A'), stick('B', OTHER_PLACE));
  await addFolder(join(PLACE, 'Music'));
  await mount(stick('B'), stick('A', OTHER_PLACE));
  // B has no folder yet, and 'Sets' is not in the library: the answer rests on the volumes alone.
  expect(await detection.findVolumeOf(join(PLACE, 'Sets'))).toMatchObject({ fileSystemId: 'B', isOnline: true });
});

test('a folder belongs to its own stick also where another one without folders was known before', async () => {
  await mount(stick('A'), stick('C', OTHER_PLACE));
  await addFolder(join(PLACE, 'Music'));
  await mount();
  await mount(stick('B'));
  // A arrives where C was last known. C has no folders, but its volume must not get in the way of
  // those of A and B.
  await mount(stick('B'), stick('A', OTHER_PLACE));
  await addFolder(join(PLACE, 'Sets'));
  await mount(stick('B'), stick('A', OTHER_PLACE), stick('C', `${PLACE}-3`));
  // `pathsOf` goes through the folder's volume, so a folder that was filed under another stick
  // would be missing here.
  expect(pathsOf('B')[0]).toBe(join(PLACE, 'Sets', 'song.mp3'));
});

test('a stick that tells only at the second look which one it is counts as that one from then on', async () => {
  await mount(stick('A'));
  await addFolder(join(PLACE, 'Music'));
  const isOnline = () => library.query("SELECT isOnline FROM volumes WHERE fileSystemId = 'A'")[0]?.isOnline;
  await mount();
  await mount(stick(undefined));
  // No empty look lies between this and the one before: it is the same stick, which now tells that
  // it is B. Until then it could pass for A.
  await mount(stick('B'));
  expect(isOnline()).toBe(0);
  await mount();
  await mount(stick(undefined, OTHER_PLACE));
  await mount(stick('A', OTHER_PLACE));
  expect([isOnline(), pathsOf('A')]).toEqual([1, filesBelow(OTHER_PLACE, 'Music')]);
});

test('one file system that is mounted twice stays at both paths', async () => {
  await mount(stick('A'), stick('A', '/mnt/a'));
  await addFolder(join(PLACE, 'Music'));
  // The second path changes while the first stays. An id that is seen at a new path is no move as
  // long as the drive is still at its old one.
  await mount(stick('A'), stick('A', '/mnt/b'));
  expect(pathsOf('A')[0]).toBe(join(PLACE, 'Music', 'song.mp3'));
});

test('a folder that is added again belongs to the stick that is there; all else waits for the other one', async () => {
  await mount(stick('A'));
  await addFolder(join(PLACE, 'Music'));
  await addFolder(join(PLACE, 'Sets'));
  library.run(`INSERT INTO metadata_change_log (trackId, filePath, field, newValue, batchId, source, fileWriteStatus)
    SELECT id, filePath, 'title', '"Mine"', 'batch', 'manual', 'pending' FROM tracks`);
  await mount(stick('B'));
  // Asking for the folder's volume is what hands 'Music' over to B; no row is inserted for it.
  const volume = await detection.findVolumeOf(join(PLACE, 'Music'));
  expect(volume).toMatchObject({ fileSystemId: 'B', isOnline: true });
  // Just the song: the deletions from this folder stay with A, which had the files.
  expect(pathsOf('B')).toEqual([join(PLACE, 'Music', 'song.mp3')]);
  // Nothing is mounted at OTHER_PLACE in this test. A is away, and its remaining paths wait there
  // so that PLACE is free for B.
  expect(pathsOf('A')[0]).toBe(join(OTHER_PLACE, 'Sets', 'song.mp3'));
  const edits = library.query('SELECT fileWriteStatus FROM metadata_change_log ORDER BY trackId');
  // The first edit was meant for the song on A, and its path now leads to a file on B, so it must
  // not be written. The one in 'Sets' waits for A.
  expect(edits).toEqual([{ fileWriteStatus: 'skipped' }, { fileWriteStatus: 'pending' }]);

  await mount(stick('A'));
  expect(pathsOf('A')[0]).toBe(join(PLACE, 'Sets', 'song.mp3'));
  expect(pathsOf('B')).toEqual([join(OTHER_PLACE, 'Music', 'song.mp3')]);
});
