/*
 * Checks where VirtualDJ databases are looked for and how the paths stored in them become paths of
 * this computer. The first test works on real folders and covers the search with its cache. The
 * two tables below need no files: they hand in the path rules of each system, so the Windows and
 * Mac cases run anywhere.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, posix, win32 } from 'node:path';
import { expect, test } from 'vitest';
import type { SystemPlaces } from '../system-places';
import { placesOn } from '../testing';
import { masterFolders } from './database-locations';
import { VirtualDJDatabaseReader } from './database-reader';
import { resolveStoredPath } from './stored-path';

test('finds the first database of the user and those of all drives, and remembers them for a while', async () => {
  const home = mkdtempSync(join(tmpdir(), 'harbenlow-vdj-'));
  // Two places of the user, of which only the first may be found, then a drive, then a hidden
  // folder that is no drive. Backup, made below, is a drive without a database.
  const folders = ['Library/VirtualDJ', 'Documents/VirtualDJ', 'Volumes/USB/VirtualDJ', 'Volumes/.hidden/VirtualDJ'];
  for (const folder of folders) {
    mkdirSync(join(home, folder), { recursive: true });
    // An empty file is enough, as the search does not depend on the content.
    writeFileSync(join(home, folder, 'database.xml'), '');
  }
  mkdirSync(join(home, 'Volumes/Backup'));
  const mountFolder = join(home, 'Volumes');
  const places = placesOn('darwin', home, { mountFolder, applicationData: join(home, 'Library') });
  // The cache belongs to the class and not to this test, so anything kept from before has to go
  // first.
  VirtualDJDatabaseReader.clearCache();
  const found = await VirtualDJDatabaseReader.findDatabases(places);
  const [own, drive] = [join(home, 'Library/VirtualDJ'), join(home, 'Volumes/USB')];
  expect(found).toEqual([
    { type: 'master', path: join(own, 'database.xml'), basePath: own },
    {
      type: 'local',
      path: join(drive, 'VirtualDJ/database.xml'),
      basePath: join(drive, 'VirtualDJ'),
      volumePath: drive,
    },
  ]);
  // With the files gone, an equal answer can only come from the cache. Once that is cleared, the
  // search looks again and finds nothing.
  rmSync(home, { recursive: true });
  expect(await VirtualDJDatabaseReader.findDatabases(places)).toEqual(found);
  VirtualDJDatabaseReader.clearCache();
  expect(await VirtualDJDatabaseReader.findDatabases(places)).toEqual([]);
});

test.each<[SystemPlaces, string[]]>([
  [
    placesOn('darwin', '/Users/ana', { path: posix, applicationData: '/Users/ana/Library/Application Support' }),
    ['/Users/ana/Library/Application Support/VirtualDJ', '/Users/ana/Documents/VirtualDJ'],
  ],
  [
    placesOn('win32', 'C:\\Users\\ana', {
      path: win32,
      localApplicationData: 'C:\\Users\\ana\\AppData\\Local',
      applicationData: 'C:\\Users\\ana\\AppData\\Roaming',
      documents: 'C:\\Users\\ana\\OneDrive\\Dokumente',
    }),
    [
      'C:\\Users\\ana\\AppData\\Local\\VirtualDJ',
      'C:\\Users\\ana\\OneDrive\\Dokumente\\VirtualDJ',
      'C:\\Users\\ana\\AppData\\Roaming\\VirtualDJ',
    ],
  ],
])('on $platform, looks for the database of the user in the usual places, the newest first', (places, folders) => {
  // The order is part of the check, because the first folder with a database wins.
  expect(masterFolders(places)).toEqual(folders);
});

// One leading backslash means a path from the root of the drive that holds the database, so it is
// joined to that drive. The stored text comes back unchanged when it climbs out of the drive with
// '..', names a network share or a drive letter, or when no drive is given. '..and more.mp3' only
// begins with dots and is an ordinary name.
test.each([
  ['\\Music\\a.mp3', 'E:\\', win32, 'E:\\Music\\a.mp3'],
  ['\\Music\\a.mp3', '/Volumes/USB', posix, '/Volumes/USB/Music/a.mp3'],
  ['\\Music\\..and more.mp3', '/Volumes/USB', posix, '/Volumes/USB/Music/..and more.mp3'],
  ['\\..\\USB 2\\a.mp3', '/Volumes/USB', posix, '\\..\\USB 2\\a.mp3'],
  ['\\\\nas\\music\\a.mp3', 'E:\\', win32, '\\\\nas\\music\\a.mp3'],
  ['C:\\Music\\a.mp3', 'E:\\', win32, 'C:\\Music\\a.mp3'],
  ['\\Music\\a.mp3', undefined, posix, '\\Music\\a.mp3'],
])('the stored path %s on the drive %s', (stored, drive, path, file) => {
  expect(resolveStoredPath(stored, drive, path)).toBe(file);
});
