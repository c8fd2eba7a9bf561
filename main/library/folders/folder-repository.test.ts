/*
 * Checks folder handling by its answers and by the rows that end up in a test library. Some tests
 * call the repository directly, others go through the requests of a test shell, as the window
 * would. Real folders are made only where the state of the disk matters; paths such as /m/a are
 * mere text.
 */
import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { installTestShell, type TestShell } from '../../../platform/testing';
import { makeUserFolder } from '../../../tests/folders';
import { openTestDatabase } from '../../database/testing';
import { setAuthenticated } from '../../shell/requests';
import { TrackRepository } from '../tracks/track-repository';
import { VolumeRepository } from '../volumes/volume-repository';
import { setupFolderHandlers } from './folder-handlers';
import { deduplicateNestedPaths, FolderRepository } from './folder-repository';

let shell: TestShell;
let root: string;
let library: ReturnType<typeof openTestDatabase>;
let tracks: TrackRepository;
let folders: FolderRepository;
beforeEach(() => {
  shell = installTestShell();
  root = makeUserFolder();
  library = openTestDatabase();
  tracks = new TrackRepository();
  // Every folder holds one song.
  const scanFolder = async (id: number, path: string) => tracks.addTrack(join(path, 'song.mp3'), id);
  folders = new FolderRepository(tracks, new VolumeRepository(), { scanFolder, readTags: () => undefined });
  setupFolderHandlers({ folders, notifyFolderRemoved: async () => undefined });
  // The requests are registered with handleWithAuth, so this comes before a test invokes one.
  setAuthenticated(true);
});
afterEach(() => {
  library.close();
  rmSync(root, { recursive: true });
});

/**
 * The left join keeps folders without songs, and counting t.id gives 0 for them where counting
 * rows would give 1.
 */
const stored = () =>
  library.query(
    'SELECT f.path, count(t.id) AS tracks FROM folders f LEFT JOIN tracks t ON t.folderId = f.id GROUP BY f.id',
  );

test('keeps no folder within another', async () => {
  // /m/abc starts with the same letters as /m/a but does not lie within it, so it has to stay. The
  // repeated /m/a is dropped.
  expect(deduplicateNestedPaths(['/m/a/b', '/m/a', '/m/abc', '/m/a'])).toEqual(['/m/a', '/m/abc']);

  await folders.addFolders(['/m/a/b', '/m/a/c', '/m/other']);
  expect(await folders.addFolder('/m/a/b/deeper')).toBeNull();
  expect(await folders.addFolder('/m/a/b/')).toMatchObject({ id: 1, path: '/m/a/b' });
  expect(await folders.addFolder('/m/a')).toMatchObject({ path: '/m/a' });
  // Three tracks: the one song of /m/a itself and those taken over from /m/a/b and /m/a/c.
  expect(stored()).toEqual([
    { path: '/m/other', tracks: 1 },
    { path: '/m/a', tracks: 3 },
  ]);
});

test('folds the nested folders of earlier versions into the outermost one', async () => {
  // Written straight into the table, since adding them the usual way is not meant to leave nested
  // folders.
  for (const path of ['/a/b/c', '/a', '/a/b']) library.run('INSERT INTO folders (path) VALUES (?)', [path]);
  for (const id of [1, 2, 3]) tracks.addTrack(`/a/${id}.mp3`, id);
  expect(folders.removeNestedFolders()).toEqual(['/a/b', '/a/b/c']);
  expect(stored()).toEqual([{ path: '/a', tracks: 3 }]);
});

test('answers the window for folders, writable or not, online or not', async () => {
  const [writable, gone] = [join(root, 'Writable'), join(root, 'Gone')];
  mkdirSync(writable);
  // Two answers are queued: the first dialog picks both folders, the second is dismissed. Gone was
  // never created, so its volume counts as online but it cannot be written to.
  shell.dialogs.folders.push([writable, gone], undefined);
  expect(await shell.invoke('folder:showDialog')).toMatchObject([
    { id: 1, path: gone, isVolumeOnline: true, isWritable: false },
    { id: 2, path: writable, isVolumeOnline: true, isWritable: true },
  ]);
  // The check for writing must leave no file behind.
  expect(readdirSync(writable)).toEqual([]);
  expect(await shell.invoke('folder:showDialog')).toEqual([]);

  const volume = new VolumeRepository().createOrUpdateVolume({ mountPath: '/x', volumeName: 'x', volumeType: 'local' });
  new VolumeRepository().markVolumeOffline('/x');
  // Both folders now belong to an offline volume, so even the one that could be written to answers
  // false.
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
  const path = join(root, 'Sets', 'Été.M3U');
  expect(await shell.invoke('file:write', path, '#EXTM3U')).toBe(true);
  // An é takes two bytes in UTF-8, so this is 10,485,760 bytes and still accepted. The full stop
  // added below makes it one byte too long.
  const longest = 'é'.repeat(5 * 1024 * 1024);
  expect(await shell.invoke('file:write', join(root, 'a.txt'), longest)).toBe(true);
  // Refused for a relative path, for another extension and for its size, in this order.
  for (const [refused, content] of [
    ['a.m3u', ''],
    [join(root, 'a.pls'), ''],
    [join(root, 'b.txt'), `${longest}.`],
  ] as const)
    expect(await shell.invoke('file:write', refused, content)).toBe(false);
  expect(readdirSync(root).sort()).toEqual(['Sets', 'a.txt']);
  writeFileSync(join(root, 'file'), '');
  // The parent is a file, so no folder can be made there. The answer is false, not a rejection.
  expect(await shell.invoke('file:write', join(root, 'file', 'a.txt'), '')).toBe(false);
});
