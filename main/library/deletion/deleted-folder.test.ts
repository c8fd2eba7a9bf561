/*
 * Checks the pure rules about paths: which Deleted folder belongs to a file, what a deleted file
 * is called there, and which paths may be deleted at all. Platform, home and drive are passed in,
 * so the rules of all three systems are tested on any of them.
 */
import { expect, test } from 'vitest';
import { sanitizePath, validateFilePath } from './deletable-path';
import { deletedFolderFor, generateTimestampedFilename } from './deleted-folder';

// The cases come in pairs that differ in one detail. The folder of anna is not inside that of ann,
// although the text begins alike. A drive mounted at /home holds the user's own files, so the own
// folder is used, while one mounted below the home folder gets its own.
test.each<[NodeJS.Platform, string, string, drive?: string]>([
  ['darwin', '/Volumes/USB/Music/a.mp3', '/Volumes/USB/Harbenlow/Deleted'],
  ['darwin', '/Users/ann/Music/a.mp3', '/Users/ann/Music/Harbenlow/Deleted'],
  ['darwin', '/Users/anna/Music/a.mp3', '/Users/anna/Harbenlow/Deleted'],
  ['win32', 'e:\\Music\\a.mp3', 'E:\\Harbenlow\\Deleted'],
  ['win32', 'C:\\Sets\\a.mp3', 'C:\\Users\\ann\\Music\\Harbenlow\\Deleted'],
  ['linux', '/media/ann/USB 1/Sets/a.mp3', '/media/ann/USB 1/Harbenlow/Deleted', '/media/ann/USB 1'],
  ['linux', '/home/ann/nas/Sets/a.mp3', '/home/ann/nas/Harbenlow/Deleted', '/home/ann/nas'],
  ['linux', '/home/ann/Sets/a.mp3', '/home/ann/Music/Harbenlow/Deleted', '/home'],
  ['linux', '/srv/music/sets/a.mp3', '/srv/music/Harbenlow/Deleted'],
  ['linux', '/srv/a.mp3', '/srv/Harbenlow/Deleted'],
  ['linux', '/a.mp3', '/home/ann/Music/Harbenlow/Deleted'],
])('on %s, %s goes to %s', (platform, path, folder, drive) => {
  const home = { darwin: '/Users/ann', win32: 'C:\\Users\\ann' }[platform as string] ?? '/home/ann';
  expect(deletedFolderFor(path, { platform, home, drive })).toBe(folder);
});

test('names a deleted file by the moment of its deletion', () => {
  // Months count from 0, so 2 is March.
  const evening = new Date(2025, 2, 7, 21, 45, 1);
  expect(generateTimestampedFilename('/m/Intro.mp3', evening)).toBe('Intro_2025-03-07-214501.mp3');
  expect(generateTimestampedFilename('/m/Intro', evening, 2)).toBe('Intro_2025-03-07-214501_2');
  // The ending takes 23 bytes of the 255, which leaves 232. The A takes 1 and each disc 4: 57
  // discs make 229 bytes, and a 58th would make 233. The cut falls between characters, never
  // inside one.
  const longest = generateTimestampedFilename(`/m/A${'💿'.repeat(62)}.flac`, evening);
  expect(longest).toBe(`A${'💿'.repeat(57)}_2025-03-07-214501.flac`);
});

// Dots inside a name are harmless, unlike a '..' between separators. System folders match as whole
// names, so '/various artists' is not taken for '/var'.
test.each<[NodeJS.Platform, string, boolean]>([
  ['linux', '/home/ann/Wait....mp3', true],
  ['linux', '/home/ann/../bob/a.mp3', false],
  ['linux', '/tmp/a.mp3', false],
  ['linux', '/various artists/a.mp3', true],
  ['linux', '/var/home/ann/Music/a.mp3', true],
  ['linux', '/var/home/anna/Music/a.mp3', false],
  ['darwin', '/library/a.mp3', false],
  ['win32', 'D:\\Concerts\\a.mp3', true],
  ['win32', 'D:\\com1.txt', false],
  ['win32', 'c:\\windows\\a.mp3', false],
  ['win32', '\\\\server\\share\\a.mp3', false],
])('on %s, %s may be deleted: %s', (platform, path, isAllowed) => {
  // The home lies under /var here, to show that the user's own folder is exempt from the ban on
  // that directory and the neighbour's is not.
  expect(validateFilePath(path, platform, platform === 'linux' ? '/var/home/ann' : undefined)).toBe(isAllowed);
});

test('says why a path is refused', () => {
  expect(() => sanitizePath('')).toThrow('Invalid file path provided');
  expect(() => sanitizePath('/etc/passwd', 'linux')).toThrow('Access to system directories is not allowed');
});
