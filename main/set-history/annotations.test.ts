/*
 * Exercises the notes on sets through the window's requests, along with the lists and statistics
 * that depend on them. One history is filled before the tests: the same five plays for two
 * programs, cut into one set each. The tests share it and run in order, so a change that a later
 * test would notice is taken back, such as the overridden kind. Venues and event types are checked
 * for naming, renaming and deletion, sets for their kind, time window and session.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { setAuthenticated } from '../shell/requests';
import { ALL_GIGS, openTestHistory, type TestHistory } from './testing';

let history: TestHistory;
beforeAll(async () => {
  history = await openTestHistory();
  const start = Date.parse('2025-03-07T20:00Z');
  // Five plays of five minutes, back to back, at 20:05, 20:10, 20:15, 20:20 and 20:25 UTC. Without
  // a pause between them they form a single set.
  const plays = [1, 2, 3, 4, 5].map((number) => ({
    track: number,
    at: new Date(start + number * 300_000),
    seconds: 300,
  }));
  for (const { track } of plays) history.addTrack(track, {});
  history.addPlays('serato', 7, plays);
  history.addPlays('virtualdj', 8, plays);
  history.cutSets();
});
afterAll(() => history.close());

/**
 * Program 1 (Serato), session 7, first set of that session.
 */
const SET = '1:7:1';
/**
 * Asks for all three kinds, so a set that is not in the result is gone and not merely filtered
 * out. Without ids, the default choice of programs applies.
 */
const kindsOf = async (...djAppIds: number[]) => {
  const window = { ...ALL_GIGS, kinds: ['gig' as const, 'prep' as const, 'unknown' as const], djAppIds };
  const sets = await history.ask('set-history:list-sessions', window);
  return sets.map(({ setId, sessionKind }) => `${setId} ${sessionKind}`);
};

test('a venue is known by its name, whatever its letter case, and its sets outlive it', async () => {
  const created = await history.ask('set-history:venues:find-or-create', ' Kesselhaus ');
  expect(created).toEqual({ id: 1, name: 'Kesselhaus', city: null, notes: null, color: null, timezone: null });
  await history.ask('set-history:venues:update', { id: 1, patch: { city: 'Berlin', notes: 'Bring earplugs' } });
  // A null clears a field, while a field that is left out stays: the city must survive this patch.
  await history.ask('set-history:venues:update', { id: 1, patch: { notes: null } });
  expect(await history.ask('set-history:venues:find-or-create', 'KESSELHAUS')).toEqual({ ...created, city: 'Berlin' });

  for (const blank of ['', '  ']) {
    await expect(history.ask('set-history:venues:find-or-create', blank)).rejects.toThrow('Venue name cannot be empty');
    const renaming = history.ask('set-history:venues:update', { id: 1, patch: { name: blank } });
    await expect(renaming).rejects.toThrow('Venue name cannot be empty');
  }

  const { id } = await history.ask('set-history:venues:find-or-create', 'Barn');
  // The name differs from the stored one in letter case only and still counts as taken.
  const renaming = history.ask('set-history:venues:update', { id, patch: { name: 'kesselhaus' } });
  await expect(renaming).rejects.toThrow(/^There is already another venue named "kesselhaus"$/);
  await history.ask('set-history:venues:delete', id);

  // Deleting the venue must empty the link in the notes but keep the rest of them, here the custom
  // name.
  await history.ask('set-history:set-metadata:set', { setId: SET, patch: { venueId: 1, customName: 'Opening' } });
  await history.ask('set-history:venues:delete', 1);
  expect(await history.ask('set-history:venues:list')).toEqual([]);
  const [set] = await history.ask('set-history:list-sessions', { ...ALL_GIGS, djAppIds: [1] });
  expect(set).toMatchObject({ customName: 'Opening', venueId: null, venueName: null });
});

test('event types begin with the built-in ones, each of which can be renamed and deleted', async () => {
  const listed = async () => (await history.ask('set-history:event-types:list')).map(({ name }) => name);
  // Built-in types come first and by name, so the first three are Bar, Club and Festival.
  const [bar, , festival] = await history.ask('set-history:event-types:list');
  expect(bar).toEqual({ id: expect.any(Number), name: 'Bar', isDefault: true });
  expect(await history.ask('set-history:event-types:find-or-create', 'apéro')).toMatchObject({ isDefault: false });
  await history.ask('set-history:event-types:update', { id: bar?.id ?? 0, name: ' Pub ' });
  await history.ask('set-history:event-types:delete', festival?.id ?? 0);
  // Pub stands among the built-in types and not after them, so a renamed type keeps its isDefault.
  // The DJ's own type comes last.
  expect(await listed()).toEqual(['Club', 'House Party', 'Practice', 'Pub', 'Radio', 'Stream', 'Wedding', 'apéro']);
  const blank = history.ask('set-history:event-types:update', { id: bar?.id ?? 0, name: ' ' });
  await expect(blank).rejects.toThrow('Event type name cannot be empty');
});

test('the user has the last word on the kind of a set, in all lists at once', async () => {
  expect(await kindsOf()).toEqual([`${SET} gig`]);
  expect(await history.ask('set-history:set-metadata:get', '1:99:1')).toBeNull();
  const change = (kindOverride: 'prep' | 'not_a_set' | null) =>
    history.ask('set-history:set-metadata:set', { setId: SET, patch: { kindOverride } });

  // The override does not touch autoKind, which is what a later null falls back to.
  expect(await change('prep')).toMatchObject({ setId: SET, kindOverride: 'prep', autoKind: 'gig' });
  expect(await kindsOf()).toEqual([`${SET} prep`]);
  // This takes the set out of the list altogether, although every kind is asked for.
  await change('not_a_set');
  expect(await kindsOf()).toEqual([]);
  await change(null);
  expect(await kindsOf()).toEqual([`${SET} gig`]);
  // The cast gets a wrong kind past the type checker; the refusal must leave the notes as they
  // were, which the last line checks.
  await expect(change('party' as 'prep')).rejects.toThrow('No set is of the kind "party"');
  expect(await history.ask('set-history:set-metadata:get', SET)).toMatchObject({ kindOverride: null });
});

test('only Serato counts until the user chooses programs', async () => {
  expect(await history.ask('set-history:list-dj-apps')).toEqual([{ id: 1, slug: 'serato', name: 'The serato' }]);
  expect(await kindsOf(2)).toEqual(['2:8:1 gig']);
  expect(await kindsOf(1, 2)).toEqual([`${SET} gig`, '2:8:1 gig']);
});

test('a window begins with its first moment and ends before its last', async () => {
  const countedFrom = async (start: string, end: string) => {
    const window = { start, end, kinds: ['gig' as const] };
    return (await history.ask('set-history:headline-stats', window)).totalPlays;
  };
  // Counts 20:05 to 20:20; the play at 20:25 falls on the end and is left out.
  expect(await countedFrom('2025-03-07T20:05:00.000Z', '2025-03-07T20:25:00.000Z')).toBe(4);
  // One millisecond later, the play at 20:05 drops out and the one at 20:25 comes in, so the count
  // is four again.
  expect(await countedFrom('2025-03-07T20:05:00.001Z', '2025-03-07T20:25:00.001Z')).toBe(4);
  // An empty list of kinds means no kinds, not all of them.
  expect(await history.ask('set-history:range-breakdowns', { ...ALL_GIGS, kinds: [] })).toEqual({
    bpm: [],
    genre: [],
    energy: [],
    era: [],
  });
});

test('without a deck, every play counts as played', async () => {
  const { metrics } = await history.ask('set-history:session-detail', '2:8:1');
  expect(metrics).toMatchObject({ longestPlaySec: 300, shortestPlaySec: 300 });
});

test('a set is shown with its own session of the program, not with one of the same number', async () => {
  // Replaces the row of session 7 on each call, then reads the end of the session shown with the
  // set. Null means a session without an end, undefined that no session was matched.
  const spanOf = async (startedAt: string, endedAt: string | null) => {
    const session = 'INSERT OR REPLACE INTO dj_sessions (djAppId, sessionId, startedAt, endedAt) VALUES (1, 7, ?, ?)';
    history.db.run(session, [startedAt, endedAt]);
    return (await history.ask('set-history:session-detail', SET)).sessionWindow?.endedAt;
  };
  expect(await spanOf('2025-03-07T19:00:00.000Z', null)).toBeNull();
  // A session may last for days: the set of 7 March lies within it.
  expect(await spanOf('2025-03-07T19:00:00.000Z', '2025-03-11T19:00:00.000Z')).toEqual(new Date('2025-03-11T19:00Z'));
  // This session ended before the set began, and the next one starts a day after it, so neither is
  // the set's own.
  expect(await spanOf('2025-03-06T19:00:00.000Z', '2025-03-07T02:00:00.000Z')).toBeUndefined();
  expect(await spanOf('2025-03-08T19:00:00.000Z', null)).toBeUndefined();
});

test('failures say what failed', async () => {
  // The date cannot be read, and the message names the request that failed without the cause.
  const unreadable = history.ask('set-history:list-sessions', { ...ALL_GIGS, end: 'soon' });
  await expect(unreadable).rejects.toThrow(/^Failed to list set-history sessions$/);
  await expect(history.ask('set-history:session-detail', '1:99:1')).rejects.toThrow('Failed to get session detail');
  setAuthenticated(false);
  await expect(history.ask('set-history:list-sessions', ALL_GIGS)).rejects.toThrow('Not authenticated');
  // The switch is not tied to this history, so it is turned back on.
  setAuthenticated(true);
});
