/*
 * Runs whole library scans over three folders with two songs each, with real folder and metadata
 * scanners; only the reading of tags and the work that follows a scan are mocks. A scan first
 * looks for files in the folders, then reads the tags of unread tracks, and at last calls `later`.
 * The tests step in by replacing `scanFolder` or `read` on the objects that the scan uses.
 * `startLibraryScan` gives true for a scan that was completed and false for one that was refused
 * or stopped. How often `read` was called tells which songs were read.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { LibraryScanProgress } from '../../../common/library';
import { installTestShell, type TestWindow } from '../../../platform/testing';
import { openTestDatabase } from '../../database/testing';
import { jobs } from '../../jobs';
import { FolderRepository } from '../folders/folder-repository';
import type { FileReading } from '../tags/file-reading';
import { emptyLibrary } from '../tracks/library-reset';
import { TrackRepository } from '../tracks/track-repository';
import { volumes } from '../volumes/testing';
import { FolderScanner } from './folder-scan';
import { LibraryScan } from './library-scan';
import { MetadataScanner } from './metadata-scanner';

let database: ReturnType<typeof openTestDatabase>;
let root: string;
let window: TestWindow;
let tracks: TrackRepository;
let folderScanner: FolderScanner;
let metadataScanner: MetadataScanner;
let scan: LibraryScan;
const later = { followScan: vi.fn() };
const read = vi.fn<(file: { filePath: string }) => Promise<FileReading>>();

beforeEach(async () => {
  window = (await installTestShell().windows.create({ width: 900, height: 700 })) as TestWindow;
  database = openTestDatabase();
  root = mkdtempSync(join(tmpdir(), 'harbenlow-library-'));
  // Folder `a` gets id 1, `b` 2 and `c` 3. The tests name folders by these numbers.
  for (const [index, name] of ['a', 'b', 'c'].entries()) {
    mkdirSync(join(root, name));
    for (const song of ['1.mp3', '2.mp3']) writeFileSync(join(root, name, song), '');
    database.run('INSERT INTO folders (id, path) VALUES (?, ?)', [index + 1, join(root, name)]);
  }
  // Clearing forgets the calls but keeps the implementations, so `read` gets its usual answer back
  // below. Otherwise the slow or failing one of an earlier test would stay.
  vi.clearAllMocks();
  read.mockImplementation(async () => ({ state: 'read', fileModifiedAt: new Date(), tags: { title: 'T' } }));
  tracks = new TrackRepository();
  folderScanner = new FolderScanner(tracks, volumes.drives);
  metadataScanner = new MetadataScanner({ tracks, tagReaders: { read }, volumes, later });
  scan = new LibraryScan({ folders: new FolderRepository(tracks), tracks, folderScanner, metadataScanner, later });
});
afterEach(() => {
  database.close();
  rmSync(root, { recursive: true });
});

const records = () => window.payloads('library:scanProgress') as LibraryScanProgress[];
/** Does something once, when the scan comes to a folder. */
function whenScanning(name: string, act: () => void): void {
  // The real method is taken before the spy replaces it; otherwise the mock would call itself
  // without end.
  const scanFolder = folderScanner.scanFolder.bind(folderScanner);
  vi.spyOn(folderScanner, 'scanFolder').mockImplementation((id, path, options) => {
    // The scan is started before `act` runs and is not awaited, so `act` meets it under way.
    const result = scanFolder(id, path, options);
    if (path.endsWith(name)) act();
    return result;
  });
}

it('finds all files, reads their tags and tells the window how far it is', async () => {
  expect(await scan.startLibraryScan()).toBe(true);
  expect(tracks.getTrackCounts()).toEqual({ total: 6, scanned: 6 });
  expect(scan.status).toMatchObject({
    phase: 'complete',
    scanning: false,
    scannedFolders: 3,
    tracksFound: 6,
    overallProgress: 100,
  });
  expect(records().map(({ phase }) => phase)).toEqual(expect.arrayContaining(['folders', 'metadata', 'complete']));
  const percents = records().map(({ overallProgress }) => overallProgress);
  // Progress may stand still but never go back: the sorted copy must equal the list as it was
  // sent.
  expect(percents).toEqual(percents.toSorted((one, other) => one - other));
  expect(later.followScan).toHaveBeenCalledExactlyOnceWith('library');
});

it('reads only what is new, unless all is to be read again', async () => {
  // An empty list stands for all folders.
  await scan.startLibraryScan([], { skipPostScanTriggers: true });
  read.mockClear();
  await scan.startLibraryScan([], { skipPostScanTriggers: true });
  expect(read).not.toHaveBeenCalled();
  // Only folder 2 is read again, so two of the six songs.
  await scan.startLibraryScan([2], { forceRescan: true, skipPostScanTriggers: true });
  expect(read).toHaveBeenCalledTimes(2);
  expect(later.followScan).not.toHaveBeenCalled();
});

it('reads the songs of a new folder once, also when their tags are there before it has looked for files', async () => {
  const scanFolder = folderScanner.scanFolder.bind(folderScanner);
  // Stores the two songs of `a` unread, before the library scan begins.
  await scanFolder(1, join(root, 'a'));
  // The pause keeps the reading going while the library scan starts.
  read.mockImplementation(async () => {
    await pause(20);
    return { state: 'read', fileModifiedAt: new Date(), tags: {} };
  });
  const reading = metadataScanner.startScanning();
  // The folder scan does not return before the other reading is over. When the library scan gets
  // to the tags, they are there already.
  vi.spyOn(folderScanner, 'scanFolder').mockImplementation(async (...folder) => {
    const [result] = await Promise.all([scanFolder(...folder), reading]);
    return result;
  });
  await scan.startLibraryScan([1], { forceRescan: true });
  // Once for each song. Reading them again because of `forceRescan` would make it four.
  expect(read).toHaveBeenCalledTimes(2);
});

it('refuses a second scan while one runs', async () => {
  // Not awaited: the scan has to count as active as soon as it is called.
  const first = scan.startLibraryScan();
  expect(scan.isLibraryScanningActive()).toBe(true);
  expect(await scan.startLibraryScan()).toBe(false);
  // The refused call must not disturb the first one, which still runs to its end.
  expect(await first).toBe(true);
});

it.each([
  ['the folders', () => whenScanning('b', () => scan.stopLibraryScan())],
  [
    'the tags',
    () =>
      read.mockImplementation(async () => {
        // Stops from within the first reading, when the folders are done.
        scan.stopLibraryScan();
        return { state: 'unreachable' };
      }),
  ],
])('stops among %s', async (_place, stop) => {
  // Only prepares the stop. It takes effect once the scan below comes to that place.
  stop();
  expect(await scan.startLibraryScan()).toBe(false);
  expect(scan.status).toMatchObject({ phase: 'idle', scanning: false });
  expect(later.followScan).not.toHaveBeenCalled();
  expect(scan.isLibraryScanningActive()).toBe(false);
});

it('goes on without a folder that is removed, before or while it is scanned', async () => {
  const removals: Promise<void>[] = [];
  // Deletes the row while scans of this folder are stopped and new ones are held back.
  const remove = (id: number) =>
    folderScanner.whileStopped(id, async () => void database.run('DELETE FROM folders WHERE id = ?', [id]));
  // Folder 1 has just begun and folder 2 is removed along with it. Only `c` is left to count in
  // the totals.
  whenScanning('a', () => removals.push(remove(1), remove(2)));
  expect(await scan.startLibraryScan()).toBe(true);
  // The removals must be over before the database is closed.
  await Promise.all(removals);
  expect(scan.status).toMatchObject({ totalFolders: 1, scannedFolders: 1 });
});

it('names the folders that failed and scans the others', async () => {
  rmSync(join(root, 'b'), { recursive: true });
  expect(await scan.startLibraryScan()).toBe(true);
  // The error names the folder, and the scan still counts as complete.
  expect(scan.status.errors).toEqual([
    expect.stringContaining(`Error scanning ${join(root, 'b')}: Folder does not exist`),
  ]);
  expect(tracks.getTrackCounts().total).toBe(4);
});

it('keeps what it knows of a folder that is not there when all is read again', async () => {
  await scan.startLibraryScan([], { skipPostScanTriggers: true });
  rmSync(join(root, 'b'), { recursive: true });
  expect(await scan.startLibraryScan([], { forceRescan: true })).toBe(true);
  // `forceRescan` may not mark the songs of `b` as unread: with the folder gone, nothing could
  // read them again.
  expect(database.query('SELECT id FROM tracks WHERE scannedAt IS NULL')).toEqual([]);
});

it('leaves drives that are away alone', async () => {
  await scan.startLibraryScan([], { skipPostScanTriggers: true });
  // A volume that is not online. Folder 2 is put on it below, and its files are removed as if the
  // drive were unplugged.
  database.run(
    "INSERT INTO volumes (id, mountPath, volumeName, volumeType, isOnline, lastSeenAt) VALUES (1, '/x', 'x', 'removable', 0, 'now')",
  );
  database.run('UPDATE folders SET volumeId = 1 WHERE id = 2');
  rmSync(join(root, 'b'), { recursive: true });
  read.mockClear();
  expect(await scan.startLibraryScan([], { forceRescan: true })).toBe(true);
  // The songs of `a` and `c`. Those of `b` are neither read nor, as the next check shows, marked
  // as missing or unread.
  expect(read).toHaveBeenCalledTimes(4);
  expect(database.query('SELECT id FROM tracks WHERE isMissing = 1 OR scannedAt IS NULL')).toEqual([]);
});

it('is stopped and kept still while the library is emptied', async () => {
  database.run("INSERT INTO dj_apps (id, slug, name, config) VALUES (7, 'serato', 'Serato DJ', '{}')");
  const running = scan.startLibraryScan();
  // Stops the running scan and holds off new ones until the work is done, so nothing adds tracks
  // while the tables are emptied.
  await jobs.whileStopped(async () => {
    expect(await scan.startLibraryScan()).toBe(false);
    emptyLibrary(database);
  });
  scan.reset();
  // The scan that was stopped gives false, and the count below shows that it has left no tracks
  // behind.
  expect(await running).toBe(false);
  expect(tracks.getTrackCounts().total).toBe(0);
  database.run('INSERT INTO folders (path) VALUES (?)', [join(root, 'a')]);
  // Numbering starts again at 1 after the emptying, for the new folder as well as for its first
  // track.
  expect(tracks.addTrack(join(root, 'a', '1.mp3'), 1)).toMatchObject({ id: 1 });
  // The user's notes on sets are kept under this number.
  expect(database.query('SELECT id FROM dj_apps')).toEqual([{ id: 7 }]);
  // Foreign keys must be in force once the library has been emptied.
  expect(database.handle.pragma('foreign_keys', { simple: true })).toBe(1);
  expect(scan.status).toMatchObject({ phase: 'idle', tracksFound: 0 });
  // The stop ends with the work: a later scan runs as usual.
  expect(await scan.startLibraryScan()).toBe(true);
});
