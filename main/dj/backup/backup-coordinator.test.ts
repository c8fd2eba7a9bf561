/*
 * Runs the coordinator against one fake service that stands in for all three programs, under a
 * clock that the tests set. As every backup goes through the same mock, the tests tell them apart
 * by the path of each call. A new coordinator before each test starts with nothing remembered.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DjProgramSlug } from '../../../common/dj';
import { DjBackupCoordinator, extractVirtualDJBasePath } from './backup-coordinator';
import type { DjBackupResult } from './backup-service';

const done: DjBackupResult = { success: true, backupId: 'id', backupPath: '', filesCopied: 1, totalSize: 1 };
const createBackup = vi.fn(async (_path: string, _reason: string): Promise<DjBackupResult> => done);
const service = { createBackup, createSqliteBackup: createBackup };
let backups: DjBackupCoordinator;
beforeEach(() => {
  // Set before the coordinator is made, since it notes the current day when constructed. Only Date
  // is faked, so promises and timers run as usual.
  vi.useFakeTimers({ now: new Date(2025, 2, 7, 23, 50), toFake: ['Date'] });
  createBackup.mockClear();
  backups = new DjBackupCoordinator({ serato: service, virtualdj: service, djay: service });
});
afterEach(() => vi.useRealTimers());

const crate = (djAppSlug: DjProgramSlug, volumePath: string, sourceFilePath = `${volumePath}/VirtualDJ/MyLists/a`) => ({
  djAppSlug,
  volumePath,
  sourceFilePath,
});
/**
 * Empties the list of calls as it reads it, so each expectation sees only the backups since the
 * last one.
 */
const backedUp = () => createBackup.mock.calls.splice(0).map(([path]) => path);

test('backs up each folder before its first change of a day', async () => {
  const edited = [
    crate('serato', '/usb'),
    crate('serato', '/usb'),
    crate('virtualdj', '/usb'),
    crate('virtualdj', '/b'),
  ];
  // The second call waits its turn for each folder and finds it done, so four crates asked for
  // twice make three backups.
  await Promise.all([backups.ensureDailyBackup(edited), backups.ensureDailyBackup(edited)]);
  expect(backedUp().sort()).toEqual(['/b/VirtualDJ', '/usb', '/usb/VirtualDJ']);
  // djay crates are passed over here, and so is a crate without a source file, which leaves "/c".
  await backups.ensureDailyBackup([crate('serato', '/c'), crate('djay', '/d'), crate('serato', '.', '')]);
  expect(backedUp()).toEqual(['/c']);
  expect(await backups.ensureDailyBackupForApp('virtualdj', '/b/VirtualDJ', 'tags')).toEqual({ created: false });
  // Eleven minutes on, but past local midnight, so the remembered folders are dropped.
  vi.setSystemTime(new Date(2025, 2, 8, 0, 1));
  expect(await backups.ensureDailyBackupForApp('virtualdj', '/b/VirtualDJ', 'tags')).toMatchObject({ created: true });
  expect(await backups.ensureDailySeratoSqliteBackup('/master.sqlite', 'tags')).toMatchObject({ created: true });
});

test('backs up a drive again that comes to the place of another', async () => {
  // "/usb 2" begins with the same letters but does not lie within "/usb", so it keeps its backup.
  const edited = [crate('serato', '/usb'), crate('virtualdj', '/usb'), crate('serato', '/usb 2')];
  await backups.ensureDailyBackup(edited);
  backedUp();
  backups.forgetDrive('/usb');
  await backups.ensureDailyBackup(edited);
  expect(backedUp()).toEqual(['/usb', '/usb/VirtualDJ']);
});

test('a failed backup stands in the way of changes, and is made up for by the next', async () => {
  // Only a success is remembered, so each failure leaves the folder due again.
  createBackup.mockResolvedValueOnce({ success: false, error: 'disk full' });
  await expect(backups.ensureDailyBackup([crate('serato', '/usb')])).rejects.toThrow('Serato backup failed: disk full');
  createBackup.mockResolvedValueOnce({ success: false, error: 'disk full' });
  expect(await backups.ensureDailyBackupForApp('serato', '/usb', '')).toEqual({ created: false, error: 'disk full' });
  expect(await backups.ensureDailyBackupForApp('serato', '/usb', '')).toEqual({ created: true, backupId: 'id' });
  expect(await backups.ensureDailyBackupForApp('m3u', '/usb', '')).toMatchObject({ error: 'Unknown DJ app: m3u' });
});

// The first VirtualDJ folder in the path wins. "My VirtualDJ" does not match the pattern, so its
// folder is found by going two levels up from the file.
test.each([
  ['C:\\Users\\dj\\Documents\\VirtualDJ\\MyLists\\House.vdjfolder', 'C:\\Users\\dj\\Documents\\VirtualDJ'],
  ['/Volumes/USB/VirtualDJ/MyLists/VirtualDJ/MyLists/a.vdjfolder', '/Volumes/USB/VirtualDJ'],
  ['/home/ann/My VirtualDJ/MyLists/a.vdjfolder', '/home/ann/My VirtualDJ'],
  ['/sets/lists/a.vdjfolder', '/sets'],
])('%s belongs to %s', (file, folder) => {
  expect(extractVirtualDJBasePath(file)).toBe(folder);
});
