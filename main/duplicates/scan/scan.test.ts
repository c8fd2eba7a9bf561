/*
 * Runs scans against a test library, mostly through the same channels that the window uses, and
 * checks which tracks end up together on a card. Each test gets a fresh library with eight tracks,
 * whose file names begin with their ids, so a card can be written as a string such as 123. The
 * later tests replace the clock, the transactions or the timers to reach interrupted saves and
 * scheduled scans. The last one calls clusterDuplicates directly.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ClusterPageRequest, DuplicateScanProgress } from '../../../common/duplicates';
import { TrackRepository } from '../../library/tracks/track-repository';
import { openTestLibrary, type TestLibrary } from '../testing';
import { clusterDuplicates } from './cluster-duplicates';
import { findDuplicates } from './find-duplicates';
import { ScanRecorder } from './save-duplicates';

let library: TestLibrary;
beforeEach(async () => {
  library = await openTestLibrary();
  // Tracks 1 to 3 are one song whose tags differ in case, in a suffix to the title and in the
  // number of artists. Tracks 4 and 5 do the same with accented letters. Track 6 shares only an
  // artist with the first three, and 7 and 8 have no tags, which must not make them alike.
  const song = { artist: ['Blue Canal', 'Mira'], title: 'Harbour Lights', bpm: 120, fileSize: 1000 };
  library.addTrack('1 song.mp3', song);
  library.addTrack('2 song.flac', { ...song, title: 'HARBOUR LIGHTS [Original Mix]' });
  library.addTrack('3 song.wav', { ...song, artist: ['blue canal'] });
  library.addTrack('4 été.mp3', { artist: ['Noël'], title: 'Été' });
  library.addTrack('5 été.mp3', { artist: ['NOËL'], title: 'ÉTÉ (Live)' });
  library.addTrack('6 other.mp3', { artist: ['Blue Canal'], title: 'Harbour Nights' });
  library.addTrack('7 nameless.mp3', {});
  library.addTrack('8 nameless.mp3', {});
});
afterEach(async () => {
  // The mocks go first, so that closing the library meets the real methods again.
  vi.restoreAllMocks();
  await library.close();
});

/** The first letters of the files on each card. */
async function list(request: ClusterPageRequest = {}): Promise<string[]> {
  // The letters are sorted because the order of tracks on a card is not what these tests are
  // about. The order of the cards is kept.
  const { clusters } = await library.ask('duplicates:groups-get', request);
  return clusters.map(({ tracks }) =>
    tracks
      .map(({ metadata }) => metadata.fileName?.[0])
      .sort()
      .join(''),
  );
}

it('compares the tracks of one artist and title, and tells how far it is', async () => {
  expect(await list()).toEqual([]);
  const outcome = await library.ask('duplicates:scan-start', {});
  // Tracks 1, 2 and 3 make three pairs, 4 and 5 make one. All four comparisons lead to a pair, so
  // both numbers are 4.
  expect(outcome).toMatchObject({ success: true, groupsFound: 4, totalComparisons: 4, tracksWithFingerprints: 0 });
  expect(await list()).toEqual(['123', '45']);
  const [scan] = await library.ask('duplicates:scans-get-all');
  expect(scan).toMatchObject({ status: 'completed', totalTracks: 8, groupsFound: 4, clustersCreated: 2 });
  const progress = library.window.payloads('duplicates:scan-progress') as DuplicateScanProgress[];
  expect(progress.at(-1)).toMatchObject({ stage: 'complete', progress: 100, clustersFound: 2, duplicatesFound: 4 });
});

it('has no duplicates of tracks that have left the library', async () => {
  await library.ask('duplicates:scan-start', {});
  // No scan follows the deletion, so the list itself has to leave the tracks out. Card 123 shrinks
  // to 12, and 45 disappears because a single track is no duplicate.
  for (const id of [3, 5]) new TrackRepository(library.db).deleteTrack(id);
  expect(await list()).toEqual(['12']);
  expect((await library.ask('duplicates:groups-filter-metadata', {})).totalCount).toBe(1);
});

it('takes no file for two because its drive was once at another path', async () => {
  const { db } = library;
  const volume = `INSERT INTO volumes (id, mountPath, volumeName, volumeType, fileSystemId, isOnline, lastSeenAt)
    VALUES (?, ?, 'USB', 'removable', ?, ?, ?)`;
  // The first two paths belong to the same drive A, and only the third is another drive. All three
  // tracks have the same tags, so the file on drive A would pair with itself if both of its paths
  // counted.
  for (const [id, path, drive] of [
    [2, '/media/USB', 'A'],
    [3, '/media/USB1', 'A'],
    [4, '/media/other', 'B'],
  ] as const) {
    db.run(volume, [id, path, drive, id === 3, new Date(2026, 0, id)]);
    db.run('INSERT INTO folders (id, path, volumeId) VALUES (?, ?, ?)', [id, path, id]);
    db.run('INSERT INTO tracks (filePath, isVideo, folderId, tags) VALUES (?, 0, ?, ?)', [
      `${path}/${id} on a drive.mp3`,
      id,
      JSON.stringify({ artist: ['Someone'], title: 'On a Drive' }),
    ]);
  }
  // Volume 2 is offline throughout. In the second round volume 3 is offline too, and its track
  // must still be the one that counts; its lastSeenAt is a day later than that of volume 2.
  for (const isOnline of [true, false]) {
    db.run('UPDATE volumes SET isOnline = ? WHERE id = 3', [isOnline]);
    await library.ask('duplicates:scan-start', {});
    expect(await list()).toEqual(['123', '45', '34']);
  }
});

it('keeps what the user has decided, and forgets pairs of which a file is gone', async () => {
  await library.ask('duplicates:scan-start', {});
  const [songs, summers] = (await library.ask('duplicates:groups-get', {})).clusters;
  const [hidden = 0, ...others] = songs?.groupIds ?? [];
  await library.ask('duplicates:group-resolve', { groupId: hidden, action: 'hide' });
  library.db.run('UPDATE tracks SET isMissing = 1 WHERE id = 5');

  // Of the four pairs, the hidden one is not found again, and the one of tracks 4 and 5 lacks a
  // file, which leaves 2.
  expect(await library.ask('duplicates:scan-start', {})).toMatchObject({ groupsFound: 2 });
  expect(await list({ filters: { status: 'pending' } })).toEqual(['123']);
  // The hidden pair was not found this time, but the recorder adds settled pairs before
  // clustering, so it stays on the card with all three tracks.
  expect(await list({ filters: { status: 'hidden' } })).toEqual(['123']);
  const statusOf = async (id = 0) => (await library.ask('duplicates:group-get-by-id', id))?.status;
  expect(await Promise.all([hidden, ...others, summers?.groupIds[0]].map(statusOf))).toEqual([
    'hidden',
    'pending',
    'pending',
    'stale',
  ]);

  // The other pairs have moved to the second scan, so the first one holds only the stale pair of 4
  // and 5. The third scan deletes both, finds no row for that pair and inserts it anew.
  library.db.run('UPDATE tracks SET isMissing = 0');
  await library.ask('duplicates:scan-start', {});
  expect(await list()).toEqual(['123', '45']);
});

it('leaves the list as it is when a scan is cancelled or fails', async () => {
  await library.ask('duplicates:scan-start', {});
  // Not awaited, so that the scan is still running when the next requests arrive.
  const scan = library.ask('duplicates:scan-start', {});
  expect(await library.ask('duplicates:scan-start', {})).toMatchObject({
    success: false,
    error: 'Scan already in progress',
  });
  expect(await library.ask('duplicates:scan-status')).toEqual({ isScanning: true });
  await library.ask('duplicates:scan-cancel');
  expect(await scan).toMatchObject({ success: false, error: 'The scan was cancelled.' });
  // The cancelled scan's row is withdrawn, so only the first scan is left.
  expect(await library.ask('duplicates:scans-get-all')).toHaveLength(1);
  expect(library.window.payloads('duplicates:scan-progress').at(-1)).toMatchObject({ stage: 'stopped' });

  // Makes reading the hidden pairs fail, which happens before anything is saved. Unlike a
  // cancelled scan, a failed one keeps its row, with the message in it.
  library.db.run('ALTER TABLE duplicate_hidden RENAME TO elsewhere');
  const error = 'no such table: duplicate_hidden';
  expect(await library.ask('duplicates:scan-start', {})).toMatchObject({ success: false, error });
  expect((await library.ask('duplicates:scans-get-all'))[0]).toMatchObject({ status: 'failed', errorMessage: error });
  expect(await list()).toEqual(['123', '45']);
});

it('misses no pair, wherever the process ends while a scan is being saved', async () => {
  await library.ask('duplicates:scan-start', {});
  const { db } = library;
  // Each row is written for itself.
  let now = 0;
  // Each look at the clock moves it on by 20 milliseconds.
  vi.spyOn(performance, 'now').mockImplementation(() => (now += 20));
  // Taken before the method is mocked, so that the mock can still carry out real transactions.
  const transaction = db.transaction.bind(db);
  // Each round lets one more transaction through before the rest fail, starting with none, until a
  // save gets to its end. A round starts from whatever the one before left behind, so half-saved
  // states are scanned over as well.
  for (let rest = 0, isSaved = false; !isSaved; rest += 1) {
    let left = rest;
    vi.spyOn(db, 'transaction').mockImplementation((work) => {
      if (left === 0) throw new Error('The process ended');
      left -= 1;
      return transaction(work);
    });
    const { scanId } = library.services.scans.begin({});
    isSaved = await new ScanRecorder(db, scanId)
      .save(findDuplicates(db, {}, () => {}).pairs, () => {})
      .then(
        () => true,
        () => false,
      );
    const { clusters } = await library.ask('duplicates:groups-get', {});
    const shown = new Set(clusters.flatMap(({ tracks }) => tracks.map(({ trackId }) => trackId)));
    // Tracks 1 to 5 are those with a duplicate, and each must be on some card after each break.
    expect([...shown].sort(), `after ${rest} steps`).toEqual([1, 2, 3, 4, 5]);
  }
});

it('scans by itself when the last scan is old, and after other work', async () => {
  const { db, services } = library;
  const scan = vi.spyOn(services.scanner, 'scan');
  db.run('UPDATE tracks SET scannedAt = NULL WHERE id = 1');
  await services.schedule.performAutoScan();
  expect(scan, 'before all tracks are read').toHaveBeenCalledTimes(0);
  // With all tracks read the first call scans. The second does not, because the last scan has only
  // just completed.
  db.run("UPDATE tracks SET scannedAt = datetime('now')");
  await services.schedule.performAutoScan();
  await services.schedule.performAutoScan();
  expect(scan).toHaveBeenCalledTimes(1);
  // Twelve hours after the timer that had begun it. One track waits to be read until its drive is back.
  db.run("UPDATE duplicate_scans SET completedAt = datetime('now', '-718 minutes')");
  db.run(`INSERT INTO volumes (id, mountPath, volumeName, volumeType, isOnline, lastSeenAt)
    VALUES (9, '/gig', 'USB', 'removable', 0, 0)`);
  db.run("INSERT INTO folders (id, path, volumeId) VALUES (9, '/gig/music', 9)");
  // This track has no scannedAt, but its volume is offline, so it must not hold the scan back as
  // track 1 did above.
  db.run("INSERT INTO tracks (filePath, folderId, isVideo) VALUES ('/gig/music/new.mp3', 9, 0)");
  await services.schedule.performAutoScan();
  expect(scan).toHaveBeenCalledTimes(2);

  vi.useFakeTimers();
  // Three triggers in a row start one scan at once, which makes 3 calls in all. A minute later
  // just one more has followed for the rest.
  for (const reason of ['metadata-scan-complete', 'post-fingerprint', 'metadata-scan-complete'])
    await services.schedule.triggerDuplicateScan(reason);
  expect(scan).toHaveBeenCalledTimes(3);
  vi.advanceTimersByTime(60_000);
  expect(scan).toHaveBeenCalledTimes(4);
  // Restoring the mocks does not bring back the real timers, so it is done here.
  vi.useRealTimers();
});

it('joins pairs that share a track', () => {
  const pair = (id: number, track1Path: string, track2Path: string, confidence: 'high' | 'low' = 'low') => ({
    id,
    track1Path,
    track2Path,
    track1Metadata: { title: track1Path },
    track2Metadata: { title: track2Path },
    confidence,
    confidenceScore: 80,
  });
  // Pair 4 links two clusters that exist already, AB and CD. They are of equal size, so the one of
  // its first track takes in the other: its pairs become 1, then 3, then 4, and it inherits high
  // from pair 3. XY shares no track and stays low, so it comes last.
  const pairs = [pair(1, 'A', 'B'), pair(2, 'X', 'Y'), pair(3, 'C', 'D', 'high'), pair(4, 'B', 'C')];
  const clusters = clusterDuplicates(pairs);
  expect(
    clusters.map(({ paths, confidence, pairs }) => [paths.join(''), confidence, pairs.map(({ id }) => id)]),
  ).toEqual([
    ['ABCD', 'high', [1, 3, 4]],
    ['XY', 'low', [2]],
  ]);
});
