/*
 * Checks how `SeratoPaths` turns the path of a track into what crates and "database V2" hold, and
 * a stored path back into places on disk. The path module is passed in for each platform, so
 * Windows rows do not depend on the system that runs them.
 */
import { posix, win32 } from 'node:path';
import { expect, it } from 'vitest';
import { placesOn } from '../testing';
import { pathKey, SeratoPaths } from './serato-paths';

const MAC = placesOn('darwin', '/Users/ana', { path: posix });
/**
 * The home folder also settles which drive is the system's: with C: here, a library on E: counts
 * as external.
 */
const WINDOWS = placesOn('win32', 'C:\\Users\\ana', { path: win32 });
/**
 * No library counts as external on Linux, so a crate path starts at the root, while the database
 * path starts at the library's folder.
 */
const LINUX = placesOn('linux', '/home/ana', { path: posix });

it.each([
  // system, library's folder, track, in a crate, in "database V2"
  [MAC, '/Volumes/USB', '/Volumes/USB/Music/a.mp3', 'Music/a.mp3', 'Music/a.mp3'],
  [MAC, '/Volumes/USB/', '/Volumes/USB/Music/a.mp3', 'Music/a.mp3', 'Music/a.mp3'],
  [MAC, '/Volumes/USB', 'Volumes/USB/Music/a.mp3', 'Music/a.mp3', 'Music/a.mp3'],
  [MAC, '/Volumes/USB', '/Volumes/USB 2/a.mp3', 'Volumes/USB 2/a.mp3', 'Volumes/USB 2/a.mp3'],
  [MAC, '/Volumes/Cle\u0301', '/Volumes/Cl\u00e9/a.mp3', 'a.mp3', 'a.mp3'],
  [MAC, '/Users/ana/Music', '/Users/ana/Music/a.mp3', 'Users/ana/Music/a.mp3', 'Users/ana/Music/a.mp3'],
  [MAC, '/', '/a.mp3', 'a.mp3', 'a.mp3'],
  [WINDOWS, 'E:\\', 'E:\\Music\\a.mp3', 'Music/a.mp3', 'Music/a.mp3'],
  [WINDOWS, 'C:\\Users\\ana', 'c:\\Users\\ana\\a.mp3', 'Users/ana/a.mp3', 'Users/ana/a.mp3'],
  [LINUX, '/media/ana/USB', '/media/ana/USB/Music/a.mp3', 'media/ana/USB/Music/a.mp3', 'Music/a.mp3'],
])('%j', async (places, volume, track, inCrate, inDatabase) => {
  const paths = new SeratoPaths(volume, places);
  expect(paths.toSeratoPath(track)).toBe(inCrate);
  // A path already in crate form must come through unchanged.
  expect(paths.toSeratoPath(inCrate)).toBe(inCrate);
  expect(paths.toDatabasePath(track)).toBe(inDatabase);
  // For the library in "/Users/ana/Music" this asks the real disk about "/a.mp3". Either answer
  // passes, since the track's own path is always among the forms.
  expect(await paths.databaseKeys(track)).toContain(pathKey(track));
});

it('does not look for a file of one Windows drive in the library of another', async () => {
  // Without drive letters, "C:\\Music\\a.mp3" and "E:\\Music\\a.mp3" would both become
  // "Music/a.mp3".
  for (const [volume, track] of [
    ['E:\\', 'C:\\Music\\a.mp3'],
    ['C:\\Users\\ana\\Music', 'E:\\Music\\a.mp3'],
  ] as const) {
    const paths = new SeratoPaths(volume, WINDOWS);
    expect([await paths.crateKeys(track), await paths.databaseKeys(track)]).toEqual([[], []]);
  }
});

it.each([
  [MAC, '/Volumes/USB', 'Music/a.mp3', ['/Volumes/USB/Music/a.mp3', '/Music/a.mp3']],
  [MAC, '/Users/ana/Music', 'Users/ana/a.mp3', ['/Users/ana/a.mp3', '/Users/ana/Music/Users/ana/a.mp3']],
  [WINDOWS, 'E:\\', 'Music/a.mp3', ['E:\\Music\\a.mp3', 'C:\\Music\\a.mp3']],
  [WINDOWS, 'C:\\Users\\ana\\Music', 'DJ/a.mp3', ['C:\\DJ\\a.mp3', 'C:\\Users\\ana\\Music\\DJ\\a.mp3']],
])('finds the track again: %j', (places, volume, stored, absolute) => {
  // The order counts: an external library tries its own folder first, one on the system's disk
  // tries the root first.
  expect(new SeratoPaths(volume, places).toAbsolutePaths(stored)).toEqual(absolute);
});
