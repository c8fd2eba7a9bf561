/*
 * Tests the joined store through its public methods, with a faked main process behind them. Each
 * test begins from the state that the store had when this file was loaded, and global stubs are
 * taken away afterwards. The cases cover routing rules that must survive a failed read, the
 * counter that makes searches run again after a sign-in, and what a new bulk job keeps of the one
 * before.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { NewRoutingRule, RoutingRule } from '../../../common/dj-pools';
import { account, answerFrom } from '../testing';
import { useDjPoolStore } from './dj-pool-store';

const store = useDjPoolStore.getState;
const initial = store();
// `true` replaces the state instead of merging it, so keys that a test added go too. The methods
// come back because `initial` holds them as well.
beforeEach(() => useDjPoolStore.setState(initial, true));
afterEach(() => vi.unstubAllGlobals());

describe('the download rules', () => {
  const rule = (id: number, condition: RoutingRule['condition'], isEnabled = true): RoutingRule => ({
    id,
    order: id,
    condition,
    destinationPath: `/music/${id}`,
    isEnabled,
  });
  let stored: NewRoutingRule[];
  let isReadable: boolean;
  // The handlers read `stored` and `isReadable` when they are called, so a test can change either
  // one midway without stubbing again.
  const openRules = (...rules: RoutingRule[]) => {
    stored = rules;
    isReadable = true;
    answerFrom({
      'dj:pools:get-routing-rules': () => {
        if (!isReadable) throw new Error('database disk image is malformed');
        return stored as RoutingRule[];
      },
      'dj:pools:set-routing-rules': ({ rules: next }) => {
        stored = next;
        return next as RoutingRule[];
      },
    });
  };

  test('none is lost by a click while they cannot be read', async () => {
    openRules(rule(1, { genre: 'Soca' }), rule(2, { sourcePoolSlug: 'zipdj' }));
    isReadable = false;
    // The failed load leaves `hasLoadedRoutingRules` false, so each of these three calls tries to
    // read again and stops before anything is saved.
    await expect(store().setPoolDestination('djcity', '/new')).rejects.toThrow('malformed');
    await expect(store().clearPoolDestination('zipdj')).rejects.toThrow('malformed');
    await expect(store().saveRoutingRules([])).rejects.toThrow('malformed');
    isReadable = true;
    // Now the read succeeds and finds two rules that the empty list was made without, so the save
    // is refused.
    await expect(store().saveRoutingRules([])).rejects.toThrow('stored rules');
    expect(stored).toHaveLength(2);
  });

  test("a pool's folder changes its own rule in place, and comes last when it is new", async () => {
    const [genre, own, narrow] = [
      rule(1, { genre: 'Soca' }),
      rule(2, { sourcePoolSlug: 'zipdj' }, false),
      rule(3, { sourcePoolSlug: 'zipdj', genre: 'House' }),
    ];
    openRules(genre, own, narrow);
    await store().setPoolDestination('zipdj', '/zip');
    // The pool's own rule stays at index 1 and is switched on again. The third rule names the same
    // pool but also a genre, so it does not count as the pool's own and is left alone.
    expect(stored).toMatchObject([genre, { destinationPath: '/zip', isEnabled: true }, narrow]);
    await store().setPoolDestination('djcity', '/city');
    expect(stored.at(-1)).toMatchObject({ condition: { sourcePoolSlug: 'djcity' }, destinationPath: '/city' });
    await store().clearPoolDestination('zipdj');
    expect(stored.map(({ destinationPath }) => destinationPath)).toEqual(['/music/1', '/music/3', '/city']);
  });
});

test('a sign-in that the user made on the site itself has the searches done again', async () => {
  let accounts = [account('zipdj', { lastLoginAt: null })];
  answerFrom({ 'dj:pools:list-subscriptions': () => accounts });
  await store().loadSubscriptions();
  expect(store().poolConnectivityEpoch).toBe(0);
  // Without a change, `account` has a login time, so the pool goes from signed out to signed in.
  accounts = [account('zipdj')];
  // The first load may have read too early, so the second one is not the same.
  await Promise.all([store().loadSubscriptions(), store().loadSubscriptions()]);
  // Two loads at once see the same sign-in, yet the epoch rises by 1 and not by 2.
  expect([store().poolConnectivityEpoch, store().subscriptions]).toEqual([1, accounts]);
});

test('a bulk job goes on with what an earlier one has picked or downloaded', () => {
  const { startBulkJob, setBulkTrackSearchStatus, setBulkTrackVariantPick, setBulkTrackDownloadStatus } = store();
  const pick = { poolSlug: 'zipdj', variant: { id: 'zipdj:0:0' } } as Parameters<typeof setBulkTrackVariantPick>[1];
  startBulkJob([1, 2, 3]);
  for (const id of [1, 2, 3]) setBulkTrackSearchStatus(id, 'matched');
  setBulkTrackVariantPick(1, pick);
  setBulkTrackDownloadStatus(1, 'done');
  setBulkTrackVariantPick(2, pick);
  // Track 1 keeps its pick and its download, and so makes up both counts. Track 2 is not in the
  // new job and goes despite its pick. Track 3 was matched but has no pick, so it is pending again
  // like the new track 4.
  startBulkJob([1, 3, 4]);
  const { perTrack, searchedCount, downloadedCount } = store().wishlistBulkJob;
  expect([searchedCount, downloadedCount, Object.keys(perTrack)]).toEqual([1, 1, ['1', '3', '4']]);
  expect(perTrack[3]).toMatchObject({ searchStatus: 'pending', pick: null });
});
