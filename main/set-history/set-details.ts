/*
 * Builds the full picture of one set from its id: summary, metrics, track list, tempo curve and
 * the shares of genres and decades. Three queries run at once, for the plays, the labels and the
 * logged session that overlaps the set; the rest is computed from the plays by plain functions
 * without shared state. These rely on the plays being in order of time and on there being at least
 * one, which getSessionDetail checks before it calls them. The summary must exist before the
 * metrics, which take the span and the number of different tracks from it.
 */
import { normalizeKeyToCamelot } from '../../common/camelot';
import { classifyCamelotTransition } from '../../common/camelot-transitions';
import { Refusal } from '../../common/refusal';
import type {
  DecadeShare,
  GenreShare,
  RawSessionSpan,
  SessionDetail,
  SessionMetrics,
  SetKind,
  SetSummary,
  SetTrackEntry,
} from '../../common/set-history';
import type { SqlQueryRunner } from '../database/worker/database-worker-service';
import { parseSetId } from './set-id';
import { SetMaterializerConstants, SetTuning } from './set-tuning';
import { ARTIST, type Stored, TITLE, withMoments } from './stored-rows';

/** Everything about one set. */
export class SetDetails {
  readonly #db: SqlQueryRunner;

  constructor(db: SqlQueryRunner) {
    this.#db = db;
  }

  async getSessionDetail(setId: string): Promise<SessionDetail> {
    const id = { setId, ...parseSetId(setId) };
    const [plays, [labels = NO_LABELS], [sessionWindow = null]] = await Promise.all([
      this.#db.query<Stored<Play>>(PLAYS, [setId]).then((rows) => withMoments<Play>(rows, 'playedAt')),
      this.#db.query<Labels>(LABELS, [setId, id.djAppId]),
      this.#db
        .query<Stored<RawSessionSpan>>(RAW_SESSION, [setId])
        .then((rows) => withMoments<RawSessionSpan>(rows, 'startedAt', 'endedAt')),
    ]);
    // An id without plays is refused here, since toSummary reads the first play unconditionally.
    if (plays.length === 0) throw new Refusal('no-such-set', { id: setId });
    const genreDistribution = toGenreShares(plays);
    const summary = { ...id, ...labels, ...toSummary(plays), ...toTopGenres(genreDistribution) };
    return {
      summary,
      metrics: toMetrics(summary, plays),
      trackList: plays.map((play, index) => toEntry(play, index + 1, plays[index - 1])),
      bpmCurve: plays.map(({ playedAt, bpmAtPlay, trackId, title, artist }) => ({
        playedAt,
        bpmAtPlay,
        trackId,
        title,
        artist,
      })),
      sessionWindow,
      genreDistribution,
      eraDistribution: toDecadeShares(plays),
    };
  }
}

interface Play {
  trackId: number | null;
  title: string | null;
  artist: string | null;
  key: string | null;
  /** A list as JSON. */
  genres: string;
  year: number | null;
  playedAt: Date;
  /** What the program logged. */
  loggedSec: number | null;
  /** No more than the track has: a program also counts the time that a track stood at its end. */
  playDurationSec: number | null;
  bpmAtPlay: number | null;
  deckNumber: number | null;
  sessionKind: SetKind | null;
  hardware: string | null;
}

type Labels = Pick<
  SetSummary,
  'appName' | 'appSlug' | 'venueId' | 'venueName' | 'venueTimeZone' | 'eventTypeId' | 'eventTypeName' | 'customName'
>;
/**
 * Stands in when the id names a program that has no row in dj_apps. A set without notes still gets
 * a row, with the program's name.
 */
const NO_LABELS: Labels = {
  appName: null,
  appSlug: null,
  venueId: null,
  venueName: null,
  venueTimeZone: null,
  eventTypeId: null,
  eventTypeName: null,
  customName: null,
};

const toCounted = (seconds: number) => Math.min(seconds, SetMaterializerConstants.playCapSec);

function toSummary(plays: Play[]) {
  const [first] = plays as [Play];
  const startedAt = first.playedAt;
  // The latest end is not always that of the last play: one that starts at 0 and lasts 200 seconds
  // outlasts one that starts at 100 and lasts 60. A play without a logged length ends when it
  // starts.
  const ends = plays.map(({ playedAt, loggedSec }) => playedAt.getTime() + toCounted(loggedSec ?? 0) * 1000);
  const endedAt = new Date(Math.max(...ends));
  // Plays without a tempo are dropped, so they neither lower the minimum nor weigh on the average.
  const tempos = plays.flatMap(({ bpmAtPlay }) => bpmAtPlay ?? []);
  return {
    sessionKind: first.sessionKind ?? 'unknown',
    hardware: first.hardware,
    startedAt,
    endedAt,
    durationMin: Math.round((endedAt.getTime() - startedAt.getTime()) / 60_000),
    trackCount: plays.length,
    uniqueTrackCount: new Set(plays.flatMap(({ trackId }) => trackId ?? [])).size,
    bpmMin: tempos.length === 0 ? null : Math.min(...tempos),
    bpmMax: tempos.length === 0 ? null : Math.max(...tempos),
    bpmAvg: tempos.length === 0 ? null : sum(tempos) / tempos.length,
  };
}

/**
 * Lengths of null and 0 are left out, so the average is over plays with a known length, while
 * totalPlays counts them all. Totals and averages use capped lengths, the longest and shortest
 * play uncapped ones. On decks 1, 1, 2 the first play is skipped for those two, as the next is on
 * the same deck; a play without a deck is kept.
 */
function toMetrics({ setId, startedAt, endedAt, uniqueTrackCount }: SetSummary, plays: Play[]): SessionMetrics {
  const secondsOf = (some: Play[]) => some.flatMap(({ playDurationSec }) => playDurationSec || []);
  const lengths = secondsOf(plays).map(toCounted);
  // When a deck was loaded several times in a row, only the last song was played.
  const played = secondsOf(
    plays.filter(({ deckNumber }, index) => deckNumber === null || deckNumber !== plays[index + 1]?.deckNumber),
  );
  const realPlays = lengths.filter((seconds) => seconds > SetTuning.realPlaySec).length;
  // 30 real plays in 2.5 hours give 12 per hour. A span of zero gives 0 instead of a division by
  // zero.
  const spanHours = (endedAt.getTime() - startedAt.getTime()) / 3_600_000;
  return {
    setId,
    realPlays,
    totalPlays: plays.length,
    uniqueTracks: uniqueTrackCount,
    totalSec: sum(lengths),
    avgTrackSec: lengths.length === 0 ? 0 : sum(lengths) / lengths.length,
    longestPlaySec: played.length === 0 ? 0 : Math.max(...played),
    shortestPlaySec: played.length === 0 ? 0 : Math.min(...played),
    tracksPerHour: spanHours === 0 ? 0 : realPlays / spanHours,
  };
}

/**
 * The first play has no previous one, so both transition fields are null. The description also
 * needs a Camelot form of both keys, while the classification is given the raw keys.
 */
function toEntry(play: Play, position: number, previous: Play | undefined): SetTrackEntry {
  const camelotKey = normalizeKeyToCamelot(play.key);
  const previousKey = normalizeKeyToCamelot(previous?.key);
  return {
    position,
    trackId: play.trackId,
    title: play.title,
    artist: play.artist,
    playedAt: play.playedAt,
    playDurationSec: play.playDurationSec,
    bpmAtPlay: play.bpmAtPlay,
    rawKey: play.key,
    camelotKey,
    deckNumber: play.deckNumber,
    transitionFromPrev: previous ? classifyCamelotTransition(previous.key, play.key) : null,
    transitionDescription: previousKey && camelotKey ? `${previousKey} → ${camelotKey}` : null,
  };
}

/** A play of two genres counts for both. */
function toGenreShares(plays: Play[]): GenreShare[] {
  // Shares are of all genre mentions, not of plays. Three plays with House, with House and Techno,
  // and with none make three mentions: House has 66.7 percent and Techno 33.3.
  const genres = plays.flatMap(({ genres }) => JSON.parse(genres) as string[]);
  return toShares(genres)
    .map(([genre, share]) => ({ genre, ...share }))
    .sort((a, b) => b.count - a.count || a.genre.localeCompare(b.genre));
}

/**
 * Expects the shares sorted by count, the largest first.
 */
function toTopGenres(shares: GenreShare[]) {
  return { topGenre: shares[0]?.genre ?? null, topGenres: shares.slice(0, 3) };
}

function toDecadeShares(plays: Play[]): DecadeShare[] {
  // 1987 becomes "1980s"; a missing year or one before 1900 becomes "Unknown", which sorts last.
  const decades = plays.map(({ year }) => (year && year >= 1900 ? `${Math.floor(year / 10) * 10}s` : 'Unknown'));
  // Numbers come before letters.
  return toShares(decades)
    .map(([decade, share]) => ({ decade, ...share }))
    .sort((a, b) => (a.decade < b.decade ? -1 : 1));
}

/** Percentages have one decimal. */
function toShares(names: string[]): [name: string, share: { count: number; percentage: number }][] {
  const counts = new Map<string, number>();
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1);
  return [...counts].map(([name, count]) => [
    name,
    { count, percentage: Math.round((count / names.length) * 1000) / 10 },
  ]);
}

function sum(numbers: number[]): number {
  return numbers.reduce((total, number) => total + number, 0);
}

/**
 * The left join keeps plays whose track is not in the library; their genres come out as an empty
 * list, so parsing still works. The shorter of logged time and rounded track length is taken: 400
 * seconds logged for a track of 245.6 give 246. A missing logged time stays null. The id orders
 * plays of the same moment.
 */
const PLAYS = `
SELECT trackId, ${TITLE} AS title, ${ARTIST} AS artist, tags ->> 'key' AS key,
  (SELECT json_group_array(trim(value)) FROM json_each(tags, '$.genre') WHERE trim(value) <> '') AS genres,
  CAST(tags ->> 'year' AS INTEGER) AS year, playedAt, playDurationSec AS loggedSec,
  iif(tags ->> 'duration' > 0, min(playDurationSec, CAST(round(tags ->> 'duration') AS INTEGER)), playDurationSec)
    AS playDurationSec,
  bpmAtPlay, deckNumber, sessionKind, sessionHardware AS hardware
FROM dj_play_history AS play LEFT JOIN tracks ON tracks.id = trackId
WHERE setId = ? AND coalesce(isLoaded, 0) = 0 ORDER BY playedAt, play.id`;

/**
 * The set id is matched in the join, not in the WHERE, so that a set without notes still yields
 * the program's row.
 */
const LABELS = `
SELECT dj_apps.name AS appName, slug AS appSlug, venueId, venues.name AS venueName, timezone AS venueTimeZone,
  eventTypeId, event_types.name AS eventTypeName, customName
FROM dj_apps
LEFT JOIN set_metadata ON setId = ?
LEFT JOIN venues ON venues.id = venueId
LEFT JOIN event_types ON event_types.id = eventTypeId
WHERE dj_apps.id = ?`;

/** Each library of a program counts its sessions from 1, so the one of this number can be another night's. */
const RAW_SESSION = `
SELECT session.startedAt, session.endedAt, session.durationSec
FROM dj_sets JOIN dj_sessions AS session ON session.djAppId = dj_sets.djAppId AND sessionId = rawSessionId
WHERE setId = ? AND unixepoch(session.startedAt) <= unixepoch(dj_sets.endedAt)
  AND ifnull(unixepoch(session.endedAt) >= unixepoch(dj_sets.startedAt), 1)`;
