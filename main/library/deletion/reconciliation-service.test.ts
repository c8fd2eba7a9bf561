/*
 * Runs passes over a real temporary folder and a test library, and checks what they report against
 * the rows and files that are left. A song gets into the Deleted folder through the real soft
 * delete; a test then changes files, drives or tables behind the program's back and starts a pass.
 * The set of mounted drives is shared state that a test may swap at any moment. The last two tests
 * look at the timing of failing passes and at the record kept beside the deleted files.
 */
import { mkdirSync, readdirSync, renameSync, rmSync, symlinkSync, unlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { makeUserFolder } from '../../../tests/folders';
import { openTestDatabase } from '../../database/testing';
import { emptyLibrary } from '../tracks/library-reset';
import { TrackRepository } from '../tracks/track-repository';
import type { DetectedVolume } from '../volumes/mounted-volumes';
import type { DeletionServices } from './deletion-services';
import { driveAt, makeTestDeletion, SYSTEM_DRIVE } from './testing';

let home: string;
let deletedFolder: string;
let library: ReturnType<typeof openTestDatabase>;
let tracks: TrackRepository;
/**
 * The services reach this through a closure made in the setup, so a test can assign another
 * function later and the next look at the drives sees it.
 */
let mounted: () => DetectedVolume[];
let services: DeletionServices;
beforeEach(() => {
  home = makeUserFolder();
  deletedFolder = join(home, 'Music', 'Harbenlow', 'Deleted');
  library = openTestDatabase();
  library.run('INSERT INTO folders (id, path) VALUES (1, ?)', [home]);
  tracks = new TrackRepository();
  mounted = () => [SYSTEM_DRIVE];
  services = makeTestDeletion(tracks, home, () => mounted());
});
afterEach(() => {
  // An interval that a test has started must end before the library it would read is closed.
  services.reconciliation.stopPeriodicReconciliation();
  library.close();
  rmSync(home, { recursive: true });
  vi.useRealTimers();
});

/**
 * Takes a song all the way from a new file to a finished soft delete. It throws when the delete
 * fails, so that a test never goes on with a file that was not moved.
 */
async function deleteSong(name: string): Promise<{ id: number; path: string; deletedPath: string }> {
  const path = join(home, name);
  writeFileSync(path, name);
  const id = tracks.addTrack(path, 1)?.id ?? 0;
  const result = await services.fileDeleter.softDelete(id, 'duplicates');
  if (!result.success) throw new Error(result.error);
  return { id, path, deletedPath: result.deletedPath };
}

test('settles what was done to the Deleted folder by hand', async () => {
  const kept = await deleteSong('Kept.mp3');
  const returned = await deleteSong('Returned.mp3');
  const removed = await deleteSong('Removed.mp3');
  const decomposed = await deleteSong('Café.mp3');
  renameSync(returned.deletedPath, returned.path);
  unlinkSync(removed.deletedPath);
  renameSync(decomposed.deletedPath, decomposed.deletedPath.normalize('NFD'));
  writeFileSync(join(deletedFolder, 'stranger.mp3'), 'a song of someone');
  writeFileSync(join(deletedFolder, '.DS_Store'), '');

  // Four names are listed: Kept, Café, stranger and .DS_Store. The three discrepancies are the two
  // rows without a file, Returned and Removed, and the one file without a row. Café is none,
  // though its name now has another Unicode form, and the hidden file counts only as checked.
  expect(await services.reconciliation.reconcile()).toEqual({
    filesChecked: 4,
    discrepancies: 3,
    actionsPerformed: [
      `Marked track ${returned.id} as restored (found at original location)`,
      `Hard deleted track ${removed.id} (file missing from both locations)`,
      'Found orphaned file: stranger.mp3',
    ],
  });
  const isDeleted = [kept, returned, removed, decomposed].map(({ id }) => tracks.getTrackById(id)?.isDeleted);
  expect(isDeleted).toEqual([true, false, undefined, true]);
  expect(readdirSync(deletedFolder)).toContain('stranger.mp3');
});

test('leaves deletions alone that wait for their drive', async () => {
  // The drive is known to the library but not mounted, so the song cannot be moved yet. Its row
  // has no file in the Deleted folder: that counts as one discrepancy, but no action may follow
  // from it.
  services.volumes.createOrUpdateVolume(driveAt(join(home, 'Drive')));
  const id = tracks.addTrack(join(home, 'Drive', 'Intro.mp3'), 1)?.id ?? 0;
  await services.fileDeleter.softDelete(id, 'my_music');
  const actionsPerformed = ['Created deleted folder'];
  expect(await services.reconciliation.reconcile()).toEqual({ filesChecked: 0, discrepancies: 1, actionsPerformed });
  expect(tracks.getTrackById(id)?.isDeleted).toBe(true);
});

describe('with the Deleted folder on a drive of its own', () => {
  const drive = () => driveAt(join(home, 'Drive'));
  let song: Awaited<ReturnType<typeof deleteSong>>;
  beforeEach(async () => {
    mkdirSync(drive().mountPath);
    // The path of the Deleted folder leads over this link onto the drive, so the deleted song ends
    // up there.
    symlinkSync(drive().mountPath, join(home, 'Music'));
    services.volumes.createOrUpdateVolume(drive());
    mounted = () => [SYSTEM_DRIVE, drive()];
    song = await deleteSong('Intro.mp3');
    // Moving the folder away and putting an empty one in its place looks like an unplugged drive
    // whose mount point stayed. A pass that trusted the empty place would discard the song for
    // good.
    renameSync(drive().mountPath, join(home, 'unplugged'));
    mkdirSync(drive().mountPath);
  });

  test.each([
    ['the drive is away', () => [SYSTEM_DRIVE]],
    ['another one is in its place', () => [SYSTEM_DRIVE, driveAt(drive().mountPath, 'B')]],
  ])('takes an empty place for no Deleted folder when %s', async (_case, mount) => {
    mounted = mount;
    await services.reconciliation.reconcile();
    expect(tracks.getTrackById(song.id)?.isDeleted).toBe(true);
  });

  test('does nothing when it cannot find out which drives are there', async () => {
    mounted = () => {
      throw new Error('no mount table');
    };
    await expect(services.reconciliation.reconcile()).rejects.toThrow('no mount table');
    mounted = () => [SYSTEM_DRIVE];
    library.run('ALTER TABLE volumes RENAME TO unreadable');
    await expect(services.reconciliation.reconcile()).rejects.toThrow('no such table');
    expect(tracks.getTrackById(song.id)?.isDeleted).toBe(true);
  });
});

test('a track that is deleted while a pass runs is not taken for one whose file is gone', async () => {
  const songs = Array.from({ length: 20 }, (_, number) => `Song ${number}.mp3`);
  // The deletions are started but not awaited, so the passes below run between their steps.
  const deleted = songs.map(deleteSong);
  for (let pass = 0; pass < 20; pass += 1) {
    const { actionsPerformed } = await services.reconciliation.reconcile();
    expect(actionsPerformed.filter((action) => action !== 'Created deleted folder')).toEqual([]);
  }
  for (const { id } of await Promise.all(deleted)) expect(tracks.getTrackById(id)?.isDeleted).toBe(true);
});

test('a pass that keeps failing is tried ever more rarely and then given up', async () => {
  vi.useFakeTimers();
  const passes: number[] = [];
  vi.spyOn(services.reconciliation, 'reconcile').mockImplementation(async () => {
    passes.push(Date.now() / 60_000);
    throw new Error('no such folder');
  });
  services.reconciliation.startPeriodicReconciliation();
  await vi.advanceTimersByTimeAsync(5 * 60 * 60_000);
  // Passes run at minutes 5, 15, 35, 75 and 115, and the first has no gap before it, hence 0. Five
  // hours leave room for a sixth, which must not come.
  expect(passes.map((time, index) => time - (passes[index - 1] ?? time))).toEqual([0, 10, 20, 40, 40]);
});

test('keeps a second record of the deleted files beside them, which outlives the library', async () => {
  await deleteSong('Before.mp3');
  await services.reconcileOnStartup();
  const second = await deleteSong('After.mp3');
  await services.fileDeleter.restoreFile(1);
  // The test counts on numbers starting at 1 again after this. The second restore of 1 therefore
  // means a song of the new library, and the record of After.mp3 from the old one must survive it.
  emptyLibrary(library);
  library.run('INSERT INTO folders (id, path) VALUES (1, ?)', [home]);
  await deleteSong('Restored later.mp3');
  const third = await deleteSong('In the new library.mp3');
  await services.fileDeleter.restoreFile(1);
  services.stop();
  library.run('ATTACH ? AS mirror', [join(home, 'Music', 'Harbenlow', '.deleted_db')]);
  const rows = library.query('SELECT originalPath, deletedPath FROM mirror.deleted_files ORDER BY deletedAt');
  expect(rows).toEqual([second, third].map(({ path, deletedPath }) => ({ originalPath: path, deletedPath })));
});
