/*
 * Ranks the most played tracks and genres of a time window, lists tracks first played in it, and
 * finds which tracks most often open or close a set. The SQL constants do the counting and the
 * methods bind values by position, so each params array must follow the order of the placeholders
 * in its statement. For the two top lists one query counts both the window and an equally long
 * stretch before it, and rank turns the two counts into a place and a trend. Top tracks also get
 * their standing from the rotation, once the page is known.
 */
import type {
  FirstTimePlayRow,
  FirstTimePlaysPage,
  NamedTrack,
  OpenerCloserRow,
  RankedPlays,
  TopTracksPage,
} from '../../common/played-tracks';
import type { SetHistoryWindow, TopGenreRow } from '../../common/set-history';
import type { SqlValue } from '../database/data-source';
import type { SqlQueryRunner } from '../database/worker/database-worker-service';
import { ARTIST, HAS_NAME, type Stored, TITLE, toPage, withMoments } from './stored-rows';
import { TRACK_FACTS } from './track-facts';
import type { TrackRotation } from './track-rotation';
import { ALL_PLAYS, WINDOW_PLAYS, windowParams } from './window-plays';

type Paging = { limit?: number; offset?: number };
type OpenerCloserRequest = SetHistoryWindow & { limit?: number; genreCohort?: string | null };
type CountedPlays = Pick<RankedPlays, 'plays' | 'prevPlays'>;

/** The tracks and genres that stand out in a window. */
export class PlayRankings {
  readonly #db: SqlQueryRunner;
  readonly #rotation: Pick<TrackRotation, 'getStandings'>;

  constructor(db: SqlQueryRunner, rotation: Pick<TrackRotation, 'getStandings'>) {
    this.#db = db;
    this.#rotation = rotation;
  }

  async getTopTracks(request: SetHistoryWindow & Paging): Promise<TopTracksPage> {
    const { limit = 20, offset = 0, kinds } = request;
    // One row more than the limit is asked for, while toPage is told the real limit.
    const params = [...withWindowBefore(request), limit + 1, offset];
    const page = toPage(await this.#db.query<NamedTrack & CountedPlays>(TOP_TRACKS, params), { limit, offset });
    const trackIds = page.rows.map(({ trackId }) => trackId);
    const standingOf = await this.#rotation.getStandings(trackIds, kinds);
    const rows = rank(page.rows, offset).map((row) => {
      const { rotationStatus, familiarity } = standingOf(row.trackId);
      return { ...row, rotationStatus, familiarity };
    });
    return { ...page, rows };
  }

  async getTopGenres(request: SetHistoryWindow & { limit?: number }): Promise<TopGenreRow[]> {
    const params = [...withWindowBefore(request), request.limit ?? 10];
    return rank(await this.#db.query<{ genre: string } & CountedPlays>(TOP_GENRES, params));
  }

  /** Tracks that were never played before the window, by any program. */
  async getFirstTimePlays(request: SetHistoryWindow & Paging): Promise<FirstTimePlaysPage> {
    const { start, end, kinds, limit = 50, offset = 0 } = request;
    // The first end limits the count of plays, the other two values limit the first play. The
    // count needs no lower bound: a track whose first play is not before the start has no earlier
    // plays to leave out.
    const bounds = [new Date(end), new Date(start), new Date(end)];
    const params = [JSON.stringify(kinds), ...bounds, limit + 1, offset];
    const rows = await this.#db.query<Stored<FirstTimePlayRow>>(FIRST_PLAYS, params);
    return toPage(withMoments<FirstTimePlayRow>(rows, 'firstPlayedAt'), { limit, offset });
  }

  getCommonOpeners(request: OpenerCloserRequest): Promise<OpenerCloserRow[]> {
    return this.#getCommonOpenersOrClosers(request, 'ASC');
  }

  getCommonClosers(request: OpenerCloserRequest): Promise<OpenerCloserRow[]> {
    return this.#getCommonOpenersOrClosers(request, 'DESC');
  }

  #getCommonOpenersOrClosers(request: OpenerCloserRequest, order: 'ASC' | 'DESC'): Promise<OpenerCloserRow[]> {
    const { genreCohort, limit = 10 } = request;
    // The placeholder for the genre is in the statement only when there is a cohort, so value and
    // placeholder must come and go together.
    const cohort = genreCohort ? [genreCohort] : [];
    return this.#db.query(openersOrClosers(order, cohort.length > 0), [...windowParams(request), ...cohort, limit]);
  }
}

/** With the time of the same length just before it. The last one tells the two apart. */
function withWindowBefore(window: SetHistoryWindow): SqlValue[] {
  const start = new Date(window.start);
  // A window from hour 100 to hour 124 gives 2 * 100 - 124 = 76, so the plays of hours 76 to 124
  // are read and split at 100.
  const before = new Date(2 * start.getTime() - new Date(window.end).getTime());
  return [...windowParams({ ...window, start: before }), start];
}

/**
 * With offset 0 and rows whose prevPlays are 2, 5 and 0, the second row led before: the first goes
 * from 2 to 1 and is "up", the second from 1 to 2 and is "down", the third is "new" and has no
 * previous rank.
 */
function rank<Row extends CountedPlays>(rows: Row[], offset = 0): (Row & RankedPlays)[] {
  const before = rows.filter(({ prevPlays }) => prevPlays > 0).sort((a, b) => b.prevPlays - a.prevPlays);
  return rows.map((row, index) => {
    const rank = offset + index + 1;
    if (row.prevPlays === 0) return { ...row, rank, prevRank: null, deltaRank: null, trend: 'new' };
    const prevRank = before.indexOf(row) + 1;
    const deltaRank = prevRank - rank;
    return { ...row, rank, prevRank, deltaRank, trend: deltaRank > 0 ? 'up' : deltaRank < 0 ? 'down' : 'flat' };
  });
}

const PLAYS_PER_TRACK = `
dated_plays AS (SELECT trackId, playedAt >= ? AS isInWindow FROM real_plays WHERE trackId IS NOT NULL),
played AS (
  SELECT trackId, sum(isInWindow) AS plays, sum(NOT isInWindow) AS prevPlays FROM dated_plays GROUP BY trackId
)`;

/**
 * LIMIT -1 limits nothing, but keeps SQLite from merging the sorted subquery into the join, and
 * CROSS JOIN keeps it as the outer loop, so tracks are looked up in ranked order. The track id
 * settles ties, which keeps pages from overlapping while the data stays the same.
 */
const TOP_TRACKS = `
WITH ${WINDOW_PLAYS}, ${PLAYS_PER_TRACK},
sorted AS (SELECT * FROM played WHERE plays > 0 ORDER BY plays DESC, trackId LIMIT -1)
SELECT trackId, ${TITLE} AS title, ${ARTIST} AS artist, plays, prevPlays
FROM sorted CROSS JOIN tracks ON tracks.id = trackId
WHERE ${HAS_NAME} ORDER BY plays DESC, trackId LIMIT ? OFFSET ?`;

/**
 * A track with two genres adds its plays to both. Genres played only in the time before drop out
 * by the HAVING.
 */
const TOP_GENRES = `
WITH ${WINDOW_PLAYS}, ${TRACK_FACTS}, ${PLAYS_PER_TRACK}
SELECT trim(genre.value) AS genre, sum(plays) AS plays, sum(prevPlays) AS prevPlays
FROM played JOIN facts USING (trackId), json_each(genres) AS genre
WHERE trim(genre.value) <> '' GROUP BY 1 HAVING sum(plays) > 0 ORDER BY sum(plays) DESC, 1 LIMIT ?`;

const FIRST_PLAYS = `
WITH ${ALL_PLAYS},
played AS (
  SELECT trackId, min(playedAt) AS firstPlayedAt, count(*) FILTER (WHERE playedAt < ?) AS playsInWindow
  FROM real_plays WHERE trackId IS NOT NULL GROUP BY trackId
),
sorted AS (
  SELECT * FROM played WHERE firstPlayedAt >= ? AND firstPlayedAt < ? ORDER BY firstPlayedAt DESC, trackId LIMIT -1
)
SELECT trackId, ${TITLE} AS title, ${ARTIST} AS artist, firstPlayedAt, playsInWindow
FROM sorted CROSS JOIN tracks ON tracks.id = trackId
WHERE ${HAS_NAME} ORDER BY firstPlayedAt DESC, trackId LIMIT ? OFFSET ?`;

/**
 * The order also applies to the id, so that plays of the same moment are turned round too. Plays
 * without a track are left out first, so a set opens with its first known track. A set belongs to
 * the cohort of the genre that most of its plays have, the alphabet deciding ties. The percentage
 * is of all chosen sets, also those whose track is then dropped for want of a name: 3 of 12 sets
 * are 25.
 */
const openersOrClosers = (order: 'ASC' | 'DESC', isCohort: boolean) => `
WITH ${WINDOW_PLAYS}, ${TRACK_FACTS},
known_plays AS (SELECT id, setId, trackId, playedAt FROM real_plays WHERE trackId IS NOT NULL),
genres AS (
  SELECT setId, trim(genre.value) AS genre,
    row_number() OVER (PARTITION BY setId ORDER BY count(*) DESC, trim(genre.value)) AS place
  FROM known_plays JOIN facts USING (trackId), json_each(genres) AS genre
  WHERE trim(genre.value) <> '' GROUP BY setId, 2
),
placed AS (
  SELECT setId, trackId, row_number() OVER (PARTITION BY setId ORDER BY playedAt ${order}, id ${order}) AS place
  FROM known_plays
),
chosen AS (
  SELECT trackId FROM placed WHERE place = 1
  ${isCohort ? 'AND setId IN (SELECT setId FROM genres WHERE place = 1 AND genre = ? COLLATE NOCASE)' : ''}
)
SELECT trackId, ${TITLE} AS title, ${ARTIST} AS artist, count(*) AS count,
  100.0 * count(*) / (SELECT count(*) FROM chosen) AS percentOfSets
FROM chosen JOIN tracks ON tracks.id = trackId
WHERE ${HAS_NAME} GROUP BY trackId ORDER BY count DESC, trackId LIMIT ?`;
