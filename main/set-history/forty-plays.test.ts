/*
 * Puts a small play log into a test history, cuts it into sets and checks the answers of the
 * set-history requests against figures that can be counted by hand. The tests read one shared
 * history that is filled once before them, so a play added or moved there shifts the expected
 * numbers of many tests. Four sets carry the main figures, and the plays around them mostly check
 * what has to be left out. The clock stands still at NOW, because rotation and familiarity look
 * back from today.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { ALL_GIGS, openTestHistory, type TestHistory } from './testing';

/**
 * A log of forty plays, small enough to work out every figure by hand. A digit is a track, "x" a file that the library
 * does not have. Each play lasts five minutes, those with "!" twenty seconds, and the next one is on the other deck. A
 * song with "~" was left on its deck for the night.
 */
const SETS = {
  /** Since then track 7 was never played again. */
  old: { id: '1:10:1', start: '2023-05-05T20:00Z', plays: '71727374771' },
  /** Over midnight and the end of a year. */
  newYork: { id: '1:12:1', start: '2024-12-31T23:50Z', plays: '12~356' },
  /** While the clocks there change, at one o'clock UTC. */
  berlin: { id: '1:11:1', start: '2025-03-30T00:45Z', plays: '212342' },
  tokyo: { id: '1:13:1', start: '2025-06-14T12:00Z', plays: '21x45!31' },
};
/**
 * Half a month after the set in Tokyo and three months after the one in Berlin, which therefore
 * count as current and as prior plays in the rotation test.
 */
const NOW = new Date('2025-07-01T12:00Z');

/**
 * Several tempos lie right at the edge of a range: 59.9 still falls under "<60", 89.9 under
 * "80-90" and 199.9 under "190-200", while 200 opens "200+". Track 5 has none and lands in
 * "Unknown".
 */
const TEMPOS: Record<string, number | null> = { 1: 120, 2: 124.5, 3: 140, 4: 89.9, 5: null, 6: 200, 7: 59.9, x: 199.9 };
/**
 * The gaps are deliberate cases: track 4 has a genre with spaces, an empty one and no year, track
 * 5 an empty artist list and a year that counts as unknown, and track 6 no title. Keys come in
 * both notations, "Am" as well as "3A".
 */
const TRACKS = {
  1: { title: 'Alba', artist: ['Ana'], genre: ['House'], key: 'Am', year: 1994, duration: 300 },
  2: { title: 'Brisa', artist: ['Ben', 'Bo'], genre: ['House', 'Disco'], key: 'Em', year: 1999, duration: 290.4 },
  3: { title: 'Cedro', artist: ['Cy'], genre: ['Techno'], key: 'C', year: 2021 },
  4: { title: 'Duna', artist: ['Di'], genre: [' Techno ', ''], key: '3A' },
  5: { title: 'Eco', artist: [], year: 1899 },
  6: { genre: [] },
  7: { title: 'Faro', artist: ['Flo'], genre: ['Disco'], key: '12A', year: 2003 },
};
/**
 * The name fields as answers give them: two artists become "Ben, Bo", and an empty list becomes
 * null rather than an empty text. The gap in the pattern skips track 6, which has no title.
 */
const [ALBA, BRISA, CEDRO, DUNA, ECO, , FARO] = Object.entries(TRACKS).map(([id, tags]) => ({
  trackId: Number(id),
  title: 'title' in tags ? tags.title : null,
  artist: ('artist' in tags && tags.artist.join(', ')) || null,
}));

let history: TestHistory;
let tokyoId: number;

/**
 * Turns a string such as "12~3" into plays that start `seconds` apart, whatever their marks say: a
 * mark changes how long a play lasts, not when the next one begins. With `decks: 0` the plays have
 * no deck.
 */
function playsFrom(start: string, plays: string, { seconds = 300, decks = 2 } = {}) {
  // The mark is an empty text where there is none, so the second test of it tells "~" from an
  // unmarked play. In "45!3" the 5 lasts 20 seconds, yet the 3 still starts 300 seconds after it.
  return [...plays.matchAll(/(\w)([!~]?)/g)].map(([, name = '', mark], index) => ({
    ...(name === 'x' ? { path: 'D:\\usb\\Lost Song.mp3' } : { track: Number(name) }),
    at: new Date(new Date(start).getTime() + index * seconds * 1000),
    seconds: mark === '!' ? 20 : mark ? 30_000 : seconds,
    deck: decks === 0 ? undefined : 1 + (index % decks),
    bpm: TEMPOS[name],
  }));
}

beforeAll(async () => {
  // Just the date is faked. Timers keep running, so that asynchronous work in the history can
  // finish.
  vi.useFakeTimers({ toFake: ['Date'], now: NOW });
  history = await openTestHistory();
  for (const [id, tags] of Object.entries(TRACKS)) history.addTrack(Number(id), tags);

  // The middle part of a set id is the number of the session: "1:12:1" puts its plays into session
  // 12.
  for (const { id, start, plays } of Object.values(SETS))
    history.addPlays('serato', Number(id.split(':')[1]), playsFrom(start, plays));
  // The set in Tokyo ends at 12:35, so this play comes 35 minutes later in the same session. That
  // pause opens a second set, and one track does not make it a gig.
  history.addPlays('serato', 13, playsFrom('2025-06-14T13:10Z', '2'));
  // Two tracks that were loaded during the set in Tokyo but not played. They are rows of the log,
  // yet the set still has seven tracks.
  const loaded = { at: new Date('2025-06-14T12:01Z'), seconds: 60, isLoaded: true };
  history.addPlays('serato', 13, [
    { track: 1, ...loaded },
    { track: 2, ...loaded },
  ]);
  // Practice at home: it is missing from the figures for gigs, but turns up in the history of
  // track 1, which asks for no kind.
  history.addPlays('serato', 14, playsFrom('2025-06-20T10:00Z', '112', { seconds: 60, decks: 1 }), 'Offline Player');
  // Four plays without decks. They are not among the four sets of ALL_GIGS, but rotation and track
  // details count them, which is why track 1 has seven lifetime plays there and six in the top
  // tracks.
  history.addPlays('virtualdj', 3, playsFrom('2025-05-01T20:00Z', '4321', { decks: 0 }));
  // Without a session a play belongs to no set.
  history.addPlays('djay', null, playsFrom('2025-06-30T08:00Z', '3'));
  // Sets are cut after the last play is in, since pauses decide where one ends and the ids used
  // below follow from that.
  history.cutSets();

  for (const [setId, name, timezone] of [
    [SETS.newYork.id, 'Pier Nine', 'America/New_York'],
    [SETS.berlin.id, 'Kesselhaus', 'Europe/Berlin'],
    [SETS.tokyo.id, 'Hako', 'Asia/Tokyo'],
  ] as const) {
    const { id } = await history.ask('set-history:venues:find-or-create', name);
    await history.ask('set-history:venues:update', { id, patch: { timezone } });
    await history.ask('set-history:set-metadata:set', { setId, patch: { venueId: id } });
    // Keeps the id of the last venue in the list, so Tokyo has to stay last.
    tokyoId = id;
  }
});
afterAll(async () => {
  vi.useRealTimers();
  await history.close();
});

test('the log has forty plays', () => {
  // The four sets have 11, 5, 6 and 7 plays, which makes 29. The single play adds 1, the loaded
  // tracks 2, practice 3, the plays without decks 4 and the one without a session 1.
  expect(history.db.query('SELECT count(*) AS plays FROM dj_play_history')).toEqual([{ plays: 40 }]);
});

test('headline figures', async () => {
  // Minutes from the first start to the last end of each set: eleven plays of five minutes make
  // 55. The track left on its deck in New York does not lengthen its set. The play of twenty
  // seconds is in `totalPlays` but not in `realPlays`, and the averages use the 28 real ones.
  const hours = (55 + 25 + 30 + 35) / 60;
  expect(await history.ask('set-history:headline-stats', ALL_GIGS)).toEqual({
    sets: 4,
    totalPlays: 29,
    realPlays: 28,
    uniqueTracks: 7,
    totalHours: expect.closeTo(hours),
    avgTracksPerSet: 7,
    avgSetLengthMin: (hours * 60) / 4,
    tracksPerHour: expect.closeTo(28 / hours),
  });
});

// The set in New York runs from 23:50 to 00:15 UTC and counts in full for December 2024, with
// nothing for January.
test('a set counts for the month in which it began', async () => {
  expect(await history.ask('set-history:monthly-heatmap', ALL_GIGS)).toEqual([
    { year: 2023, month: 5, sets: 1, hours: expect.closeTo(55 / 60) },
    { year: 2024, month: 12, sets: 1, hours: expect.closeTo(25 / 60) },
    { year: 2025, month: 3, sets: 1, hours: 0.5 },
    { year: 2025, month: 6, sets: 1, hours: expect.closeTo(35 / 60) },
  ]);
});

test('breakdowns', async () => {
  // Each part splits the same 28 real plays. Genres add up to 31 instead, because the library has
  // no genre for some plays and two for each of the six plays of track 2.
  const { bpm, energy, era, genre } = await history.ask('set-history:range-breakdowns', ALL_GIGS);
  // Each breakdown calls its label differently, so the name of that field is passed in.
  const counts = (parts: { count: number }[], name: string) =>
    parts.map((part) => [(part as unknown as Record<string, unknown>)[name], part.count]);
  expect(counts(bpm, 'range')).toEqual([
    ['Unknown', 1],
    ['<60', 6],
    ['80-90', 3],
    ['120-130', 12],
    ['140-150', 4],
    ['190-200', 1],
    ['200+', 1],
  ]);
  // The last range is open at the top. Its one play is track 6 at exactly 200.
  expect(bpm.at(-1)).toMatchObject({
    minBpm: 200,
    maxBpm: Number.POSITIVE_INFINITY,
    percentage: expect.closeTo(100 / 28),
  });
  // High is 140 and above here: four plays of track 3, one of the missing file and one of track 6.
  // Low joins the six plays at 59.9 and the three at 89.9.
  expect(counts(energy, 'band')).toEqual([
    ['high', 6],
    ['medium', 12],
    ['low', 9],
    ['unknown', 1],
  ]);
  // Unknown holds the three plays of track 4, which has no year, the one real play of track 5 from
  // 1899, track 6 and the missing file.
  expect(counts(era, 'decade')).toEqual([
    ['2020s', 4],
    ['2000s', 6],
    ['1990s', 12],
    ['Unknown', 6],
  ]);
  expect(counts(genre, 'name')).toEqual([
    ['Disco', 12],
    ['House', 12],
    ['Techno', 7],
  ]);
});

test('sets', async () => {
  // The latest set comes first. All times are in UTC, and the zone of the venue comes beside them,
  // so the change of the clocks in Berlin does not stretch its half hour.
  const sets = await history.ask('set-history:list-sessions', ALL_GIGS);
  expect(
    sets.map(({ setId, startedAt, endedAt, venueTimeZone }) => [setId, startedAt, endedAt, venueTimeZone]),
  ).toEqual([
    ['1:13:1', '2025-06-14T12:00:00.000Z', '2025-06-14T12:35:00.000Z', 'Asia/Tokyo'],
    ['1:11:1', '2025-03-30T00:45:00.000Z', '2025-03-30T01:15:00.000Z', 'Europe/Berlin'],
    ['1:12:1', '2024-12-31T23:50:00.000Z', '2025-01-01T00:15:00.000Z', 'America/New_York'],
    ['1:10:1', '2023-05-05T20:00:00.000Z', '2023-05-05T20:55:00.000Z', null],
  ]);
  // All seven plays are in `trackCount`, but the five unique tracks leave out the missing file and
  // the second play of track 1. The average tempo has six values because track 5 has none, while
  // the missing file does have one, from the play itself.
  const tokyo = {
    setId: '1:13:1',
    djAppId: 1,
    rawSessionId: 13,
    setIndex: 1,
    appName: 'The serato',
    appSlug: 'serato',
    sessionKind: 'gig',
    hardware: 'Mixer',
    startedAt: new Date('2025-06-14T12:00Z'),
    endedAt: new Date('2025-06-14T12:35Z'),
    durationMin: 35,
    trackCount: 7,
    uniqueTrackCount: 5,
    bpmMin: 89.9,
    bpmMax: 199.9,
    bpmAvg: expect.closeTo((124.5 + 120 + 199.9 + 89.9 + 140 + 120) / 6),
    topGenre: 'House',
    topGenres: [
      { genre: 'House', count: 3, percentage: 50 },
      { genre: 'Techno', count: 2, percentage: 33.3 },
      { genre: 'Disco', count: 1, percentage: 16.7 },
    ],
    venueId: tokyoId,
    venueName: 'Hako',
    venueTimeZone: 'Asia/Tokyo',
    eventTypeId: null,
    eventTypeName: null,
    customName: null,
  };
  // The list gives moments as ISO texts and the detail of a set gives them as dates, so the same
  // expectation is converted for the list.
  const { startedAt, endedAt } = tokyo;
  expect(sets[0]).toEqual({ ...tokyo, startedAt: startedAt.toISOString(), endedAt: endedAt.toISOString() });
  expect((await history.ask('set-history:session-detail', '1:13:1')).summary).toEqual(tokyo);
});

test('the tracks of a set', async () => {
  const { metrics, trackList, genreDistribution, eraDistribution } = await history.ask(
    'set-history:session-detail',
    '1:13:1',
  );
  // Track 2 is over after 290 seconds, however long it stood there.
  const totalSec = 290 + 5 * 300 + 20;
  // The play of twenty seconds counts for the total and the average, 1810 / 7, and is the shortest
  // play, but the tracks per hour take just the six real ones over 35 minutes.
  expect(metrics).toEqual({
    setId: '1:13:1',
    realPlays: 6,
    totalPlays: 7,
    uniqueTracks: 5,
    totalSec,
    avgTrackSec: totalSec / 7,
    longestPlaySec: 300,
    shortestPlaySec: 20,
    tracksPerHour: expect.closeTo((6 * 60) / 35),
  });
  // A change is described only where both keys are known. The missing file and track 5 have none,
  // so the changes into and out of them are unknown.
  expect(trackList.map((entry) => [entry.trackId, entry.transitionFromPrev, entry.transitionDescription])).toEqual([
    [2, null, null],
    [1, 'energy_drop', '9A → 8A'],
    [null, 'unknown', null],
    [4, 'unknown', null],
    [5, 'unknown', null],
    [3, 'unknown', null],
    [1, 'mood_drop', '8B → 8A'],
  ]);
  expect(trackList[0]).toMatchObject({ ...BRISA, position: 1, rawKey: 'Em', camelotKey: '9A', playDurationSec: 290 });
  expect(genreDistribution.map(({ genre, count }) => [genre, count])).toEqual([
    ['House', 3],
    ['Techno', 2],
    ['Disco', 1],
  ]);
  // These shares are of all seven plays, the short one included: 3 / 7 is 42.9 percent.
  expect(eraDistribution).toEqual([
    { decade: '1990s', count: 3, percentage: 42.9 },
    { decade: '2020s', count: 1, percentage: 14.3 },
    { decade: 'Unknown', count: 3, percentage: 42.9 },
  ]);
});

test('top tracks, page by page, and how they moved', async () => {
  const page = async (offset: number) => {
    const { rows, hasMore } = await history.ask('set-history:top-tracks', { ...ALL_GIGS, limit: 4, offset });
    return { rows: rows.map(({ trackId, plays, rank }) => [trackId, plays, rank]), hasMore };
  };
  // Three tracks have six plays each. They still get ranks of their own, 1 to 3, instead of
  // sharing one. The untitled track 6 and the missing file do not appear on either page.
  const first = [1, 2, 7].map((trackId, index) => [trackId, 6, index + 1]);
  expect(await page(0)).toEqual({ rows: [...first, [3, 4, 4]], hasMore: true });
  expect(await page(4)).toEqual({
    rows: [
      [4, 3, 5],
      [5, 1, 6],
    ],
    hasMore: false,
  });

  // Before these 52 days there was the set in Berlin.
  const window = { start: '2025-05-10T00:00:00.000Z', end: '2025-07-01T00:00:00.000Z', kinds: ['gig' as const] };
  // The move is the earlier rank minus the present one: track 1 went from 2 to 1, which gives 1
  // and "up". Track 5 is absent because its one play in this window lasted twenty seconds.
  const { rows } = await history.ask('set-history:top-tracks', window);
  const moves = rows.map((row) => [row.trackId, row.plays, row.prevPlays, row.prevRank, row.deltaRank, row.trend]);
  expect(moves).toEqual([
    [1, 2, 1, 2, 1, 'up'],
    [2, 1, 3, 1, -1, 'down'],
    [3, 1, 1, 3, 0, 'flat'],
    [4, 1, 1, 4, 0, 'flat'],
  ]);
  expect(rows[0]).toMatchObject({ ...ALBA, rotationStatus: 'in_rotation' });
  expect(await history.ask('set-history:top-genres', { ...window, limit: 1 })).toEqual([
    { genre: 'House', plays: 3, prevPlays: 4, rank: 1, prevRank: 1, deltaRank: 0, trend: 'flat' },
  ]);
});

test('tracks that were new in a window', async () => {
  // Track 6 was first played that night too, but has no title and is left out. The short play of
  // track 5 in June does not raise its count to 2.
  const window = { ...ALL_GIGS, start: new Date('2024-06-01') };
  expect(await history.ask('set-history:first-time-plays', window)).toEqual({
    rows: [{ ...ECO, firstPlayedAt: new Date('2025-01-01T00:05Z'), playsInWindow: 1 }],
    hasMore: false,
    offset: 0,
    limit: 50,
  });
});

test('openers and closers', async () => {
  expect(await history.ask('set-history:common-openers', ALL_GIGS)).toEqual([
    { ...BRISA, count: 2, percentOfSets: 50 },
    { ...ALBA, count: 1, percentOfSets: 25 },
    { ...FARO, count: 1, percentOfSets: 25 },
  ]);
  // The set in New York closed with a track that has no name.
  expect(await history.ask('set-history:common-closers', ALL_GIGS)).toEqual([
    { ...ALBA, count: 2, percentOfSets: 50 },
    { ...BRISA, count: 1, percentOfSets: 25 },
  ]);
  // The genre is found in spite of its small first letter. The shares are now of three sets, as
  // the one of 2023, which Faro opened, drops out.
  expect(await history.ask('set-history:common-openers', { ...ALL_GIGS, genreCohort: 'house' })).toEqual([
    { ...BRISA, count: 2, percentOfSets: expect.closeTo(200 / 3) },
    { ...ALBA, count: 1, percentOfSets: expect.closeTo(100 / 3) },
  ]);
});

test('rotation and forgotten tracks', async () => {
  const { totals, ...buckets } = await history.ask('set-history:rotation-buckets', { kinds: ['gig'] });
  const plays = Object.entries(buckets).map(([name, rows]) => [
    name,
    rows.map((row) => [row.trackId, row.currentPlays, row.priorPlays, row.lifetimePlays]),
  ]);
  // Rows hold the track, then current, prior and lifetime plays. Track 1 has two plays in Tokyo
  // and one in the plays without decks, against one in Berlin before. Track 4 has 2 and 1 but just
  // four plays in its lifetime, and is in no bucket.
  expect(Object.fromEntries(plays)).toEqual({
    rising: [],
    inRotation: [
      [1, 3, 1, 7],
      [3, 2, 1, 5],
    ],
    declining: [[2, 2, 3, 7]],
    retired: [[7, 0, 0, 6]],
  });
  expect(totals).toEqual({ rising: 0, inRotation: 2, declining: 1, retired: 1 });

  // The others were played most often, in the most sets and latest of all.
  const { rows } = await history.ask('set-history:forgotten-tracks', { kinds: ['gig'] });
  // The last play of track 7 was the tenth of its set, 45 minutes after the start.
  const age = (NOW.getTime() - new Date('2023-05-05T20:45Z').getTime()) / 86_400_000;
  expect(age).toBeGreaterThan(700);
  expect(rows).toEqual([
    {
      ...FARO,
      lifetimePlays: 6,
      lastPlayedAt: new Date('2023-05-05T20:45Z'),
      rotationStatus: 'retired',
      familiarity: {
        // 0.3 of a fifth, 0.2 of six sevenths, and next to nothing for plays so long ago.
        score: 23,
        tier: 'cold',
        recencyWeighted: expect.closeTo(0, 2),
        setBreadth: 1 / 5,
        lifetimeCount: 6 / 7,
      },
      snoozedUntil: null,
      isDismissed: false,
    },
  ]);
});

test('what is mixed into a track and out of it, and when it is played', async () => {
  const detail = await history.ask('set-history:track-detail', { trackId: 1, kinds: ['gig'] });
  expect(detail).toMatchObject({
    ...ALBA,
    genres: ['House'],
    rawKey: 'Am',
    camelotKey: '8A',
    bpm: null,
    year: 1994,
    durationSec: 300,
    currentPlays: 3,
    priorPlays: 1,
    lifetimePlays: 7,
    lastPlayedAt: new Date('2025-06-14T12:30Z'),
    familiarity: { score: 100, tier: 'hot' },
    mixFlow: { outgoingTotal: 4, incomingTotal: 6 },
    positionDistribution: { totalAppearances: 7, sets: 5, avgProgressPct: expect.closeTo(50) },
  });
  // Changes skip the missing file: in Tokyo track 1 is followed by it and then by Duna, and Duna
  // is counted. Three of the six incoming changes come from Brisa: in Berlin, in Tokyo and in the
  // plays without decks.
  const { mixFlow, positionDistribution } = detail;
  expect(mixFlow.outgoing.map(({ title, count }) => [title, count])).toEqual([
    ['Brisa', 2],
    ['Duna', 1],
    ['Faro', 1],
  ]);
  expect(mixFlow.incoming.map(({ title, count }) => [title, count])).toEqual([
    ['Brisa', 3],
    ['Faro', 2],
    ['Cedro', 1],
  ]);
  // Progress runs from 0 for the first real play to 1 for the last. In Tokyo the short play is
  // left out, so the second of six is at 1 / 5 and falls into the third bucket together with
  // Berlin. The three at the end closed their sets.
  expect(positionDistribution.buckets.map(({ count }) => count)).toEqual([1, 1, 2, 0, 0, 0, 0, 0, 0, 3]);
});

test('every play of a track, at home too', async () => {
  const { rows, hasMore } = await history.ask('set-history:track-history', { trackId: 1, limit: 3 });
  expect(rows.map((row) => [row.setId, row.positionInSet, row.setTrackCount, row.venueTimeZone])).toEqual([
    ['1:14:1', 2, 3, null],
    ['1:14:1', 1, 3, null],
    ['1:13:1', 7, 7, 'Asia/Tokyo'],
  ]);
  expect(hasMore).toBe(true);
  // Track 1 has nine plays when practice counts. The last page is exactly full, and still
  // `hasMore` must be false.
  const lastPage = await history.ask('set-history:track-history', { trackId: 1, limit: 3, offset: 6 });
  expect(lastPage).toMatchObject({ rows: [{}, {}, { playedAt: new Date('2023-05-05T20:05Z') }], hasMore: false });
});

test('played files that the library does not have, or has without a name', async () => {
  const { rows } = await history.ask('set-history:missing-tracks', ALL_GIGS);
  // Track 6 is in the library but has no title, so it is listed here under the name of its file.
  expect(rows.map((row) => [row.displayName, row.plays, row.lastPlayedAt])).toEqual([
    ['Lost Song.mp3', 1, new Date('2025-06-14T12:10Z')],
    ['6.mp3', 1, new Date('2025-01-01T00:10Z')],
  ]);
});

test('how sets are like each other', async () => {
  const { pairs, avgJaccard, sessionCount } = await history.ask('set-history:set-similarity', ALL_GIGS);
  expect(sessionCount).toBe(4);
  // Shared tracks divided by all tracks of both sets. The first set and the one in New York share
  // 1, 2 and 3 out of seven, which gives 3 / 7. The short play of track 5 does not count for
  // Tokyo, so Tokyo and Berlin are equal and give 1.
  expect(avgJaccard).toBeCloseTo((1 + 0.8 + 0.8 + 0.5 + 0.5 + 3 / 7) / 6);
  expect(pairs.map(({ aSetId, bSetId, sharedTracks }) => [[aSetId, bSetId].sort().join(' '), sharedTracks])).toEqual([
    ['1:11:1 1:13:1', 4],
    ['1:10:1 1:11:1', 4],
    ['1:10:1 1:13:1', 4],
    ['1:11:1 1:12:1', 3],
    ['1:12:1 1:13:1', 3],
    ['1:10:1 1:12:1', 3],
  ]);
  // The order within a pair matters. Berlin has 2-1, 1-2, 2-3, 3-4 and 4-2. The first was also
  // mixed in Tokyo and the next two in New York, but the last two in no other set: 3 of 5.
  expect(await history.ask('set-history:session-repetition', { ...ALL_GIGS, setId: '1:11:1' })).toEqual({
    setId: '1:11:1',
    totalPairs: 5,
    repeatedPairs: 3,
    repeatPct: 60,
    recurringTracks: [
      { ...CEDRO, occurrencesInWindow: 4 },
      { ...ALBA, occurrencesInWindow: 3 },
      { ...BRISA, occurrencesInWindow: 3 },
      { ...DUNA, occurrencesInWindow: 3 },
    ],
  });
});

test('mixing in key', async () => {
  // The average is taken over all judged changes and not over the sets: 1 of 10, 2 of 2, 3 of 5
  // and 2 of 2 make 8 of 19. Only the first set has the ten changes that the list of the least
  // harmonic asks for.
  expect(await history.ask('set-history:harmonic-summary', ALL_GIGS)).toEqual({
    avgInKeyPct: expect.closeTo((8 / 19) * 100),
    totalSessionsScored: 4,
    leastHarmonic: [{ setId: '1:10:1', startedAt: new Date('2023-05-05T20:00Z'), inKeyPct: 10, totalTransitions: 10 }],
  });
  const report = await history.ask('set-history:session-harmonic', '1:11:1');
  expect(report).toMatchObject({ totalTransitions: 5, inKey: 3, outOfKey: 2, unknown: 0, inKeyPct: 60 });
  expect(report.flagged.map(({ fromTitle, toTitle, fromKey, toKey }) => [fromTitle, toTitle, fromKey, toKey])).toEqual([
    ['Cedro', 'Duna', 'C', '3A'],
    ['Duna', 'Brisa', '3A', 'Em'],
  ]);
});
