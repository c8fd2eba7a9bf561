import { existsSync, mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DjExportProgress, DjExportRequest, DjExportTrack } from '../../../common/dj-export';
import { logger } from '../../logger';
import { fromRoot, TestMac } from '../testing';
import { DjExportService } from './export-service';

let mac: TestMac;
let service: DjExportService;
/**
 * By default no program runs, each backup succeeds and no drive is replaced. A test changes this
 * for a single call with the Once variants, so that later calls get the default again.
 */
const getRunningApps = vi.fn(async () => [] as string[]);
const ensureDailyBackupForApp = vi.fn(async (_slug: string, _folder: string) => ({ created: true, backupId: 'today' }));
const isReplaced = vi.fn(async (_path: string) => false);
const progress: DjExportProgress[] = [];
beforeEach(() => {
  vi.spyOn(logger, 'warn').mockReturnValue();
  vi.spyOn(logger, 'error').mockReturnValue();
  // One test compares the full list of backup calls, so calls from earlier tests must not remain.
  ensureDailyBackupForApp.mockClear();
  // The array is shared and constant, so it is emptied in place.
  progress.length = 0;
  mac = new TestMac();
  mac.write(join(virtualDj(), 'database.xml'));
  service = new DjExportService({
    detector: { getRunningApps, detectSeratoVolumesDetailed: async () => mac.volumes },
    backups: { ensureDailyBackupForApp },
    drives: { isReplaced },
    places: () => mac.places,
  });
});
afterEach(() => {
  mac.remove();
  vi.restoreAllMocks();
});

const virtualDj = () => join(mac.places.applicationData, 'VirtualDJ');
/**
 * The artist holds an ampersand, a comma and quotes, which the formats must escape, and the
 * duration has a half to be rounded. Only a path is made here, no file: a test that needs the file
 * writes it itself.
 */
const track = (volume: string, title: string): DjExportTrack => ({
  filePath: join(volume, 'Music', `${title}.mp3`),
  title,
  artist: 'Ann & Bo, "C"',
  duration: 215.5,
});
/**
 * Exports an empty playlist "Friday" to Serato unless the test says otherwise, and keeps each
 * progress step.
 */
const run = (request: Partial<DjExportRequest>) =>
  service.exportToMultipleTargets({ targets: ['serato'], playlistName: 'Friday', tracks: [], ...request }, (step) =>
    progress.push(step),
  );

/** Entries are four letters, a length and that many bytes. A track's entry holds its path in UTF-16, high byte first. */
function pathsInCrate(volume: string, name: string): string[] {
  // The length stands at byte 4 and the data begins at byte 8, so an entry with 6 bytes of data
  // ends at 14 and the next begins there. Recursion ends when no bytes are left.
  const readEntries = (bytes: Buffer): [tag: string, data: Buffer][] => {
    if (bytes.length === 0) return [];
    const end = 8 + bytes.readUInt32BE(4);
    return [[bytes.toString('latin1', 0, 4), bytes.subarray(8, end)], ...readEntries(bytes.subarray(end))];
  };
  const tracks = readEntries(readFileSync(join(volume, '_Serato_', 'Subcrates', `${name}.crate`)));
  return tracks
    .filter(([tag]) => tag === 'otrk')
    .map(([, track]) => {
      // The data of a track's entry is itself a row of entries, so the same reader opens it. A
      // track without a path gives an empty one, which then fails the comparison.
      const [, path = Buffer.of()] = readEntries(track).find(([tag]) => tag === 'ptrk') ?? [];
      return new TextDecoder('utf-16be').decode(path).replace(/\0$/, '');
    });
}

/** The values of the `path` attributes, in their order. */
function pathsInPlaylist(...names: string[]): string[] {
  const text = readFileSync(join(virtualDj(), 'MyLists', ...names), 'utf8');
  // The five named references of XML. Any other reference stays as it is and would show up in the
  // comparison.
  const page = new Map([
    ['&amp;', '&'],
    ['&apos;', "'"],
    ['&quot;', '"'],
    ['&lt;', '<'],
    ['&gt;', '>'],
  ]);
  return [...text.matchAll(/<song path="([^"]*)"/g)].map(([, path = '']) =>
    path.replace(/&\w+;/g, (reference) => page.get(reference) ?? reference),
  );
}

// Windows has no folder of mounted drives.
test.skipIf(process.platform === 'win32')(
  'writes the same tracks in the same order to every target, whatever their names',
  async () => {
    // Names with markup characters, several scripts, an emoji and accents as separate combining
    // marks. "A" stands last, so sorting the tracks would be noticed.
    const titles = [
      'Zoë & "Ämt"',
      'Техно',
      '演歌 <1>',
      'שיר',
      "Don't Stop",
      '한국어',
      '🎛 Remix',
      'e\u0301te\u0301',
      'A',
    ];
    const tracks = titles.map((title) => track(mac.home, title));
    const onUsb = titles.slice(0, 3).map((title) => track(mac.usb, title));
    // The extension in capitals must still be taken as that of a file to write.
    const m3uSavePath = join(mac.home, 'Friday.M3U8');
    const all = [...tracks, ...onUsb];
    const { results, summary } = await run({ targets: ['serato', 'virtualdj', 'm3u'], tracks: all, m3uSavePath });

    // Nine tracks at home and the first three again on the stick make 12. Serato's count covers
    // the crates of both volumes.
    expect(summary).toBe('serato: 12 tracks, virtualdj: 12 tracks, m3u: 12 tracks');
    // A crate lies on the volume of its tracks and holds only those. Paths are relative: at home
    // to the root, on the stick to the stick, where the slash after its folder is cut off too.
    expect(pathsInCrate(mac.home, 'Friday')).toEqual(tracks.map(({ filePath }) => fromRoot(filePath)));
    expect(pathsInCrate(mac.usb, 'Friday')).toEqual(onUsb.map(({ filePath }) => filePath.slice(mac.usb.length + 1)));
    expect(pathsInPlaylist('Friday.vdjfolder')).toEqual(all.map(({ filePath }) => filePath));
    const lines = readFileSync(m3uSavePath, 'utf8').split('\n');
    // 215.5 seconds become 216, and the comma in the artist is escaped, since a bare comma
    // separates the duration from the title.
    expect(lines.slice(0, 4)).toEqual([
      '#EXTM3U',
      '#PLAYLIST:Friday',
      '#EXTINF:216,Ann & Bo\\, "C" - Zoë & "Ämt"',
      tracks[0]?.filePath,
    ]);
    expect(lines.filter((line) => line.startsWith('/'))).toEqual(all.map(({ filePath }) => filePath));
    expect(results.virtualdj).toMatchObject({ backupId: 'today' });
    // Serato is backed up once for each volume written to, VirtualDJ once. The M3U file needs no
    // backup.
    expect(ensureDailyBackupForApp.mock.calls.map(([, folder]) => folder)).toEqual([mac.home, mac.usb, virtualDj()]);
    expect(progress.at(-1)).toMatchObject({ target: 'm3u', stage: 'complete', percent: 100 });
  },
);

test('tells of files that have gone since they were chosen', async () => {
  const [here, gone] = [track(mac.home, 'here'), track(mac.home, 'gone')];
  mac.write(here.filePath);
  const { results } = await run({ targets: ['virtualdj'], tracks: [here, gone] });
  // The missing file is exported all the same and only named in a warning.
  expect(results.virtualdj?.tracksExported).toBe(2);
  expect(results.virtualdj?.warnings.map(({ reason }) => reason)).toMatchObject([
    { key: 'tracks-not-there', values: { count: 1, names: 'gone' } },
  ]);
});

test('lists no other file for one whose name has two lines', async () => {
  const m3uSavePath = join(mac.home, 'Friday.m3u');
  // Written as it is, the second path would break into two lines, and the second of these,
  // /etc/c.mp3, would be read as a file of its own.
  const tracks = [track(mac.home, 'a'), track(mac.home, 'b\n/etc/c')];
  const { results } = await run({ targets: ['m3u'], tracks, m3uSavePath });
  // The second warning is the one about missing files, as neither track was written to disk here.
  expect(results.m3u).toMatchObject({ tracksExported: 1, warnings: [{ reason: { key: 'tracks-of-two-lines' } }, {}] });
  expect(readFileSync(m3uSavePath, 'utf8')).not.toContain('c.mp3');
});

test('writes nothing onto another stick of the same name', async () => {
  // Only the stick is reported as replaced, and only for the first question asked.
  isReplaced.mockImplementationOnce(async (path) => path === mac.usb);
  const { results } = await run({ tracks: [track(mac.usb, 'a')] });
  expect(results.serato?.error).toBe(`The drive of ${mac.usb} is not connected`);
  // The refusal must come before the folder for crates is made.
  expect(existsSync(join(mac.usb, '_Serato_', 'Subcrates'))).toBe(false);
});

test('never takes the name of another list, also not in other letters', async () => {
  const tracks = [track(mac.home, 'a')];
  // Two sections differ only in their capitals, and ".." must not become a path.
  const childCrates = ['Intro', 'intro', 'Peak', '..'].map((name) => ({ id: name, name, tracks }));
  const m3uSavePath = join(mac.home, 'lists');
  mac.write(join(m3uSavePath, 'friday.m3u'), 'of the user');
  mac.write(join(virtualDj(), 'MyLists', 'FRIDAY.vdjfolder'), 'of the user');
  // The user's crate is on the stick while the tracks are at home. A name taken on one volume
  // counts as taken on the others.
  mac.write(join(mac.usb, '_Serato_', 'Subcrates', 'friday.crate'), 'of the user');
  mac.write(join(mac.usb, '_Serato_', 'Subcrates', 'Saturday%%Intro.crate'), 'of the user');
  expect(await service.playlistExists('serato', 'Friday')).toBe(true);
  // No crate "Saturday" exists, only one below it. That is enough for the name to be taken.
  expect(await service.playlistExists('serato', 'Saturday')).toBe(true);
  // Cleaning takes the colon out, so this is the existing FRIDAY.
  expect(await service.playlistExists('virtualdj', 'Fri:day')).toBe(true);
  // The slashes do not lead back into the folder: the cleaned name is simply another one, which is
  // free.
  expect(await service.playlistExists('virtualdj', '../MyLists/Friday')).toBe(false);

  const { results } = await run({ targets: ['serato', 'virtualdj', 'm3u'], tracks, childCrates, m3uSavePath });
  for (const { resolvedName, childResults } of Object.values(results)) {
    expect(resolvedName).toBe('Friday (2)');
    // Some names carry the playlist's name and a dash in front. That is cut off, so one
    // expectation fits all targets. A name that was merely cleaned, such as "..", is not told as a
    // resolved name.
    expect(childResults?.map(({ success, resolvedName: used }) => [success, used?.replace(/^.* - /, '')])).toEqual([
      [true, undefined],
      [true, 'intro (2)'],
      [true, undefined],
      [true, undefined],
    ]);
  }
  expect(readdirSync(join(mac.home, '_Serato_', 'Subcrates')).sort()).toEqual(
    ['', '%%Intro', '%%Peak', '%%Untitled Playlist', '%%intro (2)'].map((name) => `Friday (2)${name}.crate`).sort(),
  );
  // Four entries, as many as there are sections.
  expect(readdirSync(join(virtualDj(), 'MyLists', 'Friday (2)'))).toHaveLength(4);
  expect(readFileSync(join(m3uSavePath, 'friday.m3u'), 'utf8')).toBe('of the user');
});

// The first name takes 1200 bytes in UTF-8, more than common file systems allow for one name. Aux
// is reserved on Windows, and the third has control characters. %j keeps the title of the test on
// one line.
test.each(['🎧'.repeat(300), 'Aux', 'two\nlines\0'])('finds names for the files of a list called %j', async (name) => {
  const tracks = [track(mac.home, 'a')];
  const childCrates = ['1', '2'].map((id) => ({ id, name, tracks }));
  const m3uSavePath = join(mac.home, 'lists');
  mkdirSync(m3uSavePath);
  const { summary } = await run({
    targets: ['serato', 'virtualdj', 'm3u'],
    playlistName: name,
    tracks,
    childCrates,
    m3uSavePath,
  });
  // The whole and its two sections share their name and their song. Three lists are written for
  // each target, yet the song counts once.
  expect(summary).toBe('serato: 1 tracks, virtualdj: 1 tracks, m3u: 1 tracks');
  const files = readdirSync(mac.home, { recursive: true, encoding: 'utf8' }).map((path) => basename(path));
  // No file name may hold a control character or be "aux", with or without an extension.
  expect(files.filter((file) => /\p{Cc}|^aux(\.|$)/iu.test(file))).toEqual([]);
});

test('a target that fails leaves the others alone, and a second export waits for the first', async () => {
  getRunningApps.mockResolvedValueOnce(['serato']);
  const tracks = [track(mac.home, 'a')];
  // Not awaited, so that the next call meets an export in progress. The flag is set before the
  // first await, so it already stands when run returns.
  const first = run({ targets: ['serato', 'virtualdj', 'm3u'], tracks, m3uSavePath: 'a.m3u' });
  await expect(run({})).rejects.toThrow('Another playlist is being exported');
  const { results, allSucceeded, summary } = await first;
  expect(allSucceeded).toBe(false);
  // A program that is open is called by its full name, the other targets by their key.
  expect(summary).toBe('Serato DJ: Failed (app running), virtualdj: 1 tracks, m3u: Failed');
  expect(results.serato?.error).toBe('Serato DJ is currently running. Please close it and try again.');
  expect(results.virtualdj?.success).toBe(true);
  // The relative save path makes only this target fail.
  expect(results.m3u?.error).toBe('Save path must be absolute');
  expect(existsSync(join(mac.home, '_Serato_', 'Subcrates'))).toBe(false);

  // A backup can also fail by its answer, without rejecting. The export must then stop before it
  // writes any crate.
  ensureDailyBackupForApp.mockResolvedValueOnce({ created: false, error: 'disk full' } as never);
  const refused = await run({ tracks });
  expect(refused.results.serato?.error).toBe('Backup failed: disk full');
  expect(existsSync(join(mac.home, '_Serato_', 'Subcrates'))).toBe(false);
});
