/*
 * Judges each change from one track to the next by the keys of both, for one set or for a whole
 * window. For one set the query returns the changes and the code classifies them here, since the
 * caller also gets the clashing ones with their names. For a window SQLite judges and adds up
 * through `is_in_key`, and just a few scored sets come back. In both, changes with an unknown key
 * stay out of the percentage but are counted as transitions.
 */
import { classifyCamelotTransition, IN_KEY_TRANSITION_KINDS } from '../../common/camelot-transitions';
import type {
  HarmonicFlaggedTransition,
  LeastHarmonicSet,
  SessionHarmonicReport,
  SetHistoryWindow,
  WindowHarmonicSummary,
} from '../../common/set-history';
import type { SqlQueryRunner } from '../database/worker/database-worker-service';
import { parseSetId } from './set-id';
import { ARTIST, type Stored, TITLE, withMoments } from './stored-rows';
import { TRACK_FACTS } from './track-facts';
import { WINDOW_PLAYS, windowParams } from './window-plays';

/** How well the keys of tracks go together that were mixed into each other. */
export class HarmonicAnalysis {
  readonly #db: SqlQueryRunner;

  constructor(db: SqlQueryRunner) {
    this.#db = db;
  }

  async getSessionHarmonicReport(setId: string): Promise<SessionHarmonicReport> {
    parseSetId(setId);
    const changes = await this.#db.query<Omit<HarmonicFlaggedTransition, 'classification'>>(KEY_CHANGES, [setId]);
    // Changes keep the order in which they were played, and so do the flagged ones.
    const judged = changes.map((change) => ({
      ...change,
      classification: classifyCamelotTransition(change.fromKey, change.toKey),
    }));
    const inKey = judged.filter(({ classification }) => IN_KEY_TRANSITION_KINDS.has(classification)).length;
    const flagged = judged.filter(({ classification }) => classification === 'out_of_key');
    // Only judged changes make up the percentage; what is neither in key nor flagged counts as
    // unknown. With 3 in key, 2 out and 4 unknown it is 3 / 5, or 60, and with none judged it is 0
    // instead of a division by zero.
    const known = inKey + flagged.length;
    return {
      setId,
      totalTransitions: judged.length,
      inKey,
      outOfKey: flagged.length,
      unknown: judged.length - known,
      inKeyPct: known === 0 ? 0 : (inKey / known) * 100,
      flagged,
    };
  }

  async getWindowHarmonicSummary(window: SetHistoryWindow): Promise<WindowHarmonicSummary> {
    const rows = await this.#db.query<Stored<LeastHarmonicSet> & Totals>(SCORED_SETS, windowParams(window));
    // Each row repeats the totals, so the first is enough. No row means that no set had a judged
    // change.
    const { avgInKeyPct = 0, totalSessionsScored = 0 } = rows[0] ?? {};
    // Short sets are dropped here and not in the query, because a window with nothing else would
    // then return no rows and lose its totals too. The totals are stripped from each set that
    // remains.
    const sets = rows
      .filter(({ totalTransitions }) => totalTransitions >= MIN_TRANSITIONS)
      .map(({ avgInKeyPct, totalSessionsScored, ...set }) => set);
    return { avgInKeyPct, totalSessionsScored, leastHarmonic: withMoments<LeastHarmonicSet>(sets, 'startedAt') };
  }
}

/**
 * The two columns that are the same in each row of SCORED_SETS. They are computed over all scored
 * sets before LIMIT cuts the rows to ten.
 */
type Totals = Pick<WindowHarmonicSummary, 'avgInKeyPct' | 'totalSessionsScored'>;

/** In a shorter set the share in key says little. */
const MIN_TRANSITIONS = 10;

/**
 * Loaded tracks are removed before `lag` looks back, or they would stand between two tracks that
 * were mixed. The first play has no predecessor and is dropped, as is a play after a file without
 * a track. A change into such a file stays, with nulls. `place` restores the order after the
 * joins.
 */
const KEY_CHANGES = `
WITH changes AS (
  SELECT lag(trackId) OVER played AS fromTrackId, trackId AS toTrackId, row_number() OVER played AS place
  FROM dj_play_history WHERE setId = ? AND coalesce(isLoaded, 0) = 0 WINDOW played AS (ORDER BY playedAt, id)
),
named AS (
  SELECT id, ${TITLE} AS title, ${ARTIST} AS artist, tags ->> 'key' AS key, CAST(tags ->> 'bpm' AS REAL) AS bpm FROM tracks
)
SELECT fromTrackId, toTrackId, earlier.title AS fromTitle, later.title AS toTitle, earlier.artist AS fromArtist,
  later.artist AS toArtist, earlier.key AS fromKey, later.key AS toKey, earlier.bpm AS fromBpm, later.bpm AS toBpm
FROM changes LEFT JOIN named AS earlier ON earlier.id = fromTrackId LEFT JOIN named AS later ON later.id = toTrackId
WHERE fromTrackId IS NOT NULL ORDER BY place`;

/** The least harmonic first, and shorter ones only where there are no others: each row also has the totals. */
const SCORED_SETS = `
WITH ${WINDOW_PLAYS}, ${TRACK_FACTS},
-- No key is an empty one here, so that what is missing altogether is the track.
keyed AS (
  SELECT id, setId, playedAt, iif(trackId IS NULL, NULL, ifnull(key, '')) AS key FROM plays LEFT JOIN facts USING (trackId)
),
changes AS (
  SELECT setId, playedAt, lag(key) OVER (PARTITION BY setId ORDER BY playedAt, id) AS fromKey, key AS toKey FROM keyed
),
judged AS (SELECT setId, playedAt, fromKey, is_in_key(fromKey, toKey) AS isInKey FROM changes),
scored AS (
  SELECT setId, min(playedAt) AS startedAt, count(fromKey) AS totalTransitions, count(isInKey) AS known,
    sum(isInKey) AS inKey
  FROM judged GROUP BY setId HAVING known > 0
)
SELECT setId, startedAt, totalTransitions, 100.0 * inKey / known AS inKeyPct,
  100.0 * sum(inKey) OVER () / sum(known) OVER () AS avgInKeyPct, count(*) OVER () AS totalSessionsScored
FROM scored ORDER BY totalTransitions < ${MIN_TRANSITIONS}, inKeyPct, setId LIMIT 10`;
