/*
 * Runs deleting, restoring and permanent deletion on files in a user folder of the test, with a
 * test database behind them. Drives are played by folders that are renamed to and from a mount
 * path, while the variable mounted says what the system would report. Each song holds its own path
 * as content, so a test can tell whether the right file came back and not just some file. The
 * database is new for each test, so ids start at 1, and tests name records by plain numbers.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { makeUserFolder } from '../../../tests/folders';
import { openTestDatabase } from '../../database/testing';
import { TrackRepository } from '../tracks/track-repository';
import type { DetectedVolume } from '../volumes/mounted-volumes';
import type { DeletionServices } from './deletion-services';
import { driveAt, makeTestDeletion, SYSTEM_DRIVE } from './testing';

let home: string;
let deletedFolder: string;
let library: ReturnType<typeof openTestDatabase>;
let tracks: TrackRepository;
let mounted: DetectedVolume[];
let services: DeletionServices;
beforeEach(() => {
  home = makeUserFolder();
  deletedFolder = join(home, 'Music', 'Harbenlow', 'Deleted');
  library = openTestDatabase();
  library.run('INSERT INTO folders (id, path) VALUES (1, ?)', [home]);
  tracks = new TrackRepository();
  mounted = [SYSTEM_DRIVE];
  // Passed as a function, so that the services see each later change of mounted.
  services = makeTestDeletion(tracks, home, () => mounted);
});
afterEach(() => {
  library.close();
  rmSync(home, { recursive: true });
  // Some tests freeze the clock; without this the frozen time would leak into the next one.
  vi.useRealTimers();
});

/** A song that holds its own path. */
function addSong(...names: string[]) {
  const path = join(home, ...names);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, path);
  // An id of 0 stands for a track that could not be added.
  const id = tracks.addTrack(path, 1)?.id ?? 0;
  return { id, path, content: path };
}

const read = (path: string) => readFileSync(path, 'utf8');
const softDelete = (id: number) => services.fileDeleter.softDelete(id, 'my_music');
/**
 * Ascending by id, so the first item is the oldest deletion.
 */
const deletions = () => services.deletedFiles.findWithPagination({ sortBy: 'id', sortOrder: 'asc' }).items;

test('a deleted song lies in the Deleted folder and comes back from there', async () => {
  const song = addSong('Crate', 'Intro.mp3');
  const result = await softDelete(song.id);
  expect(result).toEqual({ success: true, fileMissing: false, deletedPath: deletions()[0]?.deletedPath });
  expect(tracks.getTrackById(song.id)?.isDeleted).toBe(true);
  // The exact time is not known here, so only the form of the stamp is checked.
  expect(readdirSync(deletedFolder)).toEqual([expect.stringMatching(/^Intro_\d{4}-\d\d-\d\d-\d{6}\.mp3$/)]);
  // The album's folder went with its last song.
  rmSync(dirname(song.path), { recursive: true });

  // The song's folder has been removed, so the restore has to create it again.
  expect(await services.fileDeleter.restoreFile(1)).toEqual({ success: true });
  expect(read(song.path)).toBe(song.content);
  expect(tracks.getTrackById(song.id)?.isDeleted).toBe(false);
  // A restore uses up the record, so a second one would find nothing.
  expect(deletions()).toEqual([]);
});

test('a song cannot be deleted twice', async () => {
  const song = addSong('Intro.mp3');
  // Both calls start before either has finished. The second has to notice the first one's work,
  // not merely a state left by an earlier call.
  const results = await Promise.all([softDelete(song.id), softDelete(song.id)]);
  expect(results).toEqual([
    expect.objectContaining({ success: true }),
    expect.objectContaining({ success: false, error: 'Track 1 is already deleted' }),
  ]);
  expect(await softDelete(99)).toMatchObject({ success: false, error: 'Track with ID 99 not found' });
});

test('a deletion that fails leaves song and library as they were', async () => {
  const song = addSong('Intro.mp3');
  mkdirSync(dirname(deletedFolder), { recursive: true });
  // A plain file where the folder should be makes the move fail after the deletion has begun.
  writeFileSync(deletedFolder, 'no folder');
  expect(await softDelete(song.id)).toMatchObject({ success: false });
  expect(read(song.path)).toBe(song.content);
  expect(tracks.getTrackById(song.id)?.isDeleted).toBe(false);
  expect(deletions()).toEqual([]);
  // No pending move may remain. It would take the song away later, although the user was told that
  // the deletion failed.
  expect(await services.pendingDeletions.processAccessible()).toBe(0);
});

test('songs of one name that are deleted within a second all keep their file', async () => {
  // The clock stands still, so all three get the same stamp and need numbers to differ. Only Date
  // is faked, because the file operations need real timers.
  vi.useFakeTimers({ toFake: ['Date'] });
  const songs = ['A', 'B', 'C'].map((album) => addSong(album, '01 Track.mp3'));
  await Promise.all(songs.map(({ id }) => softDelete(id)));
  expect(readdirSync(deletedFolder)).toHaveLength(3);
  for (const { id } of deletions()) expect(await services.fileDeleter.restoreFile(id)).toEqual({ success: true });
  // Equal names make mix-ups likely. The contents show that each album got its own track back.
  for (const { path, content } of songs) expect(read(path)).toBe(content);
});

// With the file gone there is nothing to move, and the deletion still succeeds. It must not leave
// an order behind that strikes the next file at this path.
test('what comes to the place of a song that was gone before its deletion is another song', async () => {
  const song = addSong('Album', '01 Track.mp3');
  rmSync(dirname(song.path), { recursive: true });
  expect(await softDelete(song.id)).toMatchObject({ success: true, fileMissing: true });
  addSong('Album', '01 Track.mp3');
  // Adding a file at the path of a deleted track brings that track back under its old id.
  expect(tracks.getTrackById(song.id)?.isDeleted).toBe(false);
  expect(await services.pendingDeletions.processAccessible()).toBe(0);
  expect(read(song.path)).toBe(song.content);
});

test('so is what comes to the place of a deleted song before the application starts again', async () => {
  const song = addSong('Intro.mp3');
  await softDelete(song.id);
  // The process ended after the move, before it could record it.
  library.run("UPDATE pending_file_deletions SET status = 'processing'");
  writeFileSync(song.path, 'another song');
  // The order is counted as done because the song already lies in the Deleted folder. The file now
  // at the old place is not touched.
  expect(await services.pendingDeletions.processAccessible()).toBe(1);
  expect(read(song.path)).toBe('another song');
  expect(await services.fileDeleter.restoreFile(1, { overwrite: true })).toEqual({ success: true });
  expect(read(song.path)).toBe(song.content);
});

describe('with the drive away', () => {
  // Mounts the folder of the given name at the path Drive. What stands there is removed first, as
  // rename cannot replace a folder with content. The name tells the drives apart, so A and B can
  // appear at one path and still be different drives.
  const plugIn = (name = 'A') => {
    const drive = driveAt(join(home, 'Drive'), name);
    rmSync(drive.mountPath, { recursive: true, force: true });
    renameSync(join(home, name), drive.mountPath);
    mounted = [SYSTEM_DRIVE, drive];
    // The volume is registered as a scan of the drives would do it, so the library knows which
    // drive holds the path.
    services.volumes.createOrUpdateVolume(drive);
  };
  /** Leaves an empty folder behind, as many systems do. */
  const unplug = (name = 'A') => {
    renameSync(join(home, 'Drive'), join(home, name));
    mkdirSync(join(home, 'Drive'));
    mounted = [SYSTEM_DRIVE];
  };
  beforeEach(() => {
    mkdirSync(join(home, 'A'));
    plugIn();
  });

  // While the drive is away a deletion is only noted. The move happens once the drive is back, and
  // the target is chosen again if the planned one is taken.
  test('songs are moved when it returns, each to a place of its own', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const songs = ['A', 'B'].map((album) => addSong('Drive', album, '01 Track.mp3'));
    unplug();
    for (const { id } of songs) expect(await softDelete(id)).toMatchObject({ success: true, fileMissing: true });
    // The mount path exists as an empty folder. That must not pass for a drive that is there and
    // has lost its files.
    expect(await services.pendingDeletions.processAccessible()).toBe(0);
    expect(existsSync(deletedFolder)).toBe(false);

    plugIn();
    // An earlier version would have planned both for the same name, and someone else has put a file there meanwhile.
    const planned = deletions()[0]?.deletedPath ?? '';
    library.run('UPDATE deleted_files SET deletedPath = ?', [planned]);
    mkdirSync(deletedFolder, { recursive: true });
    writeFileSync(planned, 'a stranger');
    // The path Driv is the beginning of Drive as text, but not a folder above it, so nothing may
    // be processed.
    expect(await services.pendingDeletions.processForVolume(join(home, 'Driv'))).toBe(0);
    // Three files want one name: the stranger and both songs. Each song finds another free name,
    // and the stranger's content stays.
    expect(await services.pendingDeletions.processForVolume(join(home, 'Drive'))).toBe(2);
    expect(read(planned)).toBe('a stranger');
    for (const { id } of deletions()) expect(await services.fileDeleter.restoreFile(id)).toEqual({ success: true });
    for (const { path, content } of songs) expect(read(path)).toBe(content);
  });

  // The same drive comes back under another path, as systems do when the old mount folder is still
  // in the way, and the library takes up the song there. Deleting the old entry must then not
  // remove the file of the new one.
  test('a song stays that the library has under the path of its drive since', async () => {
    const song = addSong('Drive', 'Intro.mp3');
    unplug();
    services.volumes.markVolumeOffline(join(home, 'Drive'));
    renameSync(join(home, 'A'), join(home, 'Drive 1'));
    mounted = [SYSTEM_DRIVE, driveAt(join(home, 'Drive 1'), 'A')];
    services.volumes.createOrUpdateVolume(driveAt(join(home, 'Drive 1'), 'A'));
    tracks.addTrack(join(home, 'Drive 1', 'Intro.mp3'), 1);
    expect(await softDelete(song.id)).toMatchObject({ success: true, fileMissing: true });
    // The drive returns to its first path, where the waiting order would now find the song.
    renameSync(join(home, 'Drive 1'), join(home, 'A'));
    plugIn();
    // No move, because the library holds the same file through its other path.
    expect(await services.pendingDeletions.processAccessible()).toBe(0);
    expect(read(song.path)).toBe(song.content);
  });

  // The move is still pending, so the song never left its place. Restoring has to cancel the order
  // and nothing more.
  test('a song that is restored before it was moved stays where it is', async () => {
    const song = addSong('Drive', 'Intro.mp3');
    unplug();
    await softDelete(song.id);
    plugIn();
    mkdirSync(deletedFolder, { recursive: true });
    // A file at the planned target is not the song's copy. Even with overwrite it must not be put
    // over the song.
    writeFileSync(deletions()[0]?.deletedPath ?? '', 'a stranger');
    expect(await services.fileDeleter.restoreFile(1, { overwrite: true })).toEqual({ success: true });
    expect(read(song.path)).toBe(song.content);
    expect(await services.pendingDeletions.processAccessible()).toBe(0);
    expect(tracks.getTrackById(song.id)).toMatchObject({ isDeleted: false, isMissing: false });
  });

  // A file written into the empty mount folder would disappear from view as soon as the drive is
  // mounted over it.
  test('nothing is restored to its place, where the drive would hide it', async () => {
    const song = addSong('Drive', 'Intro.mp3');
    await softDelete(song.id);
    unplug();
    expect(await services.fileDeleter.restoreFile(1)).toMatchObject({
      success: false,
      error: `The drive of ${song.path} is not connected`,
    });
    // The refusal has kept the record and the copy, so the same restore works once the drive is
    // back.
    plugIn();
    expect(await services.fileDeleter.restoreFile(1)).toEqual({ success: true });
    expect(read(song.path)).toBe(song.content);
  });

  // Drive B is mounted where A was and holds files of the same names. Paths alone cannot tell them
  // apart, so the identity of the drive has to decide before anything is moved, restored or
  // deleted.
  test('another drive in its place is left alone, and nothing is forgotten', async () => {
    const [deleted, waiting] = ['Intro.mp3', 'Outro.mp3'].map((name) => addSong('Drive', name));
    // A removable drive has a Deleted folder of its own, so the copy of Intro leaves together with
    // the drive.
    library.run("UPDATE volumes SET volumeType = 'removable'");
    await softDelete(deleted?.id ?? 0);
    unplug();
    await softDelete(waiting?.id ?? 0);
    // B has an empty Deleted folder as well. Judged by the path alone, that would look as if the
    // copy had been removed by hand.
    mkdirSync(join(home, 'B', 'Harbenlow', 'Deleted'), { recursive: true });
    for (const name of ['Intro.mp3', 'Outro.mp3']) writeFileSync(join(home, 'B', name), 'a song of another drive');

    plugIn('B');
    expect(await services.pendingDeletions.processForVolume(join(home, 'Drive'))).toBe(0);
    const error = expect.stringMatching(/^The drive of .* is not connected$/);
    expect(await services.fileDeleter.restoreFile(1, { overwrite: true })).toMatchObject({ success: false, error });
    expect(await services.fileDeleter.permanentlyDelete([1])).toEqual({ successCount: 0, errors: [{ id: 1, error }] });
    // Everything on B is still where it was put.
    expect(readdirSync(join(home, 'Drive')).sort()).toEqual(['Harbenlow', 'Intro.mp3', 'Outro.mp3']);

    unplug('B');
    plugIn('A');
    // Only Outro was waiting for its move. Intro had been moved before A was unplugged.
    expect(await services.pendingDeletions.processForVolume(join(home, 'Drive'))).toBe(1);
    for (const { id } of deletions()) expect(await services.fileDeleter.restoreFile(id)).toEqual({ success: true });
    for (const song of [deleted, waiting]) expect(read(song?.path ?? '')).toBe(song?.content);
  });

  // The size noted in the library is the evidence here: the file that is found has 12 bytes and
  // the song had more. The order is dropped, and the track comes back for the new file.
  test('a file of another size than the deleted song has come to its place, and stays as a new song', async () => {
    const song = addSong('Drive', 'Intro.mp3');
    tracks.updateTrackTags(song.id, { title: 'Intro', fileSize: song.content.length });
    unplug();
    await softDelete(song.id);
    writeFileSync(join(home, 'A', 'Intro.mp3'), 'another song');
    plugIn();
    // An order that is settled without a move counts as processed too.
    expect(await services.pendingDeletions.processAccessible()).toBe(1);
    expect(read(song.path)).toBe('another song');
    // With scannedAt empty the tags are read anew, so the new file does not keep those of the old
    // song.
    expect(tracks.getTrackById(song.id)).toMatchObject({ isDeleted: false, isMissing: false, scannedAt: null });
    expect(deletions()).toEqual([]);
  });

  test('a move is given up after five failures, and the song can still be restored', async () => {
    const song = addSong('Drive', 'Intro.mp3');
    unplug();
    await softDelete(song.id);
    plugIn();
    mkdirSync(dirname(deletedFolder), { recursive: true });
    writeFileSync(deletedFolder, 'no folder');
    // The plain file in place of the folder makes each move fail. Five tries are counted, and the
    // sixth run leaves the order alone, which is why moveAttempts stays at 5.
    for (let attempt = 1; attempt <= 6; attempt += 1) await services.pendingDeletions.processAccessible();
    expect(library.query('SELECT status, moveAttempts FROM pending_file_deletions')).toEqual([
      { status: 'failed', moveAttempts: 5 },
    ]);
    // Giving up does not lose the song: it is still at its old place, and restoring only has to
    // clear the deletion.
    expect(await services.fileDeleter.restoreFile(1)).toEqual({ success: true });
    expect(read(song.path)).toBe(song.content);
  });
});

describe('when another file stands at the old place', () => {
  let song: ReturnType<typeof addSong>;
  beforeEach(async () => {
    song = addSong('Intro.mp3');
    await softDelete(song.id);
    // This text has 12 bytes, which the conflict below reports as the size of the existing file.
    writeFileSync(song.path, 'another song');
  });

  // The first call changes nothing and describes both files, so that the user can choose. Only the
  // second, with overwrite, replaces the file.
  test('restoring asks first, and then puts the song in its place', async () => {
    expect(await services.fileDeleter.restoreFile(1)).toMatchObject({
      success: false,
      conflictPath: song.path,
      deletedFile: { sizeBytes: song.content.length, modifiedAt: expect.stringMatching(/Z$/) },
      existingFile: { sizeBytes: 12, modifiedAt: expect.stringMatching(/Z$/) },
    });
    expect(read(song.path)).toBe('another song');
    expect(await services.fileDeleter.restoreFile(1, { overwrite: true })).toEqual({ success: true });
    expect(read(song.path)).toBe(song.content);
  });

  // The copy has to be found before the existing file is removed. In the other order a missing
  // copy would cost both songs.
  test('overwriting never leaves neither: the deleted copy is gone, so the other song stays', async () => {
    rmSync(deletedFolder, { recursive: true });
    mkdirSync(deletedFolder);
    expect(await services.fileDeleter.restoreFile(1, { overwrite: true })).toEqual({ success: true });
    expect(read(song.path)).toBe('another song');
    // The track takes over the file that is there, so it is not missing, and it is to be read
    // anew.
    expect(tracks.getTrackById(song.id)).toMatchObject({ isDeleted: false, isMissing: false, scannedAt: null });
  });

  // Overwriting is meant for a file. A folder could hold many, so the restore fails and the copy
  // stays where it is.
  test('a folder is not overwritten', async () => {
    rmSync(song.path);
    mkdirSync(song.path);
    expect(await services.fileDeleter.restoreFile(1, { overwrite: true })).toMatchObject({ success: false });
    expect(read(deletions()[0]?.deletedPath ?? '')).toBe(song.content);
  });

  test('it is in the library as a new song, which outlives the deleted copy', async () => {
    // The new file takes over the deleted track's id. The record of the old deletion remains
    // beside it, with its copy.
    tracks.addTrack(song.path, 1);
    expect(tracks.getTrackById(song.id)?.isDeleted).toBe(false);
    // The copy goes, but the track is kept, since it now belongs to the other song. The unknown id
    // 7 is reported and does not stop the deletion of 1.
    expect(await services.fileDeleter.permanentlyDelete([1, 7])).toEqual({
      successCount: 1,
      errors: [{ id: 7, error: 'Deleted file record 7 not found' }],
    });
    expect(readdirSync(deletedFolder)).toEqual([]);
    expect(read(song.path)).toBe('another song');
    expect(tracks.getTrackById(song.id)?.isDeleted).toBe(false);
  });
});

// Both deletions belong to one track id, because the second song was added at the same path. Each
// record therefore keeps the tags of its own moment; read from the track, both would be called
// Two.
test('two songs that were deleted from one place keep their names, and each comes back as itself', async () => {
  const song = addSong('Intro.mp3');
  tracks.updateTrackTags(song.id, { title: 'One', artist: ['Ann'], duration: 61, color: '#ff0000' });
  await softDelete(song.id);
  writeFileSync(song.path, 'another song');
  tracks.addTrack(song.path, 1);
  tracks.updateTrackTags(song.id, { title: 'Two', artist: ['Bob'] });
  await softDelete(song.id);
  expect(deletions()).toMatchObject([
    { title: 'One', artist: ['Ann'], duration: 61 },
    { title: 'Two', artist: ['Bob'] },
  ]);
  expect(await services.fileDeleter.restoreFile(1)).toEqual({ success: true });
  expect(read(song.path)).toBe(song.content);
  // The tags come from the first record, not from the track, which last held those of Two. The
  // empty scannedAt lets the file be read again.
  expect(tracks.getTrackById(song.id)).toMatchObject({ tags: { title: 'One', artist: ['Ann'] }, scannedAt: null });
});

test('a song that was deleted again after a restore was cut off is restored from its last copy', async () => {
  const song = addSong('Intro.mp3');
  await softDelete(song.id);
  // This is how a restore looks that ended after the file was moved back and before the database
  // knew of it.
  renameSync(deletions()[0]?.deletedPath ?? '', song.path);
  tracks.addTrack(song.path, 1);
  // Now two records name one song, and only the second has a copy in the Deleted folder.
  await softDelete(song.id);
  // The first record has lost its copy. Taking the track back for it would show a song as missing
  // that record 2 can still restore.
  expect(await services.fileDeleter.restoreFile(1)).toMatchObject({ success: false });
  expect(tracks.getTrackById(song.id)?.isDeleted).toBe(true);
  expect(await services.fileDeleter.restoreFile(2)).toEqual({ success: true });
  expect(read(song.path)).toBe(song.content);
  // Restoring the second record clears the first as well, so no entry without a copy stays in the
  // list.
  expect(deletions()).toEqual([]);
});

test('a copy that was removed by hand gives back a missing track; one on a drive that is away gives nothing', async () => {
  const song = addSong('Intro.mp3');
  await softDelete(song.id);
  // With the whole folder gone it cannot be known whether the copy still exists, so the restore is
  // refused and the record kept.
  renameSync(deletedFolder, `${deletedFolder} away`);
  expect(await services.fileDeleter.restoreFile(1)).toMatchObject({
    success: false,
    error: `${deletedFolder} is not there`,
  });
  // The folder is there and empty, so the copy is truly gone. The track returns marked as missing,
  // and its entry in the library is not lost.
  mkdirSync(deletedFolder);
  expect(await services.fileDeleter.restoreFile(1)).toEqual({ success: true, isMissing: true });
  expect(tracks.getTrackById(song.id)).toMatchObject({ isDeleted: false, isMissing: true });
});

test('permanent deletion removes file and track', async () => {
  const song = addSong('Intro.mp3');
  await softDelete(song.id);
  expect(await services.fileDeleter.permanentlyDelete([1])).toEqual({ successCount: 1, errors: [] });
  expect(readdirSync(deletedFolder)).toEqual([]);
  // No other file has taken over this track, so it goes together with its copy.
  expect(tracks.getTrackById(song.id)).toBeNull();
});
