import type { Database } from 'better-sqlite3';
import { PLAYED_SECONDS, SetMaterializerConstants as RULES } from './set-tuning';

/**
 * Cuts the play history into sets anew and classifies them. The sets are worked out beside the library, in temporary
 * tables, so that the write lock is held only for what differs, a few whole sessions at a time: an interruption leaves
 * every session with its old sets or its new ones. Within a caller's transaction all of it is a part of that one.
 */
export function refreshMaterializedSets(connection: Database): void {
  connection.transaction(() => connection.exec(WORK_OUT_CHANGES))();
  const [moved] = connection.prepare<[], number>('SELECT count(*) FROM placed_notes WHERE isMoved').pluck().all();
  if (moved) connection.transaction(() => connection.exec(MOVE_NOTES)).immediate();
  const batches = connection.prepare<[], number>('SELECT DISTINCT batch FROM set_changes').pluck().all();
  const statements = WRITE_BATCH.map((sql) => connection.prepare<[number]>(sql));
  const writeBatch = connection.transaction((batch: number) => {
    for (const statement of statements) statement.run(batch);
  });
  for (const batch of batches) {
    writeBatch.immediate(batch);
    if (!connection.inTransaction) leaveLockFree();
  }
  connection.exec(DROP_WORK);
}

/** Whoever waits for the write lock only looks now and then whether it is free, so it must be free for a while. */
function leaveLockFree(): void {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, PAUSE_MS);
}

/** One transaction takes this many changes, and the rest of the last session. */
const BATCH_SIZE = 2000;
const PAUSE_MS = 10;

const SET_COLUMNS =
  'setId, djAppId, rawSessionId, setIndex, startedAt, endedAt, durationSec, trackCount, hardware, autoKind';

const DROP_WORK = `
DROP TABLE IF EXISTS temp.cut_plays;
DROP TABLE IF EXISTS temp.cut_sets;
DROP TABLE IF EXISTS temp.placed_notes;
DROP TABLE IF EXISTS temp.set_changes;`;

const CUT_PLAYS = `
CREATE TEMP TABLE cut_plays AS
WITH plays AS (
  SELECT *,
    unixepoch(playedAt) AS startSec,
    unixepoch(playedAt) + ${PLAYED_SECONDS} AS endSec
  FROM dj_play_history
  WHERE sessionId IS NOT NULL AND coalesce(isLoaded, 0) = 0
),
openings AS (
  SELECT *, coalesce(startSec - lag(endSec) OVER session > ${RULES.setGapSec}, 1) AS opensSet
  FROM plays
  WINDOW session AS (PARTITION BY djAppId, sessionId ORDER BY playedAt, id)
)
SELECT id, djAppId, sessionId, trackId, deckNumber, sessionHardware AS hardware, playedAt, startSec, endSec,
  sum(opensSet) OVER (PARTITION BY djAppId, sessionId ORDER BY playedAt, id ROWS UNBOUNDED PRECEDING) AS setIndex
FROM openings;
CREATE UNIQUE INDEX temp.cut_plays_id ON cut_plays (id);`;

const CLASSIFY_SETS = `
CREATE TEMP TABLE cut_sets AS
WITH plays AS (
  SELECT *,
    lead(deckNumber) OVER (PARTITION BY djAppId, sessionId, setIndex ORDER BY playedAt, id) AS nextDeck,
    count(deckNumber) OVER (PARTITION BY djAppId, sessionId, setIndex, deckNumber) AS playsOnDeck
  FROM cut_plays
),
sets AS (
  SELECT djAppId, sessionId AS rawSessionId, setIndex,
    djAppId || ':' || sessionId || ':' || setIndex AS setId,
    min(playedAt) AS startedAt,
    datetime(max(endSec), 'unixepoch') AS endedAt,
    max(endSec) - min(startSec) AS durationSec,
    count(*) AS trackCount,
    coalesce(max(hardware) FILTER (WHERE hardware <> 'Offline Player'), min(hardware)) AS hardware,
    min(hardware IS 'Offline Player') AS isOffline,
    -- Of several loads in a row on one deck, only the last was played.
    count(DISTINCT trackId) FILTER (WHERE nextDeck IS NULL OR nextDeck <> deckNumber) AS playedTracks,
    1.0 - CAST(max(playsOnDeck) AS REAL) / count(deckNumber) AS secondaryDeckShare
  FROM plays
  GROUP BY djAppId, sessionId, setIndex
),
classified AS (
  SELECT *,
    CASE
      WHEN isOffline THEN 'prep'
      WHEN durationSec BETWEEN ${RULES.gigMinDurationSec} AND ${RULES.gigMaxDurationSec}
        AND playedTracks >= ${RULES.gigMinPlayedTracks}
        AND coalesce(secondaryDeckShare >= ${RULES.gigMinSecondaryDeckShare}, 1) THEN 'gig'
      ELSE 'unknown'
    END AS autoKind
  FROM sets
)
SELECT ${SET_COLUMNS}, autoKind AS kind FROM classified;
CREATE UNIQUE INDEX temp.cut_sets_id ON cut_sets (setId);
CREATE INDEX temp.cut_sets_start ON cut_sets (djAppId, startedAt);`;

/**
 * The user's notes belong to the set that spans the moment they were made for: its number changes when another library
 * brings sessions of the same numbers, or more of its own session. Where two sets became one, the notes of the first
 * count, and the others wait.
 */
const PLACE_NOTES = `
CREATE TEMP TABLE placed_notes AS
WITH spanned AS (
  SELECT note.id AS noteId, cut.setId, cut.djAppId, cut.startedAt,
    row_number() OVER (PARTITION BY note.id ORDER BY cut.setId IS note.setId DESC, cut.startedAt DESC) AS place
  FROM set_metadata AS note JOIN cut_sets AS cut ON cut.djAppId = note.djAppId
    -- No set lasts for two days. The plus lets SQLite find them by the index.
    AND cut.startedAt BETWEEN datetime(note.startedAt, '-2 days') AND +note.startedAt
    AND max(cut.startedAt, cut.endedAt) >= note.startedAt
  UNION ALL
  SELECT note.id, cut.setId, cut.djAppId, cut.startedAt, 1
  FROM set_metadata AS note JOIN cut_sets AS cut ON cut.setId = note.setId
  WHERE note.startedAt IS NULL
),
ranked AS (
  SELECT spanned.*, row_number() OVER (
    PARTITION BY spanned.setId ORDER BY note.startedAt IS NULL, note.startedAt, note.id
  ) AS rank
  FROM spanned JOIN set_metadata AS note ON note.id = noteId WHERE place = 1
)
SELECT note.id AS noteId, ranked.setId, ifnull(note.djAppId, ranked.djAppId) AS djAppId,
  ifnull(note.startedAt, ranked.startedAt) AS startedAt, note.kindOverride,
  note.setId IS NOT ranked.setId OR note.startedAt IS NULL AS isMoved
FROM set_metadata AS note LEFT JOIN ranked ON noteId = note.id AND rank = 1
WHERE note.startedAt IS NOT NULL OR ranked.setId IS NOT NULL;
UPDATE cut_sets SET kind = kindOverride
FROM placed_notes WHERE placed_notes.setId = cut_sets.setId AND kindOverride IS NOT NULL;
DELETE FROM cut_sets WHERE kind = 'not_a_set';`;

/** An id can be free only once all have left it. */
const MOVE_NOTES = `
UPDATE set_metadata SET setId = NULL WHERE id IN (SELECT noteId FROM placed_notes WHERE isMoved);
UPDATE set_metadata SET setId = note.setId, djAppId = note.djAppId, startedAt = note.startedAt
FROM placed_notes AS note WHERE isMoved AND noteId = set_metadata.id;`;

/**
 * Changes of plays have a play, changes of sets have none. All changes of a session are in the batch of its first. The
 * kind is the automatic one: the user can choose another until it is written.
 */
const FIND_CHANGES = `
CREATE TEMP TABLE set_changes AS
WITH changes AS (
  SELECT play.djAppId, play.sessionId, play.id AS playId, cut_sets.setId, cut_sets.setIndex,
    iif(cut_plays.id IS NULL, play.sessionKind, cut_sets.autoKind) AS sessionKind
  FROM dj_play_history AS play
  LEFT JOIN cut_plays ON cut_plays.id = play.id
  LEFT JOIN cut_sets ON cut_sets.setId = play.djAppId || ':' || play.sessionId || ':' || cut_plays.setIndex
  WHERE (play.setId, play.setIndex, play.sessionKind) IS NOT
    (cut_sets.setId, cut_sets.setIndex, iif(cut_plays.id IS NULL, play.sessionKind, cut_sets.kind))
  UNION ALL
  SELECT djAppId, rawSessionId, NULL, setId, NULL, NULL FROM (
    SELECT * FROM (SELECT ${SET_COLUMNS} FROM cut_sets EXCEPT SELECT ${SET_COLUMNS} FROM dj_sets)
    UNION
    SELECT * FROM (SELECT ${SET_COLUMNS} FROM dj_sets EXCEPT SELECT ${SET_COLUMNS} FROM cut_sets)
  )
),
numbered AS (
  SELECT *, row_number() OVER (ORDER BY djAppId, sessionId) AS number FROM changes
)
SELECT playId, setId, setIndex, sessionKind,
  min(number) OVER (PARTITION BY djAppId, sessionId) / ${BATCH_SIZE} AS batch
FROM numbered;
CREATE INDEX temp.set_changes_batch ON set_changes (batch);`;

const WORK_OUT_CHANGES = [DROP_WORK, CUT_PLAYS, CLASSIFY_SETS, PLACE_NOTES, FIND_CHANGES].join('\n');

const WRITE_BATCH = [
  `UPDATE dj_play_history
   SET setId = change.setId, setIndex = change.setIndex, sessionKind = coalesce(kindOverride, change.sessionKind)
   FROM set_changes AS change LEFT JOIN set_metadata ON set_metadata.setId = change.setId
   WHERE change.batch = ? AND change.playId = dj_play_history.id`,
  `DELETE FROM dj_sets WHERE setId IN (SELECT setId FROM set_changes WHERE batch = ? AND playId IS NULL)`,
  `INSERT INTO dj_sets (${SET_COLUMNS})
   SELECT ${SET_COLUMNS} FROM cut_sets
   WHERE setId IN (SELECT setId FROM set_changes WHERE batch = ? AND playId IS NULL)`,
];
