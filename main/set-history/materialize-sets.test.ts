/*
 * Checks how refreshing cuts the plays of a session into sets, names their kind and keeps the
 * user's notes with them. Each test writes plays into a fresh database, refreshes and reads back
 * `dj_sets` and the columns that the refresh fills in the play history. Many tests then change the
 * plays and refresh again, because sets are derived anew while notes have to find their way back
 * to them. The last test kills a process halfway through.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { endOf, startChild } from '../../tests/child';
import { openTestDatabase } from '../database/testing';
import { refreshMaterializedSets } from './materialize-sets';

let library: ReturnType<typeof openTestDatabase>;
// App 1 is the first part of the set ids below, as in "1:7:1", and folder 1 is the one that the
// tracks of `addSession` refer to.
beforeEach(() => {
  library = openTestDatabase();
  library.run("INSERT INTO dj_apps (id, slug, name) VALUES (1, 'serato', 'Serato DJ')");
  library.run("INSERT INTO folders (id, path) VALUES (1, '/music')");
});
afterEach(() => library.close());

interface Play {
  /** Seconds since the session began. */
  at: number;
  /**
   * Seconds; left out, the length is stored as null.
   */
  lasts?: number;
  deck?: number;
  track?: number;
  hardware?: string;
  isLoaded?: boolean;
}

/**
 * The first of May at 21:00 UTC, as months count from zero.
 */
const START = Date.UTC(2024, 4, 1, 21);

/**
 * Times are relative to START for each session, so two sessions with the same `at` overlap. A
 * track is created at its first play and reused afterwards, and a play without one has just a file
 * path.
 */
function addSession(sessionId: number | null, plays: Play[]): void {
  library.transaction(() => {
    for (const [index, { at, lasts, deck, track, hardware, isLoaded }] of plays.entries()) {
      if (track)
        library.run('INSERT OR IGNORE INTO tracks (id, filePath, isVideo, folderId) VALUES (?, ?, 0, 1)', [
          track,
          `/${track}`,
        ]);
      library.run(
        `INSERT INTO dj_play_history
           (djAppId, trackId, originalFilePath, playedAt, sessionId, sessionHardware, playDurationSec, deckNumber, isLoaded)
         VALUES (1, ?, ?, ?, ?, ?, ?, ?, ?)`,
        [
          track ?? null,
          `/${index}`,
          new Date(START + at * 1000),
          sessionId,
          hardware ?? null,
          lasts ?? null,
          deck ?? null,
          isLoaded ?? null,
        ],
      );
    }
  });
}

/**
 * In the order in which the plays were added, which is that of the lists in the cases.
 */
function setIndexes(): unknown[] {
  return library.query('SELECT setIndex FROM dj_play_history ORDER BY id').map(({ setIndex }) => setIndex);
}

// The pause runs from the end of a play to the next start: 100 to 700 is 600 seconds and stays,
// 701 cuts. A play of 3240 seconds counts as 480, so 1200 comes 720 seconds later. In the fourth
// case the second play, at 10, is what counts, although the first lasts until 480. The loaded
// track does not bridge the 601 seconds around it.
test.each<[string, Play[], (number | null)[]]>([
  ['a pause of ten minutes keeps one set', [{ at: 0, lasts: 100 }, { at: 700 }], [1, 1]],
  ['a longer pause opens the next', [{ at: 0, lasts: 100 }, { at: 701 }, { at: 800 }], [1, 2, 2]],
  ['a track left running counts for eight minutes', [{ at: 0, lasts: 3240 }, { at: 1200 }], [1, 2]],
  ['the pause begins with the end of the play before', [{ at: 0, lasts: 480 }, { at: 10 }, { at: 700 }], [1, 1, 2]],
  ['a loaded track belongs to no set', [{ at: 0 }, { at: 300, isLoaded: true }, { at: 601 }], [1, null, 2]],
])('%s', (_rule, plays, expected) => {
  addSession(7, plays);
  refreshMaterializedSets(library.handle);
  expect(setIndexes()).toEqual(expected);
});

/** Five tracks on two decks in 16 minutes. */
const gig: Play[] = [0, 200, 400, 600, 800].map((at, index) => ({
  at,
  lasts: 160,
  deck: 1 + (index % 2),
  track: index + 1,
}));
/**
 * Plays of 100 seconds back to back, each with a track of its own, so that a case differs in its
 * decks alone.
 */
const onDecks = (...decks: (number | undefined)[]): Play[] =>
  decks.map((deck, index) => ({ at: index * 100, lasts: 100, deck, track: index + 1 }));

// The last play starts at 800, so a length of 100 makes the set 900 seconds long and 99 makes it
// 899. The ten loads form three runs on one deck each. Of the twelve plays in the last two cases
// two have no deck, so the share of the second deck is 1 or 2 in ten.
test.each<[string, string, Play[]]>([
  ['gig', 'tracks on two decks', gig],
  ['gig', 'tracks without decks', gig.map(({ deck, ...play }) => play)],
  ['prep', 'tracks played offline', gig.map((play) => ({ ...play, hardware: 'Offline Player' }))],
  ['gig', '900 seconds', gig.map((play) => ({ ...play, lasts: 100 }))],
  ['unknown', '899 seconds', gig.map((play) => ({ ...play, lasts: 99 }))],
  ['unknown', 'one track played five times', gig.map((play) => ({ ...play, track: 1 }))],
  ['unknown', 'loads of ten tracks, three of them played', onDecks(1, 1, 1, 1, 2, 2, 2, 1, 1, 1)],
  ['unknown', 'one play in ten on the second deck', onDecks(1, undefined, 1, undefined, 1, 1, 1, 1, 1, 1, 1, 2)],
  ['gig', 'two plays in ten on the second deck', onDecks(1, undefined, 1, undefined, 1, 1, 1, 1, 1, 1, 2, 2)],
])('is a set of the kind "%s": %s', (kind, _what, plays) => {
  addSession(7, plays);
  refreshMaterializedSets(library.handle);
  expect(library.query('SELECT setId, autoKind FROM dj_sets')).toEqual([{ setId: '1:7:1', autoKind: kind }]);
  expect(library.query('SELECT DISTINCT sessionKind FROM dj_play_history')).toEqual([{ sessionKind: kind }]);
});

test('the user has the last word on the kind of a set', () => {
  addSession(7, gig);
  // Replaces the note on the set, refreshes and returns what the plays and the table of sets now
  // say.
  const refreshedWith = (kindOverride: string | null) => {
    library.run('INSERT OR REPLACE INTO set_metadata (setId, kindOverride) VALUES (?, ?)', ['1:7:1', kindOverride]);
    refreshMaterializedSets(library.handle);
    const [play] = library.query('SELECT DISTINCT setId, setIndex, sessionKind FROM dj_play_history');
    return { ...play, sets: library.query('SELECT autoKind FROM dj_sets').map(({ autoKind }) => autoKind) };
  };
  const set = { setId: '1:7:1', setIndex: 1 };
  // The override reaches the plays, while `autoKind` keeps what was worked out from them.
  // "not_a_set" removes the set altogether, and taking the override back restores it under the
  // same id.
  expect(refreshedWith('prep')).toEqual({ ...set, sessionKind: 'prep', sets: ['gig'] });
  expect(refreshedWith('not_a_set')).toEqual({ setId: null, setIndex: null, sessionKind: null, sets: [] });
  expect(refreshedWith(null)).toEqual({ ...set, sessionKind: 'gig', sets: ['gig'] });
});

describe('notes on a set', () => {
  // Plays of five minutes at full hours are far enough apart that each becomes a set of its own.
  const hour = (number: number) => ({ at: number * 3600, lasts: 300 });
  // Shows each note by its name, or by its kind if it has none, with the set it is on now.
  const notes = () =>
    library
      .query('SELECT setId, customName, kindOverride FROM set_metadata ORDER BY id')
      .map(({ setId, customName, kindOverride }) => [customName ?? kindOverride, setId]);
  const noteSets = (...notes: [setId: string, customName: string | null, kindOverride: string | null][]) => {
    for (const note of notes)
      library.run('INSERT INTO set_metadata (setId, customName, kindOverride) VALUES (?, ?, ?)', note);
    refreshMaterializedSets(library.handle);
  };

  test('stay with it when another library brings older sessions of the same number', () => {
    addSession(1, [hour(10), hour(12), hour(14)]);
    refreshMaterializedSets(library.handle);
    noteSets(['1:1:1', 'Club', null], ['1:1:2', null, 'not_a_set'], ['1:1:3', null, 'prep']);
    // The plays now lie at hours 1, 10, 11, 12 and 14, so the sets of 10, 12 and 14 move from 1, 2
    // and 3 to 2, 4 and 5. The one that is not a set still uses up number 4.
    addSession(1, [hour(1), hour(11)]);
    refreshMaterializedSets(library.handle);
    expect(notes()).toEqual([
      ['Club', '1:1:2'],
      ['not_a_set', '1:1:4'],
      ['prep', '1:1:5'],
    ]);
    expect(library.query('SELECT setId, sessionKind FROM dj_play_history ORDER BY playedAt')).toEqual([
      { setId: '1:1:1', sessionKind: 'unknown' },
      { setId: '1:1:2', sessionKind: 'unknown' },
      { setId: '1:1:3', sessionKind: 'unknown' },
      { setId: null, sessionKind: null },
      { setId: '1:1:5', sessionKind: 'prep' },
    ]);
  });

  test('wait while it is one with an earlier one, and while it is not there', () => {
    // The first play ends at 3900 and the second begins at 5000, a pause of 1100 seconds and so
    // two sets. The play added later, from 4400 to 4880, leaves pauses of 500 and 120, which joins
    // them into one.
    addSession(1, [hour(1), { at: 5000, lasts: 300 }]);
    refreshMaterializedSets(library.handle);
    noteSets(['1:1:1', 'Warm-up', null], ['1:1:2', 'Main', null]);
    // What was played in between comes to light.
    addSession(1, [{ at: 4400, lasts: 480 }]);
    refreshMaterializedSets(library.handle);
    expect(notes()).toEqual([
      ['Warm-up', '1:1:1'],
      ['Main', null],
    ]);
    // The length picks out the play that was added in between. Without it the two sets part again,
    // and "Main" returns to the second.
    library.run('DELETE FROM dj_play_history WHERE playDurationSec = 480');
    refreshMaterializedSets(library.handle);
    expect(notes()).toEqual([
      ['Warm-up', '1:1:1'],
      ['Main', '1:1:2'],
    ]);
    library.run('DELETE FROM dj_play_history');
    refreshMaterializedSets(library.handle);
    expect(notes()).toEqual([
      ['Warm-up', null],
      ['Main', null],
    ]);
    // A play at the same moment as the first set, but in another session: the note moves to
    // "1:3:1", so it does not depend on the number of the session.
    addSession(3, [hour(1)]);
    refreshMaterializedSets(library.handle);
    expect(notes()[0]).toEqual(['Warm-up', '1:3:1']);
  });
});

test('a play that leaves its session leaves its set, and keeps the kind that its program gave it', () => {
  addSession(7, gig);
  refreshMaterializedSets(library.handle);
  // With the session gone the play loses its set id and index, but the kind written here must
  // survive the refresh.
  library.run("UPDATE dj_play_history SET sessionId = NULL, sessionKind = 'unknown'");
  refreshMaterializedSets(library.handle);
  expect(library.query('SELECT * FROM dj_sets')).toEqual([]);
  expect(library.query('SELECT DISTINCT setId, setIndex, sessionKind FROM dj_play_history')).toEqual([
    { setId: null, setIndex: null, sessionKind: 'unknown' },
  ]);
});

test('a process that is killed in a refresh leaves every session with its old sets or its new ones', async () => {
  // One transaction around all 600 sessions, so that 3000 plays are not committed session by
  // session.
  library.transaction(() => {
    for (let session = 1; session <= 600; session += 1) addSession(session, gig);
  });
  refreshMaterializedSets(library.handle);
  // From now on, an hour's pause cuts every session into two sets.
  library.run("UPDATE dj_play_history SET playedAt = datetime(playedAt, '1 hour') WHERE id % 5 IN (4, 0)");

  await endOf(startChild(`${import.meta.dirname}/refresh-and-die.test-program.ts`, library.path, '2002'));

  // For each session, the sets with their track counts as `dj_sets` has them, beside the sets and
  // counts that follow from its plays. A session that was written halfway would differ between the
  // two.
  const sessions = library.query<{ sets: string; plays: string }>(
    `SELECT group_concat(DISTINCT dj_sets.setId || ' ' || dj_sets.trackCount) AS sets,
       group_concat(DISTINCT play.setId || ' ' || play.plays) AS plays
     FROM (SELECT setId, sessionId, count(*) AS plays FROM dj_play_history GROUP BY sessionId, setId) AS play
     LEFT JOIN dj_sets USING (setId) GROUP BY play.sessionId`,
  );
  expect(sessions.filter(({ sets, plays }) => sets !== plays)).toEqual([]);
  // Some sessions still have one set and others already two. That proves that the process died in
  // the middle of its work, without which the check above would say little.
  expect(new Set(sessions.map(({ sets }) => sets.split(',').length))).toEqual(new Set([1, 2]));

  // The next refresh finishes what was left: the last two of the five plays moved by an hour, so
  // each session ends with a set of three and one of two.
  refreshMaterializedSets(library.handle);
  expect(library.query('SELECT trackCount, count(*) AS sets FROM dj_sets GROUP BY trackCount')).toEqual([
    { trackCount: 2, sets: 600 },
    { trackCount: 3, sets: 600 },
  ]);
});
