/*
 * Checks how tags and Serato markers get from files into the library, and what stays there when
 * reading or storing goes wrong. Before each test a database is opened and a temporary folder
 * made, with one volume and one folder row, and both are taken away afterwards. The first group
 * reads real files through shared readers. The later tests put a function in place of the reader,
 * so that they can decide what a reading says, when it arrives and how often it is asked for.
 */
import { execFileSync } from 'node:child_process';
import { copyFileSync, mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { installTestShell } from '../../../platform/testing';
import { makeSampleAudio } from '../../../tests/sample-audio';
import { openTestDatabase } from '../../database/testing';
import { storeSeratoMarkers } from '../../dj/serato/markers/marker-store';
import { SeratoMarkers2Writer } from '../../dj/serato/markers/markers2-writer';
import { jobs, StoppedError } from '../../jobs';
import { logger } from '../../logger';
import type { FileReading } from '../tags/file-reading';
import { TagReaders } from '../tags/tag-readers';
import { TrackRepository } from '../tracks/track-repository';
import { volumes } from '../volumes/testing';
import { MetadataScanner } from './metadata-scanner';

const readers = new TagReaders();
let database: ReturnType<typeof openTestDatabase>;
let folder: string;
let tracks: TrackRepository;

beforeAll(() => {
  installTestShell();
});
afterAll(() => readers.close());
beforeEach(() => {
  database = openTestDatabase();
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-scan-'));
  // The ids are fixed, since the folder row refers to volume 1 and `add` passes 1 for its tracks.
  database.run(
    "INSERT INTO volumes (id, mountPath, volumeName, volumeType, lastSeenAt) VALUES (1, '/', 'D', 'local', 'now')",
  );
  database.run('INSERT INTO folders (id, path, volumeId) VALUES (1, ?, 1)', [folder]);
  tracks = new TrackRepository();
});
afterEach(() => {
  database.close();
  rmSync(folder, { recursive: true, force: true });
});

const at = (name: string) => join(folder, name);
/**
 * Makes rows without touching the disk, so a track can be added whose file does not exist. The ids
 * come back in the order of the names.
 */
const add = (...names: string[]) => names.map((name) => tracks.addTrack(at(name), 1)?.id ?? 0);
/**
 * Replaces the reader alone: batches, storing and the check for a replaced drive run as they do in
 * the application. With the default for `later`, no duplicate scan can follow.
 */
const scanner = (read: (path: string) => FileReading | Promise<FileReading>, later = {}) =>
  new MetadataScanner({ tracks, tagReaders: { read: async ({ filePath }) => read(filePath) }, volumes, later });
/**
 * Carries no Serato markers, so storing it leaves the colour of a track as it is.
 */
const readNow = (tags = {}): FileReading => ({ state: 'read', fileModifiedAt: new Date(2020, 0), tags });

describe('with real files', () => {
  it('reads each of them, and names those that it cannot understand', async () => {
    const error = vi.spyOn(logger, 'error');
    await makeSampleAudio(at('good.mp3'), { tags: { title: 'Good', artist: 'Band' } });
    await makeSampleAudio(at('no tags.flac'));
    writeFileSync(at('damaged.m4a'), Buffer.alloc(5000, 'x'));
    writeFileSync(at('empty.mp3'), '');
    const [good, untagged, damaged, empty, gone] = add(
      'good.mp3',
      'no tags.flac',
      'damaged.m4a',
      'empty.mp3',
      'gone.mp3',
    );

    await new MetadataScanner({ tracks, tagReaders: readers, volumes, later: {} }).startScanning();

    const of = (id = 0) => tracks.getTrackById(id);
    expect(of(good)).toMatchObject({ isMissing: false, tags: { title: 'Good', artist: ['Band'], sampleRate: 44_100 } });
    // The title falls back to the file name without its ending, both for a file without tags and
    // for one that cannot be understood.
    expect([untagged, damaged, empty].map((id) => of(id)?.tags?.title)).toEqual(['no tags', 'damaged', 'empty']);
    expect(of(gone)).toMatchObject({ isMissing: true, tags: null });
    // The missing file counts as scanned too, which makes five of five although its tags are null.
    expect(tracks.getTrackCounts()).toEqual({ total: 5, scanned: 5 });
    expect(error).toHaveBeenCalledWith(expect.stringContaining(at('damaged.m4a')));
    // Storing tags in bulk must also bring the search index up to date: "band" comes from the
    // artist of the first file.
    expect(database.query("SELECT rowid AS id FROM tracks_fts WHERE tracks_fts MATCH 'band'")).toEqual([{ id: good }]);
  });

  it('takes the markers of Serato into the library', async () => {
    await makeSampleAudio(at('a.mp3'));
    const [id = 0] = add('a.mp3');
    const cue = { index: 1, positionMs: 500, color: '#cc0000', name: 'In' };
    const loop = { index: 0, startMs: 1, endMs: 2, color: '#0027aae1', isLocked: true };
    const writer = new SeratoMarkers2Writer(logger);
    // The same cue is written twice under index 1, and the library is expected to end up with a
    // single row for it.
    await writer.writeToFile(at('a.mp3'), {
      cuePoints: [cue, cue],
      loops: [loop],
      trackColor: '#99ff99',
      bpmLock: true,
    });
    const metadata = new MetadataScanner({ tracks, tagReaders: readers, volumes, later: {} });

    await metadata.startScanning();

    expect(tracks.getTrackById(id)?.tags?.color).toBe('#99ff99');
    expect(database.query('SELECT trackId, trackColor, bpmLock FROM dj_track_data')).toEqual([
      { trackId: id, trackColor: '#99ff99', bpmLock: 1 },
    ]);
    expect(database.query('SELECT "index", positionMs, name FROM dj_cue_points')).toEqual([
      { index: 1, positionMs: 500, name: 'In' },
    ]);
    expect(database.query('SELECT isLocked, isActive FROM dj_loops')).toEqual([{ isLocked: 1, isActive: 0 }]);

    // What is changed in the library stays while the file is the same.
    tracks.updateTrackTags(id, { color: '#000001' });
    database.run("UPDATE dj_cue_points SET name = 'Renamed'");
    // Moves the change a minute ahead, so that it surely lies after the moment at which either
    // pass below reads the file. The time of SQLite counts whole seconds, and the scan above ended
    // only just now.
    database.run("UPDATE dj_track_data SET updatedAt = datetime('now', '+1 minute')");
    // The second round shows that storing the first does not turn the old markers of the file into
    // news. Without the reset, the passes would find no unread track.
    for (let scan = 0; scan < 2; scan++) {
      await tracks.resetScannedAt();
      await metadata.startScanning();
    }
    // The title is still taken from the file. Only the markers are dropped from the reading, and
    // without them `toUpdate` names no colour, so the one set in the library stays.
    expect(tracks.getTrackById(id)?.tags).toMatchObject({ title: 'a', color: '#000001' });
    expect(database.query('SELECT name FROM dj_cue_points')).toEqual([{ name: 'Renamed' }]);

    // Which loop is on stands in the library alone.
    database.run('UPDATE dj_loops SET isActive = 1');
    await writer.writeToFile(at('a.mp3'), { cuePoints: [], loops: [loop], bpmLock: false });
    // A single scan hands its reading to `#store` as news, past `#withoutOldMarkers`. The file
    // therefore wins over the renamed cue, which an ordinary pass has just spared.
    expect(await metadata.scanSingleTrack(id)).toBe(true);
    expect(database.query('SELECT isLocked, isActive FROM dj_loops')).toEqual([{ isLocked: 1, isActive: 1 }]);

    await writer.writeToFile(at('a.mp3'), { cuePoints: [], loops: [], bpmLock: false });
    expect(await metadata.scanSingleTrack(id)).toBe(true);
    // The file still has markers, but they name no colour. That counts as an answer and removes
    // the old one, unlike a file without markers.
    expect(tracks.getTrackById(id)?.tags?.color).toBeUndefined();
    expect(database.query('SELECT id FROM dj_cue_points')).toEqual([]);
  });

  it('has the markers of a file before the file counts as read, lest a power cut lose them', async () => {
    await makeSampleAudio(at('a.mp3'));
    add('a.mp3');
    const cuePoints = [{ index: 0, positionMs: 100, color: '#cc0000' }];
    await new SeratoMarkers2Writer(logger).writeToFile(at('a.mp3'), { cuePoints, loops: [], bpmLock: false });
    // Fails the last step of `#store`, after the markers have been committed. If the order were
    // turned round, the cue point would be absent below.
    vi.spyOn(tracks, 'bulkUpdateTrackTags').mockRejectedValueOnce(new Error('power cut'));
    const metadata = new MetadataScanner({ tracks, tagReaders: readers, volumes, later: {} });
    await expect(metadata.startScanning()).rejects.toThrow('power cut');
    expect(database.query('SELECT positionMs FROM dj_cue_points')).toEqual([{ positionMs: 100 }]);
  });

  it('keeps the markers that were set while the file was being read', async () => {
    await makeSampleAudio(at('a.mp3'));
    const [id = 0] = add('a.mp3');
    const writer = new SeratoMarkers2Writer(logger);
    const markersAt = (positionMs: number) => ({
      cuePoints: [{ index: 0, positionMs, color: '#cc0000' }],
      loops: [],
      bpmLock: false,
    });
    await writer.writeToFile(at('a.mp3'), markersAt(100));
    // The reading handed back still holds the cue at 100, while file and library have moved on to
    // 200 by the time the scanner gets it.
    const read: TagReaders['read'] = async (file) => {
      const reading = await readers.read(file);
      // Set in the library and written back, before the reading is stored.
      await writer.writeToFile(at('a.mp3'), markersAt(200));
      // The scanner notes `readAt` before it calls the reader, so one millisecond more makes this
      // change later even when both fall in the same millisecond.
      storeSeratoMarkers(database, [{ trackId: id, readAt: new Date(Date.now() + 1), markers: markersAt(200) }]);
      return reading;
    };

    await new MetadataScanner({ tracks, tagReaders: { read }, volumes, later: {} }).startScanning();

    expect(database.query('SELECT positionMs FROM dj_cue_points')).toEqual([{ positionMs: 200 }]);
  });

  // Windows has no such files.
  it.skipIf(process.platform === 'win32')('gives up a file that does not answer, and reads the others', async () => {
    vi.spyOn(logger, 'warn').mockReturnValue();
    const hasty = new TagReaders(2000, 1);
    await makeSampleAudio(at('good.mp3'), { tags: { title: 'Good' } });
    // Opening a named pipe for reading blocks until somebody opens it for writing, so this reading
    // cannot end by itself.
    execFileSync('mkfifo', [at('silent.mp3')]);
    const read = (name: string) => hasty.read({ filePath: at(name), folderPath: folder });

    // The silent file stands between two good ones, so a reading that was asked for after it has
    // to come through as well.
    const readings = await Promise.all([read('good.mp3'), read('silent.mp3'), read('good.mp3')]);

    expect(readings.map(({ state }) => state)).toEqual(['read', 'unreadable', 'read']);
    expect(readings[1]).toMatchObject({
      tags: { title: 'silent' },
      error: 'Metadata extraction timed out after 2000ms',
    });
    // Lets the thread that still waits for the file come to its end.
    await (await open(at('silent.mp3'), 'r+')).close();
    await hasty.close();
  });

  it('tells a file that is gone from a drive that is away', async () => {
    await makeSampleAudio(at('a.mp3'));
    copyFileSync(at('a.mp3'), at('b.mp3'));
    const [id = 0] = add('a.mp3', 'b.mp3');
    const metadata = new MetadataScanner({ tracks, tagReaders: readers, volumes, later: {} });
    // Moves the folder itself away, which looks like a drive that was pulled: the files are then
    // unreachable, not missing.
    renameSync(folder, `${folder}.away`);
    await metadata.startScanning();
    expect(await metadata.scanSingleTrack(id)).toBe(false);
    // Nothing is stored for an unreachable file, so both tracks stay unread and the next pass
    // takes them again.
    expect(tracks.getTrackCounts().scanned).toBe(0);
    renameSync(`${folder}.away`, folder);
    rmSync(at('a.mp3'));
    // Now the folder is there and one file is not, and only this makes the track count as missing.
    await metadata.startScanning();
    expect(tracks.getTrackById(id)?.isMissing).toBe(true);
  });
});

it('keeps the tags of a track whose file cannot be read this time', async () => {
  const [id = 0, other = 0] = add('a.mp3', 'b.mp3');
  tracks.updateTrackTags(id, { title: 'Kept', artist: ['Band'], color: '#112233' });
  await tracks.resetScannedAt();
  const unreadable = scanner((path) => ({
    state: 'unreadable',
    tags: { title: path },
    error: 'slow',
    fileModifiedAt: new Date(),
  }));
  await unreadable.startScanning();
  // Tags of an unreadable file are stored as a guess. A guess does not replace known tags, but it
  // does fill the other track, which had none.
  expect(tracks.getTrackById(id)?.tags).toEqual({ title: 'Kept', artist: ['Band'], color: '#112233' });
  expect(tracks.getTrackById(other)?.tags).toEqual({ title: at('b.mp3') });
  expect(await unreadable.scanSingleTrack(id)).toBe(false);
  // A file without Serato's markers says nothing about the colour.
  await scanner(() => readNow({ title: 'New' })).scanSingleTrack(id);
  // The artist is gone, since a reading replaces the tags as a whole. Only the colour outlives it.
  expect(tracks.getTrackById(id)?.tags).toEqual({ title: 'New', color: '#112233' });
});

it('takes no track twice, also when nothing can be stored, and fails in the end', async () => {
  add(...Array.from({ length: 7 }, (_, index) => `${index}.mp3`));
  vi.spyOn(tracks, 'bulkUpdateTrackTags').mockRejectedValue(new Error('disk full'));
  const read = vi.fn(() => readNow());
  await expect(scanner(read).startScanning({ batchSize: 3 })).rejects.toThrow('disk full');
  // With a batch size of 3 the seven tracks are read as 3, 3 and 1. Each search starts after the
  // last id taken, so tracks that remain unread because storing failed do not come up again. The
  // first error is thrown once all have been read.
  expect(read).toHaveBeenCalledTimes(7);
});

it('begins again for tracks that a running pass has left behind', async () => {
  add(...Array.from({ length: 30 }, (_, index) => `${index}.mp3`));
  const read = vi.fn(async () => {
    // The call that is running is already counted, so this happens once, during the thirtieth
    // reading.
    if (read.mock.calls.length === 30) {
      await tracks.resetScannedAt();
      // Must not be awaited here: it returns the promise of the running pass, and that pass is
      // waiting for this very reading. The call only makes the pass go round once more.
      void metadata.startScanning();
    }
    return readNow();
  });
  const metadata = scanner(read);
  await metadata.startScanning({ batchSize: 1 });
  // The exact number is left open, since it depends on which batches had been stored when the
  // reset came.
  expect(read.mock.calls.length).toBeGreaterThan(30);
  expect(tracks.getTrackCounts()).toEqual({ total: 30, scanned: 30 });
});

it('ends when it is told to, also while a file hangs, and stores nothing of it later', async () => {
  const [hanging = 0, old = 0] = add('hanging.mp3', 'old.mp3');
  // Holds the way to answer the latest reading asked for, so the test can let it arrive after the
  // stop.
  let answer = (_reading: FileReading) => {};
  const metadata = scanner(() => new Promise((resolve) => (answer = resolve)));
  // The rejection is awaited from before the jobs are stopped, so it does not go unhandled.
  const stop = (work: Promise<void>) =>
    Promise.all([expect(work).rejects.toThrow(StoppedError), jobs.whileStopped(() => undefined)]);
  await stop(metadata.startScanning());
  // Gives the track tags without a sample rate, which is what the backfill looks for.
  tracks.updateTrackTags(old, { title: 'Old' });
  await stop(metadata.runSecondaryMetadataBackfill());
  answer(readNow({ title: 'Late' }));
  // Lets the callbacks of the late answer run first. Otherwise the check would pass before
  // anything could have been stored.
  await new Promise(setImmediate);
  expect([hanging, old].map((id) => tracks.getTrackById(id)?.tags)).toEqual([null, { title: 'Old' }]);
});

it('leaves the tracks of a drive that is away out', async () => {
  add('a.mp3');
  database.run('UPDATE volumes SET isOnline = 0');
  const read = vi.fn(() => readNow());
  await scanner(read).startScanning();
  expect(read).not.toHaveBeenCalled();
});

it('has duplicates looked for once all is read, unless someone else sees to it', async () => {
  add('a.mp3');
  const followScan = vi.fn();
  const metadata = scanner(() => readNow(), { followScan });
  metadata.setSuppressDuplicateScan(true);
  await metadata.startScanning();
  expect(followScan).not.toHaveBeenCalled();
  metadata.setSuppressDuplicateScan(false);
  // No track is left to read, yet the scan for duplicates follows, because what counts is that
  // scanned equals total, here 1 of 1.
  await metadata.startScanning();
  expect(followScan).toHaveBeenCalledExactlyOnceWith('tags');
});

it('completes tracks that were read before technical data was kept', async () => {
  const [old = 0, unreadable = 0, pulled = 0, complete = 0] = add('old.mp3', 'no.mp3', 'pulled.mp3', 'complete.mp3');
  // The title contains the name of the field, so a plain search for that text in the stored tags
  // would wrongly take these tracks for complete.
  for (const id of [old, unreadable, pulled]) tracks.updateTrackTags(id, { title: 'Says "sampleRate": 1' });
  // A sample rate of 0 counts as known, so this track is not read: three readings for four tracks.
  tracks.updateTrackTags(complete, { title: 'Complete', sampleRate: 0 });
  const readings: Record<string, FileReading> = {
    [at('no.mp3')]: { state: 'missing' },
    [at('pulled.mp3')]: { state: 'unreachable' },
  };
  const read = vi.fn((path: string) => readings[path] ?? readNow({ title: 'Old', sampleRate: 48_000 }));
  const metadata = scanner(read);
  await metadata.runSecondaryMetadataBackfill();
  expect(read).toHaveBeenCalledTimes(3);
  // Its drive has returned.
  delete readings[at('pulled.mp3')];
  await metadata.runSecondaryMetadataBackfill();
  // Only the pulled file is read again. The old one has its sample rate now, and the missing one
  // was marked with 0, so that it is not tried at each backfill.
  expect(read).toHaveBeenCalledTimes(4);
  for (const id of [old, pulled]) expect(tracks.getTrackById(id)?.tags).toEqual({ title: 'Old', sampleRate: 48_000 });
  expect(tracks.getTrackById(unreadable)?.tags).toEqual({ title: 'Says "sampleRate": 1', sampleRate: 0 });
});
