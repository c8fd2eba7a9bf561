/*
 * Covers both ways to a drive's name: from the path alone when no volumes are given, and from the
 * longest mount path that holds the file.
 */
import { expect, it } from 'vitest';
import { getDriveNameForTrack } from './drive-name';

/**
 * "/" holds both Mac paths, so the longer mount path has to win.
 */
const MAC = [
  { mountPath: '/', volumeName: 'Macintosh HD' },
  { mountPath: '/Volumes/Gig SSD', volumeName: 'Gig SSD' },
];
const WINDOWS = [{ mountPath: 'D:\\', volumeName: 'DATA' }];

it.each([
  ['/Volumes/Gig SSD/Music/a.mp3', [], 'Gig SSD'],
  ['/Users/kim/a.mp3', [], undefined],
  ['/Volumes/Gig SSD/Music/a.mp3', MAC, 'Gig SSD'],
  ['/Volumes/Gig SSD 2/Music/a.mp3', MAC, 'Macintosh HD'],
  ['D:\\Music\\a.mp3', WINDOWS, 'DATA'],
  ['E:\\Music\\a.mp3', WINDOWS, undefined],
])('finds the drive of %s', (filePath, volumes, name) => {
  expect(getDriveNameForTrack({ filePath }, volumes)).toBe(name);
});
