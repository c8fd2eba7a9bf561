/*
 * Checks how DJ programs are found, on a temporary home folder laid out as on a Mac, or as on
 * Windows where a test asks for it. Libraries are faked with empty files, as the search goes by
 * whether they exist, and the process lists come from functions that the tests pass in, so no real
 * program has to run. The VirtualDJ reader has a cache that outlives a test, which is why it is
 * cleared before and after each one.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, posix, win32 } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SystemPlaces } from '../system-places';
import { placesOn } from '../testing';
import { VirtualDJDatabaseReader } from '../virtualdj/database-reader';
import { DjAppDetector } from './dj-app-detector';
import { RunningPrograms } from './running-programs';
import { computeVolumeRoot, findSeratoVolumes } from './serato-volumes';

let home: string;
let places: SystemPlaces;
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'harbenlow-programs-'));
  VirtualDJDatabaseReader.clearCache();
  places = placesOn('darwin', home, { mountFolder: join(home, 'Volumes'), applicationData: join(home, 'Library') });
});
afterEach(() => {
  VirtualDJDatabaseReader.clearCache();
  rmSync(home, { recursive: true });
});

function addSerato(...folder: string[]): string {
  const volume = join(home, ...folder);
  mkdirSync(join(volume, '_Serato_'), { recursive: true });
  writeFileSync(join(volume, '_Serato_', 'database V2'), '');
  return volume;
}

test('finds the Serato libraries of the user and of the drives, the first twenty places for who waits', async () => {
  const own = addSerato('Music');
  // Numbers 10 to 34 give 25 drives, of which three get a library.
  for (let drive = 10; drive < 35; drive++) mkdirSync(join(home, 'Volumes', `${drive}`), { recursive: true });
  const drives = ['10', '20', '34'].map((drive) => addSerato('Volumes', drive));
  const foldersOf = (found: { seratoDir: string }[]) => found.map(({ seratoDir }) => seratoDir).sort();
  expect(foldersOf(await findSeratoVolumes(places))).toEqual([own, ...drives].sort());
  expect((await findSeratoVolumes(places))[0]?.seratoDir).toBe(own);
  // The limit counts places looked at, not libraries found: with 2, only that of the user comes
  // back, although three drives have one.
  expect((await findSeratoVolumes(places, 2)).map(({ seratoDir }) => seratoDir)).toEqual([own]);
  // On Windows, the drives are those of whoever runs this.
  expect(foldersOf(await findSeratoVolumes({ ...places, platform: 'win32' }))).toContain(own);
});

test.each<[NodeJS.Platform, string, string]>([
  ['darwin', '/Volumes/USB', '/Volumes/USB'],
  ['darwin', '/Users/dj/Music', '/'],
  ['win32', 'E:\\', 'E:\\'],
  ['win32', 'C:\\Users\\dj', 'C:\\'],
  ['linux', '/media/stick/dj', '/media/stick'],
  ['linux', '/media', '/'],
])('on %s, %s lies on the drive %s', (platform, folder, root) => {
  // Takes the path rules of the tested platform, so the Windows rows work on a Mac or Linux too.
  expect(computeVolumeRoot(folder, { ...places, platform, path: platform === 'win32' ? win32 : posix })).toBe(root);
});

test('lists the programs that playlists can go to, and asks again after half a minute only', async () => {
  // Only Date is faked. Timers stay real, so file access and promises go on as usual.
  vi.useFakeTimers({ toFake: ['Date'] });
  // A failing command has to count as not running: that is how the answer for VirtualDJ comes to
  // be false.
  const listProcesses = vi.fn(async (_lister: string, args: string[]) => {
    if (args.includes('Serato DJ')) return '4711\n';
    throw new Error('Command failed');
  });
  const detector = new DjAppDetector({ places: () => places, listProcesses });
  const none = { slug: 'virtualdj', name: 'VirtualDJ', installed: false, running: false };
  const files = { slug: 'm3u', name: 'M3U File', installed: true, running: false };
  const serato = { slug: 'serato', name: 'Serato DJ', installed: false, running: true };
  expect(await detector.detectInstalledApps()).toEqual([serato, none, files]);
  expect(await detector.detectSeratoVersion()).toBeUndefined();

  const location = join(addSerato('Music'), '_Serato_');
  // The library is there now, but the kept answer is less than 30 seconds old and comes back
  // unchanged. After 31 seconds the search runs again.
  expect(await detector.detectInstalledApps()).toEqual([serato, none, files]);
  vi.advanceTimersByTime(31_000);
  expect(await detector.detectInstalledApps()).toEqual([{ ...serato, installed: true, location }, none, files]);
  expect(await detector.detectSeratoVersion()).toBe('v3');
  expect(await detector.getRunningApps()).toEqual(['serato']);

  // The calls fall at 0, 10 and 31 seconds. The first asks, the second takes the kept answer, the
  // third asks again, which makes 2. For m3u no process is looked up at all.
  listProcesses.mockClear();
  const answers = [];
  for (const pause of [0, 10_000, 21_000]) {
    vi.advanceTimersByTime(pause);
    answers.push(await detector.isAppRunning('serato'), await detector.isAppRunning('m3u'));
  }
  expect(answers).toEqual([true, false, true, false, true, false]);
  expect(listProcesses).toHaveBeenCalledTimes(2);
  vi.useRealTimers();
});

test('on Windows, takes the newer library of Serato from where the program keeps it, or from where it once did', () => {
  const [localApplicationData, applicationData] = [join(home, 'Local'), join(home, 'Roaming')];
  const windows = placesOn('win32', home, { localApplicationData, applicationData });
  const detector = new DjAppDetector({ places: () => windows });
  const addLibrary = (folder: string) => {
    mkdirSync(join(folder, 'Serato', 'Library'), { recursive: true });
    writeFileSync(join(folder, 'Serato', 'Library', 'master.sqlite'), '');
  };
  const found = () => dirname(detector.getSeratoV4SqlitePath() ?? '');
  // With no library at all, a path is still given, and it names the local folder.
  expect(found()).toBe(join(localApplicationData, 'Serato', 'Library'));
  addLibrary(applicationData);
  expect(found()).toBe(join(applicationData, 'Serato', 'Library'));
  addLibrary(localApplicationData);
  expect(found()).toBe(join(localApplicationData, 'Serato', 'Library'));
});

test('on Windows, knows both editions of Serato by their process, and starts nothing for a name with a quote', async () => {
  const listed: string[] = [];
  const programs = new RunningPrograms('win32', async (_lister, [, filter = '']) => {
    listed.push(filter);
    // The command succeeds either way, so the answer has to come from its text. Pro is asked for
    // first and not found, then Lite is found.
    return filter.includes('Lite') ? 'Serato DJ Lite.exe  4711 Console  1  99 K' : 'INFO: No tasks are running';
  });
  expect(await programs.isSeratoRunning()).toBe(true);
  expect(await programs.isVirtualDJRunning()).toBe(false);
  expect(await programs.checkWindowsProcessRunning('a" & calc')).toBe(false);
  // Three entries and not four: the name with the quote never reached the command.
  expect(listed).toEqual(
    ['Serato DJ Pro.exe', 'Serato DJ Lite.exe', 'VirtualDJ.exe'].map((name) => `IMAGENAME eq ${name}`),
  );
});
