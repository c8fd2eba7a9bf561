/*
 * Sends the deletion requests through a test shell, against a user folder on disk and a test
 * database. Before each test three songs are deleted by the same request that a page would send,
 * so the deletion records 1, 2 and 3 belong to Alpha, Beta and Gamma. The tests list, restore and
 * permanently delete by these ids, and ask for the folder's size in between to see that the cached
 * number follows each change.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { DeletionSource } from '../../../common/library';
import { installTestShell, type TestShell } from '../../../platform/testing';
import { makeUserFolder } from '../../../tests/folders';
import { openTestDatabase } from '../../database/testing';
import { setAuthenticated } from '../../shell/requests';
import { TrackRepository } from '../tracks/track-repository';
import { makeTestDeletion } from './testing';

let shell: TestShell;
let home: string;
let library: ReturnType<typeof openTestDatabase>;
beforeEach(async () => {
  shell = installTestShell();
  home = makeUserFolder();
  library = openTestDatabase();
  library.run('INSERT INTO folders (id, path) VALUES (1, ?)', [home]);
  const tracks = new TrackRepository();
  makeTestDeletion(tracks, home).setupHandlers();
  setAuthenticated(true);
  for (const name of ['Alpha.mp3', 'Beta.mp3', 'Gamma.mp3']) {
    // Each file holds its own name, which makes the sizes known: 9, 8 and 9 bytes.
    writeFileSync(join(home, name), name);
    const id = tracks.addTrack(join(home, name), 1)?.id ?? 0;
    // The second artist and the duration of 0 are there for the list to leave out.
    tracks.updateTrackTags(id, { title: name.slice(0, -4), artist: ['One', 'Two'], duration: 0 });
    expect(await shell.invoke('track:soft-delete', { trackId: id, deletionSource: 'my_music' })).toMatchObject({
      success: true,
    });
  }
});
afterEach(() => {
  library.close();
  rmSync(home, { recursive: true });
});

test('lists deleted files by page, search and order', async () => {
  const { items, ...page } = await shell.invoke('deleted-files:get-all', {});
  expect(page).toEqual({ total: 3, page: 1, limit: 50 });
  // Without a sort order the latest deletion comes first. The duration of 0 becomes undefined,
  // which toEqual treats like an absent field.
  expect(items[0]).toEqual({
    id: 3,
    trackId: 3,
    originalPath: join(home, 'Gamma.mp3'),
    deletedPath: expect.stringContaining('Gamma_'),
    deletionSource: 'my_music',
    deletedAt: expect.stringMatching(/Z$/),
    filename: 'Gamma.mp3',
    artist: 'One',
    title: 'Gamma',
    isVolumeAvailable: true,
  });
  const namesOf = async (query: object) =>
    (await shell.invoke('deleted-files:get-all', query)).items.map(({ filename }) => filename);
  // Spaces around the search text, case and accents make no difference.
  expect(await namesOf({ search: ' bêta ' })).toEqual(['Beta.mp3']);
  // The percent sign is searched for as a character. As a wildcard of SQL it would match all three
  // songs.
  expect(await namesOf({ search: '%' })).toEqual([]);
  // Ascending by path gives Alpha, Beta, Gamma. With two to a page, the second page holds Gamma
  // alone.
  expect(await namesOf({ sortBy: 'originalPath', sortOrder: 'asc', limit: 2, page: 2 })).toEqual(['Gamma.mp3']);
  // A column that is not known falls back to the default order, the latest first.
  expect(await namesOf({ sortBy: 'id; DROP TABLE tracks' })).toEqual(['Gamma.mp3', 'Beta.mp3', 'Alpha.mp3']);
});

test('restores what it can, and tells what stands in the way of the rest', async () => {
  // 9 + 8 + 9 = 26 bytes.
  expect(await shell.invoke('deleted-files:calculate-size')).toEqual({ sizeBytes: 26, fileCount: 3 });
  const blocked = join(home, 'Beta.mp3');
  writeFileSync(blocked, 'another song');
  const conflict = {
    deletedFileId: 2,
    filename: 'Beta.mp3',
    originalPath: blocked,
    deletedFile: { sizeBytes: 8, modifiedAt: expect.any(String) },
    existingFile: { sizeBytes: 12, modifiedAt: expect.any(String) },
  };
  // One request meets all three outcomes: 1 is restored, 2 finds another file at its place, and 9
  // has no record. None of them stops the others.
  expect(await shell.invoke('track:restore-deleted', { deletedFileIds: [1, 2, 9] })).toEqual({
    successCount: 1,
    failedIds: [9],
    conflicts: [conflict],
    errors: ['Deleted file record 9 not found'],
    failure: expect.objectContaining({ error: 'Deleted file record 9 not found' }),
  });
  const overwrite = { deletedFileIds: [2], overwriteMap: { 2: true } };
  expect(await shell.invoke('track:restore-deleted', overwrite)).toMatchObject({ successCount: 1, conflicts: [] });
  // Gamma alone is left, with 9 bytes. The 26 were cached a moment ago, so this also shows that a
  // restore drops the cached size.
  expect(await shell.invoke('deleted-files:calculate-size')).toEqual({ sizeBytes: 9, fileCount: 1 });
  expect(await shell.invoke('track:permanent-delete', { deletedFileIds: [3] })).toEqual({
    successCount: 1,
    errors: [],
  });
  expect(await shell.invoke('deleted-files:calculate-size')).toEqual({ sizeBytes: 0, fileCount: 0 });
});

test('refuses requests that make no sense', async () => {
  const softDelete = (trackId: unknown, deletionSource: string) =>
    shell.invoke('track:soft-delete', {
      trackId: trackId as number,
      deletionSource: deletionSource as DeletionSource,
    });
  // The string '1' is refused although track 1 exists, as no conversion takes place.
  expect(await softDelete('1', 'my_music')).toMatchObject({ success: false, error: 'Invalid trackId provided' });
  expect(await softDelete(1, 'elsewhere')).toMatchObject({ success: false, error: 'Invalid deletion source' });
  const errors = ['Invalid deleted file IDs provided'];
  expect(await shell.invoke('track:restore-deleted', { deletedFileIds: [] })).toMatchObject({ errors });
  expect(await shell.invoke('track:permanent-delete', { deletedFileIds: [] })).toEqual({ successCount: 0, errors });
});
