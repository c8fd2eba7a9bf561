/*
 * Checks the order in which findTrack prefers entries: the same spelling, then other capitals,
 * then a path that matches from a folder boundary on.
 */
import { expect, test } from 'vitest';
import { findTrack } from './program-tracks';

test.each([
  ['the very file before one whose name has other capitals', '/m/song.mp3', ['/m/SONG.mp3', '/m/song.mp3'], 1],
  ['a file with other capitals before one in another folder', '/m/song.mp3', ['/d/m/song.mp3', '/M/Song.mp3'], 1],
  ['a file with other folders before it', '/Volumes/USB/m/song.mp3', ['/m/another song.mp3', '/m/song.mp3'], 1],
  ['none whose name only ends alike', '/1.mp3', ['/track1.mp3'], -1],
])("takes for a program's entry %s", (_case, filePath, stored, found) => {
  const tracks = stored.map((path) => ({ filePath: path }));
  // Index -1 reads undefined, which is what findTrack yields without a match.
  expect(findTrack(tracks, filePath)).toBe(tracks[found]);
});
