/*
 * Judges tracks by their play history: whether they are in use, how familiar they are and which
 * were dropped. Counting, scoring and paging happen in SQL texts put together from shared
 * fragments, while the methods bind parameters and reshape rows. Familiarity arrives as flat
 * columns, which `withFamiliarity` folds into one object. Parameters are positional and follow the
 * question marks: the kinds, then the present second, then what the query itself needs. What
 * `updateForgottenState` saves decides which tracks `getForgottenTracks` offers later.
 */
import type {
  Familiarity,
  ForgottenStatePatch,
  ForgottenTrackRow,
  ForgottenTracksPage,
  RotationBucketRow,
  RotationBuckets,
  RotationStatus,
  TrackDetail,
} from '../../common/played-tracks';
import type { SetKind } from '../../common/set-history';
import type { DatabaseWorkerService } from '../database/worker/database-worker-service';
import { savePatch } from './save-patch';
import { SetTuning } from './set-tuning';
import { ARTIST, HAS_NAME, type Stored, TITLE, toPage, withMoments } from './stored-rows';
import { ALL_PLAYS, kindsParam } from './window-plays';

/** What a track means to the DJ today. The plays are those in sets. */
type TrackStanding = Pick<
  TrackDetail,
  'rotationStatus' | 'familiarity' | 'currentPlays' | 'priorPlays' | 'lifetimePlays' | 'lastPlayedAt'
>;

/**
 * The base that `getStandings` spreads its findings over, so a track that a query does not return
 * still has every field.
 */
const NEVER_PLAYED: TrackStanding = {
  rotationStatus: 'none',
  familiarity: { score: 0, tier: 'cold', recencyWeighted: 0, setBreadth: 0, lifetimeCount: 0 },
  currentPlays: 0,
  priorPlays: 0,
  lifetimePlays: 0,
  lastPlayedAt: null,
};

/** Tells whether tracks are in use or dropped, familiar or not, and which ones are forgotten. */
export class TrackRotation {
  readonly #db: Pick<DatabaseWorkerService, 'query' | 'run'>;

  constructor(db: Pick<DatabaseWorkerService, 'query' | 'run'>) {
    this.#db = db;
  }

  /**
   * Gives back a lookup instead of a list, so an id without plays still gets an answer. The two
   * queries differ in scope: a track played solely outside of sets can be 'retired' here and yet
   * have 0 lifetime plays, no last play and a cold familiarity, since those figures come from
   * sets.
   */
  async getStandings(trackIds: number[], kinds?: SetKind[]): Promise<(trackId: number) => TrackStanding> {
    if (trackIds.length === 0) return () => NEVER_PLAYED;
    // Both queries take these three in this order. One shared clock reading keeps the status and
    // the familiarity on the same instant.
    const params = [kindsParam(kinds), nowSec(), JSON.stringify(trackIds)];
    const [counted, familiar] = await Promise.all([
      this.#db.query<Stored<CountedTrack>>(STATUSES, params),
      this.#db.query<{ trackId: number } & FamiliarityColumns>(FAMILIARITY, params),
    ]);
    const countsOf = new Map(
      withMoments<CountedTrack>(counted, 'lastPlayedAt').map(({ trackId, ...counts }) => [trackId, counts]),
    );
    const familiarityOf = new Map(familiar.map(({ trackId, ...row }) => [trackId, withFamiliarity(row)]));
    return (trackId) => ({ ...NEVER_PLAYED, ...countsOf.get(trackId), ...familiarityOf.get(trackId) });
  }

  /**
   * The limit holds for each bucket by itself, not for all together, while the totals count what
   * was there before the limit.
   */
  async getRotationBuckets(request: { limit?: number; kinds?: SetKind[] } = {}): Promise<RotationBuckets> {
    const { limit = 100, kinds } = request;
    const found = await this.#db.query<BucketRow>(BUCKETS, [kindsParam(kinds), nowSec(), limit]);
    const bucketOf = (status: RotationStatus) => {
      // The query sorts by place across all statuses, so filtering keeps the order within a
      // bucket. The total is repeated on each row; a bucket without rows has none to read and
      // reports 0.
      const inBucket = found.filter(({ rotationStatus }) => rotationStatus === status);
      const rows = inBucket.map(({ total, ...row }) => withFamiliarity(row));
      return { rows: withMoments<RotationBucketRow>(rows, 'lastPlayedAt'), total: inBucket[0]?.total ?? 0 };
    };
    const [rising, inRotation, declining, retired] = [
      bucketOf('rising'),
      bucketOf('in_rotation'),
      bucketOf('declining'),
      bucketOf('retired'),
    ];
    return {
      rising: rising.rows,
      inRotation: inRotation.rows,
      declining: declining.rows,
      retired: retired.rows,
      totals: {
        rising: rising.total,
        inRotation: inRotation.total,
        declining: declining.total,
        retired: retired.total,
      },
    };
  }

  /** Tracks that the DJ used to play, the most lately played first. */
  async getForgottenTracks(
    request: { limit?: number; offset?: number; kinds?: SetKind[] } = {},
  ): Promise<ForgottenTracksPage> {
    const { limit = 50, offset = 0, kinds } = request;
    // Asks for one row beyond the page: with a limit of 50, a 51st row shows that more tracks
    // follow. `toPage` gets the limit without the extra one.
    const rows = await this.#db.query<ForgottenRow>(FORGOTTEN, [kindsParam(kinds), nowSec(), limit + 1, offset]);
    // The query lets no dismissed track through, so the flag can be a constant.
    const tracks = rows.map((row) => ({ ...withFamiliarity(row), isDismissed: false }));
    return toPage(withMoments<ForgottenTrackRow>(tracks, 'lastPlayedAt', 'snoozedUntil'), { limit, offset });
  }

  /** What the user says to a track that was offered as forgotten. */
  async updateForgottenState(trackId: number, { dismissed, snoozedUntil }: ForgottenStatePatch): Promise<void> {
    // Null and undefined pass through unchanged. A date that cannot be read makes `toISOString`
    // throw before anything is written. The ISO text is in a form that `unixepoch` in FORGOTTEN
    // can compare with the present.
    const state = { dismissed, snoozedUntil: snoozedUntil && new Date(snoozedUntil).toISOString() };
    const { sql, params } = savePatch('forgotten_tracks_state', ['trackId', trackId], state);
    await this.#db.run(sql, params);
  }
}

type CountedTrack = { trackId: number } & Omit<TrackStanding, 'familiarity'>;

/**
 * The familiarity as the queries return it. The names must match FAMILIARITY_COLUMNS, because
 * `withFamiliarity` picks them by name.
 */
interface FamiliarityColumns {
  score: number;
  recencyWeighted: number;
  setBreadth: number;
  lifetimeCount: number;
}
type WithColumns<Row> = Omit<Stored<Row>, 'familiarity'> & FamiliarityColumns;
type BucketRow = WithColumns<RotationBucketRow> & { total: number };
type ForgottenRow = Omit<WithColumns<ForgottenTrackRow>, 'isDismissed'>;

/**
 * Moves the four figures into one object, adds the tier and keeps all other columns. The bounds
 * are exclusive: a score of 75 is still 'familiar' and 76 is 'hot', while 25 is 'cold'.
 */
function withFamiliarity<Row extends FamiliarityColumns>(columns: Row) {
  const { score, recencyWeighted, setBreadth, lifetimeCount, ...row } = columns;
  const tier: Familiarity['tier'] = score > 75 ? 'hot' : score > 50 ? 'familiar' : score > 25 ? 'warming' : 'cold';
  return { ...row, familiarity: { score, tier, recencyWeighted, setBreadth, lifetimeCount } };
}

/**
 * Whole seconds, the unit of SQLite's `unixepoch`, against which the queries compare it.
 */
function nowSec(): number {
  return Math.floor(Date.now() / 1000);
}

const DAY_SEC = 86_400;
const ROTATION_SEC = SetTuning.rotationDays * DAY_SEC;
const RETIRED_SEC = SetTuning.retiredDays * DAY_SEC;
/** A familiar track is forgotten while its last play is so long ago; after that it is so once it is retired. */
const [FORGOTTEN_FROM_SEC, FORGOTTEN_TO_SEC] = [60 * DAY_SEC, 180 * DAY_SEC];

/**
 * Needs lifetimePlays, lastPlayedSec, currentPlays, priorPlays and now as columns of the query
 * around it. The order of the cases counts: 'retired' wins over all, and too few recent plays are
 * settled before any trend. Multiplying instead of dividing copes with 0 prior plays: 5 against 0
 * gives 500 >= 0, so 'rising'. If the trend were 20 percent, 10 prior plays would need 12 current
 * ones to rise and 8 or fewer to decline.
 */
const ROTATION_STATUS = `CASE
  WHEN lifetimePlays > ${SetTuning.retiredPlays} AND lastPlayedSec < now - ${RETIRED_SEC} THEN 'retired'
  WHEN currentPlays + priorPlays < ${SetTuning.rotationMinPlays} THEN iif(currentPlays > 0, 'in_rotation', 'none')
  WHEN currentPlays * 100 >= priorPlays * ${100 + SetTuning.trendPercent} THEN 'rising'
  WHEN currentPlays * 100 <= priorPlays * ${100 - SetTuning.trendPercent} THEN 'declining'
  ELSE 'in_rotation'
END`;

/**
 * Two adjoining periods of equal length. A play exactly on the border belongs to the current one
 * alone, and a play from the future counts as current, as there is no upper bound.
 */
const CURRENT = `playedSec >= now - ${ROTATION_SEC}`;
const PRIOR = `playedSec >= now - ${2 * ROTATION_SEC} AND playedSec < now - ${ROTATION_SEC}`;

/** The status also heeds plays outside of sets. */
const STATUSES = `
WITH played AS (
  SELECT trackId, unixepoch(playedAt) AS playedSec, setId, now
  FROM (SELECT value AS kind FROM json_each(?)), (SELECT ? AS now), dj_play_history
  WHERE coalesce(sessionKind, 'unknown') = kind AND playDurationSec > ${SetTuning.realPlaySec}
    AND coalesce(isLoaded, 0) = 0 AND trackId IN (SELECT value FROM json_each(?))
),
counted AS (
  SELECT trackId, now, count(*) AS lifetimePlays, max(playedSec) AS lastPlayedSec,
    count(setId) FILTER (WHERE ${CURRENT}) AS currentPlays, count(setId) FILTER (WHERE ${PRIOR}) AS priorPlays,
    count(setId) AS playsInSets, max(playedSec) FILTER (WHERE setId IS NOT NULL) AS lastInSetSec
  FROM played GROUP BY trackId
)
SELECT trackId, ${ROTATION_STATUS} AS rotationStatus, currentPlays, priorPlays, playsInSets AS lifetimePlays,
  datetime(lastInSetSec, 'unixepoch') AS lastPlayedAt
FROM counted`;

/**
 * Every track that was played, with how familiar it is beside all others. Takes the kinds and the present second. A play
 * from the future, logged while the clock was wrong, weighs no more than one of now.
 */
const PLAYED_TRACKS = `${ALL_PLAYS},
played AS MATERIALIZED (
  SELECT trackId, now, count(*) AS lifetimePlays, max(playedSec) AS lastPlayedSec, count(DISTINCT setId) AS sets,
    sum(exp(min(playedSec - now, 0) / ${SetTuning.familiarityDecayDays * DAY_SEC}.0)) AS recency,
    count(*) FILTER (WHERE ${CURRENT}) AS currentPlays, count(*) FILTER (WHERE ${PRIOR}) AS priorPlays
  FROM real_plays, (SELECT ? AS now) WHERE trackId IS NOT NULL GROUP BY trackId
),
shares AS (
  SELECT *, recency / (SELECT max(recency) FROM played) AS recencyWeighted,
    1.0 * sets / (SELECT max(sets) FROM played) AS setBreadth,
    1.0 * lifetimePlays / (SELECT max(lifetimePlays) FROM played) AS lifetimeCount
  FROM played
),
played_tracks AS (
  SELECT *, CAST(100 * min(1, 0.5 * recencyWeighted + 0.3 * setBreadth + 0.2 * lifetimeCount) + 0.5 AS INTEGER) AS score
  FROM shares
)`;
const FAMILIARITY_COLUMNS = 'score, recencyWeighted, setBreadth, lifetimeCount';
const LAST_PLAYED_AT = "datetime(lastPlayedSec, 'unixepoch') AS lastPlayedAt";

/**
 * The ids are filtered last because the shares are measured against the highest values of all
 * tracks; filtered earlier, a single track would be its own maximum and score 100. With shares of
 * 0.5, 0.3 and 0.4 the sum is 0.25 + 0.09 + 0.08 = 0.42, so the score is 42.
 */
const FAMILIARITY = `
WITH ${PLAYED_TRACKS}
SELECT trackId, ${FAMILIARITY_COLUMNS} FROM played_tracks WHERE trackId IN (SELECT value FROM json_each(?))`;

/**
 * Tracks without a name are left out before counting and numbering, so they take neither a place
 * nor a share of the total. The window count runs before the limit: of 130 rising tracks and a
 * limit of 100, 100 rows come back, each with a total of 130. The track id settles ties.
 */
const BUCKETS = `
WITH ${PLAYED_TRACKS},
judged AS (
  SELECT *, ${ROTATION_STATUS} AS rotationStatus FROM played_tracks WHERE lifetimePlays >= ${SetTuning.rotationMinPlays}
),
ranked AS (
  SELECT judged.*, count(*) OVER (PARTITION BY rotationStatus) AS total,
    row_number() OVER (
      PARTITION BY rotationStatus
      ORDER BY CASE rotationStatus WHEN 'declining' THEN priorPlays WHEN 'retired' THEN lifetimePlays ELSE currentPlays END DESC,
        trackId
    ) AS place
  FROM judged JOIN tracks ON tracks.id = trackId WHERE rotationStatus <> 'none' AND ${HAS_NAME}
)
SELECT trackId, ${TITLE} AS title, ${ARTIST} AS artist, currentPlays, priorPlays, lifetimePlays, ${LAST_PLAYED_AT},
  rotationStatus, total, ${FAMILIARITY_COLUMNS}
FROM ranked JOIN tracks ON tracks.id = trackId WHERE place <= ? ORDER BY place`;

/**
 * AND binds before OR: a retired track qualifies at any score, another needs a score of 50 and a
 * last play 60 to 180 days ago. The left join keeps tracks without a saved state, and the
 * `coalesce` calls read the absence as neither dismissed nor snoozed. A snooze that ends this very
 * second is over. Sorting ties by track id keeps the pages from overlapping.
 */
const FORGOTTEN = `
WITH ${PLAYED_TRACKS},
dropped AS (
  SELECT *, lastPlayedSec < now - ${RETIRED_SEC} AS isRetired FROM played_tracks
  WHERE lifetimePlays > ${SetTuning.retiredPlays}
)
SELECT trackId, ${TITLE} AS title, ${ARTIST} AS artist, lifetimePlays, ${LAST_PLAYED_AT}, ${FAMILIARITY_COLUMNS},
  iif(isRetired, 'retired', 'in_rotation') AS rotationStatus, snoozedUntil
FROM dropped JOIN tracks ON tracks.id = trackId LEFT JOIN forgotten_tracks_state USING (trackId)
WHERE (isRetired OR score >= 50 AND lastPlayedSec BETWEEN now - ${FORGOTTEN_TO_SEC} AND now - ${FORGOTTEN_FROM_SEC})
  AND coalesce(dismissed, 0) = 0 AND coalesce(unixepoch(snoozedUntil) <= now, 1) AND ${HAS_NAME}
ORDER BY lastPlayedSec DESC, trackId LIMIT ? OFFSET ?`;
