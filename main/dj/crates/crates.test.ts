/*
 * Runs the crate service on real files in the folders of a TestMac and on a test database, then
 * compares the crate or playlist files, the rows of the library and Serato's own track list. Each
 * test starts with fresh folders, a fresh database and a new service, and the helpers put songs
 * and crates into them. It then replaces or removes a track, or makes a crate, and reads the files
 * back with the real readers. Failures come from damaged files, mocked methods or a drive that
 * counts as replaced.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DjProgramSlug } from '../../../common/dj';
import { installTestShell } from '../../../platform/testing';
import { openTestDatabase } from '../../database/testing';
import { TrackRepository } from '../../library/tracks/track-repository';
import { logger } from '../../logger';
import { setAuthenticated } from '../../shell/requests';
import { setupExportHandlers } from '../export/export-handlers';
import { SeratoCrateReader } from '../serato/crate-reader';
import { SeratoCrateWriter } from '../serato/crate-writer';
import { SeratoDatabaseReader } from '../serato/database-reader';
import { seratoDatabasePath, seratoSubcratesPath } from '../serato/serato-folders';
import { TestMac } from '../testing';
import { VirtualDJPlaylistReader } from '../virtualdj/playlist-reader';
import { VirtualDJPlaylistWriter } from '../virtualdj/playlist-writer';
import { CrateRepository } from './crate-repository';
import { DjAppCrateService } from './crate-service';

let mac: TestMac;
let db: ReturnType<typeof openTestDatabase>;
let tracks: TrackRepository;
let crates: CrateRepository;
let service: DjAppCrateService;
/** Another drive has the place of this one. */
let replaced: string | undefined;
const ensureDailyBackup = vi.fn(async (_crates: readonly { volumePath: string }[]) => {});
beforeEach(() => {
  vi.spyOn(logger, 'warn').mockReturnValue();
  vi.spyOn(logger, 'error').mockReturnValue();
  // Without this, a backup failure set by one test would carry over into the next, as the mock
  // lives outside the tests.
  ensureDailyBackup.mockReset();
  replaced = undefined;
  mac = new TestMac();
  db = openTestDatabase();
  db.run('INSERT INTO folders (id, path) VALUES (1, ?)', [mac.root]);
  tracks = new TrackRepository();
  crates = new CrateRepository(db);
  // The detector and the drives read mac and replaced at the time of the call, so a test can add a
  // volume or swap a drive after the service is built.
  service = new DjAppCrateService({
    crates,
    tracks,
    detector: { detectSeratoVolumesDetailed: async () => mac.volumes },
    backups: { ensureDailyBackup },
    drives: { isReplaced: async (path) => replaced !== undefined && path.startsWith(replaced) },
    places: () => mac.places,
  });
});
afterEach(() => {
  db.close();
  mac.remove();
  vi.restoreAllMocks();
});

function addTrack(volume: string, name: string): number {
  return tracks.addTrack(mac.write(join(volume, 'Music', `${name}.mp3`)), 1)?.id ?? 0;
}
const pathsOf = (ids: number[]) => ids.map((id) => tracks.getTrackById(id)?.filePath ?? '');

/** The crate as a sync would have left it: a file on each volume, and one row. */
async function addSeratoCrate(path: string, files: Record<string, number[]>): Promise<number> {
  // Reversing puts the name first: 'House/Deep' gives 'Deep' with the parent 'House', and 'House'
  // gives no parent. Paths of more than two parts would lose the front ones.
  const [name = '', parent] = path.split('/').reverse();
  for (const [volume, ids] of Object.entries(files))
    await new SeratoCrateWriter(volume, undefined, mac.places).createCrate(name, pathsOf(ids), parent);
  // The row names only the file of the first volume but lists the tracks of all of them, so the
  // order of the keys matters.
  return addRow('serato', path, seratoFile(Object.keys(files)[0] ?? '', path), Object.values(files).flat());
}
/**
 * Replaces the first slash only, which is enough for the two levels used here: 'House/Deep'
 * becomes 'House%%Deep.crate'.
 */
const seratoFile = (volume: string, path: string) =>
  join(seratoSubcratesPath(volume), `${path.replace('/', '%%')}.crate`);

function addRow(slug: DjProgramSlug, path: string, sourceFilePath: string, ids: number[]): number {
  crates.addCrate({ slug, name: basename(path), path, sourceFilePath, tracks: ids.map((id) => ({ id })) });
  return crates.getAllCrates().find((crate) => crate.path === path && crate.djAppSlug === slug)?.id ?? 0;
}

/** Names of the tracks, as they stand in the file and in the library. */
async function listed(volume: string, name: string): Promise<string[] | undefined> {
  const crate = await new SeratoCrateReader(volume).readCrateFile(seratoFile(volume, name));
  return crate?.trackPaths.map((path) => basename(path, '.mp3'));
}
const known = (crateId: number) => crates.getTracks(crateId).map(({ filePath }) => basename(filePath, '.mp3'));
const inDatabase = async (volume: string) =>
  (await new SeratoDatabaseReader(volume).readTracks()).map(({ filePath }) => basename(filePath, '.mp3'));

test('puts a track in the place of another in every crate of every program', async () => {
  const [before, old, after, other] = ['before', 'old', 'after', 'other'].map((name) => addTrack(mac.home, name));
  const house = await addSeratoCrate('House', { [mac.home]: [before, old, after] as number[] });
  // This crate has the new track already. After the change it must stand there once, not twice.
  const both = await addSeratoCrate('Both', { [mac.home]: [other, old] as number[] });
  mac.write(join(mac.home, 'VirtualDJ', 'database.xml'));
  const playlist = join(mac.home, 'VirtualDJ', 'MyLists', 'Set.vdjfolder');
  // The old track stands in the playlist twice, and both places get the new one: [old, after, old]
  // becomes [other, after, other].
  await new VirtualDJPlaylistWriter(join(mac.home, 'VirtualDJ')).createPlaylist(
    playlist,
    'Set',
    pathsOf([old, after, old] as number[]).map((path) => ({ path })),
  );
  const set = addRow('virtualdj', 'Set', playlist, [old, after] as number[]);
  const djay = addRow('djay', 'Night', '/db', [old] as number[]);

  const result = await service.replaceTrackInAllCrates(old as number, other as number);

  // The three are House, Both and Set. The djay crate changes in the library only and is not
  // counted.
  expect(result).toEqual({ success: true, cratesModified: 3, errors: [] });
  expect(await listed(mac.home, 'House')).toEqual(['before', 'other', 'after']);
  expect(await listed(mac.home, 'Both')).toEqual(['other']);
  expect((await new VirtualDJPlaylistReader('').readPlaylistFile(playlist))?.trackPaths).toEqual(
    pathsOf([other, after, other] as number[]),
  );
  expect([house, both, set, djay].map(known)).toEqual([
    ['before', 'other', 'after'],
    ['other'],
    ['other', 'after'],
    ['other'],
  ]);
  expect(await inDatabase(mac.home)).toEqual(['other']);
});

test('a track also leaves the crate that is being exported just then', async () => {
  const [old = 0, other = 0] = ['old', 'other'].map((name) => addTrack(mac.home, name));
  const shell = installTestShell();
  setAuthenticated(true);
  const results = { serato: { success: true, tracksExported: 1, tracksAddedToDatabase: 0, warnings: [] } };
  const exportToMultipleTargets = async () => {
    await new SeratoCrateWriter(mac.home, undefined, mac.places).createCrate('Friday', pathsOf([old]));
    return { results, allSucceeded: true, summary: '' };
  };
  setupExportHandlers({
    service: { exportToMultipleTargets } as never,
    detector: { detectInstalledApps: async () => [], getRunningApps: async () => [] },
    // The crate gets its row only through this call. A replacement that did not wait for the
    // export would find no crate and count 0 instead of 1.
    readLibrary: async () => addRow('serato', 'Friday', seratoFile(mac.home, 'Friday'), [old]),
  });
  // Not awaited here: the export has to be still under way when the replacement starts, or the
  // test would prove nothing about the two together.
  const exporting = shell.invoke('dj:export:playlist', { targets: ['serato'], playlistName: 'Friday', tracks: [] });

  expect(await service.replaceTrackInAllCrates(old, other)).toMatchObject({ success: true, cratesModified: 1 });
  expect(await exporting).toMatchObject({ allSucceeded: true });
  expect(await listed(mac.home, 'Friday')).toEqual(['other']);
});

test('a crate that could not be changed before a song was deleted is changed later', async () => {
  const [before, old, kept] = ['before', 'old', 'kept'].map((name) => addTrack(mac.home, name)) as [
    number,
    number,
    number,
  ];
  const house = await addSeratoCrate('House', { [mac.home]: [before, old] });
  mac.write(join(mac.home, 'VirtualDJ', 'database.xml'));
  const playlist = join(mac.home, 'VirtualDJ', 'MyLists', 'Set.vdjfolder');
  const songs = pathsOf([old, before]).map((path) => ({ path }));
  await new VirtualDJPlaylistWriter(join(mac.home, 'VirtualDJ')).createPlaylist(playlist, 'Set', songs);
  // Both paths are taken before the song is marked as deleted. The later change gets them as text
  // and need not look the deleted song up.
  const [deletedPath = '', keptPath = ''] = pathsOf([old, kept]);
  db.run('UPDATE tracks SET isDeleted = 1 WHERE id = ?', [old]);
  const finish = (program: 'serato' | 'virtualdj', crateFile: string) =>
    service.finishReplacement({ program, trackId: kept, crateFile, deletedPath, keptPath });

  await finish('serato', seratoFile(mac.home, 'House'));
  expect([await listed(mac.home, 'House'), await inDatabase(mac.home)]).toEqual([['before', 'kept'], ['kept']]);
  expect(known(house)).toEqual(['before', 'kept']);
  // The playlist was never entered in the library, so the change has to work from the file path
  // alone.
  await finish('virtualdj', playlist);
  expect((await new VirtualDJPlaylistReader('').readPlaylistFile(playlist))?.trackPaths).toEqual(
    pathsOf([kept, before]),
  );
  // Nothing is left to do, also where the crate is gone.
  await finish('serato', seratoFile(mac.home, 'House'));
  await finish('serato', seratoFile(mac.home, 'Gone'));
});

test('a track from another drive comes into the crate of the same name there, and the old entry goes', async () => {
  const [onUsb, kept, lone] = [
    addTrack(mac.usb, 'onUsb'),
    addTrack(mac.home, 'kept'),
    addTrack(mac.usb2, 'lone'),
  ] as const;
  // Its row names the file of the home folder, which does not list the track.
  const house = await addSeratoCrate('House', { [mac.home]: [], [mac.usb]: [onUsb] });
  // Two files change, one on the stick and one in the home folder, but they are one crate, so the
  // count is 1.
  expect(await service.replaceTrackInAllCrates(onUsb, kept)).toMatchObject({ success: true, cratesModified: 1 });
  expect([await listed(mac.usb, 'House'), await listed(mac.home, 'House'), known(house)]).toEqual([
    [],
    ['kept'],
    ['kept'],
  ]);
  expect([await inDatabase(mac.usb), await inDatabase(mac.home)]).toEqual([[], ['kept']]);

  // The crate has no file there yet. As long as it gets none, it keeps the song that it has.
  ensureDailyBackup.mockImplementation(async ([crate]) => {
    if (crate?.volumePath === mac.usb2) throw new Error('disk full');
  });
  // The old song may leave only once the new one has a place: the home file and the row still have
  // 'kept', and the count stays 0.
  expect(await service.replaceTrackInAllCrates(kept, lone)).toMatchObject({ success: false, cratesModified: 0 });
  expect([await listed(mac.home, 'House'), known(house)]).toEqual([['kept'], ['kept']]);
  ensureDailyBackup.mockReset();
  expect(await service.replaceTrackInAllCrates(kept, lone)).toMatchObject({ success: true, cratesModified: 1 });
  expect([await listed(mac.home, 'House'), await listed(mac.usb2, 'House'), known(house)]).toEqual([
    [],
    ['lone'],
    ['lone'],
  ]);
});

test('a crate keeps its song while its file on the other drive cannot take the new one', async () => {
  const [onUsb, kept] = [addTrack(mac.usb, 'onUsb'), addTrack(mac.home, 'kept')] as const;
  const house = await addSeratoCrate('House', { [mac.home]: [], [mac.usb]: [onUsb] });
  // The real method is fetched before the spy takes its place. Fetched from the prototype
  // afterwards, it would be the mock calling itself.
  const { changeCrate } = SeratoCrateWriter.prototype;
  // A plain function and not an arrow, since the real method needs the writer it was called on,
  // passed on with apply.
  vi.spyOn(SeratoCrateWriter.prototype, 'changeCrate').mockImplementation(function (
    this: SeratoCrateWriter,
    ...change
  ) {
    // The first argument is the path of the crate file. Files of the home folder fail with a
    // result and not with an exception, so the service has to look at success.
    const isFull = change[0].startsWith(mac.home);
    return isFull
      ? Promise.resolve({ success: false, verified: false, counts: [], error: 'disk full' })
      : changeCrate.apply(this, change);
  });
  expect(await service.replaceTrackInAllCrates(onUsb, kept)).toMatchObject({ success: false, cratesModified: 0 });
  expect([await listed(mac.usb, 'House'), await listed(mac.home, 'House'), known(house)]).toEqual([
    ['onUsb'],
    [],
    ['onUsb'],
  ]);
});

test('a crate of two libraries on one drive loses the track in whichever lists it', async () => {
  const inner = join(mac.home, 'Music');
  mac.write(seratoDatabasePath(inner), readFileSync(seratoDatabasePath(mac.home)));
  // Both libraries lie on one drive now, so the drive alone does not tell which crate file has the
  // track.
  mac.volumes.push({ seratoDir: inner, volumeRoot: mac.root });
  const [old, fresh] = [addTrack(mac.home, 'old'), addTrack(mac.home, 'fresh')];
  const [other, kept] = [addTrack(mac.home, 'other'), addTrack(mac.home, 'kept')];
  // Home is the first key, so the row names the file that does not list the old track. The new one
  // must still land in the inner file, at the place of the old.
  const crate = await addSeratoCrate('House', { [mac.home]: [other], [inner]: [old, kept] });

  expect(await service.replaceTrackInAllCrates(old, fresh)).toEqual({ success: true, cratesModified: 1, errors: [] });

  expect([await listed(mac.home, 'House'), await listed(inner, 'House')]).toEqual([['other'], ['fresh', 'kept']]);
  expect(known(crate)).toEqual(['other', 'fresh', 'kept']);
});

test('applies what was chosen for each crate, and makes new ones on every drive that has some of their tracks', async () => {
  const [gone, one, two] = [addTrack(mac.home, 'gone'), addTrack(mac.home, 'one'), addTrack(mac.usb, 'two')] as const;
  const last = addTrack(mac.home, 'last');
  const deep = await addSeratoCrate('House/Deep', { [mac.home]: [gone, last], [mac.usb]: [] });
  const techno = await addSeratoCrate('Techno', { [mac.home]: [gone, one] });
  const other = await addSeratoCrate('Other', { [mac.home]: [] });
  const create = (path: string, djAppSlug: DjProgramSlug, trackIds: number[]) =>
    ({ crateId: -1, action: 'create', syntheticCrate: { path, djAppSlug, trackIds } }) as const;

  // The first added track of the same drive takes the place of the removed one: House/Deep has
  // [gone, last] at home and gets [one, last], while 'two' goes to the stick, whose file was
  // empty. The id 99 belongs to no crate and no track: as a crate it is an error, in trackIds it
  // is passed over.
  const result = await service.modifyCrates(gone, [
    { crateId: deep, action: 'add', addTrackIds: [two, one] },
    { crateId: techno, action: 'remove' },
    { crateId: other, action: 'add', replacementTrackId: one },
    { crateId: 99, action: 'remove' },
    create('House', 'serato', [one, two, 99]),
    create('Techno', 'serato', [one]),
    create('../../Set: 100%%', 'serato', [one]),
    create('Set', 'virtualdj', [one]),
  ]);

  // Failed creations are told first, although the request for crate 99 came before them.
  expect(result.errors).toMatchObject([
    { crateId: -1, crateName: 'Techno', error: 'There is a crate "Techno" already' },
    { crateId: -1, crateName: 'Set', error: 'Creating crates is only supported for Serato (got virtualdj)' },
    { crateId: 99, crateName: 'Unknown', error: 'Crate not found in database' },
  ]);
  // Each '..' became 'Untitled Playlist', so the name stays within this folder. The colon went,
  // and '%%' became '% %', because two percent signs part a parent from its child in a file name.
  // Both lists are sorted, as the order of a folder listing is not fixed.
  expect(readdirSync(seratoSubcratesPath(mac.home)).sort()).toEqual(
    [
      'House.crate',
      'House%%Deep.crate',
      'Other.crate',
      'Techno.crate',
      'Untitled Playlist%%Untitled Playlist%%Set 100% %.crate',
    ].sort(),
  );
  expect([await listed(mac.home, 'House'), await listed(mac.usb, 'House')]).toEqual([['one'], ['two']]);
  expect([await listed(mac.home, 'House/Deep'), await listed(mac.usb, 'House/Deep')]).toEqual([
    ['one', 'last'],
    ['two'],
  ]);
  expect([await listed(mac.home, 'Techno'), await listed(mac.home, 'Other')]).toEqual([['one'], ['one']]);
  expect([deep, techno, other].map(known)).toEqual([['one', 'last', 'two'], ['one'], ['one']]);
  expect(crates.getAllCrates().find(({ path }) => path === 'House')).toMatchObject({ trackCount: 2 });
});

test('tells of each crate that could not be changed, and leaves its tracks in the library as they are', async () => {
  const [gone, kept] = [addTrack(mac.home, 'gone'), addTrack(mac.home, 'kept')] as const;
  const damaged = await addSeratoCrate('Damaged', { [mac.home]: [gone] });
  const left = await addSeratoCrate('Left', { [mac.home]: [] });
  const fine = await addSeratoCrate('Fine', { [mac.home]: [gone] });
  // The row says that this crate has the track, but its file does not: the two disagree on
  // purpose.
  db.run('INSERT INTO dj_crate_tracks (crateId, trackId) VALUES (?, ?)', [left, gone]);
  const file = seratoFile(mac.home, 'Damaged');
  writeFileSync(file, readFileSync(file).subarray(0, -3));
  writeFileSync(join(mac.home, '_Serato_', 'database V2'), 'damaged');

  const result = await service.replaceTrackInAllCrates(gone, kept);
  // Trouble with the track list belongs to no single crate, hence the id 0 and the name N/A. It
  // does not stop the change of the one good crate, Fine.
  expect(result).toMatchObject({
    success: false,
    cratesModified: 1,
    errors: [
      { crateId: damaged, error: expect.stringContaining('damaged') },
      { crateId: left, error: expect.stringContaining('Track not found in crate') },
      { crateId: 0, crateName: 'N/A', error: expect.stringContaining('track list') },
    ],
  });
  // The unreadable crate keeps its row. Left could be read, so its row follows the file and is
  // empty now.
  expect([damaged, left, fine].map(known)).toEqual([['gone'], [], ['kept']]);

  // Here the failed backup ends the whole call with an exception instead of adding to errors, and
  // Fine keeps its song.
  ensureDailyBackup.mockRejectedValue(new Error('Serato backup failed: disk full'));
  await expect(service.replaceTrackInAllCrates(kept, gone)).rejects.toThrow('disk full');
  expect(await listed(mac.home, 'Fine')).toEqual(['kept']);
});

test('the crate of another stick at the same place stays as it is', async () => {
  const [onUsb, other] = [addTrack(mac.usb, 'onUsb'), addTrack(mac.usb, 'other')] as const;
  const house = await addSeratoCrate('House', { [mac.usb]: [onUsb] });
  // Set only after the crate is written, so file and row are both there. The drive check alone has
  // to stop the change.
  replaced = mac.usb;
  const errors = [{ crateId: house, error: expect.stringContaining('Could not access') }];
  expect(await service.replaceTrackInAllCrates(onUsb, other)).toMatchObject({ cratesModified: 0, errors });
  expect([await listed(mac.usb, 'House'), known(house)]).toEqual([['onUsb'], ['onUsb']]);
});

test('a track leaves a playlist that its program has deleted, but not one whose drive is away', async () => {
  const [gone, kept] = [addTrack(mac.home, 'gone'), addTrack(mac.home, 'kept')] as const;
  const lists = join(mac.home, 'VirtualDJ', 'MyLists');
  // MyLists exists while Old in it does not, which marks a playlist deleted by its program. For
  // the other one nothing below 'away' exists, as when a drive is not connected.
  mkdirSync(lists, { recursive: true });
  const deleted = addRow('virtualdj', 'Deleted', join(lists, 'Old', 'Deleted.vdjfolder'), [gone]);
  const away = addRow('virtualdj', 'Away', join(mac.root, 'away', 'VirtualDJ', 'MyLists', 'Away.vdjfolder'), [gone]);
  const remove = (crateId: number) => ({ crateId, action: 'remove' }) as const;
  expect(await service.modifyCrates(gone, [remove(deleted), remove(away)])).toMatchObject({
    errors: [{ crateId: away, error: expect.stringContaining('Could not access') }],
  });
  expect([deleted, away].map(known)).toEqual([[], ['gone']]);
  // Taking a track out of a deleted playlist concerns the row alone. Adding one needs a file to
  // write to, so it fails.
  expect(await service.modifyCrates(gone, [{ crateId: deleted, action: 'add', addTrackIds: [kept] }])).toMatchObject({
    success: false,
  });
});
