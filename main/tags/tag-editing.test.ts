/*
 * Follows changes of tags the whole way: from a request into the library and the log, through the
 * queue into real audio files, and back by undo, cancelling or a rescan. Sample files are made
 * once and copied into a fresh folder for the tests, while the DJ programs are replaced by mocks.
 * Most checks compare two sides, the tags in the library and those read back from the file. Tests
 * pause the queue when a change has to be caught before it is written, and await writeAll when it
 * has to be there.
 */
import { copyFileSync, mkdtempSync, renameSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { TagChange, TagValues } from '../../common/tags';
import { installTestShell, type TestShell, TestWindow } from '../../platform/testing';
import { makeSampleAudio } from '../../tests/sample-audio';
import { openTestDatabase } from '../database/testing';
import { readTrackFile } from '../library/tags/file-reading';
import { extractMetadata } from '../library/tags/read-tags';
import type { TrackRepository } from '../library/tracks/track-repository';
import { registerMainWindow } from '../shell/main-window';
import { setAuthenticated } from '../shell/requests';
import type { TagEditingServices } from './tag-editing-services';
import { openTestTagEditing } from './testing';

/**
 * Keeps the readers of files quiet.
 */
const log = { debug() {}, warn() {} };

let samples: string;
let shell: TestShell;
let db: ReturnType<typeof openTestDatabase>;
let folder: string;
let tracks: TrackRepository;
let services: TagEditingServices;
/**
 * Shared by the tests of this file, so that no real DJ program is touched. The empty map from
 * propagateBatch stands for a batch without errors.
 */
const dj = {
  propagator: { propagateBatch: vi.fn(async (): Promise<Map<string, Error>> => new Map()) },
  presence: { checkTrackInDjApps: vi.fn(), createBackupsForTrack: vi.fn() },
  serato: { writeMetadata: vi.fn(), writeMetadataBatch: vi.fn() },
  virtualDj: { writeMetadata: vi.fn(), writeMetadataBatch: vi.fn() },
};

// Tests work on copies, so that what one writes into a file does not reach the next.
beforeAll(async () => {
  samples = mkdtempSync(join(tmpdir(), 'harbenlow-samples-'));
  for (const kind of ['mp3', 'wav', 'mp2']) {
    const tags = { title: 'Old', artist: 'Band', genre: 'house' };
    await makeSampleAudio(join(samples, `song.${kind}`), { tags });
  }
});
afterAll(() => rmSync(samples, { recursive: true }));
beforeEach(() => {
  shell = installTestShell();
  setAuthenticated(true);
  db = openTestDatabase();
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-tags-'));
  db.run('INSERT INTO folders (id, path) VALUES (1, ?)', [folder]);
  ({ tracks, services } = openTestTagEditing(db, { propagation: dj }));
  services.setupHandlers();
});
// The queue is stopped before the database and the folder it works with are taken away.
afterEach(async () => {
  await services.stop();
  db.close();
  // With force, a test that failed while its folder was moved away does not fail here a second
  // time.
  rmSync(folder, { recursive: true, force: true });
  // The mocks outlive a test, and their calls would otherwise be counted in the next one.
  vi.clearAllMocks();
});

/** A track in the library as a scan leaves it. */
async function addSong(name = 'song.mp3'): Promise<number> {
  const path = join(folder, name);
  // The extension picks the sample: '1.mp3' is copied from 'song.mp3', so a name may differ but
  // its type must be one of those made above.
  copyFileSync(join(samples, `song${name.slice(name.lastIndexOf('.'))}`), path);
  const id = tracks.addTrack(path, 1)?.id ?? 0;
  await readAgain(id);
  return id;
}

/**
 * Does for one file what a rescan does: reads it and hands the tags to the library, which decides
 * what to keep of its own.
 */
async function readAgain(id: number): Promise<void> {
  // Taken before the reading starts, so that a change made during it counts as newer than what was
  // read.
  const readAt = new Date();
  const reading = await readTrackFile(tracks.getTrackFile(id) as never, log);
  if (reading.state === 'read') await tracks.bulkUpdateTrackTags([{ id, readAt, ...reading }]);
}

/**
 * Empty options leave the defaults in place: the change goes into the file, and ratings to the DJ
 * programs.
 */
const edit = (trackId: number, metadata: TagValues) =>
  shell.invoke('metadata-search:apply-to-track', trackId, metadata, {});
/**
 * Lets a test await the writing instead of polling for it.
 */
const written = () => services.queue.writeAll();
const tagsOf = (id: number) => tracks.getTrackById(id)?.tags ?? {};
/**
 * Reads the file itself and passes the library by, which has a change before the file does.
 */
const inFile = async (id: number) => (await extractMetadata(tracks.getTrackById(id)?.filePath ?? '', log)).tags;
const changes = (id: number) => shell.invoke('metadata-change-log:get-track', id);
/**
 * The log answers with the newest change first; this turns it round, oldest first.
 */
const statuses = async (id: number) => (await changes(id)).map(({ fileWriteStatus }) => fileWriteStatus).reverse();
const latest = async (id: number) => (await changes(id))[0] as TagChange;

it('has a change in the library at once, then in the file and in the DJ programs', async () => {
  const id = await addSong();
  const before = tracks.getTrackById(id);

  expect(await edit(id, { title: 'New', artist: ['Ann', 'Bob'], comment: null, rating: 4 })).toEqual({
    trackId: id,
    success: true,
  });
  expect(tagsOf(id)).toMatchObject({ title: 'New', artist: ['Ann', 'Bob'], rating: 4 });
  // The search index has to follow at once as well, without waiting for the file.
  expect(db.query("SELECT rowid AS id FROM tracks_fts WHERE tracks_fts MATCH 'ann'")).toEqual([{ id }]);
  // An edit is no scan and must not pass for one.
  expect(tracks.getTrackById(id)?.scannedAt).toEqual(before?.scannedAt);
  await written();

  // The genre was not part of the edit and has to survive the writing.
  expect(await inFile(id)).toMatchObject({ title: 'New', artist: ['Ann', 'Bob'], genre: ['house'], rating: 4 });
  // A cleared comment reaches the programs as an empty text, not as null.
  const changes = { title: 'New', artist: ['Ann', 'Bob'], comment: '', rating: 4 };
  const handedOn = [{ filePath: before?.filePath, changes }];
  // One batch for each program, with all changes of the file together.
  expect(dj.propagator.propagateBatch.mock.calls).toEqual([
    ['serato', handedOn],
    ['virtualdj', handedOn],
  ]);
  // The rating travels with the file here, so the direct way into a program is not taken.
  expect(dj.serato.writeMetadata).not.toHaveBeenCalled();
  expect(await statuses(id)).toEqual(['written', 'written', 'written', 'written']);
  // Writing has altered the file, yet the track must not be taken for one that another program
  // changed.
  expect(tracks.getUnscannedTracks(0, 10)).toEqual([]);
});

it('tells the user of changes that wait because writing was paused before they were made', async () => {
  const window = new TestWindow();
  registerMainWindow(window);
  const id = await addSong();
  await written();
  // Progress is sent some time after its cause, so the newest message is polled until it fits.
  const told = (pendingFiles: number) =>
    expect
      .poll(() => window.payloads('metadata-queue:progress').at(-1))
      .toMatchObject({ isPaused: true, pendingFiles });
  // Paused with nothing waiting. The later edit starts no writing, and the count has to reach the
  // window even so.
  services.queue.pause();
  await told(0);
  await edit(id, { title: 'New' });
  await told(1);
  // The window is registered outside the test's own shell and would be there for the next test.
  registerMainWindow(undefined);
});

it('writes what waits for the files of a folder, or has failed, before that leaves the library', async () => {
  const id = await addSong();
  services.queue.pause();
  await edit(id, { title: 'New' });
  // Turns the waiting change into a failed one, which the queue would not take up by itself at
  // this moment.
  db.run("UPDATE metadata_change_log SET fileWriteStatus = 'failed'");
  await services.queue.writeFolder(1, new AbortController().signal);
  expect(await inFile(id)).toMatchObject({ title: 'New' });
  expect(dj.propagator.propagateBatch).toHaveBeenCalled();
  // The folder was written in spite of the pause, and the pause is still in force.
  expect(services.queue.getQueueStatus()).toMatchObject({ pendingFiles: 0, isPaused: true });
});

it('reads a file again that another program had changed before', async () => {
  const id = await addSong();
  const path = join(folder, 'song.mp3');
  // A modification time five seconds ahead makes the file differ from the one that was scanned.
  utimesSync(path, new Date(), new Date(Date.now() + 5000));
  await edit(id, { title: 'New' });
  await written();
  // Our own writing must not hide the foreign change: the track stays listed for a scan.
  expect(tracks.getUnscannedTracks(0, 10)).toMatchObject([{ id }]);
});

describe('a rescan keeps what was changed here', () => {
  it('while it is on its way, and when the file was read before it arrived', async () => {
    const id = await addSong();
    // Kept for later: this reading still has the title 'Old' and is handed in after the file was
    // written.
    const reading = await readTrackFile(tracks.getTrackFile(id) as never, log);
    services.queue.pause();
    await edit(id, { title: 'New', genre: null });
    // The file still has the old title and genre here, because the queue is paused. The artist,
    // which was not edited, is taken from it.
    await readAgain(id);
    expect(tagsOf(id)).toMatchObject({ title: 'New', artist: ['Band'] });
    expect(tagsOf(id).genre).toBeUndefined();

    services.queue.resume();
    await written();
    // An outdated reading arrives last and must not win over the newer title.
    if (reading.state === 'read') await tracks.bulkUpdateTrackTags([{ id, ...reading }]);
    expect(tagsOf(id).title).toBe('New');
  });

  it('when the file has no place for it', async () => {
    const id = await addSong('song.wav');
    await edit(id, { title: 'New', rating: 5 });
    await written();
    await readAgain(id);
    expect(tagsOf(id)).toMatchObject({ title: 'New', rating: 5 });
    // The title went into the wav file. The rating did not, and is marked as skipped; the library
    // is then the only place that has it. Sorted, since the order of the two is of no concern.
    expect((await statuses(id)).sort()).toEqual(['skipped', 'written']);
  });

  // The numbers are seconds from now: first for the modification time of the replaced file, then
  // for the time at which the log says it was written. In the last case the log is an hour ahead,
  // so comparing which is later would wrongly protect the edit.
  it.each([
    ['another program has changed since', 0, 0],
    ['an older copy of the file does not have', -3600, 0],
    ['was written while the clock was ahead', 0, 3600],
  ])('but not what %s', async (_case, fileAge, clockError) => {
    const id = await addSong();
    await edit(id, { title: 'New' });
    await written();
    const inSeconds = (seconds: number) => new Date(Date.now() + seconds * 1000);
    db.run('UPDATE metadata_change_log SET fileWrittenAt = ?', [inSeconds(clockError)]);
    // Puts the untouched sample in place of the written file, so 'Old' in the library shows that
    // the rescan believed the file.
    copyFileSync(join(samples, 'song.mp3'), join(folder, 'song.mp3'));
    utimesSync(join(folder, 'song.mp3'), inSeconds(fileAge), inSeconds(fileAge));
    await readAgain(id);
    expect(tagsOf(id).title).toBe('Old');
  });
});

describe('an undo', () => {
  it('takes back a value that the track did not have, and can be undone', async () => {
    const id = await addSong();
    await edit(id, { label: 'Lab' });
    await written();
    const { id: changeId } = await latest(id);

    expect(await shell.invoke('metadata-change-log:revert', changeId)).toEqual({ success: true });
    expect(tagsOf(id).label).toBeUndefined();
    await written();
    expect((await inFile(id)).label).toBeUndefined();
    // The same change cannot be taken back twice. To get the value back, the undo itself is
    // undone.
    const answer = await shell.invoke('metadata-change-log:revert', changeId);
    expect(answer).toMatchObject({ success: false, error: 'Already reverted' });

    const undo = await latest(id);
    // An undo is logged as a change of its own and points to the one it reverts.
    expect(undo).toMatchObject({ source: 'undo', revertsChangeId: changeId, oldValue: '"Lab"' });
    await shell.invoke('metadata-change-log:revert', undo.id);
    await written();
    expect((await inFile(id)).label).toBe('Lab');
  });

  it('of a batch ends where the batch began', async () => {
    const ids = [await addSong('1.mp3'), await addSong('2.mp3')];
    // Each track is changed twice in one batch. Taking back only the last step would leave
    // 'Middle' instead of 'Old'.
    const items = ids.flatMap((trackId) => [
      { trackId, metadata: { title: 'Middle' } },
      { trackId, metadata: { title: 'End', year: 1999 } },
    ]);
    await shell.invoke('metadata-search:apply-bulk', items, {});
    await written();
    // The changes of one bulk request share a batch id, so that of any track in it will do.
    await shell.invoke('metadata-change-log:revert-batch', (await latest(ids[0] as number)).batchId);
    await written();
    for (const id of ids) {
      expect(tagsOf(id)).toMatchObject({ title: 'Old' });
      // The year did not exist before the batch and has to vanish from the file again.
      expect(await inFile(id)).toMatchObject({ title: 'Old', year: undefined });
    }
  });
});

describe('cancelling a batch', () => {
  const cancel = async (change: TagChange) => shell.invoke('metadata-queue:cancel-batch', change.batchId);

  it('leaves alone what was changed again since', async () => {
    const id = await addSong();
    await edit(id, { title: 'First' });
    const first = await latest(id);
    await edit(id, { title: 'Second' });
    // Only the first batch is cancelled. Restoring its old value now would destroy the second
    // edit.
    await cancel(first);
    await written();
    expect(tagsOf(id).title).toBe('Second');
    expect((await inFile(id)).title).toBe('Second');
  });

  it('takes it back when what was changed since was undone', async () => {
    const id = await addSong();
    await edit(id, { title: 'First' });
    const first = await latest(id);
    await edit(id, { title: 'Second' });
    // The title is 'First' again, by way of the undo. This must not count as a newer change that
    // protects it from the cancelling.
    await shell.invoke('metadata-change-log:revert', (await latest(id)).id);
    await cancel(first);
    await written();
    expect(tagsOf(id).title).toBe('Old');
    expect((await inFile(id)).title).toBe('Old');
  });

  it('lets an older change reach the file that it had taken the place of', async () => {
    const id = await addSong();
    services.queue.pause();
    // Neither title has been written yet. The second takes the place of the first, so after it is
    // cancelled the first has to be taken up again.
    await edit(id, { title: 'First' });
    await edit(id, { title: 'Second' });
    await cancel(await latest(id));
    // Cancelling must not set a paused queue going.
    expect(services.queue.isPaused).toBe(true);
    services.queue.resume();
    await written();
    expect(tagsOf(id).title).toBe('First');
    expect((await inFile(id)).title).toBe('First');
  });

  it('writes the old value when the file may have the new one, since the application ended while writing it', async () => {
    const id = await addSong();
    await edit(id, { title: 'New' });
    await written();
    await services.stop();
    // The state after a sudden end: the log cannot tell whether the writing was finished, though
    // the file has the new title here. The queue was stopped before, so it does not interfere.
    db.run("UPDATE metadata_change_log SET fileWriteStatus = 'writing', fileWrittenAt = NULL");
    // Paused before the start, so that the cancelling comes before the change is written again.
    services.queue.pause();
    services.queue.start();
    await cancel(await latest(id));
    services.queue.resume();
    await written();
    expect(tagsOf(id).title).toBe('Old');
    expect((await inFile(id)).title).toBe('Old');
  });

  it('writes nothing when the file is as before', async () => {
    const id = await addSong();
    services.queue.pause();
    await edit(id, { title: 'New' });
    await cancel(await latest(id));
    expect(tagsOf(id).title).toBe('Old');
    // One entry, and no second one for writing the old value back, since the file still has it.
    expect(await statuses(id)).toEqual(['cancelled']);
  });
});

describe('a file that cannot be written now', () => {
  it('has its changes wait for its drive, which count nowhere', async () => {
    const id = await addSong();
    const away = `${folder}-away`;
    // Moving the folder away and entering a removable volume at its path looks like a drive that
    // was unplugged.
    renameSync(folder, away);
    db.run("INSERT INTO volumes VALUES (1, ?, 'USB', 'removable', 1, 'now', 'now', 'now', NULL)", [folder]);
    // The edit is accepted although the file cannot be reached, since it is not lost but away with
    // its drive.
    await edit(id, { title: 'New' });
    await written();
    expect(await statuses(id)).toEqual(['pending']);
    // The change is still pending in the log but is not counted, or the window would show work
    // that cannot go on.
    expect(await shell.invoke('metadata-queue:status')).toMatchObject({ pendingFiles: 0, isProcessing: false });

    renameSync(away, folder);
    await written();
    expect((await inFile(id)).title).toBe('New');
  });

  it('or is being deleted, has them wait until it is restored', async () => {
    const id = await addSong();
    const path = join(folder, 'song.mp3');
    services.queue.pause();
    await edit(id, { title: 'New' });
    expect(services.queue.getQueueStatus().pendingFiles).toBe(1);
    // The file goes first and the track is marked after it, so the queue can meet a track without
    // its file.
    renameSync(path, `${path}.deleted`);
    db.run('UPDATE tracks SET isDeleted = 1');
    services.queue.resume();
    // Not through `written`, which would see at once that the track is deleted.
    await expect.poll(() => services.queue.isActive).toBe(false);
    // Neither skipped nor failed: the change must still be there for a restored track.
    expect(await statuses(id)).toEqual(['pending']);

    renameSync(`${path}.deleted`, path);
    db.run('UPDATE tracks SET isDeleted = 0');
    await written();
    expect((await inFile(id)).title).toBe('New');
  });

  it('or is gone, has them skipped, which the user is told', async () => {
    const id = await addSong();
    services.queue.pause();
    await edit(id, { title: 'New' });
    // Removed after the edit, because applying to a file that is already gone would be refused.
    rmSync(join(folder, 'song.mp3'));
    services.queue.resume();
    await written();
    expect(await latest(id)).toMatchObject({ fileWriteStatus: 'skipped', writeError: 'File not found' });
    const failedPaths = [join(folder, 'song.mp3')];
    const told = { pendingFiles: 0, failedChanges: 1, failedPaths, lastError: 'File not found' };
    // A skipped change counts as failed here, with the path and the reason.
    expect(await shell.invoke('metadata-queue:status')).toMatchObject(told);
  });

  it('has another turn later, and one at the next start after the last', async () => {
    const id = await addSong();
    const path = join(folder, 'song.mp3');
    // Replaces the audio with a few bytes into which no tags can be written.
    writeFileSync(path, '\0\0\0\x18ftyp');
    await edit(id, { title: 'New', album: 'New' });
    await written();
    // One attempt is used up, and the change keeps waiting for the next.
    expect(await latest(id)).toMatchObject({ fileWriteStatus: 'pending', writeAttempts: 1 });
    const lastError = expect.stringContaining('ID3');
    const lastReason = { key: 'damaged' };
    const waiting = {
      failedChanges: 0,
      newestFailedId: 0,
      pendingFiles: 1,
      retriedPaths: [path],
      lastError,
      lastReason,
    };
    expect(await shell.invoke('metadata-queue:status')).toMatchObject(waiting);
    await services.stop();
    // Puts the changes behind their last attempt, as if the earlier ones had all failed.
    db.run("UPDATE metadata_change_log SET fileWriteStatus = 'failed', writeAttempts = 5");
    // The start gives failed changes one more turn. The file is still damaged, so they end as
    // failed again.
    services.queue.start();
    await written();
    const status = await shell.invoke('metadata-queue:status');
    // Changes and files are counted apart: two changes of one file.
    const failed = { failedChanges: 2, failedFiles: 1, failedPaths: [path], newestFailedId: (await latest(id)).id };
    expect(status).toMatchObject({ ...failed, pendingFiles: 0, retriedPaths: [], lastError, lastReason });
    // Counted anew.
    services.queue.enqueueChanges();
    expect(await shell.invoke('metadata-queue:status')).toMatchObject(failed);

    await services.stop();
    // The file is whole again, and the next start is enough to bring the changes in.
    copyFileSync(join(samples, 'song.mp3'), path);
    services.queue.start();
    await written();
    expect((await inFile(id)).title).toBe('New');
  });
});

it('keeps edits of files without tags in the library', async () => {
  const id = await addSong('song.mp2');
  // Remembered to show later that the file was not written.
  const modified = statSync(join(folder, 'song.mp2')).mtimeMs;
  // Only VirtualDJ has the track, so Serato is not asked to write.
  dj.presence.checkTrackInDjApps.mockResolvedValue({ djApps: [{ djApp: 'virtualdj', hasTrack: true }] });
  dj.virtualDj.writeMetadata.mockResolvedValue({ success: true });
  const result = await edit(id, { title: 'New', rating: 3 });
  expect(result).toMatchObject({ success: true, virtualDJWriteResult: { success: true } });
  expect(dj.virtualDj.writeMetadata).toHaveBeenCalledWith(join(folder, 'song.mp2'), { stars: 3 });
  // The log holds changes that go into files, and here there is none.
  expect(await changes(id)).toEqual([]);
  expect(statSync(join(folder, 'song.mp2')).mtimeMs).toBe(modified);

  await edit(id, { genre: null });
  await readAgain(id);
  // The file is unchanged, so a rescan leaves the edits alone but still brings what was read from
  // it, such as the duration.
  expect(tagsOf(id)).toMatchObject({ title: 'New', rating: 3, duration: expect.any(Number) });
  expect(tagsOf(id).genre).toBeUndefined();
  // Another program has given the file new tags.
  utimesSync(join(folder, 'song.mp2'), new Date(), new Date(modified + 60_000));
  await readAgain(id);
  // With a later modification time the file is believed again, and the edit gives way.
  expect(tagsOf(id).title).not.toBe('New');
});

it('knows the genres of songs that were scanned since the last analysis', async () => {
  const countGenres = async () => (await shell.invoke('genres:get-statistics')).totalUniqueGenres;
  // This first question can leave an empty result in the cache. The scan below makes no edit, so
  // the cache is not dropped by way of the editor and has to notice the new song otherwise.
  expect(await countGenres()).toBe(0);
  await addSong();
  expect(await countGenres()).toBe(1);
});
