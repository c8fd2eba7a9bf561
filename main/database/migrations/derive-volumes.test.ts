import { expect, it } from 'vitest';
import { openTestDatabase } from '../testing';
import { deriveVolumes, extractMountPoint } from './derive-volumes';

it.each<[NodeJS.Platform, path: string, found: string | undefined]>([
  ['darwin', '/Volumes/Gigs/Crates', '/Volumes/Gigs, Gigs, removable'],
  ['darwin', '/Users/dj/Music', '/, Macintosh HD, local'],
  ['darwin', '/', '/, Macintosh HD, local'],
  ['darwin', '/Volumes/', undefined],
  ['win32', 'd:\\music', 'D:\\, Drive D:, removable'],
  ['win32', 'C:\\Users\\dj', 'C:\\, Drive C:, local'],
  ['win32', '\\\\server\\music', undefined],
  ['linux', '/mnt/usb/music', '/mnt/usb, usb, removable'],
  ['linux', '/media/dj/Gigs/Crates', '/media/dj/Gigs, Gigs, removable'],
  ['linux', '/media/dj', undefined],
  ['linux', '/home/dj/Music', '/, Root, local'],
  ['linux', '/srv/music', undefined],
])('on %s the volume of %s is %s', (platform, path, found) => {
  const volume = extractMountPoint(path, platform);
  expect(volume && Object.values(volume).join(', ')).toBe(found);
});

it('links each folder to the volume that is mounted closest to it', () => {
  const library = openTestDatabase();
  library.run(
    "INSERT INTO folders (path) VALUES ('/Volumes/Gigs/Crates'), ('/Users/dj/Music'), ('/Volumes/Gigs'), ('relative')",
  );
  deriveVolumes(library.handle, 'darwin');
  expect(
    library.handle
      .prepare(
        'SELECT path, volumeId, mountPath FROM folders LEFT JOIN volumes ON volumes.id = volumeId ORDER BY folders.id',
      )
      .raw()
      .all(),
  ).toEqual([
    ['/Volumes/Gigs/Crates', 1, '/Volumes/Gigs'],
    ['/Users/dj/Music', 2, '/'],
    ['/Volumes/Gigs', 1, '/Volumes/Gigs'],
    ['relative', null, null],
  ]);
  library.close();
});
