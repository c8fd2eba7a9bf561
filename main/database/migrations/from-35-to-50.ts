import { type Migration, says } from './migration';

/** Without the sync state of their libraries and sessions, the DJ programs' whole history is imported again. */
const FORGET_PLAY_HISTORY = `
  DELETE FROM dj_play_history;
  DELETE FROM dj_sync_state WHERE fileType IN ('database', 'session')`;

/** The play history becomes sets: their columns, their tables and what the user may say about them. */
export const migrations35To50: Migration[] = [
  {
    name: 'AddSessionKindToDjPlayHistory0000000000035',
    steps: [
      `ALTER TABLE dj_play_history ADD COLUMN sessionKind text;
      ALTER TABLE dj_play_history ADD COLUMN sessionId integer;
      ALTER TABLE dj_play_history ADD COLUMN sessionHardware text;
      CREATE INDEX IF NOT EXISTS IDX_dj_play_history_session_kind ON dj_play_history (sessionKind);
      CREATE INDEX IF NOT EXISTS IDX_dj_play_history_session_id ON dj_play_history (sessionId)`,
    ],
  },
  {
    name: 'AddPlayTimingToDjPlayHistory0000000000036',
    steps: [
      `ALTER TABLE dj_play_history ADD COLUMN playDurationSec integer;
      ALTER TABLE dj_play_history ADD COLUMN playEndedAt datetime`,
    ],
  },
  {
    name: 'AddDeckBpmToDjPlayHistory0000000000037',
    steps: [
      `ALTER TABLE dj_play_history ADD COLUMN deckNumber integer;
      ALTER TABLE dj_play_history ADD COLUMN bpmAtPlay real;
      CREATE INDEX IF NOT EXISTS IDX_dj_play_history_deck ON dj_play_history (deckNumber)`,
    ],
  },
  {
    name: 'CreateSetHistoryTables0000000000038',
    steps: [
      `CREATE TABLE venues (
        id INTEGER PRIMARY KEY AUTOINCREMENT NOT NULL,
        name TEXT NOT NULL COLLATE NOCASE,
        city TEXT,
        notes TEXT,
        color TEXT,
        createdAt DATETIME NOT NULL DEFAULT (datetime('now')),
        updatedAt DATETIME NOT NULL DEFAULT (datetime('now'))
      );
      CREATE UNIQUE INDEX IDX_venues_name ON venues (name);

      CREATE TABLE event_types (
        id INTEGER PRIMARY KEY AUTOINCREMENT NOT NULL,
        name TEXT NOT NULL COLLATE NOCASE,
        isDefault INTEGER NOT NULL DEFAULT 0,
        createdAt DATETIME NOT NULL DEFAULT (datetime('now'))
      );
      CREATE UNIQUE INDEX IDX_event_types_name ON event_types (name);
      INSERT INTO event_types (name, isDefault) VALUES
        ('Club', 1), ('Festival', 1), ('Wedding', 1), ('Bar', 1),
        ('House Party', 1), ('Radio', 1), ('Stream', 1), ('Practice', 1);

      CREATE TABLE set_metadata (
        setId TEXT PRIMARY KEY NOT NULL,
        venueId INTEGER REFERENCES venues (id) ON DELETE SET NULL,
        eventTypeId INTEGER REFERENCES event_types (id) ON DELETE SET NULL,
        customName TEXT,
        notes TEXT,
        updatedAt DATETIME NOT NULL DEFAULT (datetime('now'))
      );
      CREATE INDEX IDX_set_metadata_venue ON set_metadata (venueId);
      CREATE INDEX IDX_set_metadata_event ON set_metadata (eventTypeId);

      CREATE TABLE forgotten_tracks_state (
        trackId INTEGER PRIMARY KEY NOT NULL REFERENCES tracks (id) ON DELETE CASCADE,
        snoozedUntil DATETIME,
        dismissed INTEGER NOT NULL DEFAULT 0,
        updatedAt DATETIME NOT NULL DEFAULT (datetime('now'))
      )`,
    ],
  },
  {
    name: 'AddIsLoadedToDjPlayHistory0000000000039',
    steps: [
      `ALTER TABLE dj_play_history ADD COLUMN isLoaded boolean;
      CREATE INDEX IF NOT EXISTS IDX_dj_play_history_is_loaded ON dj_play_history (isLoaded)`,
    ],
  },
  {
    name: 'WipeDjPlayHistory0000000000040',
    steps: [
      says('Wiping dj_play_history and resetting database/session sync state to force a full re-import'),
      FORGET_PLAY_HISTORY,
    ],
  },
  {
    name: 'BackfillLoadedPlays0000000000041',
    steps: [
      says('Marking play-history rows in large same-timestamp clusters (>=5) as loaded'),
      `UPDATE dj_play_history SET isLoaded = 1
        WHERE (djAppId, sessionId, playedAt) IN (
          SELECT djAppId, sessionId, playedAt FROM dj_play_history WHERE sessionId IS NOT NULL
          GROUP BY djAppId, sessionId, playedAt HAVING count(*) >= 5
        )`,
    ],
  },
  {
    name: 'AddDjPlayHistoryDedupIndex0000000000042',
    steps: [
      `DELETE FROM dj_play_history WHERE id NOT IN (
        SELECT min(id) FROM dj_play_history GROUP BY djAppId, originalFilePath, playedAt, COALESCE(sessionId, -1)
      );
      CREATE UNIQUE INDEX IF NOT EXISTS idx_dj_play_history_dedup
        ON dj_play_history (djAppId, originalFilePath, playedAt, COALESCE(sessionId, -1))`,
      says('Created unique dedup index on dj_play_history'),
    ],
  },
  {
    name: 'AddSetMaterializationColumns0000000000043',
    steps: [
      `ALTER TABLE dj_play_history ADD COLUMN setIndex INTEGER;
      ALTER TABLE dj_play_history ADD COLUMN setId TEXT;
      CREATE INDEX IF NOT EXISTS idx_dj_play_history_setId ON dj_play_history (setId);

      WITH plays AS (
        SELECT id, djAppId, sessionId, playedAt,
          unixepoch(playedAt) - lag(unixepoch(playedAt)) OVER (PARTITION BY djAppId, sessionId ORDER BY playedAt) AS gap
        FROM dj_play_history WHERE sessionId IS NOT NULL AND COALESCE(isLoaded, 0) = 0
      ),
      sets AS (
        SELECT id, sum(gap IS NULL OR gap > 600) OVER (
          PARTITION BY djAppId, sessionId ORDER BY playedAt ROWS UNBOUNDED PRECEDING
        ) AS setIndex
        FROM plays
      )
      UPDATE dj_play_history SET setIndex = sets.setIndex, setId = djAppId || ':' || sessionId || ':' || sets.setIndex
        FROM sets WHERE sets.id = dj_play_history.id`,
      says('Backfilled gap-split setId/setIndex on dj_play_history'),
    ],
  },
  {
    name: 'AddSetClassification0000000000044',
    steps: [
      `CREATE TABLE IF NOT EXISTS dj_sets (
        setId TEXT PRIMARY KEY,
        djAppId INTEGER NOT NULL,
        rawSessionId INTEGER,
        setIndex INTEGER,
        startedAt DATETIME,
        endedAt DATETIME,
        durationSec INTEGER,
        trackCount INTEGER,
        hardware TEXT,
        autoKind TEXT,
        refreshedAt DATETIME DEFAULT CURRENT_TIMESTAMP
      );
      CREATE INDEX IF NOT EXISTS idx_dj_sets_app_start ON dj_sets (djAppId, startedAt);
      ALTER TABLE set_metadata ADD COLUMN kindOverride TEXT`,
      says('Added dj_sets + set_metadata.kindOverride; materialized sets'),
    ],
    outdates: 'sets',
  },
  {
    name: 'CreateDjSessions0000000000045',
    steps: [
      `CREATE TABLE IF NOT EXISTS dj_sessions (
        djAppId INTEGER NOT NULL,
        sessionId INTEGER NOT NULL,
        startedAt DATETIME,
        endedAt DATETIME,
        durationSec INTEGER,
        PRIMARY KEY (djAppId, sessionId)
      )`,
    ],
  },
  {
    name: 'AddTimezoneToVenues0000000000046',
    steps: ['ALTER TABLE venues ADD COLUMN timezone TEXT', says('Added venues.timezone (IANA zone, nullable)')],
  },
  {
    name: 'ReimportSeratoHistoryKey28_0000000000047',
    steps: [
      says('Wiping dj_play_history + database/session sync state to force a full key-28 re-import'),
      FORGET_PLAY_HISTORY,
    ],
  },
  {
    name: 'ReclassifyGigsDeckVariety_0000000000048',
    steps: [says('Re-materialized sets with deck + played-track gig rule')],
    outdates: 'sets',
  },
  {
    name: 'ReclassifyGigsByDeckChange_0000000000049',
    steps: [says('Re-materialized sets with deck-change played-track rule')],
    outdates: 'sets',
  },
  {
    name: 'ReclassifyGigsBySecondaryDeck_0000000000050',
    steps: [says('Re-materialized sets with secondary-deck gig requirement')],
    outdates: 'sets',
  },
];
