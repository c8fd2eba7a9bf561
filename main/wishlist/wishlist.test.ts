/*
 * Runs the wishlist through its request handlers, as the window would, on a test database with the
 * real repositories. The handlers are set up once and shared, so the library check keeps its cache
 * between calls, while the items of the wishlist are deleted before each test. The first group
 * covers the list and the match with the library, the second the schedule, with a clock that is
 * moved by hand.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { WishlistOutcome } from '../../common/wishlist';
import { installTestShell, type TestShell } from '../../platform/testing';
import { openTestDatabase } from '../database/testing';
import { TrackRepository } from '../library/tracks/track-repository';
import { setAuthenticated } from '../shell/requests';
import { WishlistLibraryCheck } from './library-check';
import { DjPoolWishlistSearchRepository } from './search-schedule';
import { setupWishlistHandlers } from './wishlist-handlers';
import { WishlistRepository } from './wishlist-repository';

let shell: TestShell;
let db: ReturnType<typeof openTestDatabase>;
/**
 * Stands in for the database worker: it queries the test database directly, and as a mock it lets
 * a test count the queries.
 */
const runner = { query: vi.fn(async (sql: string, params?: never[]) => db.query(sql, params)) };

beforeAll(() => {
  shell = installTestShell();
  db = openTestDatabase();
  setAuthenticated(true);
  setupWishlistHandlers({
    wishlist: new WishlistRepository(),
    schedule: new DjPoolWishlistSearchRepository(),
    libraryCheck: new WishlistLibraryCheck(runner as never),
  });
});
beforeEach(() => {
  db.handle.exec('DELETE FROM wishlist_items');
});
afterAll(() => {
  // Needed here as well, in case a test fails before it gives the real clock back.
  vi.useRealTimers();
  db.close();
});

const add = (...titles: string[]) =>
  shell.invoke(
    'wishlist:add',
    titles.map((title) => ({ artist: 'Band', title, genre: ['House'] })),
  );

describe('the wishlist', () => {
  it('takes a long list, and each track once', async () => {
    const titles = Array.from({ length: 4000 }, (_, index) => `Song ${index}`);
    // With groups of 500, the last title is alone in a ninth transaction, far from the "Song 7" of
    // the first. It is skipped all the same, since the table itself refuses it, whatever its
    // capitals.
    expect(await add(...titles, 'SONG 7')).toEqual({ added: 4000, skipped: 1 });
    expect(await add('song 1', 'New')).toEqual({ added: 1, skipped: 1 });
    const [newest] = await shell.invoke('wishlist:getAll');
    expect(newest).toMatchObject({ title: 'New', genre: ['House'], notes: null });
    expect(await shell.invoke('wishlist:updateNotes', newest?.id ?? 0, 'For Saturday')).toBe(true);
    expect(await shell.invoke('wishlist:updateNotes', -1, '')).toBe(false);
    const all = await shell.invoke('wishlist:getAll');
    expect(all[0]?.notes).toBe('For Saturday');
    expect(
      await shell.invoke(
        'wishlist:remove',
        all.slice(1).map(({ id }) => id),
      ),
    ).toEqual({ removed: 4000 });
    expect(await shell.invoke('wishlist:getCount')).toBe(1);
    // Cut off in the middle, this is no valid JSON. The item must still be listed, with null for
    // its genre.
    db.run("UPDATE wishlist_items SET genre = '[\"Hou'");
    expect(await shell.invoke('wishlist:getAll')).toMatchObject([{ title: 'New', genre: null, notes: 'For Saturday' }]);
  });

  it('counts as owned only the song itself, with its file', async () => {
    const tracks = new TrackRepository();
    db.handle.exec("INSERT INTO folders (id, path) VALUES (1, '/music')");
    const own = (title: string) => {
      const id = tracks.addTrack(`/music/${title}.mp3`, 1)?.id ?? 0;
      tracks.updateTrackTags(id, { title, artist: ['Drake'] } as never);
      return id;
    };
    own('One Dance');
    const gone = own('Passionfruit');
    await tracks.updateTracksMissingBulk([gone], true);
    own('Controlla (Clean)');
    const titles = ['One', 'Passionfruit', 'Controlla', 'One Dance (Remix)'];
    // The id of a wish is its place in the list, so the ids expected below can be read as places.
    // The third title and the remix at place 3 are the ones that the library fulfils at first.
    const wishes = titles.map((title, id) => ({ id, artist: id === 3 ? 'Wizkid & Drake' : 'Drake', title }));
    // None of the wishes added from here on may match: another artist, names of punctuation only,
    // a remix by name that the library lacks, and titles that differ from an owned one by a letter
    // or two.
    wishes.push({ id: 4, artist: 'Adele', title: 'One Dance' }, { id: 5, artist: '!!!', title: '"?"' });
    wishes.push({ id: 6, artist: 'Drake', title: 'One Dance (Tideline Remix)' });
    wishes.push({ id: 7, artist: 'Drake', title: 'One Dances' }, { id: 8, artist: 'Drake', title: 'Controll' });
    const check = async () =>
      (await shell.invoke('wishlist:checkLibrary', wishes))
        .filter(({ hasMatch }) => hasMatch)
        .map((found) => found.wishlistItemId);
    expect(await check()).toEqual([2, 3]);

    runner.query.mockClear();
    expect(await check()).toEqual([2, 3]);
    // The one query is that for the state of the library. As it is unchanged, all counts come from
    // the cache.
    expect(runner.query).toHaveBeenCalledOnce();
    // The file is back, which changes the state and empties the cache. Without that, wish 1 would
    // keep its old count of 0.
    await tracks.updateTracksMissingBulk([gone], false);
    expect(await check()).toEqual([1, 2, 3]);
    own('One');
    expect(await check()).toEqual([0, 1, 2, 3]);
  });
});

describe('the schedule of the searches', () => {
  const due = async () => (await shell.invoke('dj:pools:wishlist:due')).map(({ title }) => title);
  const idOf = async (title: string) =>
    (await shell.invoke('wishlist:getAll')).find((item) => item.title === title)?.id ?? 0;
  const record = async (title: string, outcome: WishlistOutcome, details = {}) =>
    shell.invoke('dj:pools:wishlist:record-result', { wishlistItemId: await idOf(title), outcome, ...details });

  it('lets an item rest ever longer, and gives it up', async () => {
    // Only Date is faked. Real timers go on, so work that waits for one between two groups still
    // finishes.
    vi.useFakeTimers({ now: new Date('2030-01-01T00:00:00Z'), toFake: ['Date'] });
    await add('Rare');
    expect(await due()).toEqual(['Rare']);
    // The rests of EMPTY_RETRY_DAYS in their order. The clock is then set to the exact moment,
    // which already counts as due.
    for (const days of [1, 2, 4, 8, 16, 30]) {
      const { nextDueAt } = await record('Rare', 'empty');
      expect(Date.parse(nextDueAt) - Date.now()).toBe(days * 86_400_000);
      expect(await due()).toEqual([]);
      vi.setSystemTime(new Date(nextDueAt));
      expect(await due()).toEqual(['Rare']);
    }
    // Six searches have used up the rests. The seventh finds none at index 6, so the item is given
    // up.
    expect(await record('Rare', 'empty')).toMatchObject({ status: 'exhausted', attemptCount: 7 });
    vi.setSystemTime(new Date('2040-01-01T00:00:00Z'));
    expect(await due()).toEqual([]);
    expect(await shell.invoke('dj:pools:wishlist:mark-due', {})).toBe(1);
    expect(await due()).toEqual(['Rare']);
    // Recorded in 2040, this sets the next search to 2 January 2040. Seen from 2031 that is more
    // than the longest rest of 30 days ahead, so the item counts as due instead of waiting nine
    // years.
    await record('Rare', 'empty');
    vi.setSystemTime(new Date('2031-01-01T00:00:00Z'));
    expect(await due()).toEqual(['Rare']);
    vi.useRealTimers();
  });

  it('ends with a find, which a later failure does not undo', async () => {
    await add('Hit', 'Gone');
    // Called for its reconcile, which gives both items a row in the schedule before one of them is
    // removed.
    await due();
    expect(await record('Hit', 'partial', { foundPoolSlug: 'zipdj' })).toMatchObject({
      status: 'found',
      foundPoolSlug: 'zipdj',
    });
    // A transient outcome changes neither the status nor the pool that was found, and it does not
    // count as an attempt. Only the time, the outcome and the error are new.
    const failed = await record('Hit', 'transient', { errorMessage: 'Busy' });
    expect(failed).toMatchObject({ status: 'found', foundPoolSlug: 'zipdj', lastError: 'Busy', attemptCount: 0 });
    await shell.invoke('wishlist:remove', [await idOf('Gone')]);
    // Hit is found and thus no longer active, and the row of Gone does not outlast the reconcile
    // in this request. One row is left.
    expect(await due()).toEqual([]);
    expect(await shell.invoke('dj:pools:wishlist:schedule-get-all')).toHaveLength(1);
  });
});
