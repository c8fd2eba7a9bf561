/*
 * Checks how lines of a mount table become the volumes a user sees, and how a file system gets its
 * id. The platform is handed in as an argument, so the cases of all three systems run on any of
 * them. `execFile` is replaced before the modules load, and the id that `diskutil` seems to report
 * comes from `plugged`, which a test can change.
 */
import { promisify } from 'node:util';
import { expect, test, vi } from 'vitest';
import { findFileSystemId, forgetUnmounted } from './file-system-id';
import { parseLinuxMounts, parseMacMounts } from './mount-table';
import { toVolume } from './mounted-volumes';

/**
 * `vi.mock` is lifted above the other statements, so what its factory uses has to be hoisted too.
 * An object, so that the id can change later.
 */
const plugged = vi.hoisted(() => ({ id: 'A' }));
vi.mock('node:child_process', async (importOriginal) => {
  const diskutil = async () => ({ stdout: `<key>VolumeUUID</key><string>${plugged.id}</string>` });
  return { ...(await importOriginal<object>()), execFile: Object.assign(() => {}, { [promisify.custom]: diskutil }) };
});

test('reads the mount table of macOS', () => {
  // A source ends at the first " on ", and options are the last parentheses: 'Sets on tour' and
  // 'Backup (2TB)' stay whole.
  const table = `/dev/disk3s1s1 on / (apfs, sealed, local, read-only, journaled)
devfs on /dev (devfs, local, nobrowse)
/dev/disk4s1 on /Volumes/Backup (2TB) (exfat, local, nodev, external)
/dev/disk5s2 on /Volumes/Sets on tour (apfs, local, journaled)
//ann@nas.local/Music on /Volumes/Music (smbfs, nodev, nosuid, mounted by ann)
com.apple.TimeMachine.2027-01-01-120000.backup@/dev/disk5s3 on /Volumes/.timemachine/4F/2027-01-01-120000.backup (apfs, local, nobrowse)
map auto_home on /System/Volumes/Data/home (autofs, automounted, nobrowse)`;
  const volumes = parseMacMounts(table).map((mount) => toVolume(mount, 'darwin'));
  // Mounts that are no drives of the user give nothing, and `filter` drops them: devfs, the Time
  // Machine backup and the automounter's entry.
  expect(volumes.filter(Boolean)).toEqual([
    { mountPath: '/', volumeName: 'Macintosh HD', volumeType: 'local' },
    { mountPath: '/Volumes/Backup (2TB)', volumeName: 'Backup (2TB)', volumeType: 'removable' },
    { mountPath: '/Volumes/Sets on tour', volumeName: 'Sets on tour', volumeType: 'local' },
    { mountPath: '/Volumes/Music', volumeName: 'Music', volumeType: 'network' },
  ]);
});

test('reads the mount table of Linux', () => {
  // The doubled backslash puts `\040` into the table, octal for 32, a blank. Just three digits
  // belong to the code, so `\0401` is a blank and a 1. Of the two lines for /mnt/nas the later
  // one, nfs4, counts.
  const table = `/dev/sda2 / ext4 rw,relatime 0 0
proc /proc proc rw 0 0
/dev/sda1 /boot/efi vfat rw 0 0
tmpfs /run/user/1000 tmpfs rw 0 0
/dev/sda3 /home ext4 rw 0 0
/dev/sdb1 /media/ann/DJ\\040Drive\\0401 exfat rw 0 0
systemd-1 /mnt/nas autofs rw 0 0
nas:/music /mnt/nas nfs4 rw 0 0
/dev/sdd1 /run/media/ann/USB vfat rw 0 0
/dev/sdc1 /running xfs rw 0 0`;
  const volumes = parseLinuxMounts(table).map((mount) => toVolume(mount, 'linux'));
  expect(volumes.filter(Boolean)).toEqual([
    { mountPath: '/', volumeName: '/', volumeType: 'local' },
    { mountPath: '/home', volumeName: 'home', volumeType: 'local' },
    { mountPath: '/media/ann/DJ Drive 1', volumeName: 'DJ Drive 1', volumeType: 'removable' },
    { mountPath: '/mnt/nas', volumeName: 'nas', volumeType: 'network' },
    { mountPath: '/run/media/ann/USB', volumeName: 'USB', volumeType: 'removable' },
    { mountPath: '/running', volumeName: 'running', volumeType: 'local' },
  ]);
});

test('names the drives of Windows by their letters', () => {
  // Source and path are the same and there are no options, as `findWindowsDrives` gives them, so
  // only the letter can decide.
  const mounts = ['C:\\', 'D:\\', 'Y:\\'].map((root) => ({ source: root, mountPath: root, options: '' }));
  expect(mounts.map((mount) => toVolume(mount, 'win32'))).toEqual([
    { mountPath: 'C:\\', volumeName: 'Local Disk (C:)', volumeType: 'local' },
    { mountPath: 'D:\\', volumeName: 'Removable Disk (D:)', volumeType: 'removable' },
    { mountPath: 'Y:\\', volumeName: 'Network (Y:)', volumeType: 'network' },
  ]);
});

test('knows a share by its address, however a user and a file manager write it', async () => {
  const idOf = (source: string, options = 'smbfs, nodev') =>
    findFileSystemId({ source, mountPath: '/Volumes/Music', options }, 'darwin');
  const id = await idOf('//ann@nas.local/Music');
  // Both become '//nas/music': the user, the service part with '.local' and the case of the
  // letters are dropped.
  expect(await idOf('//bob@NAS._smb._tcp.local/Music')).toBe(id);
  expect(await idOf('//ann@studio.local/Music')).not.toBe(id);
  expect(await idOf('map auto_home', 'autofs, automounted')).toBeUndefined();
});

test('finds out that a stick was exchanged while a Mac slept', async () => {
  const mount = { source: '/dev/disk4s1', mountPath: '/Volumes/UNTITLED', options: 'exfat, local' };
  vi.useFakeTimers({ toFake: ['Date'] });
  // Notes the time of this look, from which the next call measures the pause. Only `Date` is
  // faked, so the clock stands still until the test moves it.
  forgetUnmounted([mount]);
  expect(await findFileSystemId(mount, 'darwin')).toBe('A');
  plugged.id = 'B';
  vi.setSystemTime(Date.now() + 3_600_000);
  // An hour is far above the limit of 10,000 ms, so all remembered ids go. Device and path are
  // unchanged, and without the pause the old 'A' would be kept.
  forgetUnmounted([mount]);
  expect(await findFileSystemId(mount, 'darwin')).toBe('B');
  vi.useRealTimers();
});
