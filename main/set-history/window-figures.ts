/*
 * Turns the plays of a window into headline figures, a month grid and shares by tempo, genre,
 * energy and decade. Each query starts from the window's common tables, so all of them take the
 * same `windowParams`. Headline and months go through sets; the breakdowns count single real
 * plays. Tempo and energy come from one query, whose steps of ten must agree with the range
 * functions.
 */
import type {
  HeadlineStats,
  MonthlyHeatmapCell,
  PlayedBpmRange,
  RangeBreakdowns,
  SetHistoryWindow,
} from '../../common/set-history';
import type { SqlQueryRunner } from '../database/worker/database-worker-service';
import { TRACK_FACTS } from './track-facts';
import { WINDOW_PLAYS, windowParams } from './window-plays';

/** How much was played in a window, when, and of what kind it was. */
export class WindowFigures {
  readonly #db: SqlQueryRunner;

  constructor(db: SqlQueryRunner) {
    this.#db = db;
  }

  async getHeadlineStats(window: SetHistoryWindow): Promise<HeadlineStats> {
    const [stats] = await this.#db.query<HeadlineStats>(HEADLINE, windowParams(window));
    // The query aggregates without grouping, so even an empty window yields one row, filled with
    // zeros.
    if (!stats) throw new Error('No headline figures');
    return stats;
  }

  /**
   * A set counts whole for the month of its first play in the window. Months without sets have no
   * cell.
   */
  getMonthlyHeatmap(window: SetHistoryWindow): Promise<MonthlyHeatmapCell[]> {
    return this.#db.query(MONTHS, windowParams(window));
  }

  async getRangeBreakdowns(window: SetHistoryWindow): Promise<RangeBreakdowns> {
    // Without kinds nothing can match, so the queries are spared. Here energy is empty too,
    // whereas chosen kinds without plays give four bands of 0.
    if (window.kinds.length === 0) return { bpm: [], genre: [], energy: [], era: [] };
    const params = windowParams(window);
    const [tempos, decades, genres] = await Promise.all([
      this.#db.query<{ tempo: number | null; count: number }>(TEMPOS, params),
      this.#db.query<{ decade: string; count: number }>(DECADES, params),
      this.#db.query<{ name: string; count: number }>(GENRES, params),
    ]);
    // Plays without a tempo form a group of their own, so this is the number of all real plays.
    // Genre shares need not add up to 100: a play may count twice or not at all.
    const total = tempos.reduce((sum, { count }) => sum + count, 0);
    const withPercentage = <Part extends { count: number }>(part: Part) => ({
      ...part,
      percentage: total === 0 ? 0 : (part.count / total) * 100,
    });
    return {
      bpm: tempos.map(({ tempo, count }) => withPercentage({ ...bpmRange(tempo), count })),
      genre: genres.map(withPercentage),
      energy: (['high', 'medium', 'low', 'unknown'] as const).map((band) => {
        const inBand = tempos.filter(({ tempo }) => energyOf(tempo) === band);
        return withPercentage({ band, count: inBand.reduce((sum, { count }) => sum + count, 0) });
      }),
      era: decades.map(withPercentage),
    };
  }
}

/**
 * Used by both TEMPOS and `bpmRange`. They must stay whole tens, or a step would straddle a bound.
 */
const SLOWEST_BPM = 60;
const FASTEST_BPM = 200;

/**
 * Takes a step from TEMPOS, not a raw tempo: 128.4 arrives as 120 and becomes '120-130', 59.9
 * arrives as 0 and becomes '<60', 231 arrives as 200 and becomes '200+'.
 */
function bpmRange(tempo: number | null): Pick<PlayedBpmRange, 'range' | 'minBpm' | 'maxBpm'> {
  if (tempo === null) return { range: 'Unknown', minBpm: -1, maxBpm: -1 };
  if (tempo < SLOWEST_BPM) return { range: `<${SLOWEST_BPM}`, minBpm: 0, maxBpm: SLOWEST_BPM };
  if (tempo >= FASTEST_BPM) return { range: `${FASTEST_BPM}+`, minBpm: FASTEST_BPM, maxBpm: Number.POSITIVE_INFINITY };
  return { range: `${tempo}-${tempo + 10}`, minBpm: tempo, maxBpm: tempo + 10 };
}

function energyOf(tempo: number | null): RangeBreakdowns['energy'][number]['band'] {
  if (tempo === null) return 'unknown';
  return tempo >= 140 ? 'high' : tempo >= 90 ? 'medium' : 'low';
}

/**
 * The length runs from the first start to the latest end, pauses and unreal plays included.
 */
const SETS = `sets AS (
  SELECT min(playedAt) AS startedAt, max(endSec) - min(playedSec) AS seconds, count(*) AS plays,
    count(*) FILTER (WHERE isReal) AS realPlays
  FROM plays GROUP BY setId
)`;

/**
 * `total` yields a float, so 5400 seconds are 1.5 hours and not 1. Dividing by 0 hours gives NULL,
 * which becomes 0.
 */
const HEADLINE = `
WITH ${WINDOW_PLAYS}, ${SETS},
totals AS (
  SELECT total(seconds) / 3600 AS totalHours, coalesce(sum(realPlays), 0) AS realPlays,
    coalesce(sum(plays), 0) AS totalPlays, count(*) AS sets,
    coalesce(avg(realPlays), 0) AS avgTracksPerSet, coalesce(avg(seconds), 0) / 60 AS avgSetLengthMin
  FROM sets
)
SELECT *, (SELECT count(DISTINCT trackId) FROM real_plays) AS uniqueTracks,
  coalesce(realPlays / totalHours, 0) AS tracksPerHour
FROM totals`;

const MONTHS = `
WITH ${WINDOW_PLAYS}, ${SETS}
SELECT CAST(substr(startedAt, 1, 4) AS INTEGER) AS year, CAST(substr(startedAt, 6, 2) AS INTEGER) AS month,
  count(*) AS sets, sum(seconds) / 3600.0 AS hours
FROM sets GROUP BY year, month ORDER BY year, month`;

/** In whole tens, so that each is in one range and one energy band. */
const TEMPOS = `
WITH ${WINDOW_PLAYS}
SELECT CASE WHEN bpmAtPlay < ${SLOWEST_BPM} THEN 0 ELSE min(CAST(bpmAtPlay / 10 AS INTEGER) * 10, ${FASTEST_BPM}) END AS tempo,
  count(*) AS count
FROM real_plays GROUP BY tempo ORDER BY tempo`;

/**
 * Must follow WINDOW_PLAYS, as it reads real_plays.
 */
const PLAYS_PER_TRACK = `${TRACK_FACTS}, played AS (SELECT trackId, count(*) AS plays FROM real_plays GROUP BY trackId)`;

/**
 * Integer division cuts 1997 to 1990. Missing years and those before 1900 are 'Unknown', which
 * sorts last.
 */
const DECADES = `
WITH ${WINDOW_PLAYS}, ${PLAYS_PER_TRACK},
years AS MATERIALIZED (
  SELECT plays, CAST(year AS INTEGER) AS year FROM played LEFT JOIN facts USING (trackId)
)
SELECT iif(year >= 1900, (year / 10 * 10) || 's', 'Unknown') AS decade, sum(plays) AS count
FROM years GROUP BY decade ORDER BY decade = 'Unknown', decade DESC`;

/** A play of two genres counts for both. */
const GENRES = `
WITH ${WINDOW_PLAYS}, ${PLAYS_PER_TRACK}
SELECT trim(genre.value) AS name, sum(plays) AS count
FROM played JOIN facts USING (trackId), json_each(genres) AS genre
WHERE trim(genre.value) <> '' GROUP BY 1 ORDER BY count DESC, name LIMIT 20`;
