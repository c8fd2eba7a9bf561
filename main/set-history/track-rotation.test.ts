/*
 * Checks how plays over time decide a track's rotation status, its familiarity and whether it
 * counts as forgotten. The tests share one database and one frozen clock; plays and tracks are
 * deleted before each test. Each test writes plays a given number of days before that clock, has
 * the sets cut, and then asks through the same channels that the window uses.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { openTestHistory, type TestHistory } from './testing';

const NOW = new Date('2025-07-01T12:00Z');

let history: TestHistory;
beforeAll(async () => {
  // Only Date is frozen; timers stay real, so the worker and promises go on as usual. It happens
  // before the history is opened, so setup sees the same time.
  vi.useFakeTimers({ toFake: ['Date'], now: NOW });
  history = await openTestHistory();
});
beforeEach(() => {
  history.db.run('DELETE FROM dj_play_history');
  history.db.run('DELETE FROM tracks');
});
afterAll(async () => {
  vi.useRealTimers();
  await history.close();
});

/**
 * Counts on through all tests and is never reset, so no two plays share a session.
 */
let lastSession = 0;
/** Plays in sets of their own, so many days ago. */
function addPlays(track: number, daysAgo: number, count: number, seconds = 21): void {
  for (let play = 0; play < count; play += 1) {
    lastSession += 1;
    history.addPlays('virtualdj', lastSession, [
      { track, at: new Date(NOW.getTime() - daysAgo * 86_400_000), seconds },
    ]);
  }
}

async function statusOf(trackId: number): Promise<string> {
  // Needed after plays were added and before asking, as new plays have no set yet.
  history.cutSets();
  return (await history.ask('set-history:track-detail', { trackId })).rotationStatus;
}

// Changes of exactly 20 percent already count: 6 against 5 is rising, 4 against 5 declining. Below
// five plays in both periods together there is no trend, so 3 and 1 stay in_rotation although they
// tripled, and 0 and 4 give none.
test.each([
  [6, 5, 'rising'],
  [5, 5, 'in_rotation'],
  [4, 5, 'declining'],
  [0, 5, 'declining'],
  [5, 0, 'rising'],
  [3, 1, 'in_rotation'],
  [0, 4, 'none'],
  [0, 0, 'none'],
])('%i plays in the last 90 days and %i in those before: %s', async (current, prior, status) => {
  history.addTrack(1, { title: 'Alba' });
  addPlays(1, 10, current);
  addPlays(1, 100, prior);
  // Nine plays of exactly 20 seconds lie on the limit and must not count; if they did, the case of
  // 0 and 0 would not be none.
  addPlays(1, 10, 9, 20);
  expect(await statusOf(1)).toBe(status);
});

test('a track is retired when it was played more than five times and not for half a year', async () => {
  // The limits are more than 5 plays and 183 days. Track 2 fails on the plays and track 3 on the
  // days; at 182 days it is also outside both 90-day periods, so it has no status.
  for (const [track, plays, daysAgo, status] of [
    [1, 6, 184, 'retired'],
    [2, 5, 184, 'none'],
    [3, 6, 182, 'none'],
  ] as const) {
    history.addTrack(track, { title: 'Alba' });
    addPlays(track, daysAgo, plays);
    expect(await statusOf(track)).toBe(status);
  }
});

test('a play that was logged with a wrong clock makes no other track unfamiliar', async () => {
  // Minus 4000 days puts the play of track 2 about eleven years into the future.
  for (const [track, daysAgo] of Object.entries({ 1: 0, 2: -4000 })) {
    history.addTrack(Number(track), { title: track });
    addPlays(Number(track), daysAgo, 1);
  }
  history.cutSets();
  expect((await history.ask('set-history:track-detail', { trackId: 1 })).familiarity.score).toBe(100);
});

test('familiar tracks are forgotten after two months, others when they are retired', async () => {
  // Played as often as any, so its age alone tells.
  for (const [track, daysAgo] of Object.entries({ 1: 59, 2: 61, 3: 100, 4: 181, 5: 184 })) {
    // Keys of an object are texts, so the id is turned back into a number, while the title may
    // stay a text.
    history.addTrack(Number(track), { title: track });
    addPlays(Number(track), daysAgo, 10);
  }
  history.addTrack(6, { title: 'Played too seldom to be familiar' });
  addPlays(6, 100, 6);
  history.cutSets();
  const forgotten = async (page = {}) => {
    const { rows, hasMore } = await history.ask('set-history:forgotten-tracks', page);
    return [rows.map(({ trackId, rotationStatus }) => `${trackId} ${rotationStatus}`), hasMore];
  };
  // Track 1 was played too recently. Track 4, at 181 days, is in the gap: too old for the familiar
  // ones, not yet retired.
  expect(await forgotten()).toEqual([['2 in_rotation', '3 in_rotation', '5 retired'], false]);
  // The second of three rows, with track 5 still to come, so hasMore is true.
  expect(await forgotten({ limit: 1, offset: 1 })).toEqual([['3 in_rotation'], true]);

  const say = (trackId: number, patch: object) => history.ask('set-history:forgotten-update', { trackId, patch });
  // Half a day after the frozen clock, so track 2 is hidden; the snooze of track 3 is already over
  // and hides nothing.
  await say(2, { snoozedUntil: new Date('2025-07-02T00:00Z') });
  await say(3, { snoozedUntil: '2025-06-30T00:00:00.000Z' });
  await say(5, { dismissed: true });
  // An empty patch must not undo the dismissal.
  await say(5, {});
  expect(await forgotten()).toEqual([['3 in_rotation'], false]);
  const { rows } = await history.ask('set-history:forgotten-tracks', {});
  // The moment was sent as text and comes back as a Date.
  expect(rows[0]?.snoozedUntil).toEqual(new Date('2025-06-30T00:00Z'));
  await say(2, { snoozedUntil: null });
  await say(5, { dismissed: false });
  // Lifting the snooze and the dismissal brings both tracks back.
  expect((await forgotten())[0]).toHaveLength(3);
});
