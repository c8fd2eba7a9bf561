/*
 * Counts what the home page shows about the library. The SQL at the end does the counting, and the
 * methods add percentages, labels and differences. Figures that are a single row come through
 * #one, lists through #withTotal, which asks for the number of tracks beside them. Deleted tracks
 * are left out in the SQL of each track figure, so a new query has to do the same. Column names in
 * the SQL are the field names that the methods read, and often those of the result: they can only
 * change together.
 */
import { toCamelotKey } from '../../common/camelot';
import type {
  BpmBucket,
  EnergyDistribution,
  EraBreakdown,
  FileFormatShare,
  GenreBreakdownEntry,
  KeyShare,
  LibraryDurationStats,
  LibraryHealthMetrics,
  MissingKeysStats,
  NewestAdditions,
  TimeRange,
  VideoAudioRatio,
} from '../../common/home';
import type { SqlValue } from '../database/data-source';
import type { SqlQueryRunner } from '../database/worker/database-worker-service';
import { IS_OPEN } from '../duplicates/clusters/cluster-filters';
import { TRACK_FACTS } from '../set-history/track-facts';

/** Figures of the whole library for the home page: of the tracks that My Music lists, also where a file is missing. */
export class LibraryAnalytics {
  readonly #db: SqlQueryRunner;

  constructor(db: SqlQueryRunner) {
    this.#db = db;
  }

  async getTotalTracksCount(): Promise<number> {
    return (await this.#one<{ count: number }>('SELECT count(*) AS count FROM tracks WHERE isDeleted = 0')).count;
  }

  async getDuplicatesCount(): Promise<number> {
    return (await this.#one<{ count: number }>(DUPLICATES)).count;
  }

  /** One entry for all ways to write a key. */
  async getKeyDistribution(): Promise<KeyShare[]> {
    // The total includes tracks without a key, so the percentages need not add up to 100.
    const [total, written] = await this.#withTotal<{ key: string; count: number }>(KEYS);
    const counts = new Map<string, number>();
    // The query groups by spelling. Spellings with the same code are added up here: one "Am" and
    // two "8A" become 8A with 3.
    for (const { key, count } of written) {
      const code = toCamelotKey(key);
      counts.set(code, (counts.get(code) ?? 0) + count);
    }
    // Equal counts are ordered by key, so that the order does not change from one request to the
    // next.
    return [...counts]
      .map(([key, count]) => ({ key, ...share(count, total) }))
      .sort((a, b) => b.count - a.count || (a.key < b.key ? -1 : 1));
  }

  async getMissingKeysStats(): Promise<MissingKeysStats> {
    const { missing, total } = await this.#one<{ missing: number; total: number }>(MISSING_KEYS);
    return { missing, total, percentage: percentage(missing, total) };
  }

  /** A track counts for its first genre; the others are sub-genres of that one. */
  async getGenreBreakdown(): Promise<GenreBreakdownEntry[]> {
    // A row without a sub-genre holds the number of tracks of a main genre. The other rows hold
    // its sub-genres.
    const [total, counted] = await this.#withTotal<{ main: string; subgenre: string | null; count: number }>(GENRES);
    // The rows come sorted by count, so the first twenty are the largest. The filter has to come
    // first, or sub-genres would take up places.
    return counted
      .filter(({ subgenre }) => subgenre === null)
      .slice(0, 20)
      .map(({ main, count }) => {
        // Shares are of the main genre's tracks, not of the library. A track that names a
        // sub-genre twice counts twice, so they can exceed 100 percent.
        const subgenres = counted
          .filter((other) => other.main === main && other.subgenre !== null)
          .map((other) => ({ name: other.subgenre ?? '', ...share(other.count, count) }));
        return { name: main, ...share(count, total), ...(subgenres.length > 0 && { subgenres }) };
      });
  }

  async getVideoAudioRatio(): Promise<VideoAudioRatio> {
    const [total, [videos]] = await this.#withTotal<{ count: number }>(
      'SELECT count(*) AS count FROM tracks WHERE isVideo = 1 AND isDeleted = 0',
    );
    const video = videos?.count ?? 0;
    const audio = total - video;
    return {
      video,
      audio,
      total,
      videoPercentage: percentage(video, total),
      audioPercentage: percentage(audio, total),
    };
  }

  async getBpmDistribution(): Promise<BpmBucket[]> {
    // The total includes tracks without a tempo. Ranges without tracks have no row and are left
    // out.
    const [total, tempos] = await this.#withTotal<{ minBpm: number; count: number }>(TEMPOS);
    // The upper end is not part of a range: 130 belongs to "130-140".
    return tempos.map(({ minBpm, count }) => ({
      range: `${minBpm}-${minBpm + 10}`,
      minBpm,
      maxBpm: minBpm + 10,
      ...share(count, total),
    }));
  }

  async getFileFormatBreakdown(): Promise<FileFormatShare[]> {
    const [total, formats] = await this.#withTotal<{ format: string; count: number }>(FORMATS);
    return formats.map(({ format, count }) => ({ format, ...share(count, total) }));
  }

  async getLibraryHealthMetrics(): Promise<LibraryHealthMetrics> {
    // The number of tracks is taken out, to be used below; the other columns go into the result as
    // they are.
    const [{ totalTracks, ...health }, cues, fingerprints] = await Promise.all([
      this.#one<Omit<LibraryHealthMetrics, 'missingCues' | 'setReadyPercentage' | 'totalStorageFormatted'>>(HEALTH),
      this.#one<{ tracks: number }>(TRACKS_WITH_CUES),
      this.#one<{ completed: number; failed: number }>(FINGERPRINTS),
    ]);
    // The counts come from separate queries, between which the library can change: missing cues
    // therefore never go below 0. Without tracks the fingerprint fields are left out.
    return {
      ...health,
      missingCues: Math.max(0, totalTracks - cues.tracks),
      totalTracks,
      setReadyPercentage: percentage(health.setReadyTracks, totalTracks),
      totalStorageFormatted: formatBytes(health.totalStorageBytes),
      ...(totalTracks > 0 && {
        fingerprintedTracks: fingerprints.completed,
        fingerprintCoverage: percentage(fingerprints.completed, totalTracks),
        fingerprintFailed: fingerprints.failed,
      }),
    };
  }

  async getNewestAdditions(timeRange: TimeRange): Promise<NewestAdditions> {
    // All time begins in 1970, so that one query serves every range. Tracks without a date fail
    // the comparison even then; they are counted apart.
    const since = getTimeRangeDate(timeRange) ?? new Date(0);
    return { ...(await this.#one<Omit<NewestAdditions, 'timeRange'>>(ADDITIONS, [since])), timeRange };
  }

  async getLibraryDurationStats(): Promise<LibraryDurationStats> {
    const durations = await this.#one<{ totalSeconds: number; tracksWithDuration: number; totalTracks: number }>(
      DURATIONS,
    );
    // Each unit is taken from what the larger one leaves: 200,000 seconds are 2 days, 7 hours and
    // 33 minutes. The seconds left over are dropped.
    const { totalSeconds, tracksWithDuration, totalTracks } = durations;
    return {
      ...durations,
      totalDays: Math.floor(totalSeconds / 86_400),
      remainderHours: Math.floor((totalSeconds % 86_400) / 3600),
      remainderMinutes: Math.floor((totalSeconds % 3600) / 60),
      missingDuration: totalTracks - tracksWithDuration,
    };
  }

  getEnergyDistribution(): Promise<EnergyDistribution> {
    // The query names its columns like the fields of the result, so the row is the answer.
    return this.#one(ENERGIES);
  }

  async getEraBreakdown(): Promise<EraBreakdown> {
    const [totalTracks, eras] = await this.#withTotal<{ since: number; count: number }>(ERAS);
    // Shares are of the tracks with a year, so that the eras add up to 100 percent. The rest is
    // reported as missing.
    const withYear = eras.reduce((sum, { count }) => sum + count, 0);
    return {
      eras: eras.map(({ since, count }) => ({
        decade: since < 1970 ? 'Pre-1970s' : `${since}s`,
        ...share(count, withYear),
      })),
      missingYear: totalTracks - withYear,
      totalTracks,
    };
  }

  /**
   * For queries that count without GROUP BY: these give one row even for an empty table, so no row
   * at all is a failure.
   */
  async #one<Row>(sql: string, params?: SqlValue[]): Promise<Row> {
    const [row] = await this.#db.query<Row>(sql, params);
    if (!row) throw new Error('No figures');
    return row;
  }

  #withTotal<Row>(sql: string): Promise<[total: number, rows: Row[]]> {
    return Promise.all([this.getTotalTracksCount(), this.#db.query<Row>(sql)]);
  }
}

/** When a range began, by the user's own calendar. Null for all time. */
export function getTimeRangeDate(range: string): Date | null {
  const date = new Date();
  const days = { '7d': 7, '30d': 30, '90d': 90 }[range];
  const months = { '6m': 6, '1y': 12 }[range];
  // Changes the date in place and keeps the time of day. A day that the earlier month lacks runs
  // over into the next month.
  if (days) date.setDate(date.getDate() - days);
  else if (months) date.setMonth(date.getMonth() - months);
  else return null;
  return date;
}

const UNITS = ['B', 'KB', 'MB', 'GB', 'TB'];

/**
 * Expects whole bytes from 0 up. Zero is handled first, as it has no logarithm.
 */
export function formatBytes(bytes: number): string {
  if (bytes === 0) return '0 B';
  // Each unit is ten powers of two: 1536 has a logarithm of about 10.6, which gives unit 1 and
  // "1.5 KB". Beyond the last unit the number just grows.
  const unit = Math.min(Math.floor(Math.log2(bytes) / 10), UNITS.length - 1);
  return `${(bytes / 1024 ** unit).toFixed(1)} ${UNITS[unit]}`;
}

/**
 * Not rounded. An empty library gives 0, where the division would give NaN.
 */
function percentage(count: number, total: number): number {
  return total === 0 ? 0 : (count / total) * 100;
}

function share(count: number, total: number) {
  return { count, percentage: percentage(count, total) };
}

/**
 * Goes right after WITH; a query can add tables of its own after a comma.
 */
const FACTS = `${TRACK_FACTS},
present AS (SELECT * FROM facts WHERE trackId NOT IN (SELECT id FROM tracks WHERE isDeleted = 1))`;

/**
 * The comparison with '' also drops tracks without a key, as NULL is never unequal to anything.
 */
const KEYS = `
WITH ${FACTS},
keys AS MATERIALIZED (SELECT trim(key) AS key FROM present)
SELECT key, count(*) AS count FROM keys WHERE key <> '' GROUP BY key`;

/**
 * Without ifnull a track that has no key would give NULL and not be counted as missing.
 */
const MISSING_KEYS = `
WITH ${FACTS}
SELECT count(*) FILTER (WHERE ifnull(trim(key), '') = '') AS missing, count(*) AS total FROM present`;

/**
 * Gives a row for each genre of a track, beside its first: ["House", "Deep House"] becomes House
 * alone and House with Deep House. The entry at index 0 has NULL as its sub-genre and so counts
 * the track itself. A track whose first genre is blank is left out with all its others.
 */
const GENRES = `
WITH ${FACTS},
entries AS (
  SELECT trim(genres ->> 0) AS main, iif(entry.key = 0, NULL, trim(entry.value)) AS subgenre
  FROM present, json_each(genres) AS entry WHERE json_type(genres) = 'array' AND trim(entry.value) <> ''
)
SELECT main, subgenre, count(*) AS count FROM entries WHERE main <> ''
GROUP BY main, subgenre ORDER BY count DESC, main, subgenre`;

/**
 * Whole-number division cuts to tens: 129.9 becomes 129, then 12, then 120. Without the cast it
 * would keep its fraction.
 */
const TEMPOS = `
WITH tempos AS MATERIALIZED (SELECT tags ->> 'bpm' AS bpm FROM tracks WHERE isDeleted = 0)
SELECT CAST(bpm AS INTEGER) / 10 * 10 AS minBpm, count(*) AS count
FROM tempos WHERE bpm > 0 GROUP BY minBpm ORDER BY minBpm`;

/** What follows the last dot, unless that dot begins the name or stands in a folder's name. */
const FORMATS = `
WITH ends AS (SELECT substr(filePath, -12) AS end FROM tracks WHERE isDeleted = 0),
dotted AS MATERIALIZED (SELECT end, rtrim(end, replace(end, '.', '')) AS stem FROM ends),
formats AS (
  SELECT upper(substr(end, length(stem) + 1)) AS format FROM dotted
  WHERE stem <> '' AND stem NOT LIKE '%/.' AND stem NOT LIKE '%\\.'
)
SELECT format, count(*) AS count FROM formats WHERE format <> '' AND format NOT GLOB '*[/\\]*'
GROUP BY format ORDER BY count DESC, format`;

/** Decided pairs stay with their cluster, so that a decision can be taken back. They are nobody's worry any more. */
const DUPLICATES = `
SELECT count(*) AS count FROM duplicate_clusters
WHERE id NOT IN (SELECT clusterId FROM duplicate_groups WHERE clusterId IS NOT NULL)
  OR id IN (
    SELECT clusterId FROM duplicate_groups WHERE status = 'pending' AND ${IS_OPEN}
  )`;

/** Nearly all that stands there is a letter. */
const LETTERS_BEYOND_ASCII = '\u00aa-\uffdc';

/**
 * First works out yes or no for each track, then counts. The ifnull calls matter wherever NOT
 * follows: NOT NULL is NULL, and the track would be missed. Tracks without tags are not blamed for
 * a missing tempo or genre. A genre is invalid if it is shorter than two characters, has no letter
 * or holds brackets; "80s" passes by its "s". The bitrate is looked at for MP3 files only, and 192
 * itself is enough.
 */
const HEALTH = `
WITH checked AS MATERIALIZED (
  SELECT tags IS NOT NULL AS hasTags, ifnull(tags ->> 'bpm' > 0, 0) AS hasBpm,
    ifnull(json_array_length(tags, '$.genre') > 0, 0) AS hasGenre,
    EXISTS (
      SELECT 1 FROM json_each(tags, '$.genre')
      WHERE length(trim(value)) < 2 OR value NOT GLOB '*[A-Za-z${LETTERS_BEYOND_ASCII}]*' OR value LIKE '%[%]%'
    ) AS hasInvalidGenre,
    trim(tags ->> 'key') <> '' AND tags ->> 'year' > 0 AS hasKeyAndYear,
    CAST(tags ->> 'fileSize' AS INTEGER) AS fileSize, iif(filePath LIKE '%.mp3', tags ->> 'bitrate', NULL) AS mp3Bitrate
  FROM tracks WHERE isDeleted = 0
)
SELECT count(*) AS totalTracks, count(*) FILTER (WHERE hasTags AND NOT hasBpm) AS missingBpm,
  count(*) FILTER (WHERE hasTags AND NOT hasGenre) AS missingGenre,
  count(*) FILTER (WHERE hasInvalidGenre) AS invalidGenres,
  count(*) FILTER (WHERE mp3Bitrate > 0 AND mp3Bitrate < 192) AS lowQualityFiles,
  count(*) FILTER (WHERE hasBpm AND hasGenre AND hasKeyAndYear) AS setReadyTracks,
  coalesce(sum(fileSize) FILTER (WHERE fileSize > 0), 0) AS totalStorageBytes
FROM checked`;

/**
 * A track with many cue points, or with data from several apps, counts once.
 */
const TRACKS_WITH_CUES = `
SELECT count(DISTINCT trackId) AS tracks
FROM dj_cue_points JOIN dj_track_data ON dj_track_data.id = djTrackDataId JOIN tracks ON tracks.id = trackId
WHERE isDeleted = 0`;

const FINGERPRINTS = `
SELECT count(*) FILTER (WHERE status = 'completed') AS completed, count(*) FILTER (WHERE status = 'failed') AS failed
FROM audio_fingerprints`;

/**
 * New genres are those on the added tracks, whether or not older tracks have them too. Missing
 * dates are counted for the whole library, whatever the range.
 */
const ADDITIONS = `
WITH added AS MATERIALIZED (
  SELECT folderId, tags -> '$.genre' AS genres FROM tracks WHERE isDeleted = 0 AND createdAt >= ?
)
SELECT count(*) AS newTracks, count(DISTINCT folderId) AS newFolders,
  (SELECT count(DISTINCT value) FROM added, json_each(genres) WHERE type = 'text') AS newGenres,
  (SELECT count(*) FROM tracks WHERE isDeleted = 0 AND createdAt IS NULL) AS missingDateAdded
FROM added`;

/**
 * total() gives 0 when nothing matches, where sum() would give NULL.
 */
const DURATIONS = `
WITH durations AS (SELECT tags ->> 'duration' AS duration FROM tracks WHERE isDeleted = 0)
SELECT total(duration) FILTER (WHERE duration > 0) AS totalSeconds,
  count(*) FILTER (WHERE duration > 0) AS tracksWithDuration, count(*) AS totalTracks
FROM durations`;

/**
 * The limits leave no gap: 90 is medium and 140 high. A tempo of 0 counts as missing and not as
 * low, so the four add up to all tracks.
 */
const ENERGIES = `
WITH tempos AS (SELECT tags ->> 'bpm' AS bpm FROM tracks WHERE isDeleted = 0)
SELECT count(*) FILTER (WHERE bpm >= 140) AS high, count(*) FILTER (WHERE bpm >= 90 AND bpm < 140) AS medium,
  count(*) FILTER (WHERE bpm < 90 AND bpm <> 0) AS low, count(*) FILTER (WHERE ifnull(bpm, 0) = 0) AS missingBpm,
  count(*) AS totalTracks
FROM tempos`;

/** All before 1970 is one era, and all since 2020. */
const ERAS = `
WITH ${FACTS},
years AS MATERIALIZED (SELECT CAST(year AS INTEGER) AS year FROM present)
SELECT min(max(year / 10 * 10, 1960), 2020) AS since, count(*) AS count
FROM years WHERE year <> 0 GROUP BY since ORDER BY since DESC`;
