/*
 * Checks how a path splits into folder and file name, for Windows, network and Unix paths.
 */
import { expect, test } from 'vitest';
import { fileNameFromPath, getDirectory } from './file-path';

// A backslash in a Unix name must not split it, and a file without a folder gives '-'.
test.each([
  ['/Music/House/track.mp3', '/Music/House', 'track.mp3'],
  ['C:\\Music\\House\\track.mp3', 'C:\\Music\\House', 'track.mp3'],
  ['C:\\Music/House/track.mp3', 'C:\\Music/House', 'track.mp3'],
  ['\\\\nas\\music\\track.mp3', '\\\\nas\\music', 'track.mp3'],
  ['/Music/AC\\DC.mp3', '/Music', 'AC\\DC.mp3'],
  ['/track.mp3', '-', 'track.mp3'],
  ['track.mp3', '-', 'track.mp3'],
  ['', '-', ''],
])('%s', (path, directory, name) => {
  expect([getDirectory(path), fileNameFromPath(path)]).toEqual([directory, name]);
});
