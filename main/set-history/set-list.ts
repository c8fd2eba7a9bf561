import type { GenreShare, InstalledDjApp, SetHistoryWindow, SetSummary } from '../../common/set-history';
import type { SqlQueryRunner } from '../database/worker/database-worker-service';
import { SetMaterializerConstants } from './set-tuning';
import { type Stored, withMoments } from './stored-rows';
import { TRACK_FACTS } from './track-facts';
import { DEFAULT_SET_HISTORY_APP_SLUGS, WINDOW_PLAYS, windowParams } from './window-plays';

/** The sets of a window, and the programs whose sets there are. */
export class SetList {
  readonly #db: SqlQueryRunner;

  constructor(db: SqlQueryRunner) {
    this.#db = db;
  }

  /** The newest first. */
  async listSessions(window: SetHistoryWindow): Promise<SetSummary[]> {
    const rows = await this.#db.query<SetRow>(SETS, windowParams(window));
    const sets = rows.map((row) => {
      const topGenres: GenreShare[] = JSON.parse(row.topGenres);
      return Object.assign(row, { topGenres, topGenre: topGenres[0]?.genre ?? null });
    });
    return withMoments<SetSummary>(sets, 'startedAt', 'endedAt');
  }

  getInstalledDjApps(): Promise<InstalledDjApp[]> {
    return this.#db.query(
      'SELECT id, slug, name FROM dj_apps WHERE slug IN (SELECT value FROM json_each(?)) ORDER BY name',
      [JSON.stringify(DEFAULT_SET_HISTORY_APP_SLUGS)],
    );
  }
}

type SetRow = Omit<Stored<SetSummary>, 'topGenre' | 'topGenres'> & { topGenres: string };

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

const SETS = `
WITH ${WINDOW_PLAYS}, ${TRACK_FACTS},
sets AS MATERIALIZED (
  SELECT setId, djAppId, sessionId AS rawSessionId, setIndex, coalesce(max(sessionKind), 'unknown') AS sessionKind,
    min(playedAt) AS startedAt, max(playedAt) AS lastPlayedAt, min(playedSec) AS startSec,
    max(playedSec + min(coalesce(playDurationSec, 0), ${SetMaterializerConstants.playCapSec})) AS endSec,
    count(*) AS trackCount, count(DISTINCT trackId) AS uniqueTrackCount,
    min(bpmAtPlay) AS bpmMin, max(bpmAtPlay) AS bpmMax, avg(bpmAtPlay) AS bpmAvg
  FROM plays GROUP BY setId
)
SELECT setId, sets.djAppId, sets.rawSessionId, sets.setIndex, dj_apps.name AS appName, slug AS appSlug, sessionKind,
  dj_sets.hardware, sets.startedAt, datetime(endSec, 'unixepoch') AS endedAt,
  round((endSec - startSec) / 60.0) AS durationMin, sets.trackCount, uniqueTrackCount, bpmMin, bpmMax, bpmAvg,
  ${TOP_GENRES} AS topGenres,
  venueId, venues.name AS venueName, venues.timezone AS venueTimeZone,
  eventTypeId, event_types.name AS eventTypeName, customName
FROM sets
LEFT JOIN dj_apps ON dj_apps.id = sets.djAppId
LEFT JOIN dj_sets USING (setId)
LEFT JOIN set_metadata USING (setId)
LEFT JOIN venues ON venues.id = venueId
LEFT JOIN event_types ON event_types.id = eventTypeId
ORDER BY sets.startedAt DESC, setId`;
