/*
 * Lists the sets of a time window, and the DJ programs that sets can come from. The list is made
 * by one large SQL statement: the plays of the window are grouped into sets, the leading genres
 * are worked out for each, and names of programs, venues and event types are joined on. SQL builds
 * each record as JSON, so the field table below decides what a record looks like.
 */
import type { InstalledDjApp, SerializedSetSummary, SetHistoryWindow } from '../../common/set-history';
import type { JsonList } from '../../platform/desktop-shell';
import type { DatabaseWorkerService } from '../database/worker/database-worker-service';
import { TRACK_FACTS } from './track-facts';
import { DEFAULT_SET_HISTORY_APP_SLUGS, WINDOW_PLAYS, windowParams } from './window-plays';

/** The sets of a window, and the programs whose sets there are. */
export class SetList {
  /**
   * Narrowed to the two methods used: query yields rows, queryJson yields the list as ready JSON.
   */
  readonly #db: Pick<DatabaseWorkerService, 'query' | 'queryJson'>;

  constructor(db: Pick<DatabaseWorkerService, 'query' | 'queryJson'>) {
    this.#db = db;
  }

  /** The newest first. Ten years have thousands, so the list passes through this process unread. */
  listSessions(window: SetHistoryWindow): Promise<JsonList> {
    return this.#db.queryJson(SETS, windowParams(window));
  }

  getInstalledDjApps(): Promise<InstalledDjApp[]> {
    // The slugs are bound as one JSON text that json_each unfolds, so the statement stays the same
    // however many there are.
    return this.#db.query(
      'SELECT id, slug, name FROM dj_apps WHERE slug IN (SELECT value FROM json_each(?)) ORDER BY name',
      [JSON.stringify(DEFAULT_SET_HISTORY_APP_SLUGS)],
    );
  }
}

/** A play of two genres counts for both. */
const TOP_GENRES = `(
  SELECT json_group_array(json_object('genre', genre, 'count', count, 'percentage', round(100.0 * count / total, 1)))
  FROM (
    SELECT trim(genre.value) AS genre, count(*) AS count, sum(count(*)) OVER () AS total
    FROM dj_play_history AS play JOIN facts USING (trackId), json_each(genres) AS genre
    WHERE play.setId = sets.setId AND play.playedAt BETWEEN sets.startedAt AND sets.lastPlayedAt
      AND trim(genre.value) <> ''
    GROUP BY 1 ORDER BY count DESC, genre LIMIT 3
  )
)`;

/**
 * The inner quotes belong to the value, since it is pasted into strftime as an SQL literal. %f
 * gives seconds with milliseconds, as in 2025-07-01T12:00:00.000Z.
 */
const ISO = "'%Y-%m-%dT%H:%M:%fZ'";

/** Each field of a set by what yields it. */
const FIELDS: Record<keyof SerializedSetSummary, string> = {
  setId: 'setId',
  djAppId: 'sets.djAppId',
  rawSessionId: 'sets.rawSessionId',
  setIndex: 'sets.setIndex',
  appName: 'dj_apps.name',
  appSlug: 'slug',
  sessionKind: 'sessionKind',
  hardware: 'dj_sets.hardware',
  startedAt: `strftime(${ISO}, sets.startedAt)`,
  endedAt: `strftime(${ISO}, endSec, 'unixepoch')`,
  durationMin: 'CAST(round((endSec - unixepoch(sets.startedAt)) / 60.0) AS INTEGER)',
  trackCount: 'sets.trackCount',
  uniqueTrackCount: 'uniqueTrackCount',
  bpmMin: 'bpmMin',
  bpmMax: 'bpmMax',
  bpmAvg: 'bpmAvg',
  topGenre: "topGenres ->> '$[0].genre'",
  topGenres: 'json(topGenres)',
  venueId: 'venueId',
  venueName: 'venues.name',
  venueTimeZone: 'venues.timezone',
  eventTypeId: 'eventTypeId',
  eventTypeName: 'event_types.name',
  customName: 'customName',
};

/**
 * Genres are worked out in a materialised step of their own because the record uses them twice,
 * for topGenre and topGenres. Percentages refer to all genres of a set, as the total is summed
 * before the limit of three: four genres with one play each give 25.0 three times, not 33.3. Left
 * joins keep sets that have no metadata, venue or event type. Sets that began at the same moment
 * are ordered by setId, so the list is stable.
 */
const SETS = `
WITH ${WINDOW_PLAYS}, ${TRACK_FACTS},
sets AS MATERIALIZED (
  SELECT setId, djAppId, sessionId AS rawSessionId, setIndex, coalesce(max(sessionKind), 'unknown') AS sessionKind,
    min(playedAt) AS startedAt, max(playedAt) AS lastPlayedAt,
    max(endSec) AS endSec,
    count(*) AS trackCount, count(DISTINCT trackId) AS uniqueTrackCount,
    min(bpmAtPlay) AS bpmMin, max(bpmAtPlay) AS bpmMax, avg(bpmAtPlay) AS bpmAvg
  FROM plays GROUP BY setId
),
genres_of_sets AS MATERIALIZED (SELECT setId, ${TOP_GENRES} AS topGenres FROM sets)
SELECT json_object(${Object.entries(FIELDS).map(([field, value]) => `'${field}', ${value}`)}) AS record
FROM sets
JOIN genres_of_sets USING (setId)
LEFT JOIN dj_apps ON dj_apps.id = sets.djAppId
LEFT JOIN dj_sets USING (setId)
LEFT JOIN set_metadata USING (setId)
LEFT JOIN venues ON venues.id = venueId
LEFT JOIN event_types ON event_types.id = eventTypeId
ORDER BY sets.startedAt DESC, setId`;
