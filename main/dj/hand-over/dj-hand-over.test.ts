/*
 * Tests how changes are handed on to the DJ programs, with a test database and temporary files,
 * while the propagator, crate service, detector and drives are fakes. The fakes read the variables
 * refused, open and replaced when they are called, so a test changes the surroundings by assigning
 * to them. A test queues edits, calls run itself instead of waiting for the timers, and then looks
 * at what the fakes received. An edit that was put off is not due in the next run, which is why
 * retryAll so often stands between two runs.
 */
import { mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Refusal } from '../../../common/refusal';
import { installTestShell, TestWindow } from '../../../platform/testing';
import { openTestDatabase } from '../../database/testing';
import { registerMainWindow } from '../../shell/main-window';
import type { WrittenProgram } from '../propagation/dj-database-propagator';
import type { WrittenFile } from '../propagation/metadata-update';
import { DjHandOver } from './dj-hand-over';

let folder: string;
let db: ReturnType<typeof openTestDatabase>;
let handOver: DjHandOver;
let replaced: boolean;
let open: WrittenProgram[];
/** What each program does not take now, by the name of the file. */
let refused: Partial<Record<WrittenProgram, Record<string, Error>>>;
/**
 * Answers like the real propagator: the map holds only the files that were not taken, each with
 * its error. An empty map means that the program took them all.
 */
const propagateBatch = vi.fn(async (program: WrittenProgram, files: readonly WrittenFile[]) => {
  const errors = files.map(({ filePath }) => [filePath, refused[program]?.[nameOf(filePath)]] as const);
  return new Map(errors.flatMap(([path, error]) => (error ? [[path, error]] : [])));
});
/**
 * True says that the replacement is finished, so the waiting crate may be removed.
 */
const finishReplacement = vi.fn(async (_replacement: object) => true);

beforeEach(() => {
  installTestShell();
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-hand-over-'));
  db = openTestDatabase();
  // The songs that addSong makes all refer to this folder by its id.
  db.run("INSERT INTO folders (id, path) VALUES (1, '/music')");
  refused = {};
  replaced = false;
  open = [];
  start();
});
// Stopping comes first: it clears the timers and waits for a run in progress, which would
// otherwise still use the database and the folder after they are gone.
afterEach(async () => {
  await handOver.stop();
  db.close();
  rmSync(folder, { recursive: true });
  vi.clearAllMocks();
});

/**
 * Kept apart from the setup so that a test can make a second hand-over on the same database, which
 * is what a restart amounts to.
 */
function start(): void {
  // Paths below '/other drive/' are away in any case, the others only while replaced is set. This
  // allows a crate file that is away while its song is there.
  const isAway = (path: string) => replaced || path.startsWith('/other drive/');
  const drives = {
    isReplaced: async () => replaced,
    find: async (path: string) => (isAway(path) ? 'away' : 'there'),
  } as const;
  const detector = { getRunningApps: async () => open };
  handOver = new DjHandOver({ propagator: { propagateBatch }, crates: { finishReplacement }, detector, drives }, db);
}

const nameOf = (path: string) => path.slice(folder.length + 1);
const pathOf = (name: string) => join(folder, name);
/**
 * The empty file is needed because a song whose file does not exist is put off. Replacing the row
 * lets a second call give the same song newer tags.
 */
function addSong(id: number, tags: object): void {
  writeFileSync(pathOf(`${id}`), '');
  db.run('INSERT OR REPLACE INTO tracks (id, filePath, isVideo, folderId, tags) VALUES (?, ?, 0, 1, ?)', [
    ...[id, pathOf(`${id}`), JSON.stringify(tags)],
  ]);
}

/** What the programs were given since the last look. */
function given(): Record<string, object> {
  // Taking the calls out empties the record, so the next look shows only what came after this one.
  // Some tests call this merely to discard an earlier run.
  const calls = propagateBatch.mock.calls.splice(0);
  const edits = calls.flatMap(([program, files]) =>
    files.map(({ filePath, changes }) => [`${program} ${nameOf(filePath)}`, changes]),
  );
  return Object.fromEntries(edits);
}

test('what a program does not take is handed to it again, after a restart too, with the newest tags', async () => {
  addSong(1, { title: 'New', genre: ['House'] });
  addSong(2, { title: 'Two' });
  // Only song 1 is refused, and only by one program. The other three pairs of song and program
  // have to be finished by the first run.
  refused = { virtualdj: { 1: new Error('locked') } };
  handOver.addTags(1, ['title', 'rating']);
  handOver.addTags(2, ['title']);
  await handOver.run();
  // The song has no rating, and a missing rating is handed on as 0 where other missing fields
  // become an empty text.
  expect(given()).toEqual({
    'serato 1': { title: 'New', rating: 0 },
    'serato 2': { title: 'Two' },
    'virtualdj 1': { title: 'New', rating: 0 },
    'virtualdj 2': { title: 'Two' },
  });
  // The refused edit rests for ten seconds after its first failure, so a run straight afterwards
  // finds nothing due.
  await handOver.run();
  expect(given()).toEqual({});

  addSong(1, { title: 'Newest', rating: 3 });
  // The edits that wait are kept in the database, so the new instance finds what the stopped one
  // left. The tags are read when they are handed on, which is why the title is the newest one.
  await handOver.stop();
  start();
  refused = {};
  handOver.retryAll();
  await handOver.run();
  expect(given()).toEqual({ 'virtualdj 1': { title: 'Newest', rating: 3 } });
  expect(db.query('SELECT * FROM dj_hand_overs')).toEqual([]);
});

test('a change that comes in while others are handed on is not lost with them', async () => {
  addSong(1, { title: 'New', year: 1999 });
  handOver.addTags(1, ['title']);
  // The new field arrives while the first edit is with the program. When that edit is removed as
  // done, the addition must survive.
  propagateBatch.mockImplementationOnce(async () => {
    handOver.addTags(1, ['year']);
    return new Map();
  });
  await handOver.run();
  given();
  await handOver.run();
  // The title comes along once more with the year: the song's fields were joined, and handing one
  // on twice does no harm, while losing one would.
  expect(given()['serato 1']).toEqual({ title: 'New', year: 1999 });
});

// Each case names a reason to wait, then gives a step that brings it about and one that undoes it.
// Moving the file away stands for a drive that is gone.
test.each([
  ['its drive is away', () => renameSync(pathOf('1'), pathOf('away')), () => renameSync(pathOf('away'), pathOf('1'))],
  [
    'another drive is at its place',
    () => {
      replaced = true;
    },
    () => {
      replaced = false;
    },
  ],
  ['it is deleted', () => db.run('UPDATE tracks SET isDeleted = 1'), () => db.run('UPDATE tracks SET isDeleted = 0')],
])('a song waits while %s', async (_case, leave, comeBack) => {
  addSong(1, { title: 'New' });
  handOver.addTags(1, ['title']);
  leave();
  await handOver.run();
  expect(given()).toEqual({});
  comeBack();
  // A song whose file is missing or whose drive was replaced is put off for a quarter of an hour,
  // so without this the last run would come too early for it.
  handOver.retryAll();
  await handOver.run();
  expect(Object.keys(given())).toEqual(['serato 1', 'virtualdj 1']);
});

test('a drive that is pulled while its library is written hears of the changes once more', async () => {
  addSong(1, { title: 'New' });
  handOver.addTags(1, ['title']);
  // The program reports no error, yet the file is gone once it answers. The files are looked for
  // again after writing, and this edit must therefore be kept and not counted as done.
  propagateBatch.mockImplementationOnce(async () => {
    renameSync(pathOf('1'), pathOf('away'));
    return new Map();
  });
  await handOver.run();
  renameSync(pathOf('away'), pathOf('1'));
  given();
  handOver.retryAll();
  await handOver.run();
  expect(Object.keys(given())).toEqual(['serato 1', 'virtualdj 1']);
});

test('the user is told once of what still fails', async () => {
  const window = new TestWindow();
  registerMainWindow(window);
  addSong(1, { title: 'New' });
  refused = { virtualdj: { 1: new Error('The file is locked') } };
  handOver.addTags(1, ['title']);
  for (let attempt = 0; attempt < 8; attempt += 1) {
    await handOver.run();
    // The fifth failure brings the notice, and that is attempt 4 as counted from 0. The three
    // attempts after it must not add a second one. It also shows that retryAll makes edits due
    // without setting their failures back.
    expect(window.payloads('dj:edits-waiting')).toHaveLength(attempt < 4 ? 0 : 1);
    handOver.retryAll();
  }
  const notice = { program: 'virtualdj', path: pathOf('1'), error: 'The file is locked' };
  expect(window.payloads('dj:edits-waiting')).toEqual([notice]);
  // The window is registered for the whole module, so it is taken away again before the next test.
  registerMainWindow(undefined);
});

test('an open program gets its changes again when it is closed, which the user is told once', async () => {
  const window = new TestWindow();
  registerMainWindow(window);
  addSong(1, { title: 'New' });
  addSong(2, { title: 'Two' });
  open = ['virtualdj'];
  const runs = new Refusal('program-runs', { program: 'VirtualDJ' });
  // This kind of refusal is not counted as a failure. The edit is held until the program is no
  // longer among the running ones.
  refused = { virtualdj: { 1: runs, 2: runs } };
  handOver.addTags(1, ['title']);
  await handOver.run();
  expect(Object.keys(given())).toEqual(['serato 1', 'virtualdj 1']);
  handOver.addTags(2, ['title']);
  // Although this makes all edits due, the first song is held back from the open program, so only
  // the second one is handed on.
  handOver.retryAll();
  await handOver.run();
  expect(Object.keys(given())).toEqual(['serato 2', 'virtualdj 2']);

  // The run asks for the running programs before it collects what is due, so both held edits are
  // woken and handed on in the same run.
  open = [];
  refused = {};
  handOver.retryAll();
  await handOver.run();
  expect(Object.keys(given())).toEqual(['virtualdj 1', 'virtualdj 2']);
  expect(db.query('SELECT * FROM dj_hand_overs')).toEqual([]);
  // Two songs were refused, but the notice is given once for each program and kind of trouble, and
  // here already at the first refusal.
  expect(window.payloads('dj:edits-waiting')).toMatchObject([{ program: 'virtualdj', error: 'VirtualDJ is running' }]);
  registerMainWindow(undefined);
});

test('crates that go on naming a deleted duplicate are changed later, unless it is restored', async () => {
  for (const id of [1, 2, 3]) addSong(id, {});
  // Three programs have a crate with song 1, but only two of them are expected to be given the
  // change. The one of djay must not wait at all.
  for (const [id, slug] of ['serato', 'virtualdj', 'djay'].entries()) {
    db.run('INSERT INTO dj_apps (id, slug, name) VALUES (?, ?, ?)', [id + 1, slug, slug]);
    const crate = 'INSERT INTO dj_crates (id, djAppId, name, path, sourceFilePath) VALUES (?, ?, ?, ?, ?)';
    db.run(crate, [id + 1, id + 1, 'House', 'House', `/${slug}/House`]);
    db.run('INSERT INTO dj_crate_tracks (crateId, trackId) VALUES (?, 1)', [id + 1]);
  }
  handOver.addCrates(1, 2);
  db.run('UPDATE tracks SET isDeleted = 1 WHERE id = 1');
  // The same crates are announced before and after the deletion, as the real callers do. The
  // expectation of one call for each crate shows that they are not queued twice.
  handOver.addCrates(1, 2);
  const waiting = { trackId: 2, deletedPath: pathOf('1'), keptPath: pathOf('2') };
  // Now both the crate files and the deleted song count as away, so there is no drive on which the
  // crate could be changed.
  replaced = true;
  await handOver.run();
  expect(finishReplacement).not.toHaveBeenCalled();
  replaced = false;
  handOver.retryAll();
  // The first call fails and the second succeeds, so the next run has only the Serato crate left
  // to try.
  finishReplacement.mockRejectedValueOnce(new Error('locked'));
  await handOver.run();
  expect(finishReplacement.mock.calls.splice(0)).toMatchObject([
    [{ ...waiting, program: 'serato', crateFile: '/serato/House' }],
    [{ ...waiting, program: 'virtualdj', crateFile: '/virtualdj/House' }],
  ]);
  handOver.retryAll();
  await handOver.run();
  expect(finishReplacement.mock.calls.splice(0)).toMatchObject([[{ program: 'serato' }]]);

  // The copy that was kept first is deleted too, before a crate names it.
  handOver.addCrates(1, 2);
  db.run('UPDATE tracks SET isDeleted = 1 WHERE id = 2');
  // The crates still name song 1. Its waiting replacement has to lead on to song 3, while the path
  // to look for stays that of song 1.
  handOver.addCrates(2, 3);
  await handOver.run();
  const third = { trackId: 3, deletedPath: pathOf('1'), keptPath: pathOf('3') };
  expect(finishReplacement.mock.calls.splice(0)).toMatchObject([[third], [third]]);

  handOver.addCrates(1, 3);
  // With the song restored its crates are right as they are, so the waiting edits have to vanish
  // without a call.
  db.run('UPDATE tracks SET isDeleted = 0 WHERE id = 1');
  await handOver.run();
  expect(finishReplacement).not.toHaveBeenCalled();
  expect(db.query('SELECT * FROM dj_hand_overs')).toEqual([]);
});

test('a crate is looked at again when its program is closed, which may have written the deleted song back', async () => {
  for (const id of [1, 2]) addSong(id, {});
  db.run("INSERT INTO dj_apps (id, slug, name) VALUES (1, 'serato', 'Serato')");
  for (const [id, name] of [
    [1, 'A'],
    [2, 'B'],
  ] as const) {
    const crate = 'INSERT INTO dj_crates (id, djAppId, name, path, sourceFilePath) VALUES (?, 1, ?, ?, ?)';
    db.run(crate, [id, name, name, `/serato/${name}`]);
    db.run('INSERT INTO dj_crate_tracks (crateId, trackId) VALUES (?, 1)', [id]);
  }
  // The user has chosen this song for one of them.
  handOver.addCrates(1, 2, 1);
  // Neither crate lists the song any more, as after a successful change. The edit queued before
  // has to remain, since an open program may write its old crate back.
  db.run('DELETE FROM dj_crate_tracks');
  db.run('UPDATE tracks SET isDeleted = 1 WHERE id = 1');
  const looks = async (programs: WrittenProgram[]) => {
    open = programs;
    handOver.retryAll();
    await handOver.run();
    return finishReplacement.mock.calls.splice(0).length;
  };
  // Four runs in a row: the crate is handled while the program is open, left alone while it stays
  // open, handled once more after it is closed, and then done with. The 1 and not 2 shows that
  // only the chosen crate was queued.
  expect([await looks(['serato']), await looks(['serato']), await looks([]), await looks([])]).toEqual([1, 0, 1, 0]);
});

test('a crate on the drive of a deleted song does not wait for another drive that has one of the same name', async () => {
  for (const id of [1, 2]) addSong(id, {});
  db.run("INSERT INTO dj_apps (id, slug, name) VALUES (1, 'serato', 'Serato')");
  // The library knows the crate by a file on a drive that is away, while the deleted song's own
  // drive is there. That is enough for an attempt.
  db.run("INSERT INTO dj_crates (id, djAppId, name, path, sourceFilePath) VALUES (1, 1, 'A', 'A', '/other drive/A')");
  db.run('INSERT INTO dj_crate_tracks (crateId, trackId) VALUES (1, 1)');
  db.run('UPDATE tracks SET isDeleted = 1 WHERE id = 1');
  handOver.addCrates(1, 2);
  const waiting = () => db.query('SELECT 1 FROM dj_hand_overs').length;
  // It is in the other drive's crate.
  finishReplacement.mockResolvedValueOnce(false);
  await handOver.run();
  // The answer was false and the crate's drive is away, so the edit is kept for later and not
  // dropped.
  expect(waiting()).toBe(1);
  handOver.retryAll();
  await handOver.run();
  // This time the answer is true, which finishes the edit even though the drive of the known crate
  // file is still away.
  expect(waiting()).toBe(0);
});

test('nothing waits for a time that is far away since the clock was set back', async () => {
  addSong(1, { title: 'New' });
  refused = { serato: { 1: new Error('locked') } };
  handOver.addTags(1, ['title']);
  await handOver.run();
  given();
  // No edit rests longer than an hour, so a time this far ahead can only come from a clock that
  // was changed.
  db.run("UPDATE dj_hand_overs SET dueAt = '2099-01-01 00:00:00.000'");
  refused = {};
  // The first run finds nothing due, but notices the impossible time and makes all edits due. The
  // second one hands them on.
  await handOver.run();
  await handOver.run();
  expect(given()).toEqual({ 'serato 1': { title: 'New' } });
});
