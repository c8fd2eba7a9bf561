/*
 * Measures how far the sets of a window share tracks, and how much of one set's running order
 * returns in the others. For similarity, the database delivers one list of distinct track ids per
 * set, and the comparison of all pairs happens in memory, which is why the number of sets is
 * capped. For repetition, the database does the comparing: two statements built on the same pairs
 * of successive tracks run side by side, and only the percentage is worked out here.
 */
import type { SessionRepetition, SetHistoryWindow, SetSimilarity } from '../../common/set-history';
import type { SqlQueryRunner } from '../database/worker/database-worker-service';
import { ARTIST, TITLE, withMoments } from './stored-rows';
import { WINDOW_PLAYS, windowParams } from './window-plays';

/** Where there are more sets, only those with the most tracks are compared. */
const MAX_COMPARED_SETS = 200;
const MAX_PAIRS = 50;

/** How much the sets of a window are like each other. */
export class SetComparison {
  readonly #db: SqlQueryRunner;

  constructor(db: SqlQueryRunner) {
    this.#db = db;
  }

  async getSetSimilarity(window: SetHistoryWindow): Promise<SetSimilarity> {
    const params = [...windowParams(window), MAX_COMPARED_SETS];
    const rows = await this.#db.query<{ setId: string; startedAt: string; trackIds: string }>(TRACKS_OF_SETS, params);
    const sets = withMoments<{ setId: string; startedAt: Date; trackIds: string }>(rows, 'startedAt').map(
      ({ trackIds, ...set }) => ({ ...set, trackIds: JSON.parse(trackIds) as number[] }),
    );
    const shared = countShared(sets.map(({ trackIds }) => trackIds));
    const pairs = sets.flatMap((a, index) =>
      sets.slice(0, index).map((b, earlier) => {
        // The inner loop runs over earlier sets only, so each pair comes up once and fits the row
        // of counts, which is as long as its index.
        const sharedTracks = shared[index]?.[earlier] ?? 0;
        return {
          aSetId: a.setId,
          bSetId: b.setId,
          aStartedAt: a.startedAt,
          bStartedAt: b.startedAt,
          sharedTracks,
          jaccard: sharedTracks / (a.trackIds.length + b.trackIds.length - sharedTracks),
        };
      }),
    );
    const alike = pairs.filter(({ sharedTracks }) => sharedTracks > 0).sort((a, b) => b.jaccard - a.jaccard);
    // The average is over all pairs, not just those returned; pairs that share nothing add 0 and
    // need no summing. Of three sets with one alike pair of 0.3, it is 0.1.
    return {
      pairs: alike.slice(0, MAX_PAIRS),
      avgJaccard: pairs.length === 0 ? 0 : alike.reduce((sum, { jaccard }) => sum + jaccard, 0) / pairs.length,
      sessionCount: sets.length,
    };
  }

  /** How much of a set's running order comes back in other sets of the window. */
  async getSessionRepetition(request: SetHistoryWindow & { setId: string }): Promise<SessionRepetition> {
    const { setId } = request;
    // The set id follows the window because own_pairs comes after it; REPEATED_PAIRS needs the id
    // once more to leave the set itself out.
    const params = [...windowParams(request), setId];
    const [[pairs], recurringTracks] = await Promise.all([
      this.#db.query<{ totalPairs: number; repeatedPairs: number }>(REPEATED_PAIRS, [...params, setId]),
      this.#db.query<SessionRepetition['recurringTracks'][number]>(RECURRING_TRACKS, params),
    ]);
    const { totalPairs = 0, repeatedPairs = 0 } = pairs ?? {};
    const repeatPct = totalPairs === 0 ? 0 : (repeatedPairs / totalPairs) * 100;
    return { setId, totalPairs, repeatedPairs, repeatPct, recurringTracks };
  }
}

/** For each list, how many numbers it shares with each list before it. */
function countShared(lists: number[][]): Uint32Array[] {
  // Maps a number to the indexes of the lists that had it so far. The numbers of one list must be
  // distinct, or they count twice. For [1,2], [2,3] and [1,2,3] the last row is [2,2].
  const holders = new Map<number, number[]>();
  return lists.map((list, index) => {
    const shared = new Uint32Array(index);
    for (const number of list) {
      const earlier = holders.get(number) ?? [];
      for (const holder of earlier) shared[holder] = (shared[holder] ?? 0) + 1;
      earlier.push(index);
      holders.set(number, earlier);
    }
    return shared;
  });
}

/**
 * A play that is not real still counts for the start of the set, but its track does not. The
 * HAVING leaves each set at least one track, so the Jaccard division never meets zero.
 */
const TRACKS_OF_SETS = `
WITH ${WINDOW_PLAYS},
tracks_of_sets AS (SELECT setId, playedAt, iif(isReal, trackId, NULL) AS trackId FROM plays)
SELECT setId, min(playedAt) AS startedAt,
  json_group_array(DISTINCT trackId) FILTER (WHERE trackId IS NOT NULL) AS trackIds
FROM tracks_of_sets GROUP BY setId HAVING count(trackId) > 0
ORDER BY count(DISTINCT trackId) DESC, setId LIMIT ?`;

/** The requested set's pairs of tracks that follow one another are "own_pairs". */
const PAIRS = `${WINDOW_PLAYS},
followed AS (
  SELECT setId, lag(trackId) OVER (PARTITION BY setId ORDER BY playedAt, id) AS fromId, trackId AS toId
  FROM real_plays WHERE trackId IS NOT NULL
),
pairs AS MATERIALIZED (SELECT DISTINCT * FROM followed WHERE fromId IS NOT NULL),
own_pairs AS (SELECT * FROM pairs WHERE setId = ?)`;

/**
 * Direction matters: A then B does not match B then A. If a set runs A, B, C, D and another
 * contains B then C, one of three pairs is repeated.
 */
const REPEATED_PAIRS = `
WITH ${PAIRS}
SELECT count(*) AS totalPairs,
  count(*) FILTER (WHERE (fromId, toId) IN (SELECT fromId, toId FROM pairs WHERE setId <> ?)) AS repeatedPairs
FROM own_pairs`;

const RECURRING_TRACKS = `
WITH ${PAIRS}
SELECT toId AS trackId, ${TITLE} AS title, ${ARTIST} AS artist, count(DISTINCT setId) AS occurrencesInWindow
FROM pairs LEFT JOIN tracks ON tracks.id = toId
WHERE toId IN (SELECT fromId FROM own_pairs UNION SELECT toId FROM own_pairs)
GROUP BY toId HAVING occurrencesInWindow > 1 ORDER BY occurrencesInWindow DESC, toId LIMIT 20`;
