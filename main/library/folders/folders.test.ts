/*
 * Checks how music folders are added, folded, recognised and removed, and how the window's
 * requests for folders and text files are answered. Before each test a hook makes a user folder, a
 * database and the real repositories and services; only the scanners and later features are
 * reduced to small objects. The folder scanner records one song for every folder it scans, so the
 * track counts show which scans and merges took place. Ids count up from 1 in the order of adding,
 * and many expectations rest on that.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { installTestShell, type TestShell } from '../../../platform/testing';
import { makeUserFolder } from '../../../tests/folders';
import { openTestDatabase } from '../../database/testing';
import { setAuthenticated } from '../../shell/requests';
import { makeTestDeletion } from '../deletion/testing';
import { TrackRepository } from '../tracks/track-repository';
import type { DetectedVolume } from '../volumes/mounted-volumes';
import { VolumeDetectionService } from '../volumes/volume-detection-service';
import { VolumeRepository } from '../volumes/volume-repository';
import { setupFolderHandlers } from './folder-handlers';
import { FolderRepository } from './folder-repository';
import { deduplicateNestedPaths, FolderService } from './folder-service';

let shell: TestShell;
let root: string;
let library: ReturnType<typeof openTestDatabase>;
let tracks: TrackRepository;
let volumes: VolumeRepository;
let detection: VolumeDetectionService;
let folders: FolderRepository;
let folderService: FolderService;
/**
 * Outlives the single test, unlike the variables above. Detection gets a fresh copy at every look,
 * so a test that pushes a drive takes it away again for the tests that follow.
 */
const mounted: DetectedVolume[] = [
  { mountPath: '/', volumeName: '/', volumeType: 'local' },
  { mountPath: '/mnt/nas/music', volumeName: 'music', volumeType: 'network' },
];
beforeEach(() => {
  shell = installTestShell();
  root = makeUserFolder();
  library = openTestDatabase();
  tracks = new TrackRepository();
  volumes = new VolumeRepository();
  folders = new FolderRepository(tracks);
  detection = new VolumeDetectionService(volumes, async () => [...mounted]);
  folderService = new FolderService({
    folders,
    tracks,
    volumes: { detection },
    folderScanner: {
      // Every folder holds one song.
      scanFolder: async (id, path) => ({
        added: tracks.addTrack(join(path, 'song.mp3'), id) ? 1 : 0,
        misnamed: [],
        onlineOnly: 0,
      }),
      // No real scan runs here that would have to halt, so a removal starts its work at once.
      whileStopped: (_id, work) => work(),
    },
    metadataScanner: { startScanning: async () => undefined },
    later: {},
  });
  setupFolderHandlers({ folders, folderService });
  setAuthenticated(true);
});
afterEach(() => {
  library.close();
  // Without `force` this fails when the root is gone, so a test may empty it but not remove it.
  rmSync(root, { recursive: true });
});

/**
 * The left join keeps folders without tracks, and `count(t.id)` gives 0 for them, since it passes
 * over nulls. The expectations list folders by rising id.
 */
const stored = () =>
  library.query(
    'SELECT f.path, count(t.id) AS tracks FROM folders f LEFT JOIN tracks t ON t.folderId = f.id GROUP BY f.id',
  );

/** As the system writes it. */
const own = (...paths: string[]) => paths.map((path) => resolve(path));

test('keeps no folder within another', async () => {
  const [a = '', b = '', c = '', other = ''] = own('/m/a', '/m/a/b', '/m/a/c', '/m/other');
  // Shortest first, `/m/a` is kept, its duplicate and `/m/a/b` fall away, and `/m/abc` stays: it
  // shares the letters but not the folder.
  expect(deduplicateNestedPaths([b, a, `${a}bc`, a])).toEqual([a, `${a}bc`]);

  // The three get the ids 1, 2 and 3. A nested folder then gives null when added alone, while
  // `addFolders` fails, because nothing of the choice is left.
  await folderService.addFolders([b, c, other]);
  expect(await folderService.addFolder(join(b, 'deeper'))).toBeNull();
  await expect(folderService.addFolders([join(b, 'deeper')])).rejects.toThrow(`Already part of ${b}`);
  // `resolve` drops the trailing slash, so the stored folder is found and answered without another
  // scan.
  expect(await folderService.addFolder(join(b, '/'))).toMatchObject({ id: 1, path: b });
  // The outer folder takes the tracks of `b` and `c` besides its own song, which makes 3. Their
  // rows go, and `other` keeps its place before the new row.
  expect(await folderService.addFolder(a)).toMatchObject({ path: a });
  expect(stored()).toEqual([
    { path: other, tracks: 1 },
    { path: a, tracks: 3 },
  ]);
});

test('folds the nested folders of earlier versions into the outermost one', async () => {
  // Written straight into the table, since `addFolder` would not let these stand side by side. The
  // innermost comes first: it has two parents, and the shorter path, `/a`, must win over `/a/b`,
  // which is itself folded away.
  for (const path of ['/a/b/c', '/a', '/a/b']) library.run('INSERT INTO folders (path) VALUES (?)', [path]);
  for (const id of [1, 2, 3]) tracks.addTrack(`/a/${id}.mp3`, id);
  folderService.removeNestedFolders();
  expect(stored()).toEqual([{ path: '/a', tracks: 3 }]);
});

test('takes one folder in two Unicode forms for one', async () => {
  const [composed = '', decomposed = '', a = '', b = ''] = own('/é', '/é'.normalize('NFD'), '/a', '/a/b');
  // Both forms of the name count as the same path, so neither is the child of the other and both
  // rows stay. Only `/a/b` is folded.
  for (const path of [composed, decomposed, a, b]) library.run('INSERT INTO folders (path) VALUES (?)', [path]);
  folderService.removeNestedFolders();
  expect(stored().map(({ path }) => path)).toEqual([composed, decomposed, a]);
  // With one form left, adding the other answers the stored row, in the spelling that it already
  // has.
  library.run('DELETE FROM folders WHERE path = ?', [composed]);
  expect(await folderService.addFolder(composed)).toMatchObject({ path: decomposed });
});

test('takes one folder that is typed with other capitals for one', async () => {
  mkdirSync(join(root, 'Music'));
  // `addFolder` evens out Unicode forms only when it looks for the same path. Capitals are settled
  // before that, where `addFolders` sends each path through `asListed`.
  for (const name of ['Music', 'MUSIC']) await folderService.addFolders([join(root, name)]);
  expect(stored()).toEqual([{ path: join(root, 'Music'), tracks: 1 }]);
});

test('knows a folder by the volume that holds it', async () => {
  // The first path lies below both mounts and is tied to the nearer one, so it alone goes offline
  // with the network drive.
  await folderService.addFolders(['/mnt/nas/music/Sets', '/mnt/songs']);
  volumes.markVolumeOffline('/mnt/nas/music');
  expect(folders.getAllFolders().map(({ path, isVolumeOnline }) => [path, isVolumeOnline])).toEqual([
    [resolve('/mnt/nas/music/Sets'), false],
    [resolve('/mnt/songs'), true],
  ]);
});

test('forgets a drive when an ordinary folder has taken its place', async () => {
  const usb: DetectedVolume = { mountPath: '/media/ann/USB', volumeName: 'USB', volumeType: 'removable' };
  mounted.push(usb);
  await folderService.addFolders([join(usb.mountPath, 'Sets')]);
  // Stands for unplugging the drive; the check that follows reads the list again.
  mounted.pop();
  await detection.checkVolumesNow();
  expect(folders.getAllFolders()[0]?.isVolumeOnline).toBe(false);
  // The drive can be back another day, unless the user shows that there is music without it.
  expect(volumes.findVolumeByMountPath(usb.mountPath)).toBeDefined();

  // The folder is already known, so nothing is added. `addFolder` looks up the volume before it
  // reads the stored folders, which is why the answer shows the folder online again.
  expect(await folderService.addFolders([join(usb.mountPath, 'Sets')])).toMatchObject([
    { id: 1, isVolumeOnline: true },
  ]);
  expect(volumes.findVolumeByMountPath(usb.mountPath)).toBeUndefined();
});

test('deleted songs outlive the folder that they were in', async () => {
  const { fileDeleter } = makeTestDeletion(tracks, root);
  const paths = ['Deleted.mp3', 'Deleted and downloaded again.mp3', 'Kept.mp3'].map((name) => join(root, 'Sets', name));
  mkdirSync(join(root, 'Sets'));
  // The scan records `song.mp3` as track 1, so the three paths below become tracks 2, 3 and 4.
  const folder = await folderService.addFolder(join(root, 'Sets'));
  // Each file holds its own path, which later proves that the right content came back.
  for (const path of paths) writeFileSync(path, path);
  await tracks.addTracks(paths, folder?.id ?? 0);
  for (const id of [2, 3]) expect(await fileDeleter.softDelete(id, 'my_music')).toMatchObject({ success: true });
  writeFileSync(paths[1] ?? '', 'another song');
  await tracks.addTracks(paths, folder?.id ?? 0);

  expect(await folderService.removeFolder(folder?.id ?? 0)).toBe(true);
  expect(folders.getAllFolders()).toEqual([]);
  expect(tracks.getTrackCounts()).toEqual({ total: 0, scanned: 0 });
  // These ids count deletions, not tracks: 1 is track 2 and 2 is track 3. The file returns, but
  // with no folder in the library the total stays 0.
  expect(await fileDeleter.restoreFile(1)).toEqual({ success: true });
  expect(readFileSync(paths[0] ?? '', 'utf8')).toBe(paths[0]);
  expect(tracks.getTrackCounts().total).toBe(0);

  await folderService.addFolder(root);
  // The song downloaded again still lies at this path, hence `overwrite`. The track joins the
  // folder that holds it now, not the removed one.
  expect(await fileDeleter.restoreFile(2, { overwrite: true })).toEqual({ success: true });
  expect(readFileSync(paths[1] ?? '', 'utf8')).toBe(paths[1]);
  expect(tracks.getTrackById(3)).toMatchObject({ isDeleted: false, folderId: folders.getAllFolders()[0]?.id });
});

test('answers the window for folders, writable or not, online or not', async () => {
  const [writable, gone] = [join(root, 'Writable'), join(root, 'Gone')];
  mkdirSync(writable);
  // Two answers for two dialogs: a choice of both folders, then a cancelled one, which gives an
  // empty list.
  shell.dialogs.folders.push([writable, gone], undefined);
  // `Gone` gets id 1 although it was chosen second, because paths are added shortest first.
  expect(await shell.invoke('folder:showDialog')).toMatchObject([
    { id: 1, path: gone, isVolumeOnline: true, isWritable: false, isMissing: true },
    { id: 2, path: writable, isVolumeOnline: true, isWritable: true },
  ]);
  // Finding out whether a folder is writable leaves nothing behind in it.
  expect(readdirSync(writable)).toEqual([]);
  expect(await shell.invoke('folder:showDialog')).toEqual([]);

  const volume = new VolumeRepository().createOrUpdateVolume({ mountPath: '/x', volumeName: 'x', volumeType: 'local' });
  new VolumeRepository().markVolumeOffline('/x');
  // Ties both folders to the offline volume. `Writable` still exists on disk, yet it is now
  // reported as not writable.
  library.run('UPDATE folders SET volumeId = ?', [volume?.id ?? null]);
  expect((await shell.invoke('folder:getAll')).map((folder) => [folder.isVolumeOnline, folder.isWritable])).toEqual([
    [false, false],
    [false, false],
  ]);
  expect(await shell.invoke('folder:remove', 1)).toBe(true);
  expect(await shell.invoke('folder:remove', 1)).toBe(false);
  expect(stored()).toHaveLength(1);
});

test('writes playlists for the window, and nothing else', async () => {
  // Neither the folder `Sets` nor a lower-case extension is needed beforehand: the folder is made,
  // and capitals are ignored.
  const path = join(root, 'Sets', 'Été.M3U');
  expect(await shell.invoke('file:write', path, '#EXTM3U')).toBe(true);
  mkdirSync(join(root, 'folder.m3u'));
  // `é` takes two bytes in UTF-8, so this is exactly 10 MiB, the most that is allowed. One more
  // full stop is too much.
  const longest = 'é'.repeat(5 * 1024 * 1024);
  expect(await shell.invoke('file:write', join(root, 'a.txt'), longest)).toBe(true);
  // In turn: a relative path, a foreign extension, a text one byte too long, and a target that is
  // a folder, which fails only at the rename.
  for (const [refused, content] of [
    ['a.m3u', ''],
    [join(root, 'a.pls'), ''],
    [join(root, 'b.txt'), `${longest}.`],
    [join(root, 'folder.m3u'), ''],
  ] as const)
    expect(await shell.invoke('file:write', refused, content)).toBe(false);
  // Also shows that the draft of the failed rename was removed.
  expect(readdirSync(root).sort()).toEqual(['Sets', 'a.txt', 'folder.m3u']);
  // A plain file cannot hold others, so making the parent folder fails, and the window gets false
  // instead of an error.
  writeFileSync(join(root, 'file'), '');
  expect(await shell.invoke('file:write', join(root, 'file', 'a.txt'), '')).toBe(false);
});
