/*
 * Asks for the figures through the handlers that setupHomeHandlers registers, with real SQL on a
 * test database. All tests share that database and build on each other: the first needs it empty,
 * the second fills it, and the third changes the dates of those tracks. A new track in an early
 * test therefore changes the numbers of later ones.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { openTestHistory, type TestHistory } from '../set-history/testing';
import { setupHomeHandlers } from './home-handlers';
import { formatBytes, getTimeRangeDate } from './library-analytics';

let history: TestHistory;
beforeAll(async () => {
  history = await openTestHistory();
  setupHomeHandlers(history.worker);
});
// Only one test fakes the date. Done here, it is undone also when that test fails.
afterEach(() => vi.useRealTimers());
afterAll(() => history.close());

test('an empty library has no figures, and no failure', async () => {
  expect(await history.ask('analytics:get-key-distribution')).toEqual([]);
  expect(await history.ask('analytics:get-video-audio-ratio')).toMatchObject({ total: 0, audioPercentage: 0 });
  // Matches the whole object: an empty library has no fingerprint fields at all, not even with
  // zeros.
  expect(await history.ask('analytics:get-library-health')).toEqual({
    missingBpm: 0,
    missingGenre: 0,
    invalidGenres: 0,
    lowQualityFiles: 0,
    missingCues: 0,
    setReadyTracks: 0,
    totalTracks: 0,
    setReadyPercentage: 0,
    totalStorageBytes: 0,
    totalStorageFormatted: '0 B',
  });
});

test('figures of ten tracks', async () => {
  // "Deep House" stands here twice on purpose: sub-genres are counted by entry, not by track.
  const ready = { bpm: 129.9, key: 'Am', year: 2019, genre: ['House', 'Deep House', 'Deep House'] };
  const tracks: (object | null)[] = [
    { ...ready, duration: 90_000, bitrate: 191, fileSize: 1024 },
    { ...ready, bpm: 130, key: ' 8A ', year: 1969, duration: 61.5, bitrate: 192, fileSize: 512 },
    { ...ready, bpm: 140, key: '8a', year: 2031, genre: ['2000'] },
    { bpm: 89.9, key: 'A Minor', genre: ['-'] },
    { bpm: 0, key: ' ', year: 0, genre: ['[Promo] House'] },
    { genre: ['Хаус'] },
    { genre: [] },
    { genre: ['80s', 'Pop'] },
    null,
  ];
  // Ids follow the order of the list, from 1. The last one, track 9, has no tags at all.
  for (const [index, tags] of tracks.entries()) history.addTrack(index + 1, tags);
  history.addTrack(10, { ...ready, genre: ['Missing'] });
  // Track 10 must show in no figure, though it has a key, a genre and a cue point. Nine tracks are
  // left.
  history.db.run('UPDATE tracks SET isDeleted = 1 WHERE id = 10');
  // A track whose file is missing still counts.
  history.db.run('UPDATE tracks SET isMissing = 1 WHERE id = 1');
  // Tracks 3 and 4 have no format: their last dot stands in a folder's name or begins the file's
  // name. Seven of the nine remain for the formats.
  history.db.run("UPDATE tracks SET filePath = '/music.live/3' WHERE id = 3");
  history.db.run("UPDATE tracks SET filePath = '/music/.mp3' WHERE id = 4");
  history.db.run("UPDATE tracks SET filePath = '/music/5.x.FLAC', isVideo = 1 WHERE id = 5");
  // Cue points of tracks 1 and 10. Two on track 1 count once and the deleted track not at all,
  // which leaves 8 of 9 without cues.
  history.db.run('INSERT INTO dj_track_data (id, trackId, djAppId) VALUES (1, 1, 1), (2, 10, 1)');
  history.db.run(
    'INSERT INTO dj_cue_points (djTrackDataId, "index", positionMs) VALUES (1, 0, 0), (1, 1, 9), (2, 0, 0)',
  );
  const ninth = (count: number) => expect.closeTo((count / 9) * 100);

  expect(await history.ask('analytics:get-total-tracks')).toBe(9);
  // "Am", " 8A " and "A Minor" come together as 8A. The small "8a" is no known way to write a key
  // and stays an entry of its own.
  expect(await history.ask('analytics:get-key-distribution')).toEqual([
    { key: '8A', count: 3, percentage: ninth(3) },
    { key: '8a', count: 1, percentage: ninth(1) },
  ]);
  expect(await history.ask('analytics:get-missing-keys-stats')).toMatchObject({ missing: 5, total: 9 });
  // Two tracks with two entries each make 4 of 2, hence 200 percent.
  expect((await history.ask('analytics:get-genre-breakdown')).slice(0, 2)).toEqual([
    { name: 'House', count: 2, percentage: ninth(2), subgenres: [{ name: 'Deep House', count: 4, percentage: 200 }] },
    { name: '-', count: 1, percentage: ninth(1) },
  ]);
  expect(await history.ask('analytics:get-video-audio-ratio')).toMatchObject({ video: 1, audio: 8, total: 9 });
  // 129.9 falls below 130, and 130 begins the next range. A tempo of 0 is in none.
  const tempos = await history.ask('analytics:get-bpm-distribution');
  expect(tempos.map(({ range, count }) => [range, count])).toEqual([
    ['80-90', 1],
    ['120-130', 1],
    ['130-140', 1],
    ['140-150', 1],
  ]);
  const formats = await history.ask('analytics:get-file-format-breakdown');
  expect(formats.map(({ format, count }) => [format, count])).toEqual([
    ['MP3', 6],
    ['FLAC', 1],
  ]);
  // Track 9 lacks a tempo and genre but is not counted for them, as it has no tags. The invalid
  // genres are "2000", "-" and "[Promo] House"; Cyrillic letters count as letters.
  expect(await history.ask('analytics:get-library-health')).toEqual({
    missingBpm: 4,
    missingGenre: 1,
    invalidGenres: 3,
    lowQualityFiles: 1,
    missingCues: 8,
    setReadyTracks: 3,
    totalTracks: 9,
    setReadyPercentage: ninth(3),
    totalStorageBytes: 1536,
    totalStorageFormatted: '1.5 KB',
    fingerprintedTracks: 0,
    fingerprintCoverage: 0,
    fingerprintFailed: 0,
  });
  // 90,000 and 61.5 seconds are a day, an hour, a minute and 1.5 seconds.
  expect(await history.ask('analytics:get-library-duration')).toEqual({
    totalSeconds: 90_061.5,
    totalDays: 1,
    remainderHours: 1,
    remainderMinutes: 1,
    tracksWithDuration: 2,
    missingDuration: 7,
    totalTracks: 9,
  });
  // Unlike in the health figures, the track without tags is among those that lack a tempo: 5, not
  // 4.
  expect(await history.ask('analytics:get-energy-distribution')).toEqual({
    high: 1,
    medium: 2,
    low: 1,
    missingBpm: 5,
    totalTracks: 9,
  });
  const { eras, missingYear } = await history.ask('analytics:get-era-breakdown');
  expect(eras.map(({ decade, percentage }) => [decade, Math.round(percentage)])).toEqual([
    ['2020s', 33],
    ['2010s', 33],
    ['Pre-1970s', 33],
  ]);
  expect(missingYear).toBe(6);
});

test('what is new since a day of the calendar', async () => {
  history.db.run("UPDATE tracks SET createdAt = '2020-01-01 00:00:00'");
  // Tracks 1, 2 and 8 have four genres between them: House, Deep House, 80s and Pop.
  history.db.run("UPDATE tracks SET createdAt = datetime('now', '-5 days') WHERE id IN (1, 2, 8)");
  const additions = { newFolders: 1, missingDateAdded: 0 };
  expect(await history.ask('analytics:get-newest-additions', '7d')).toEqual({
    ...additions,
    newTracks: 3,
    newGenres: 4,
    timeRange: '7d',
  });
  const allTime = await history.ask('analytics:get-newest-additions', 'all');
  expect(allTime).toEqual({ ...additions, newTracks: 9, newGenres: 8, timeRange: 'all' });

  // Comes after the queries, as SQLite reads its own clock for the dates above.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2025, 7, 31, 18) });
  // There is no 31 February: it runs over to 3 March in a year of 28 days.
  expect(getTimeRangeDate('6m')).toEqual(new Date(2025, 2, 3, 18));
  expect(getTimeRangeDate('30d')).toEqual(new Date(2025, 7, 1, 18));
  expect(getTimeRangeDate('ever')).toBeNull();
});

test.each([
  [500, '500.0 B'],
  [1023, '1023.0 B'],
  [1024, '1.0 KB'],
  [1.5 * 1024 ** 3, '1.5 GB'],
  [2048 * 1024 ** 4, '2048.0 TB'],
])('%i bytes are %s', (bytes, text) => {
  expect(formatBytes(bytes)).toBe(text);
});

test('duplicates that were decided on, or whose file was deleted, are not counted', async () => {
  const { db } = history;
  for (const id of [101, 102, 103]) history.addTrack(id, null);
  db.run('UPDATE tracks SET isDeleted = 1 WHERE id = 102');
  db.run(
    "INSERT INTO duplicate_scans (id, status, totalTracks, threshold, startedAt) VALUES (1, 'completed', 2, 70, '')",
  );
  // Only the first pair counts. The others are decided on, or their second track is deleted or
  // gone.
  const clusters: [status: string, other: number | null][] = [
    ['pending', 103],
    ['resolved', 103],
    ['hidden', 103],
    ['pending', 102],
    // It has left the library.
    ['pending', null],
  ];
  // Each pair has a cluster of its own, as one open pair is enough for a cluster to count.
  for (const [index, [status, other]] of clusters.entries()) {
    db.run(
      "INSERT INTO duplicate_clusters (id, scanId, confidence, avgConfidenceScore, trackCount) VALUES (?, 1, 'high', 99, 2)",
      [index + 1],
    );
    db.run(
      `INSERT INTO duplicate_groups (scanId, clusterId, status, track1Id, track2Id,
        confidence, confidenceScore, track1Path, track1Metadata, track2Path, track2Metadata)
      VALUES (1, ?, ?, 101, ?, 'high', 99, '', '{}', '', '{}')`,
      [index + 1, status, other],
    );
  }
  expect(await history.ask('analytics:get-duplicates-count')).toBe(1);
});
