/*
 * Drives the track handlers through a test shell, as the window would, against a test database, a
 * temporary music folder and a query worker opened on the same database file. The set-up in
 * beforeAll stores three tracks that the tests share, and each test reads or changes them through
 * requests. The order of the tests matters: the colour test clears a reading time, the deletion
 * test removes the third track, and the big-library test adds 30000 rows. File reading, marker
 * writing and deletion from disk are replaced by small fakes, so no real tags are needed.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { installTestShell, type TestShell } from '../../../platform/testing';
import { openTestDatabase } from '../../database/testing';
import { DatabaseWorkerService } from '../../database/worker/database-worker-service';
import { setAuthenticated } from '../../shell/requests';
import { FolderRepository } from '../folders/folder-repository';
import { FolderScanner } from '../scan/folder-scan';
import { LibraryScan } from '../scan/library-scan';
import { MetadataScanner } from '../scan/metadata-scanner';
import type { FileReading } from '../tags/file-reading';
import { volumes } from '../volumes/testing';
import { openablePath } from './openable-path';
import { setupTrackHandlers } from './track-handlers';
import { TrackMatching } from './track-matching';
import { TrackRecords } from './track-records';
import { TrackRepository } from './track-repository';
import { createWindowedThrottle } from './windowed-throttle';

let shell: TestShell;
let database: ReturnType<typeof openTestDatabase>;
let root: string;
/** On a drive that is not there. */
const away = resolve('/x/away');
/**
 * The quotation marks and the percent sign mean something in JSON and in LIKE patterns, so the
 * path has to come back unharmed. The file is never created, which makes it the missing one.
 */
const songAway = join(away, '"b" %.mp3');
let ids: number[];
/**
 * What the fake tag reader answers. It is looked up at each call, so a test sets it just before it
 * asks for a rescan.
 */
let reading: FileReading;
const worker = DatabaseWorkerService.getInstance();
const writeBackMarkers = vi.fn();
/**
 * Leaves the row in the library, so a track "deleted from disk" here can still be deleted by a
 * later request.
 */
const softDelete = vi.fn(async (id: number) => ({ success: id > 0 }));

beforeAll(async () => {
  shell = installTestShell();
  database = openTestDatabase();
  await worker.initialize(database.path);
  root = mkdtempSync(join(tmpdir(), 'harbenlow-handlers-'));
  mkdirSync(join(root, 'music'));
  // The second name has several dots in a row without being a step to the parent folder. Both
  // files are empty but exist, which the file manager test needs.
  for (const name of ['a.mp3', 'Wait....mp3']) writeFileSync(join(root, 'music', name), '');

  database.run(
    "INSERT INTO volumes (id, mountPath, volumeName, volumeType, isOnline, lastSeenAt) VALUES (1, ?, 'x', 'removable', 0, 'now')",
    [dirname(away)],
  );
  // Folder 3 stays without tracks until the last listing test, so it stands for the count of zero.
  database.run('INSERT INTO folders (id, path, volumeId) VALUES (1, ?, NULL), (2, ?, 1), (3, ?, NULL)', [
    join(root, 'music'),
    away,
    '/empty',
  ]);
  const tracks = new TrackRepository();
  const add = (path: string, folder: number) => tracks.addTrack(path, folder)?.id ?? 0;
  // Index 0 is the fully described track, index 1 has never been read, and index 2 lies on the
  // offline volume.
  ids = [add(join(root, 'music', 'a.mp3'), 1), add(join(root, 'music', 'Wait....mp3'), 1), add(songAway, 2)];
  tracks.updateTrackTags(ids[0] ?? 0, { title: 'Überfahrt', artist: ['Band'], genre: ['house', 'Techno'] });
  tracks.updateTrackTags(ids[2] ?? 0, { title: 'B', genre: ['Deep House', '100%'] });
  // Fixed times let the whole record be compared. They are stored without a zone and come out as
  // UTC.
  database.run(
    "UPDATE tracks SET scannedAt = '2025-03-07 20:04:05.123', createdAt = '2025-01-01 10:00:00' WHERE id = ?",
    [ids[0] ?? 0],
  );
  database.run("INSERT INTO dj_apps (id, slug, name) VALUES (1, 'serato', 'S'), (2, 'virtualdj', 'V')");
  // Cue points in two programs, two crates, plays of two kinds and a change that was taken back.
  database.run(
    `INSERT INTO dj_track_data (id, trackId, djAppId, trackColor)
    SELECT row_number() OVER (ORDER BY slug), ?, id, '#000000' FROM dj_apps WHERE slug IN ('serato', 'virtualdj')`,
    [ids[0] ?? 0],
  );
  // Rows are numbered by slug, so 1 belongs to serato and 2 to virtualdj: two cue points for the
  // first, one for the second.
  database.run('INSERT INTO dj_cue_points (djTrackDataId, "index", positionMs) VALUES (1, 0, 1), (1, 1, 2), (2, 0, 1)');
  database.run('INSERT INTO dj_loops (djTrackDataId, "index", startMs, endMs) VALUES (1, 0, 1, 2)');
  database.run("INSERT INTO dj_crates (id, djAppId, name, path) SELECT id, id, 'C', 'C' FROM dj_apps WHERE id <= 2");
  database.run('INSERT INTO dj_crate_tracks (crateId, trackId) SELECT id, ? FROM dj_crates', [ids[0] ?? 0]);
  // The latest play is a "prep" and must not count as a gig. Of the two gigs the one in February
  // wins, and its fraction of a second is dropped.
  for (const [playedAt, kind] of [
    ['2025-02-01 22:00:01.9', 'gig'],
    ['2025-01-01 22:00:00', 'gig'],
    ['2025-03-01 22:00:00', 'prep'],
  ])
    database.run(
      'INSERT INTO dj_play_history (djAppId, trackId, originalFilePath, playedAt, sessionKind) VALUES (1, ?, ?, ?, ?)',
      [ids[0] ?? 0, 'a', playedAt ?? '', kind ?? ''],
    );

  const later = { writeBackMarkers };
  const metadataScanner = new MetadataScanner({ tracks, tagReaders: { read: async () => reading }, volumes, later });
  const folders = new FolderRepository(tracks);
  const folderScanner = new FolderScanner(tracks, volumes.drives);
  setupTrackHandlers({
    tracks,
    trackRecords: new TrackRecords(database, worker),
    trackMatching: new TrackMatching(worker),
    metadataScanner,
    libraryScan: new LibraryScan({ folders, tracks, folderScanner, metadataScanner, later }),
    deletion: { fileDeleter: { softDelete } as never },
    volumes: { detection: { forgetDrives() {} } },
    later,
  });
  setAuthenticated(true);
});
afterAll(async () => {
  await worker.close();
  database.close();
  rmSync(root, { recursive: true });
});

/**
 * An index without a track gives 0, an id that no track has.
 */
const id = (index: number) => ids[index] ?? 0;

describe('the tracks as the window gets them', () => {
  it('carry what the other parts of the library know of them', async () => {
    const list = await shell.invoke('track:getAll', { djAppSlug: 'serato' });
    // The order is that of the paths, with capitals first: "Wait....mp3" comes before "a.mp3".
    expect(list.map((track) => track.id)).toEqual([id(1), id(0), id(2)]);
    // Asked for serato, the record counts two cue points and one loop of that program, while the
    // crate count of 2 takes in both programs.
    expect(list[1]).toEqual({
      id: id(0),
      filePath: join(root, 'music', 'a.mp3'),
      isVideo: false,
      folderId: 1,
      scannedAt: '2025-03-07T20:04:05.123Z',
      isMissing: false,
      isVolumeOffline: false,
      cueCount: 2,
      loopCount: 1,
      crateCount: 2,
      lastPlayedAtGig: '2025-02-01T22:00:01.000Z',
      createdAt: '2025-01-01T10:00:00.000Z',
      metadataUpdatedAt: null,
      tags: { title: 'Überfahrt', artist: ['Band'], genre: ['house', 'Techno'] },
    });
    expect(list[2]).toMatchObject({ filePath: songAway, isVolumeOffline: true, cueCount: 0 });
    // A track that was never read has null for its tags, not an empty object.
    expect(list[0]).toMatchObject({ scannedAt: null, tags: null });
  });

  it('can be asked for in pages, by folder, genre and name', async () => {
    const idsOf = (list: { id: number }[]) => list.map((track) => track.id);
    // The whole order is 1, 0, 2, so skipping one and taking one leaves index 0.
    expect(idsOf(await shell.invoke('track:getAll', { limit: 1, offset: 1 }))).toEqual([id(0)]);
    // Without a program no cue points are counted, although three are stored for this track.
    expect((await shell.invoke('track:getAll', {}))[1]?.cueCount).toBe(0);
    expect(idsOf(await shell.invoke('track:getByFolder', 1))).toEqual([id(1), id(0)]);
    // Case is ignored but the genre must match as a whole: "Deep House" of the third track is not
    // found.
    expect(idsOf(await shell.invoke('track:getByGenre', 'House'))).toEqual([id(0)]);
    expect(idsOf(await shell.invoke('track:getByGenre', '100%'))).toEqual([id(2)]);
    // Taken as a pattern, this would find every genre.
    expect(idsOf(await shell.invoke('track:getByGenre', '%'))).toEqual([]);
    // Accents and case are ignored, so "Uberfahrt" finds "Überfahrt".
    expect(idsOf(await shell.invoke('track:match', { artist: 'band', title: 'Uberfahrt' }))).toEqual([id(0)]);
    expect(await shell.invoke('track:match', { bpm: 120 })).toEqual([]);
    expect(await shell.invoke('track:getById', 999)).toBeNull();
  });

  it('are not said to be none when they cannot be read', async () => {
    // Fails a single call; later tests reach the real worker again.
    vi.spyOn(worker, 'queryJson').mockRejectedValueOnce(new Error('disk I/O error'));
    await expect(shell.invoke('track:getAll', {})).rejects.toThrow('disk I/O error');
  });

  it('are counted', async () => {
    // The second track has no reading time yet, hence two of three.
    expect(await shell.invoke('track:getCount')).toEqual({ total: 3, scanned: 2 });
    // The answer keeps the order of the ids asked for, and an empty folder still gets its entry.
    expect(await shell.invoke('track:getCountByFoldersBulk', [3, 1])).toEqual([
      { folderId: 3, count: 0, lastUpdated: null },
      { folderId: 1, count: 2, lastUpdated: '2025-03-07T20:04:05.123Z' },
    ]);
  });
});

describe('a single track', () => {
  it('takes a colour, also into Serato, and loses it again', async () => {
    expect((await shell.invoke('track:setColor', id(0), '#ABCDEF'))?.tags?.color).toBe('#ABCDEF');
    expect(
      database.query(
        "SELECT trackColor FROM dj_track_data WHERE djAppId = (SELECT id FROM dj_apps WHERE slug = 'serato')",
      ),
    ).toEqual([{ trackColor: '#ABCDEF' }]);
    // A colour must be a hash sign and six hex digits. This one is refused before anything is
    // stored.
    expect(await shell.invoke('track:setColor', id(0), 'red')).toBeNull();
    database.run('UPDATE tracks SET scannedAt = NULL WHERE id = ?', [id(0)]);
    // Leaving out the colour removes the key from the tags.
    const colorless = await shell.invoke('track:setColor', id(0));
    expect(colorless?.tags).not.toHaveProperty('color');
    // Its file still waits to be read.
    expect(colorless?.scannedAt).toBeNull();
    // Once for the colour set and once for its removal; the refused one never gets that far.
    expect(writeBackMarkers).toHaveBeenCalledTimes(2);
  });

  it('is read again on demand, or says why not', async () => {
    reading = { state: 'read', fileModifiedAt: new Date(), tags: { title: 'New' } };
    expect((await shell.invoke('track:rescanTags', id(1))).tags).toEqual({ title: 'New' });
    reading = { state: 'unreadable', tags: {}, error: 'damaged' };
    await expect(shell.invoke('track:rescanTags', id(1))).rejects.toThrow(`Failed to rescan tags for track ${id(1)}`);
    await expect(shell.invoke('track:rescanTags', 999)).rejects.toThrow('Track with ID 999 not found');
    // After the failed reading the earlier title stays, but the track counts as unread again.
    expect(await shell.invoke('track:getById', id(1))).toMatchObject({ scannedAt: null, tags: { title: 'New' } });
  });

  it('is shown in the file manager, unless it is gone or none of the user’s', async () => {
    const dotted = join(root, 'music', 'Wait....mp3');
    expect(await shell.invoke('track:openInExplorer', dotted, id(1))).toBe(true);
    expect(await shell.invoke('track:openInExplorer', songAway, id(2))).toBe(false);
    // The failed attempt to show the file has also marked its track as missing.
    expect((await shell.invoke('track:getById', id(2)))?.isMissing).toBe(true);
    // Each platform needs a path that is absolute there and lies in a folder on the blocked list.
    const ofSystem = process.platform === 'win32' ? 'C:\\Windows\\System32\\a.dll' : '/etc/passwd';
    expect(await shell.invoke('track:openInExplorer', ofSystem)).toBe(false);
    expect(openablePath('/music/../etc/passwd')).toBeUndefined();
    // It begins with the same letters as /proc but is another folder, so whole folder names must
    // be compared.
    expect(openablePath('/processed/a.mp3')).toBe(resolve('/processed/a.mp3'));
  });

  it('goes to the Deleted folder, or out of the library alone', async () => {
    expect(await shell.invoke('track:deleteFromDisk', id(2))).toBe(true);
    expect(softDelete).toHaveBeenCalledWith(id(2), 'my_music');
    expect(await shell.invoke('track:delete', id(2))).toBe(true);
    // The track is gone by now, so there is nothing left to delete.
    expect(await shell.invoke('track:delete', id(2))).toBe(false);
  });
});

it('lists a big library whole and in its order, although several threads work on it', async () => {
  // As 30011 is prime, the 30000 names are all different, and they come in a jumbled order: 7919,
  // 15838, 23757, then 1665. Insertion order can therefore not pass for path order.
  database.run(`INSERT INTO tracks (filePath, isVideo, folderId)
    WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < 30000)
    SELECT '/big/' || (i * 7919 % 30011) || '.mp3', 0, 3 FROM n`);
  const paths = (await shell.invoke('track:getAll', {})).map(({ filePath }) => filePath);
  // One plain query gives the order to compare with. The track deleted above must be in neither
  // list.
  const stored = database.query<{ filePath: string }>(
    'SELECT filePath FROM tracks WHERE isDeleted = 0 ORDER BY filePath',
  );
  expect(paths).toEqual(stored.map(({ filePath }) => filePath));
});

it('logs the first failures of a minute, and then every fiftieth', () => {
  const throttle = createWindowedThrottle(60_000);
  // The index serves as the time in milliseconds, so all 100 calls fall into one window.
  const logged = Array.from({ length: 100 }, (_, index) => throttle(index)).filter(({ log }) => log);
  // Counts 1 to 20 are logged, then 50 and 100. Dropping the first 18 leaves these four.
  expect(logged.map(({ count }) => count).slice(18)).toEqual([19, 20, 50, 100]);
  // Once the minute is over, counting starts at 1 again.
  expect(throttle(60_001)).toEqual({ log: true, count: 1 });
});
