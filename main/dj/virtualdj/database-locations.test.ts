import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import nativePath, { join, posix, win32 } from 'node:path';
import { expect, test } from 'vitest';
import type { SystemPlaces } from '../system-places';
import { masterFolders } from './database-locations';
import { VirtualDJDatabaseReader } from './database-reader';
import { resolveStoredPath } from './stored-path';

test('finds the first database of the user and those of all drives, and remembers them for a while', async () => {
  const home = mkdtempSync(join(tmpdir(), 'harbenlow-vdj-'));
  const folders = ['Library/VirtualDJ', 'Documents/VirtualDJ', 'Volumes/USB/VirtualDJ', 'Volumes/.hidden/VirtualDJ'];
  for (const folder of folders) {
    mkdirSync(join(home, folder), { recursive: true });
    writeFileSync(join(home, folder, 'database.xml'), '');
  }
  mkdirSync(join(home, 'Volumes/Backup'));
  const applicationData = join(home, 'Library');
  const places: SystemPlaces = {
    platform: 'darwin',
    home,
    mountFolder: join(home, 'Volumes'),
    applicationData,
    localApplicationData: applicationData,
    path: nativePath,
  };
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
  rmSync(home, { recursive: true });
  expect(await VirtualDJDatabaseReader.findDatabases(places)).toEqual(found);
  VirtualDJDatabaseReader.clearCache();
  expect(await VirtualDJDatabaseReader.findDatabases(places)).toEqual([]);
});

test.each<[NodeJS.Platform, string, string, string[]]>([
  ['darwin', '/Users/ana', '/Users/ana/Library/Application Support', ['Library/Application Support', 'Documents']],
  ['win32', 'C:\\Users\\ana', 'C:\\Users\\ana\\AppData\\Roaming', ['Documents', 'AppData\\Roaming']],
])('on %s, looks for the database of %s in the usual places', (platform, home, applicationData, folders) => {
  const path = platform === 'win32' ? win32 : posix;
  const places = {
    platform,
    home,
    applicationData,
    localApplicationData: applicationData,
    mountFolder: undefined,
    path,
  };
  expect(masterFolders(places)).toEqual(folders.map((folder) => path.join(home, folder, 'VirtualDJ')));
});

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
