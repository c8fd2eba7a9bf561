/*
 * Runs the sync service with its real jobs and window handlers against stubbed libraries, and
 * checks both what callers get and which messages the window receives. Each test steers the stubs
 * through shared variables: which libraries exist, what reading one yields or throws, when a read
 * may go on and whether it writes to the database. These are set anew before each test and looked
 * up at the moment of a read, so a test can replace them after the service was built.
 */
import type { Database } from 'better-sqlite3';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { DjProgramSlug, DjSyncProgress } from '../../../common/dj';
import type { DjAppSyncResult } from '../../../common/dj-sync';
import { installTestShell, type TestShell, type TestWindow } from '../../../platform/testing';
import { openConnection } from '../../database/connection';
import { openTestDatabase } from '../../database/testing';
import { StoppedError } from '../../jobs';
import { setAuthenticated } from '../../shell/requests';
import { DjSyncService } from './dj-sync-service';
import type { ProgramLocation, ProgramSync } from './program-sync';
import { setupSyncHandlers } from './sync-handlers';
import { emptyResult, progressOf } from './sync-report';

let shell: TestShell;
let window: TestWindow;
let db: ReturnType<typeof openTestDatabase>;
let service: DjSyncService;
/** The libraries that are there, and what reading one yields. */
let locations: ProgramLocation[];
/**
 * By path of the library, not by program, so the two Serato libraries can end differently.
 */
let outcomes: Record<string, Partial<DjAppSyncResult> | Error>;
let proceed: Promise<void>;
let ended: number;
let writes: boolean;
let otherThread: Database;

beforeEach(async () => {
  shell = installTestShell();
  window = (await shell.windows.create({ width: 1200, height: 800 })) as TestWindow;
  setAuthenticated(true);
  db = openTestDatabase();
  locations = [
    { slug: 'serato', path: '/home' },
    { slug: 'serato', path: '/usb' },
    { slug: 'virtualdj', path: '/vdj/database.xml', type: 'master', basePath: '/vdj' },
  ];
  outcomes = {};
  proceed = Promise.resolve();
  ended = 0;
  writes = false;
  // SQLite's data_version changes for a connection only when another one has written, so news for
  // the window can be provoked only through a second connection to the same file.
  otherThread = openConnection(db.path);
  const found = {
    find: async (program: DjProgramSlug) => locations.filter(({ slug }) => slug === program) as never[],
    detectSeratoVolumes: async () => ['/home', '/usb'],
  };
  const open = ({ slug, path }: ProgramLocation): Required<ProgramSync> => {
    const read = async (report?: (progress: DjSyncProgress) => void) => {
      progressOf(slug, report)('database', 50, 'Half way');
      // Holds each read while a test has put an unresolved promise here; progress was reported
      // before.
      await proceed;
      // Succeeds once per database, so a test that sets this keeps to one library and one read.
      if (writes) otherThread.exec('CREATE TABLE found (id)');
      const outcome = outcomes[path];
      if (outcome instanceof Error) throw outcome;
      // Without an outcome of its own a library yields 10 tracks found and 5 matched, so the three
      // together give 30 and 15.
      return { ...emptyResult(slug), tracksFound: 10, tracksMatched: 5, ...outcome };
    };
    return {
      fullSync: read,
      incrementalSync: read,
      syncSingleTrack: async () => ({ cuePoints: 2, loops: 1, success: slug === 'serato' }),
      syncHistory: async () => ({ historyEntriesImported: 3, sessionFilesProcessed: 1, errors: [] }),
    };
  };
  service = new DjSyncService({
    locations: found,
    startPass: () => ({
      open,
      end: async () => {
        ended += 1;
      },
    }),
    checkDrives: async () => {},
    db,
  });
  setupSyncHandlers({ sync: service, locations: found as never });
});
afterEach(async () => {
  // Comes before the databases close: background work that is still pending reads data_version
  // when it ends.
  await service.stop();
  otherThread.close();
  db.close();
});

test('reads all libraries, and the window can follow', async () => {
  outcomes = {
    '/usb': { cratesImported: 2 },
    '/vdj/database.xml': { playlistsImported: 1, cuePointsImported: 7, loopsImported: 1 },
  };
  const result = await shell.invoke('dj:serato:sync');
  expect(result).toMatchObject({ tracksFound: 30, tracksMatched: 15, cratesImported: 3, cuePointsImported: 7 });
  const percents = (slug: DjProgramSlug) =>
    (window.payloads(`dj:${slug}:sync-progress`) as DjSyncProgress[]).map(({ progress }) => progress);
  // Three libraries share the hundred percent. Half of the first is 0.5 / 3, so 17, and half of
  // the second 1.5 / 3, so 50. VirtualDJ is third: it begins at 2 / 3, so 67, and its half is 83.
  expect(percents('serato')).toEqual([0, 17, 50]);
  expect(percents('virtualdj')).toEqual([67, 83]);
  expect(window.payloads('dj:app:scan-start')).toEqual([
    { djAppSlug: 'serato', djAppName: 'Serato DJ' },
    { djAppSlug: 'virtualdj', djAppName: 'VirtualDJ' },
  ]);
  expect(window.payloads('dj:app:scan-end')).toEqual([
    { djAppSlug: 'serato', success: true, cuePointsImported: 0, loopsImported: 0 },
    { djAppSlug: 'virtualdj', success: true, cuePointsImported: 7, loopsImported: 1 },
  ]);
  expect(window.payloads('dj:sync:complete')).toMatchObject([{ cuePointsImported: 7, loopsImported: 1 }]);
  expect(await shell.invoke('dj:virtualdj:sync-status')).toMatchObject({
    isRunning: false,
    lastSyncResult: { playlistsImported: 1 },
    currentProgress: null,
  });
  // One pass serves all three libraries and is ended once.
  expect(ended).toBe(1);
  expect(window.payloads('dj:library-changed')).toEqual([]);
});

test('a library that fails keeps no other from being read', async () => {
  outcomes = { '/home': new Error('The drive does not answer') };
  const { errors, tracksFound } = await service.runFullSync();
  expect(errors).toEqual(['Failed to sync Serato volume /home: The drive does not answer']);
  expect(tracksFound).toBe(20);
  // Serato counts as failed although its second library was read.
  expect(window.payloads('dj:app:scan-end')).toMatchObject([{ success: false }, { success: true }]);
  // This message is sent only when cue points were imported.
  expect(window.payloads('dj:sync:complete')).toEqual([]);
});

test('the window does not show a program as being read any longer once that was stopped', async () => {
  outcomes = { '/usb': new StoppedError() };
  await expect(service.runFullSync()).rejects.toThrow(StoppedError);
  // The stop ends the whole job, so VirtualDJ, next in order, never begins.
  expect(window.payloads('dj:app:scan-start')).toHaveLength(1);
  expect(window.payloads('dj:app:scan-end')).toMatchObject([{ djAppSlug: 'serato', success: false }]);
});

test('one job runs at a time, but one program alone can be read beside it, after its turn', async () => {
  let go = () => {};
  proceed = new Promise((resolve) => {
    go = resolve;
  });
  const full = service.runFullSync();
  // The first call marks the service as running before it first waits, so this one returns at once
  // with the last result, which is still the empty one.
  expect(await service.runFullSync()).toMatchObject({ tracksFound: 0 });
  expect(await service.runHistoryImport()).toEqual({ historyEntriesImported: 0, errors: [] });
  expect(window.payloads('dj:history:sync-complete')).toEqual([]);
  // Not awaited yet: its read is held by the same promise, and waiting here would never end.
  const alone = shell.invoke('dj:virtualdj:sync');
  const track = { trackId: 4, filePath: '/a.mp3' };
  // Answered while the full sync is still held. Only Serato's stub succeeds, so VirtualDJ's 2 cue
  // points and 1 loop are not added.
  expect(await shell.invoke('dj:track:sync-single', track)).toEqual({
    ...{ success: true, trackId: 4, appsWithData: ['serato'], cuePointsImported: 2, loopsImported: 1 },
  });
  expect(await shell.invoke('dj:serato:sync-status')).toMatchObject({ isRunning: true, lastSyncAt: null });
  go();
  expect(await alone).toMatchObject({ tracksFound: 10, playlistsImported: 0, errors: [] });
  expect(await full).toMatchObject({ tracksFound: 30 });
  expect(await service.runHistoryImport()).toEqual({ historyEntriesImported: 6, errors: [] });
  expect(window.payloads('dj:history:sync-complete')).toMatchObject([{ historyEntriesImported: 6 }]);
  expect(await shell.invoke('dj:djay:sync')).toMatchObject({ errors: ['No djay Pro installations found'] });
});

test('after a scan of the library everything is read once more, however many ask for it while a job runs', async () => {
  let go = () => {};
  proceed = new Promise((resolve) => {
    go = resolve;
  });
  const other = service.runIncrementalSync();
  // Both calls come before the first has had its turn and share one promise, hence one sync and
  // two scan starts, one for each program.
  const scans = [service.runFullSyncInTurn(), service.runFullSyncInTurn()];
  expect(window.payloads('dj:app:scan-start')).toEqual([]);
  go();
  await other;
  expect(await Promise.all(scans)).toMatchObject([{ tracksFound: 30 }, { tracksFound: 30 }]);
  expect(window.payloads('dj:app:scan-start')).toHaveLength(2);
  // The shared promise is dropped as its sync begins, so a later call reads everything again.
  expect(await service.runFullSyncInTurn()).toMatchObject({ tracksFound: 30 });
  expect(window.payloads('dj:app:scan-start')).toHaveLength(4);
});

test('the plays of an emptied library are read when its first scan has ended', async () => {
  await service.runFullSyncInTurn();
  service.forgetPlays();
  await service.runFullSyncInTurn();
  // The import runs in the background after the scan's result is returned, so the message has to
  // be polled for.
  await expect.poll(() => window.payloads('dj:history:sync-complete')).toMatchObject([{ historyEntriesImported: 6 }]);
  await service.runFullSyncInTurn();
  expect(window.payloads('dj:history:sync-complete')).toHaveLength(1);
});

test('a look for changes that finds none leaves the last result as it is', async () => {
  locations = locations.slice(0, 1);
  await service.runIncrementalSync();
  // The stub still found 10 tracks, but a result is remembered only when the job reports a change.
  expect(service.getStatus().lastSyncAt).toBeNull();
  expect(window.payloads('dj:library-changed')).toEqual([]);
  writes = true;
  outcomes = { '/home': { cratesImported: 1 } };
  await service.runIncrementalSync();
  expect(service.getStatus().lastSyncResult).toMatchObject({ cratesImported: 1 });
  // This hangs on the write by the other connection, not on the remembered result.
  expect(window.payloads('dj:library-changed')).toHaveLength(1);
});
