/*
 * Tests the wishlist together with its background search and bulk download, using the real stores
 * over a faked main process. The answers given in beforeEach read the variables wishes, accounts,
 * due, sites and download at the time of each call, so a test steers the pools by assigning to
 * them, even halfway through. What the code asked for is read back from main, and recorded
 * outcomes from results. The modules under test are imported only after the globals they may need
 * are stubbed.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import type { PoolSearchVariant } from '../../common/dj-pool-recipes';
import { Refusal } from '../../common/refusal';
import type { DueWishlistItem, WishlistItem, WishlistSearchResult } from '../../common/wishlist';
import { account, answerFrom, pool, variant } from '../dj-pools/testing';
import { scheduled } from './testing';

/**
 * Stands behind the faked localStorage. It is not emptied between tests, so what one test stores
 * is there for the next.
 */
const settings = new Map<string, string>();
vi.stubGlobal('localStorage', {
  // Answers null for a key that was never set, as the real localStorage does.
  getItem: (key: string) => settings.get(key) ?? null,
  setItem: (key: string, value: string) => void settings.set(key, value),
});
// No cloud: every pool is searched as the application knows it.
vi.mock('../config/build-settings', () => ({ API_URL: 'http://127.0.0.1:1', hasHostedCloud: false }));
vi.mock('../accounts/accounts', () => ({ accounts: { idToken: async () => null } }));
/**
 * These are awaited imports because static ones would be hoisted above the stubbed localStorage,
 * and the stores would then be created without it.
 */
const { useDjPoolStore } = await import('../dj-pools/store/dj-pool-store');
const activeRecipe = await import('../dj-pools/search/active-recipe');
const { useDjPoolPreferencesStore } = await import('../dj-pools/dj-pool-preferences-store');
const { picksToDownload, runBulkDownload } = await import('./bulk/bulk-download');
const { runBulkSearch } = await import('./bulk/bulk-search');
const { keepWish } = await import('./kept-wishes');
const { searchDueWishes } = await import('./search/wishlist-search');
const { useWishlistScheduleStore } = await import('./wishlist-schedule-store');
const { useWishlistStore } = await import('./wishlist-store');

const pools = useDjPoolStore.getState;
/**
 * Taken before any test has run, so that beforeEach can put the whole pool store back.
 */
const initial = pools();
/**
 * Odd ids get the genre Deep House and even ids get none, so the routing rule for house can apply
 * to songs 1 and 3 but not to song 2.
 */
const wish = (id: number, title = `Song ${id}`): WishlistItem => ({
  id,
  artist: 'Ada',
  title,
  bpm: null,
  key: null,
  genre: id % 2 ? ['Deep House'] : null,
  label: null,
  sourcePlaylistName: null,
  sourcePlaylistProvider: null,
  sourceRoute: null,
  notes: null,
  createdAt: '2026-01-01T00:00:00.000Z',
});

let wishes: WishlistItem[];
let accounts: ReturnType<typeof account>[];
let due: DueWishlistItem[];
let results: WishlistSearchResult[];
/** What a pool has of a title, or why it does not answer. */
let sites: Record<string, (title: string) => PoolSearchVariant[]>;
/**
 * Called before a download answers. A test lets it throw to make the download fail, or uses it to
 * act while one is under way.
 */
let download: (title: string) => void;
let main: ReturnType<typeof answerFrom>;
/**
 * Two versions of the same song, so that a choice between them has to be made.
 */
const everySong = (title: string) => [variant('Ada', title), variant('Ada', title, 'Dirty', 1)];

beforeEach(() => {
  // The second argument replaces the state instead of merging it, so a bulk job or captcha left by
  // one test does not reach the next.
  useDjPoolStore.setState(initial, true);
  useDjPoolPreferencesStore.setState({ lastSearchedMatchVersion: 0, lastSeenRecipeVersions: {} });
  wishes = [1, 2, 3].map((id) => wish(id));
  accounts = [account('zipdj'), account('djcity')];
  due = [];
  results = [];
  sites = { zipdj: everySong, djcity: everySong };
  download = () => {};
  main = answerFrom({
    'wishlist:getAll': () => wishes,
    'wishlist:remove': (ids) => {
      const { length } = wishes;
      // Assigns a new array, so the list that an earlier wishlist:getAll handed out is not changed
      // behind the store's back.
      wishes = wishes.filter(({ id }) => !ids.includes(id));
      return { removed: length - wishes.length };
    },
    'wishlist:checkLibrary': (items) =>
      items.map(({ id }) => ({ wishlistItemId: id, hasMatch: id < 3, matchCount: 1 })),
    'dj:pools:list-supported': () => ['zipdj', 'djcity'].map(pool),
    'dj:pools:list-subscriptions': () => accounts,
    'dj:pools:get-routing-rules': () => [
      {
        id: 1,
        order: 0,
        condition: { genre: 'house', sourcePoolSlug: 'djcity' },
        destinationPath: '/',
        isEnabled: true,
      },
    ],
    'dj:pools:search-track': ({ slug, title }) => sites[slug]?.(title) ?? [],
    'dj:pools:show-window': () => {},
    'dj:pools:download-variant': ({ title = '' }) => {
      download(title);
      return { filePath: `/music/${title}.mp3`, folderId: 1, trackId: 1 };
    },
    'dj:pools:wishlist:due': () => due,
    'dj:pools:wishlist:mark-due': () => 0,
    'dj:pools:wishlist:schedule-get-all': () => [],
    'dj:pools:wishlist:record-result': (result) => {
      results.push(result);
      return scheduled({ wishlistItemId: result.wishlistItemId });
    },
  });
});

// The faked library has the songs with an id below 3. Song 1 is kept and so is not even asked
// about, which leaves song 2 as the one removal. The second check asks only about song 3, finds no
// match and answers 0.
test('the list loses what the library has, but not what the user keeps there', async () => {
  const { fetchItems, checkLibrary } = useWishlistStore.getState();
  await fetchItems();
  keepWish(1);
  expect(await checkLibrary()).toBe(1);
  await fetchItems();
  expect(await checkLibrary()).toBe(0);
  expect(useWishlistStore.getState().items.map(({ id }) => id)).toEqual([1, 3]);
});

describe('the search in the background', () => {
  const onFound = vi.fn();
  const outcomes = () =>
    results.map(({ wishlistItemId, outcome, foundPoolSlug }) => [wishlistItemId, outcome, foundPoolSlug]);
  // Runs after the outer beforeEach, so it can build the due list from the fresh wishes 1 to 3.
  beforeEach(() => {
    due = wishes.map(({ id, artist, title }) => ({ wishlistItemId: id, artist, title, attemptCount: 0 }));
  });

  // Song 1 is found at zipdj, while djcity only has it by another artist. Song 2 gets an empty
  // answer from both pools. Song 3 fails at both, which must be recorded as transient and not as
  // empty, since no pool has said that it lacks the song.
  test('records for each wish what the pools truly said', async () => {
    sites.djcity = (title) => {
      if (title === 'Song 3') throw new Error('The search did not finish — try again.');
      return title === 'Song 1' ? [variant('Bo', title)] : [];
    };
    sites.zipdj = (title) => {
      if (title === 'Song 1') return everySong(title);
      if (title === 'Song 3') throw new Error('timed out');
      return [];
    };
    await searchDueWishes({ onFound });
    // Only the last record of wish 1 is compared, so an earlier one for the same wish does not
    // fail the test.
    expect(
      outcomes()
        .filter(([id]) => id === 1)
        .at(-1),
    ).toEqual([1, 'found', 'zipdj']);
    expect(outcomes().filter(([id]) => id !== 1)).toEqual([
      [2, 'empty', undefined],
      [3, 'transient', undefined],
    ]);
    expect(onFound.mock.calls).toMatchObject([[{ title: 'Song 1', poolDisplayName: 'ZIPDJ', partial: false }]]);
    expect(useWishlistScheduleStore.getState().foundUnseen).toHaveProperty('1');
  });

  test('leaves alone the pool whose site the user looks at, and one that has signed them out meanwhile', async () => {
    // Puts the djcity site in view, after which only zipdj may be asked.
    pools().onPoolViewBoundsChanged({ slug: 'djcity', panelBounds: { x: 0, y: 0, width: 380, height: 900 } });
    await searchDueWishes({ onFound });
    expect(
      new Set(main.askedFor('dj:pools:search-track').map((request) => (request as { slug: string }).slug)),
    ).toEqual(new Set(['zipdj']));
    expect(main.askedFor('dj:pools:wishlist:mark-due')).toHaveLength(1);
    results = [];
    // A refusal because the pool's site is on show says nothing about the song, so no result may
    // be recorded for it.
    sites.zipdj = () => {
      throw new Refusal('pool-shown', { pool: 'ZIPDJ' });
    };
    await searchDueWishes({ onFound });
    expect(results).toEqual([]);
    // An account without a last login stands for one that is signed out; its wishes get no result
    // either.
    accounts = [account('zipdj', { lastLoginAt: null })];
    await searchDueWishes({ onFound });
    expect(results).toEqual([]);
  });

  test('leaves out the pools that nobody can search yet, and says which they are', async () => {
    const find = vi.spyOn(activeRecipe, 'findActiveRecipe').mockResolvedValue({ noRecipe: true });
    await searchDueWishes({ onFound });
    expect(main.askedFor('dj:pools:search-track')).toEqual([]);
    expect(useWishlistScheduleStore.getState().unknownPools).toEqual(['zipdj', 'djcity']);
    // With the real lookup back, the next search must clear the list of unknown pools and not only
    // add to it.
    find.mockRestore();
    await searchDueWishes({ onFound });
    expect(useWishlistScheduleStore.getState().unknownPools).toEqual([]);
  });

  // All 40 due wishes would meet the same captcha. The limit of 10 leaves room for searches
  // already begun, but proves that the rest are not sent.
  test('bothers no pool with every wish that wants to know whether a person is there', async () => {
    due = Array.from({ length: 40 }, (_, id) => ({
      wishlistItemId: id,
      artist: 'Ada',
      title: 'Song',
      attemptCount: 0,
    }));
    accounts = [account('zipdj')];
    sites.zipdj = () => {
      // The captcha is reported before the search is refused, so the store knows of it by the time
      // the failure is handled.
      pools().onCaptchaDetected({ slug: 'zipdj', detectedAt: '', reason: 'cloudflare' });
      throw new Refusal('search-unfinished');
    };
    await searchDueWishes({ onFound });
    expect(main.askedFor('dj:pools:search-track').length).toBeLessThan(10);
  });
});

describe('a bulk download', () => {
  // Runs the search to its end with a signal that is never aborted, then reads the job from the
  // store, because the downloads start from what is kept there.
  const open = async () => {
    const signal = new AbortController();
    await runBulkSearch(wishes, signal.signal);
    return pools().wishlistBulkJob;
  };

  // Song 1 is in both pools, and the rule for house picks djcity. Song 2 is in neither. Song 3
  // falls to zipdj because djcity fails. Song 4 exists only by another artist, so it counts as
  // matched but gets no pick.
  test('proposes a version of each song, from the pool that the rules name', async () => {
    wishes.push(wish(4));
    sites.zipdj = (title) => {
      if (title === 'Song 4') return [variant('Bo', title)];
      return title === 'Song 2' ? [] : everySong(title);
    };
    sites.djcity = (title) => {
      if (title === 'Song 2' || title === 'Song 4') return [];
      if (title === 'Song 3') throw new Error('timed out');
      return everySong(title);
    };
    const { status, searchedCount, perTrack } = await open();
    expect([status, searchedCount]).toEqual(['awaiting-variant-selection', 4]);
    expect(Object.values(perTrack).map(({ searchStatus, pick }) => [searchStatus, pick?.poolSlug])).toEqual([
      ['matched', 'djcity'],
      ['no-matches', undefined],
      ['matched', 'zipdj'],
      // Another artist's song of that name is for the user to choose.
      ['matched', undefined],
    ]);
  });

  test('waits for the user when a pool wants to know whether a person is there, and goes on', async () => {
    accounts = [account('zipdj')];
    sites.zipdj = () => {
      pools().onCaptchaDetected({ slug: 'zipdj', detectedAt: '', reason: 'cloudflare' });
      throw new Refusal('search-unfinished');
    };
    // Not awaited yet: the search stays open until the captcha is dismissed, and awaiting it here
    // would never end.
    const isOver = open();
    await expect.poll(() => main.askedFor('dj:pools:show-window')).toEqual([{ slug: 'zipdj' }]);
    // The site has to answer again before the captcha is dismissed, or the search that goes on
    // would run into the next one.
    sites.zipdj = everySong;
    pools().dismissCaptcha('zipdj');
    const { perTrack } = await isOver;
    expect(Object.values(perTrack).map(({ searchStatus }) => searchStatus)).toEqual(Array(3).fill('matched'));
  });

  // With both pools failing, the song must carry the error and its reason, not the status
  // no-matches.
  test('does not say that nothing was found when no pool has answered', async () => {
    const fail = () => {
      throw new Error('timed out');
    };
    sites = { zipdj: fail, djcity: fail };
    expect((await open()).perTrack[1]).toMatchObject({ searchStatus: 'error', failure: { error: 'timed out' } });
  });

  test('goes on after a song that failed, counts only what has arrived, and fetches nothing twice', async () => {
    await open();
    download = (title) => {
      if (title === 'Song 2') throw new Error('Download stalled');
    };
    const signal = new AbortController().signal;
    // Song 2 fails, so of 3 picks 2 are done. The job's downloadedCount still reaches 3, as it
    // takes in the failed song.
    expect(await runBulkDownload(picksToDownload(wishes), signal)).toEqual({ picked: 3, done: 2, failed: 1 });
    expect(pools().wishlistBulkJob).toMatchObject({ status: 'done', downloadedCount: 3 });
    expect(main.asked.find(([name]) => name === 'dj:pools:download-variant')?.[1]).toMatchObject({
      artist: 'Ada',
      variant: { artist: 'Ada', variantLabel: 'Clean' },
    });

    await open();
    // After a new search songs 1 and 3 are not offered again, since those versions have arrived;
    // song 2 still is. Picking the Dirty version of song 1 brings that song back, so it is the
    // version that counts and not the song.
    expect(picksToDownload(wishes).map(({ item }) => item.id)).toEqual([2]);
    pools().setBulkTrackVariantPick(1, { poolSlug: 'zipdj', variant: variant('Ada', 'Song 1', 'Dirty', 1) });
    expect(picksToDownload(wishes).map(({ item }) => item.id)).toEqual([1, 2]);
  });

  test('stops after the songs that are on their way', async () => {
    await open();
    const stopper = new AbortController();
    // Aborts from within the first download, when others may already be on their way. How many
    // finish is left open: fewer than 3 are done, and the remaining ones must still be idle, not
    // failed.
    download = () => stopper.abort();
    const { done } = await runBulkDownload(picksToDownload(wishes), stopper.signal);
    const { perTrack } = pools().wishlistBulkJob;
    expect(done).toBeLessThan(3);
    expect(Object.values(perTrack).filter(({ downloadStatus }) => downloadStatus === 'idle')).toHaveLength(3 - done);
  });
});
