/*
 * Answers questions about single tracks: details, play history, neighbours in the mix, place
 * within sets, and played files without a known name. The public methods bind parameters to the
 * SQL texts at the end and reshape the rows, turning stored times into dates and keys into Camelot
 * notation. Detail also asks the rotation object for the track's standing. No state is kept
 * between calls. The placeholders are positional, so each parameter list has to follow the order
 * in its statement, including those inside shared fragments.
 */
import { normalizeKeyToCamelot } from '../../common/camelot';
import { DJ_PROGRAM_NAMES } from '../../common/dj';
import type {
  MissingTrackRow,
  MissingTracksPage,
  MixFlowEdge,
  TrackDetail,
  TrackMetaRow,
  TrackMixFlow,
  TrackPlayPage,
  TrackPlayRow,
  TrackPositionDistribution,
} from '../../common/played-tracks';
import { Refusal } from '../../common/refusal';
import type { SetHistoryWindow, SetKind } from '../../common/set-history';
import type { SqlQueryRunner } from '../database/worker/database-worker-service';
import { SetTuning } from './set-tuning';
import { ARTIST, type Stored, TITLE, toPage, withMoments } from './stored-rows';
import { TRACK_FACTS } from './track-facts';
import type { TrackRotation } from './track-rotation';
import { ALL_PLAYS, kindsParam, WINDOW_PLAYS, windowParams } from './window-plays';

interface TrackRequest {
  trackId: number;
  kinds?: SetKind[];
}
interface Paging {
  limit?: number;
  offset?: number;
}

/** A track's way through the sets, and the played files that the library does not know. */
export class TrackHistory {
  readonly #db: SqlQueryRunner;
  /**
   * Only getStandings is needed, so a test or caller can pass anything that offers it.
   */
  readonly #rotation: Pick<TrackRotation, 'getStandings'>;

  constructor(db: SqlQueryRunner, rotation: Pick<TrackRotation, 'getStandings'>) {
    this.#db = db;
    this.#rotation = rotation;
  }

  async getTrackDetail({ trackId, kinds }: TrackRequest): Promise<TrackDetail> {
    // The id is a primary lookup with at most one row; genres arrive as JSON text, "[]" when the
    // track has none, so the parse below always gets valid input.
    const [track] = await this.#db.query<TrackRow & { genres: string }>(TRACK, [trackId]);
    if (!track) throw new Refusal('no-such-track', { id: trackId });
    // The three parts do not depend on each other and are asked for together; if one fails, the
    // whole detail fails. The standings come back as a function that is called with a track id.
    const [standingOf, positionDistribution, mixFlow] = await Promise.all([
      this.#rotation.getStandings([trackId], kinds),
      this.#getPositions(trackId, kinds),
      this.#getMixFlow(trackId, kinds),
    ]);
    // The key is taken out here so that it leaves as rawKey and camelotKey and not a third time
    // under its column name.
    const { genres, key, ...facts } = track;
    return {
      ...facts,
      genres: JSON.parse(genres),
      rawKey: key,
      camelotKey: normalizeKeyToCamelot(key),
      ...standingOf(trackId),
      positionDistribution,
      mixFlow,
    };
  }

  async getTrackMeta(trackIds: number[]): Promise<TrackMetaRow[]> {
    const rows = await this.#db.query<Stored<MetaRow>>(META, [JSON.stringify(trackIds)]);
    // SQLite has no booleans, so the flags arrive as 0 or 1 and are compared here. The raw key is
    // dropped in favour of the Camelot one.
    return withMoments<MetaRow>(rows, 'lastPlayedAt').map(({ key, isDeleted, isVolumeOffline, ...row }) => ({
      ...row,
      camelotKey: normalizeKeyToCamelot(key),
      isDeleted: isDeleted === 1,
      isVolumeOffline: isVolumeOffline === 1,
    }));
  }

  /** Every play of a track in a set, short ones too, the newest first. */
  async getTrackPlayHistory(request: TrackRequest & Paging): Promise<TrackPlayPage> {
    const { trackId, kinds, limit = 50, offset = 0 } = request;
    // In the order of the placeholders: kinds for the shared plays, the track for choosing its
    // sets, the track again for keeping its plays, then the page. The one extra row only tells
    // whether more follow and is cut off by toPage.
    const params = [kindsParam(kinds), trackId, trackId, limit + 1, offset];
    const rows = await this.#db.query<Stored<TrackPlayRow>>(PLAYS_OF_TRACK, params);
    return toPage(withMoments<TrackPlayRow>(rows, 'playedAt'), { limit, offset });
  }

  /** Unlike other questions about a window, this one is about all programs when none is chosen. */
  async getMissingTracks(request: SetHistoryWindow & Paging): Promise<MissingTracksPage> {
    const { limit = 50, offset = 0 } = request;
    // The window's own parameters come first because its fragment opens the statement.
    const params = [...windowParams(request, Object.keys(DJ_PROGRAM_NAMES)), limit + 1, offset];
    const rows = await this.#db.query<Omit<Stored<MissingTrackRow>, 'displayName'>>(MISSING, params);
    const named = rows.map((row) => ({ ...row, displayName: fileNameOf(row.originalFilePath) }));
    return toPage(withMoments<MissingTrackRow>(named, 'firstPlayedAt', 'lastPlayedAt'), { limit, offset });
  }

  /** What was mixed into the track and out of it, over all time. */
  async #getMixFlow(trackId: number, kinds?: SetKind[]): Promise<TrackMixFlow> {
    // The track is bound three times: to choose its sets, for the incoming edges and for the
    // outgoing ones.
    const edges = await this.#db.query<MixFlowEdge & { isOutgoing: number; total: number }>(MIX_FLOW, [
      kindsParam(kinds),
      trackId,
      trackId,
      trackId,
    ]);
    // Each row of a side repeats that side's total, so the first one is enough, and a side without
    // rows totals 0. The total also counts neighbours beyond the 30 returned, so it can exceed the
    // sum of the edges.
    const side = (outgoing: number) => {
      const found = edges.filter(({ isOutgoing }) => isOutgoing === outgoing);
      return { total: found[0]?.total ?? 0, edges: found.map(({ isOutgoing, total, ...edge }) => edge) };
    };
    const [incoming, outgoing] = [side(0), side(1)];
    return {
      trackId,
      outgoing: outgoing.edges,
      incoming: incoming.edges,
      outgoingTotal: outgoing.total,
      incomingTotal: incoming.total,
    };
  }

  async #getPositions(trackId: number, kinds?: SetKind[]): Promise<TrackPositionDistribution> {
    const params = [kindsParam(kinds), trackId, trackId];
    // In a set of 21 real plays, the 11th has 10 before it and 20 others: 10 * 10 / 20 is 5, which
    // puts it in decile 6 with progress 0.5. The last play would come out as 11 and is held at 10.
    // In a set of one play the division by zero yields null, which counts as decile 1 and adds no
    // progress.
    const deciles = await this.#db.query<Decile>(POSITIONS, params);
    const totalAppearances = deciles.reduce((sum, { count }) => sum + count, 0);
    const totalProgress = deciles.reduce((sum, { progress }) => sum + progress, 0);
    // SQL yields no row for an empty decile, so the ten buckets are filled up with zeros here. The
    // average is guarded against a track that appears nowhere, which would otherwise give NaN.
    return {
      trackId,
      buckets: Array.from({ length: 10 }, (_, index) => ({
        decile: index + 1,
        count: deciles.find(({ decile }) => decile === index + 1)?.count ?? 0,
      })),
      avgProgressPct: totalAppearances === 0 ? 0 : (totalProgress / totalAppearances) * 100,
      totalAppearances,
      sets: deciles[0]?.sets ?? 0,
    };
  }
}

interface Decile {
  decile: number;
  count: number;
  /**
   * Summed over the plays of the decile, each between 0 and 1; it becomes an average only after
   * all deciles are added up.
   */
  progress: number;
  /** How many sets hold the track, the same in each row. */
  sets: number;
}

type TrackRow = Pick<TrackDetail, 'trackId' | 'title' | 'artist' | 'bpm' | 'year' | 'filePath' | 'durationSec'> & {
  key: string | null;
};
type MetaRow = TrackRow &
  Pick<TrackMetaRow, 'genre' | 'lastPlayedAt' | 'rating'> & { isDeleted: number; isVolumeOffline: number };

/** "C:\Music\Song.mp3" is "Song.mp3" too, wherever the library is opened. */
function fileNameOf(path: string): string {
  // A path that ends in a separator leaves an empty last part, and the whole path is shown
  // instead.
  return path.split(/[/\\]/).at(-1) || path;
}

const TRACK_COLUMNS = `tracks.id AS trackId, ${TITLE} AS title, ${ARTIST} AS artist, tags ->> 'key' AS key,
  tags ->> 'bpm' AS bpm, tags ->> 'year' AS year, filePath, tags ->> 'duration' AS durationSec`;

/**
 * Entries of the genre list that are not texts are left out.
 */
const TRACK = `
SELECT ${TRACK_COLUMNS}, (SELECT json_group_array(value) FROM json_each(tags, '$.genre') WHERE type = 'text') AS genres
FROM tracks WHERE id = ?`;

/**
 * Plays of 20 seconds or less, or of unknown length, do not count as the last one. A track whose
 * folder has no volume yields null for the comparison, which is read as not offline. Nothing
 * orders the rows, and an id asked for twice yields one row.
 */
const META = `
SELECT ${TRACK_COLUMNS}, tags ->> '$.genre[0]' AS genre, tags ->> 'rating' AS rating, isDeleted,
  ifnull(isOnline = 0, 0) AS isVolumeOffline,
  (SELECT max(playedAt) FROM dj_play_history WHERE trackId = tracks.id AND playDurationSec > ${SetTuning.realPlaySec})
    AS lastPlayedAt
FROM tracks LEFT JOIN folders ON folders.id = folderId LEFT JOIN volumes ON volumes.id = volumeId
WHERE tracks.id IN (SELECT value FROM json_each(?))`;

const SETS_OF_TRACK = '(SELECT setId FROM dj_play_history WHERE trackId = ?)';

/**
 * Positions are numbered over all plays of a set before the track is picked out; filtering earlier
 * would number only the track's own plays. A track that comes third of twelve therefore gets 3 and
 * 12.
 */
const PLAYS_OF_TRACK = `
WITH ${ALL_PLAYS},
placed AS (
  SELECT id, setId, trackId, row_number() OVER (PARTITION BY setId ORDER BY playedAt, id) AS positionInSet,
    count(*) OVER (PARTITION BY setId) AS setTrackCount
  FROM plays WHERE setId IN ${SETS_OF_TRACK}
)
SELECT play.id AS playId, play.setId, playedAt, positionInSet, setTrackCount, bpmAtPlay, playDurationSec, deckNumber,
  timezone AS venueTimeZone
FROM placed JOIN dj_play_history AS play USING (id)
LEFT JOIN set_metadata ON set_metadata.setId = play.setId LEFT JOIN venues ON venues.id = venueId
WHERE placed.trackId = ? ORDER BY playedAt DESC, play.id DESC LIMIT ? OFFSET ?`;

/**
 * Plays without a track are removed before neighbours are looked up, so A, an unknown file, B
 * counts as a mix from A into B. Since the window is split by set, the last track of one set never
 * leads into the next. Ties in count are settled by track id.
 */
const MIX_FLOW = `
WITH ${ALL_PLAYS},
near AS (
  SELECT trackId, lag(trackId) OVER played AS before, lead(trackId) OVER played AS after
  FROM real_plays WHERE trackId IS NOT NULL AND setId IN ${SETS_OF_TRACK}
  WINDOW played AS (PARTITION BY setId ORDER BY playedAt, id)
),
edges AS (
  SELECT 0 AS isOutgoing, before AS otherTrackId FROM near WHERE trackId = ? AND before IS NOT NULL
  UNION ALL SELECT 1, after FROM near WHERE trackId = ? AND after IS NOT NULL
),
ranked AS (
  SELECT isOutgoing, otherTrackId, count(*) AS count, sum(count(*)) OVER (PARTITION BY isOutgoing) AS total,
    row_number() OVER (PARTITION BY isOutgoing ORDER BY count(*) DESC, otherTrackId) AS place
  FROM edges GROUP BY isOutgoing, otherTrackId
)
SELECT isOutgoing, otherTrackId, ${TITLE} AS title, ${ARTIST} AS artist, count, total
FROM ranked LEFT JOIN tracks ON tracks.id = otherTrackId WHERE place <= 30 ORDER BY place`;

/** A set's first play is at 0, its last one at 1. */
const POSITIONS = `
WITH ${ALL_PLAYS},
placed AS (
  SELECT setId, trackId, row_number() OVER (PARTITION BY setId ORDER BY playedAt, id) - 1 AS before,
    count(*) OVER (PARTITION BY setId) - 1 AS others
  FROM real_plays WHERE setId IN ${SETS_OF_TRACK}
),
of_track AS (SELECT * FROM placed WHERE trackId = ?)
SELECT min(ifnull(before * 10 / others, 0) + 1, 10) AS decile, count(*) AS count,
  total(1.0 * before / others) AS progress, (SELECT count(DISTINCT setId) FROM of_track) AS sets
FROM of_track GROUP BY decile`;

/**
 * A play is nameless when its file has no track or when the track has neither title nor artist.
 * Rows are grouped by path, so one file played twenty times is one line with 20 plays.
 */
const MISSING = `
WITH ${WINDOW_PLAYS}, ${TRACK_FACTS},
nameless AS (SELECT id FROM real_plays LEFT JOIN facts USING (trackId) WHERE name IS NULL)
SELECT originalFilePath, count(*) AS plays, min(playedAt) AS firstPlayedAt, max(playedAt) AS lastPlayedAt
FROM nameless JOIN dj_play_history USING (id)
GROUP BY originalFilePath ORDER BY plays DESC, lastPlayedAt DESC, originalFilePath LIMIT ? OFFSET ?`;
