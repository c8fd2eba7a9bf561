/*
 * Checks how DjTrackMatcher turns the path of a DJ program into a track id, against a test
 * database filled once for all cases. The setup adds a track per entry of TRACKS and one that is
 * marked as missing, then loads the matcher, which both tests share and only read.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { openTestDatabase } from '../../../database/testing';
import { DjTrackMatcher } from './track-matcher';

/**
 * The order matters: the first row gets id 1, so an id stands for the entry at id - 1, and the 4
 * expected further down is /Music/intro.mp3.
 */
const TRACKS = [
  '/Users/dj/Music/a.mp3',
  '/Volumes/USB/Music/a.mp3',
  '/Volumes/USB/Music/Only.MP3',
  '/Music/intro.mp3',
  '/Volumes/USB/Music/intro.mp3',
  '/Users/dj/Cafe\u0301.mp3',
];

let database: ReturnType<typeof openTestDatabase>;
let matcher: DjTrackMatcher;
beforeAll(async () => {
  database = openTestDatabase();
  database.run("INSERT INTO folders (id, path) VALUES (1, '/')");
  const insert = 'INSERT INTO tracks (filePath, folderId, isVideo, isMissing) VALUES (?, 1, 0, ?)';
  for (const track of TRACKS) database.run(insert, [track, false]);
  database.run(insert, ['/Users/dj/gone.mp3', true]);
  // Loading reads the table once, so it has to come after the last insert.
  matcher = await DjTrackMatcher.load(database);
});
afterAll(() => database.close());

// The cases follow the steps of the matcher. /Volumes/Renamed/Music/a.mp3 is no known path, but
// without its volume it is Music/a.mp3, which the USB drive has. /elsewhere/only.mp3 is found by
// its name alone, while intro.mp3 is the name of two tracks and so finds none.
it.each([
  ['/Users/dj/Music/a.mp3', '/Users/dj/Music/a.mp3'],
  ['Users/dj/Music/a.mp3', '/Users/dj/Music/a.mp3'],
  ['\\Users\\dj\\Music\\.\\a.mp3', '/Users/dj/Music/a.mp3'],
  ['/Music/a.mp3', '/Volumes/USB/Music/a.mp3'],
  ['/Volumes/Renamed/Music/a.mp3', '/Volumes/USB/Music/a.mp3'],
  ['/Music/intro.mp3', '/Music/intro.mp3'],
  ['/elsewhere/only.mp3', '/Volumes/USB/Music/Only.MP3'],
  ['/elsewhere/intro.mp3', undefined],
  ['/Users/dj/Caf\u00e9.mp3', '/Users/dj/Cafe\u0301.mp3'],
  ['/Users/dj/gone.mp3', undefined],
])('%s is %s', (path, track) => {
  const id = matcher.findMatchingTrack(path);
  expect(id === undefined ? undefined : TRACKS[id - 1]).toBe(track);
});

it('reports after every thousand paths and at the end', async () => {
  const report = vi.fn();
  // With the one path that matches there are 2501, so the last report comes from reaching the end
  // and not from a full thousand.
  const paths = Array.from({ length: 2500 }, (_, index) => `/${index}.mp3`);
  expect(await matcher.findMatchingTracks([...paths, '/Music/intro.mp3'], report)).toEqual(
    new Map([['/Music/intro.mp3', 4]]),
  );
  expect(report.mock.calls).toEqual([
    [1000, 2501],
    [2000, 2501],
    [2501, 2501],
  ]);
});
