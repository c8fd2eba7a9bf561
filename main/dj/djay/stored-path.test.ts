/*
 * Checks how an address or path from the library becomes a file path, and which ones are refused.
 * Each case brings its own platform and path rules, so the Windows cases give the same result on a
 * Mac.
 */
import { posix, win32 } from 'node:path';
import { expect, test } from 'vitest';
import { resolveFilePath } from './stored-path';

const mac = { platform: 'darwin', path: posix } as const;
const windows = { platform: 'win32', path: win32 } as const;

// The lone percent sign in 100%.mp3 cannot be decoded, so that address stays as it stands. A plain
// path is not decoded at all: its %20 belongs to the name.
test.each([
  { stored: 'file:///Users/a/My%20Song%20%231.mp3', places: mac, path: '/Users/a/My Song #1.mp3' },
  { stored: 'file://localhost/Users/a/100%.mp3', places: mac, path: '/Users/a/100%.mp3' },
  { stored: '/Users/a//..b%20.mp3', places: mac, path: '/Users/a/..b%20.mp3' },
  { stored: 'file:///C:/Music/a%20b.mp3', places: windows, path: 'C:\\Music\\a b.mp3' },
  { stored: 'C:\\Music\\a.mp3', places: windows, path: 'C:\\Music\\a.mp3' },
])('$stored is the file $path', ({ stored, places, path }) => {
  expect(resolveFilePath(stored, places)).toBe(path);
});

// Dots written as %2E%2E are found because decoding comes before the check. //etc is caught only
// once normalizing has made /etc of it.
test.each([
  { stored: '/Users/a/../b.mp3', places: mac, error: 'Path traversal detected' },
  { stored: 'file:///Users/a/%2E%2E/b.mp3', places: mac, error: 'Path traversal detected' },
  { stored: 'C:\\Music\\..\\a.mp3', places: windows, error: 'Path traversal detected' },
  { stored: '/Users/a/..', places: mac, error: 'Path traversal detected' },
  { stored: '//etc/x.mp3', places: mac, error: 'Access to sensitive path rejected' },
])('$stored is no song', ({ stored, places, error }) => {
  expect(() => resolveFilePath(stored, places)).toThrow(`${error}: ${stored}`);
});
