/*
 * Runs the marker services against a test database and a real audio file, mostly through the same
 * requests as the window sends. An edit is made with `shell.invoke`, `flush` then writes it
 * without waiting for the debounce, and the file is read again to see what arrived. Serato's part
 * is played by a second writer that changes the file directly. The variables below are filled anew
 * before each test, apart from the sample audio, which is made once and copied.
 */
import { copyFileSync, mkdtempSync, renameSync, rmSync, utimesSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { DjProgramSlug } from '../../../common/dj';
import { Refusal } from '../../../common/refusal';
import { installTestShell, type TestShell } from '../../../platform/testing';
import { makeSampleAudio } from '../../../tests/sample-audio';
import { openTestDatabase } from '../../database/testing';
import { MetadataScanner } from '../../library/scan/metadata-scanner';
import { readTrackFile } from '../../library/tags/file-reading';
import { TrackRepository } from '../../library/tracks/track-repository';
import { volumes } from '../../library/volumes/testing';
import { setAuthenticated } from '../../shell/requests';
import type { SeratoMarkersData } from '../program-markers';
import { programId } from '../program-rows';
import { markEdited, setSeratoColor } from '../serato/markers/marker-store';
import { SeratoMarkers2Writer } from '../serato/markers/markers2-writer';
import { MarkerServices } from './marker-services';

const log = { debug() {}, warn() {} };
const writer = new SeratoMarkers2Writer(log);
const cue = (index: number, positionMs: number, name?: string) => ({ index, positionMs, color: '#cc8800', name });
/**
 * Slots 0 and 3 are used, so the next two cue points without a wanted slot go to 1 and 2. Tests
 * spread this object into new ones and do not change it, since they share it.
 */
const IN_FILE: SeratoMarkersData = {
  cuePoints: [cue(0, 100, 'Intro'), cue(3, 400)],
  loops: [{ index: 0, startMs: 100, endMs: 300, color: '#0027aae1', isLocked: true }],
  bpmLock: true,
};

let samples: string;
let shell: TestShell;
let library: ReturnType<typeof openTestDatabase>;
let folder: string;
let song: string;
let services: MarkerServices;
let trackId: number;
// Making the audio once is enough, as each test works on its own copy.
beforeAll(async () => {
  samples = mkdtempSync(join(tmpdir(), 'harbenlow-samples-'));
  await makeSampleAudio(join(samples, 'song.mp3'));
});
afterAll(() => rmSync(samples, { recursive: true }));
beforeEach(() => {
  shell = installTestShell();
  // The handlers are registered through `handleWithAuth`, so the requests of the tests need a
  // signed-in state.
  setAuthenticated(true);
  library = openTestDatabase();
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-markers-'));
  song = join(folder, 'song.mp3');
  copyFileSync(join(samples, 'song.mp3'), song);
  library.run('INSERT INTO folders (id, path) VALUES (1, ?)', [folder]);
  const tracks = new TrackRepository();
  trackId = tracks.addTrack(song, 1)?.id ?? 0;
  // The duration is in seconds while positions are in milliseconds: 200 here means that positions
  // end at 200,000.
  tracks.updateTrackTags(trackId, { title: 'Song', duration: 200 });
  const tagReaders = { read: (file: Parameters<typeof readTrackFile>[0]) => readTrackFile(file, log) };
  // Answers the questions for the worker from the same database, so that they see what the test
  // has just stored.
  const worker = { query: async <Row>(sql: string) => library.query<Row>(sql) };
  services = new MarkerServices({ tracks, tagReaders, worker }, library);
  services.setupHandlers();
  // The row of djay Pro is made with its first cue point.
  for (const slug of ['serato', 'virtualdj'] as const) programId(library, slug);
});
afterEach(async () => {
  // Has to come first: a pending write still queries the database and opens the song, which the
  // next two lines take away.
  await services.stop();
  library.close();
  rmSync(folder, { recursive: true });
});

const inProgram = (djAppSlug: DjProgramSlug) => ({ trackId, djAppSlug });

/**
 * Gives undefined when the file cannot be read or has no markers, which differs from markers with
 * an empty list of cue points.
 */
async function markersInFile() {
  const reading = await readTrackFile({ filePath: song, folderPath: folder }, log);
  return reading.state === 'read' ? reading.seratoMarkers : undefined;
}

const cuesInFile = async () => (await markersInFile())?.cuePoints.map(({ index, positionMs }) => [index, positionMs]);

/** As Serato does while this application does not look. */
async function changeInSerato(markers: SeratoMarkersData): Promise<void> {
  await writer.writeToFile(song, markers);
  // Five seconds ahead, so that the file is newer than the edits made before, even if all happens
  // within one tick of the clock.
  const later = new Date(Date.now() + 5000);
  utimesSync(song, later, later);
}

test('an edit joins what Serato has put into the file, also since it was last read', async () => {
  await writer.writeToFile(song, IN_FILE);
  // The file has not been taken in by the test, yet its slots 0 and 3 count as used: the new point
  // gets 1. Its position is rounded from 200.4 to 200.
  const added = await shell.invoke('dj:track:add-cue-point', { ...inProgram('serato'), positionMs: 200.4 });
  expect(added).toEqual({
    success: true,
    cuePoint: { id: expect.any(Number), index: 1, positionMs: 200, color: '#CC0000' },
  });
  await services.writeBack.flush();
  expect(await markersInFile()).toMatchObject({ bpmLock: true, loops: IN_FILE.loops });
  expect(await cuesInFile()).toEqual([
    [0, 100],
    [1, 200],
    [3, 400],
  ]);

  await changeInSerato({ ...IN_FILE, cuePoints: [cue(5, 900)] });
  // Taking in replaces what the library had, so the cue points at 0, 1 and 3 are gone and the one
  // at 5 is left.
  await services.fileMarkers.takeIn(trackId);
  setSeratoColor(library, trackId, '#00cc00');
  // `setSeratoColor` is called directly here, so the test schedules the write itself.
  services.writeBack.scheduleWriteBack(trackId, 'serato');
  await services.writeBack.flush();
  expect(await markersInFile()).toMatchObject({ trackColor: '#00cc00' });
  expect(await cuesInFile()).toEqual([[5, 900]]);
});

test('a cue point that Serato has set since an edit could not be written stays', async () => {
  await writer.writeToFile(song, IN_FILE);
  const add = (positionMs: number) => shell.invoke('dj:track:add-cue-point', { ...inProgram('serato'), positionMs });
  await add(200);
  await services.writeBack.flush();
  // With the file away, `#write` skips it with a warning. No retry timer is started for that, and
  // the edit stays in the library as unwritten.
  renameSync(song, `${song}.away`);
  await add(300);
  await services.writeBack.flush();
  renameSync(`${song}.away`, song);
  await changeInSerato({ ...IN_FILE, cuePoints: [cue(0, 100), cue(1, 200), cue(3, 400), cue(7, 900)] });
  const points = await shell.invoke('dj:track:get-cue-points-by-app', inProgram('serato'));
  // The points come sorted by slot, so this removes the one at 0.
  await shell.invoke('dj:track:remove-cue-point', { cuePointId: points[0]?.id ?? 0 });
  await services.writeBack.flush();
  // Slot 0 is back because the file, changed elsewhere, still has it. Slot 2 comes from the edit
  // that could not be written, and slot 7 from Serato.
  expect((await cuesInFile())?.map(([index]) => index)).toEqual([0, 1, 2, 3, 7]);

  // What nobody else has touched is gone when it is taken away here.
  for (const { id } of await shell.invoke('dj:track:get-cue-points-by-app', inProgram('serato')))
    await shell.invoke('dj:track:remove-cue-point', { cuePointId: id });
  await services.writeBack.flush();
  // An empty list, not undefined: the markers are still in the file, with no cue points among
  // them.
  expect(await cuesInFile()).toEqual([]);
});

test.each([
  ['a song with cue points', IN_FILE, [100, 200, 400]],
  ['one without any', undefined, [200]],
])('an edit that was cut off reaches %s, although its tags were written since', async (_song, markers, expected) => {
  if (markers) await writer.writeToFile(song, markers);
  // The song without markers is not taken in, so the two cases start with different knowledge of
  // the file.
  if (markers) await services.fileMarkers.takeIn(trackId);
  renameSync(song, `${song}.away`);
  await shell.invoke('dj:track:add-cue-point', { ...inProgram('serato'), positionMs: 200 });
  await services.writeBack.flush();
  renameSync(`${song}.away`, song);
  const later = new Date(Date.now() + 5000);
  // The file is now newer than the edit, so its age cannot speak for writing it. `repeatFailed`
  // goes on only if `compare` finds the markers to be the same.
  utimesSync(song, later, later);
  const tagReaders = { read: (file: Parameters<typeof readTrackFile>[0]) => readTrackFile(file, log) };
  // The scan reads the changed file before the write is tried again, and must neither drop the
  // unwritten cue point nor make the file look as if its markers were changed elsewhere.
  await new MetadataScanner({ tracks: new TrackRepository(), tagReaders, volumes, later: {} }, library).startScanning();
  await services.writeBack.repeatFailed();
  expect((await cuesInFile())?.map(([, positionMs]) => positionMs)).toEqual(expected);
});

test('a cue point stays deleted, although the application was once cut off right after its file was written', async () => {
  await writer.writeToFile(song, IN_FILE);
  await services.fileMarkers.takeIn(trackId);
  const [before] = library.query<{ sourceHash: string }>('SELECT sourceHash FROM dj_track_data');
  const added = await shell.invoke('dj:track:add-cue-point', { ...inProgram('serato'), positionMs: 200 });
  await services.writeBack.flush();
  // Puts back the hash from before the write and marks the edit as unwritten, as if the
  // application had ended between `writeToFile` and the notes that follow it in `#write`.
  library.run('UPDATE dj_track_data SET sourceHash = ?, unwrittenSince = updatedAt', [before?.sourceHash ?? '']);
  await services.writeBack.repeatFailed();
  const cuePointId = added.success ? added.cuePoint.id : 0;
  await shell.invoke('dj:track:remove-cue-point', { cuePointId });
  await services.writeBack.flush();
  // If the point at 200 were taken for one that Serato had set, it would join in again from the
  // file and appear here.
  expect((await cuesInFile())?.map(([, positionMs]) => positionMs)).toEqual([100, 400]);
});

// Both numbers are seconds from now, the first for the file's time and the second for
// `lastSyncedAt`. In both cases the file is an hour older than the last sync, so times alone would
// not show that its markers are different.
test.each([
  ['in an older copy from another computer', -3600, 0],
  ['after the clock was ahead', 0, 3600],
])('an edit joins what Serato has done %s', async (_case, fileAge, clockError) => {
  await writer.writeToFile(song, IN_FILE);
  await services.fileMarkers.takeIn(trackId);
  const inSeconds = (seconds: number) => new Date(Date.now() + seconds * 1000);
  library.run('UPDATE dj_track_data SET lastSyncedAt = ?', [inSeconds(clockError)]);
  await writer.writeToFile(song, { ...IN_FILE, cuePoints: [cue(0, 150)] });
  utimesSync(song, inSeconds(fileAge), inSeconds(fileAge));
  await shell.invoke('dj:track:add-cue-point', { ...inProgram('serato'), positionMs: 200 });
  await services.writeBack.flush();
  // The file's 150 has replaced 100 in slot 0, and 400 is gone because the file no longer has it.
  // The new point at 200 joins them.
  expect((await cuesInFile())?.map(([, positionMs]) => positionMs)).toEqual([150, 200]);
});

test('an edit and what Serato writes at the same moment both reach the file', async () => {
  await writer.writeToFile(song, IN_FILE);
  const writeToFile = SeratoMarkers2Writer.prototype.writeToFile;
  // The first write puts Serato's version with a point at 900 into the file and then refuses.
  // `doWriteBack` marks the state as dirty and goes round again, this time with the real method,
  // after the missing point was added from the file.
  const write = vi.spyOn(SeratoMarkers2Writer.prototype, 'writeToFile').mockImplementationOnce(async (path) => {
    await writeToFile.call(writer, path, { ...IN_FILE, cuePoints: [...IN_FILE.cuePoints, cue(7, 900)] });
    throw new Refusal('changed-meanwhile', { path });
  });
  await shell.invoke('dj:track:add-cue-point', { ...inProgram('serato'), positionMs: 200 });
  await services.writeBack.flush();
  expect((await cuesInFile())?.map(([, positionMs]) => positionMs)).toEqual([100, 200, 400, 900]);
  write.mockRestore();
});

test('a file that cannot be written for now is written a minute later', async () => {
  await writer.writeToFile(song, IN_FILE);
  // An error that is no `changed-meanwhile` refusal is not repeated at once: it is logged and
  // `#retryLater` sets its timer.
  const write = vi.spyOn(SeratoMarkers2Writer.prototype, 'writeToFile').mockRejectedValueOnce(new Error('disk full'));
  // Only these two are replaced, since the file calls and promises in between have to go on as
  // usual. `flush` starts the write itself, so the debounce timer need not fire.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  try {
    await shell.invoke('dj:track:add-cue-point', { ...inProgram('serato'), positionMs: 200 });
    await services.writeBack.flush();
    expect(await cuesInFile()).toHaveLength(2);
    // The first delay is exactly this long. It doubles only for a try that follows another one.
    vi.advanceTimersByTime(60_000);
  } finally {
    vi.useRealTimers();
  }
  // The retry runs in the background and nothing here can await it, so the file is asked until the
  // third point is there.
  await expect.poll(cuesInFile).toHaveLength(3);
  write.mockRestore();
});

test('what could not be written is written when the drive returns, with what the file has', async () => {
  await writer.writeToFile(song, IN_FILE);
  const past = new Date(Date.now() - 60_000);
  // Makes the file older than the edit. Where `compare` cannot tell whether the markers have
  // changed, `repeatFailed` writes only such a file.
  utimesSync(song, past, past);
  renameSync(folder, `${folder}-away`);
  await shell.invoke('dj:track:add-cue-point', { ...inProgram('serato'), positionMs: 777, index: 0 });
  await services.writeBack.flush();
  renameSync(`${folder}-away`, folder);
  // The song does not lie within this folder, so the edit keeps waiting and the file stays as it
  // was.
  await services.writeBack.repeatFailed(join(folder, 'elsewhere'));
  expect(await markersInFile()).toEqual(IN_FILE);
  await services.writeBack.repeatFailed(folder);
  // The edit wins its own slot, so 777 replaces 100 at 0, while the point at 3 is taken over from
  // the file.
  const written = [
    [0, 777],
    [3, 400],
  ];
  expect(await cuesInFile()).toEqual(written);

  // From here on, Serato has the last word.
  library.run('UPDATE dj_cue_points SET positionMs = 1');
  // The write before has cleared the mark of an unwritten edit, so this finds nothing to do and
  // the changed positions stay in the library.
  await services.writeBack.repeatFailed();
  expect(await cuesInFile()).toEqual(written);
  const [row] = library.query<{ id: number }>('SELECT id FROM dj_track_data');
  // Marks the track as unwritten again. Serato's change then makes the file both different and
  // newer, so it is left alone.
  markEdited(library, row?.id ?? 0);
  await changeInSerato(IN_FILE);
  await services.writeBack.repeatFailed();
  expect(await markersInFile()).toEqual(IN_FILE);
});

test('edits made while a file is being written are written after it, all at once', async () => {
  const add = (positionMs: number) => shell.invoke('dj:track:add-cue-point', { ...inProgram('serato'), positionMs });
  await add(1);
  // The write has begun when `flush` returns its promise: the state is in flight, and edits from
  // here on can only mark it as dirty.
  const first = services.writeBack.flush();
  await Promise.all([add(2), add(3)]);
  expect(services.writeBack.writeBackStates.get(trackId)).toMatchObject({ inFlight: true, dirty: true });
  // One promise covers both rounds, since `doWriteBack` repeats until the state is no longer
  // dirty. Both later points go into the second round.
  await first;
  expect(await cuesInFile()).toEqual([
    [0, 1],
    [1, 2],
    [2, 3],
  ]);
  expect(services.writeBack.writeBackStates.size).toBe(0);

  await shell.invoke('dj:track:add-cue-point', { ...inProgram('virtualdj'), positionMs: 1 });
  // For a program other than Serato, `scheduleWriteBack` returns before it makes a state.
  expect(services.writeBack.writeBackStates.size).toBe(0);
});

test('cue points keep to the slots of the program and to the length of the track', async () => {
  const add = (slug: DjProgramSlug, positionMs: number, index?: number) =>
    shell.invoke('dj:track:add-cue-point', { ...inProgram(slug), positionMs, index });
  expect(await add('djay', -40)).toMatchObject({ cuePoint: { index: 0, positionMs: 0 } });
  // A position of 1e9 is cut to the track's length, 200 s or 200,000 ms. The next call names no
  // slot and gets 1, the gap between 0 and 2.
  expect(await add('djay', 1e9, 2)).toMatchObject({ cuePoint: { index: 2, positionMs: 200_000 } });
  expect(await add('djay', 5)).toMatchObject({ cuePoint: { index: 1 } });
  // Slots count from 0 in requests and from 1 in messages: a wanted 2 is told as slot 3. An index
  // that is no whole number is repeated as it was given.
  const refusals: [positionMs: number, index: number | undefined, error: string][] = [
    [5, 2, 'Slot 3 is already used'],
    [5, 8, 'Slot 9 is beyond the 8-slot limit'],
    [5, 2.5, 'Invalid slot index 2.5'],
    [Number.NaN, undefined, 'Cue position must be a number'],
  ];
  for (const [positionMs, index, error] of refusals)
    expect(await add('djay', positionMs, index)).toMatchObject({ success: false, error });
  // Slots 0 to 2 are used by now, so these five fill the limit of 8.
  for (let slot = 3; slot < 8; slot++) await add('djay', slot);
  expect(await add('djay', 5)).toMatchObject({ success: false, error: 'All 8 slots are used' });
  expect(await add('traktor' as DjProgramSlug, 5)).toMatchObject({
    success: false,
    error: "DJ app 'traktor' not found",
  });

  const [first] = await shell.invoke('dj:track:get-cue-points-by-app', inProgram('djay'));
  const cuePointId = first?.id ?? 0;
  const change = (updates: object) => shell.invoke('dj:track:update-cue-point', { cuePointId, updates });
  expect(await change({ name: 'Drop', color: '#123456', positionMs: 7 })).toMatchObject({
    cuePoint: { id: cuePointId, index: 0, name: 'Drop', color: '#123456', positionMs: 7 },
  });
  // An empty name counts as none, so the view leaves the field out. `toEqual` proves that nothing
  // else was lost.
  expect(await change({ name: '' })).toEqual({
    success: true,
    cuePoint: { id: cuePointId, index: 0, color: '#123456', positionMs: 7 },
  });
  expect(await shell.invoke('dj:track:remove-cue-point', { cuePointId })).toEqual({ success: true });
  expect(await change({ name: 'x' })).toMatchObject({ success: false, error: 'Cue point not found' });
  // Eight points were added and one removed. Programs with equal counts follow in the order of
  // their rows, and those without any are still listed.
  expect(await shell.invoke('dj:apps:get-cue-point-counts')).toEqual([
    { slug: 'djay', name: 'djay Pro', cuePointCount: 7 },
    { slug: 'serato', name: 'Serato DJ', cuePointCount: 0 },
    { slug: 'virtualdj', name: 'VirtualDJ', cuePointCount: 0 },
  ]);
});

test('one loop of a track is switched on at most, and a locked one keeps its place', async () => {
  const add = (startMs: number, endMs: number, activate?: boolean) =>
    shell.invoke('dj:track:add-loop', { ...inProgram('djay'), startMs, endMs, activate });
  const loops = () => shell.invoke('dj:track:get-loops-by-app', inProgram('djay'));
  await add(0, 1000, true);
  await add(1000, 2000, true);
  expect((await loops()).map(({ isActive }) => isActive)).toEqual([false, true]);
  expect(await add(1000, 1000)).toMatchObject({ success: false, error: 'Loop must end after it starts' });
  // Both ends are cut to 200,000, which leaves a loop without length. It is refused like one that
  // was asked for with equal bounds.
  expect(await add(200_000, 300_000)).toMatchObject({ success: false, error: 'Loop must end after it starts' });
  expect(await add(0, Number.POSITIVE_INFINITY)).toMatchObject({
    success: false,
    error: 'Loop bounds must be finite numbers',
  });

  const [{ id: loopId } = { id: 0 }] = await loops();
  // The lock is set in the table itself, as it belongs to the DJ program.
  library.run('UPDATE dj_loops SET isLocked = 1 WHERE id = ?', [loopId]);
  const change = (updates: object) => shell.invoke('dj:track:update-loop', { loopId, updates });
  const locked = { success: false, error: 'Loop is locked in the DJ app' };
  // Switching a locked loop on is allowed, and switches the other one off as before.
  expect(await change({ isActive: true })).toMatchObject({ success: true, loop: { isActive: true, startMs: 0 } });
  expect((await loops()).map(({ isActive }) => isActive)).toEqual([true, false]);
  expect(await change({ endMs: 5 })).toMatchObject(locked);
  // One forbidden field is enough to refuse the whole change, although `isActive` alone would
  // pass.
  expect(await change({ name: 'x', isActive: false })).toMatchObject(locked);
  expect(await shell.invoke('dj:track:remove-loop', { loopId })).toMatchObject(locked);
  library.run('UPDATE dj_loops SET isLocked = 0');
  // Without a new end, the stored one of 1000 is kept and checked against the new start.
  expect(await change({ startMs: 500 })).toMatchObject({ loop: { startMs: 500, endMs: 1000 } });
  await shell.invoke('dj:track:remove-loop', { loopId });
  expect(await loops()).toHaveLength(1);
});
