import type { Migration } from './migration';

const LISTS = ['artist', 'genre', 'composer', 'remixer'];
const asList = (text: string) => `CASE ${text} WHEN '' THEN json_array() ELSE json_array(${text}) END`;

/** The newest ones. The next goes to the end of this list, and its columns into `tables/`. */
export const migrationsFrom60: Migration[] = [
  {
    // Another song can take a deleted one's place in "tracks", and another drive the place where its own was mounted.
    // Rows from before get what their track says now.
    name: 'AddSongAndDriveToDeletedFiles0000000000060',
    steps: [
      `ALTER TABLE deleted_files ADD COLUMN title text;
      ALTER TABLE deleted_files ADD COLUMN artist text;
      ALTER TABLE deleted_files ADD COLUMN fileSize integer;
      ALTER TABLE deleted_files ADD COLUMN fileSystemId text;
      ALTER TABLE volumes ADD COLUMN fileSystemId text;
      UPDATE deleted_files SET (title, artist, fileSize) = (
        SELECT json_extract(tags, '$.title'),
          CASE json_type(tags, '$.artist')
            WHEN 'array' THEN json_extract(tags, '$.artist')
            WHEN 'text' THEN json_array(json_extract(tags, '$.artist'))
          END,
          json_extract(tags, '$.fileSize')
        FROM tracks WHERE id = trackId AND json_valid(tags)
      )`,
    ],
  },
  {
    name: 'AddSourceHashToDjTrackData0000000000061',
    steps: ['ALTER TABLE dj_track_data ADD COLUMN sourceHash text'],
  },
  {
    // The Deleted folder can lie on another drive than the file did.
    name: 'AddDeletedFolderDriveToDeletedFiles0000000000062',
    steps: [
      `ALTER TABLE deleted_files ADD COLUMN duration real;
      ALTER TABLE deleted_files ADD COLUMN deletedFileSystemId text;
      UPDATE deleted_files SET duration = (
        SELECT json_extract(tags, '$.duration') FROM tracks WHERE id = trackId AND json_valid(tags)
      )`,
    ],
  },
  {
    // Early versions kept a lone name outside a list. What undo puts back has to fit as well.
    name: 'FixNamesStoredAsPlainText0000000000063',
    steps: [
      ...LISTS.map(
        (field) => `UPDATE tracks SET tags = json_set(tags, '$.${field}', ${asList(`json_extract(tags, '$.${field}')`)})
          WHERE CASE WHEN json_valid(tags) THEN json_type(tags, '$.${field}') END = 'text'`,
      ),
      ...['oldValue', 'newValue'].map(
        (column) => `UPDATE metadata_change_log SET ${column} = ${asList(`json_extract(${column}, '$')`)}
          WHERE field IN (${LISTS.map((field) => `'${field}'`)})
          AND CASE WHEN json_valid(${column}) THEN json_type(${column}) END = 'text'`,
      ),
    ],
    // It now has letters as every keyboard has them: "Kolsch" for "Kølsch".
    outdates: 'textIndex',
  },
  {
    name: 'AddUnwrittenSinceToDjTrackData0000000000064',
    steps: ['ALTER TABLE dj_track_data ADD COLUMN unwrittenSince datetime'],
  },
  {
    // Statistics read all plays of sets: from here four times as fast as from the rows, which hold a path each.
    name: 'IndexWholePlaysOfSets0000000000065',
    steps: [
      `DROP INDEX IF EXISTS idx_dj_play_history_setId;
      CREATE INDEX idx_dj_play_history_sets ON dj_play_history (
        setId, playedAt, trackId, playDurationSec, playEndedAt, bpmAtPlay, sessionKind, isLoaded, djAppId, sessionId, setIndex
      ) WHERE setId IS NOT NULL`,
    ],
  },
  {
    // For statistics of many tracks, whose rows are ten times as big.
    name: 'IndexFactsOfTracks0000000000066',
    steps: [
      // Nothing could read them. The next scan reads their files again.
      'UPDATE tracks SET tags = NULL, scannedAt = NULL WHERE NOT json_valid(tags)',
      `CREATE INDEX idx_tracks_facts ON tracks (
        id, ifnull(tags ->> '$.title', tags ->> '$.artist'), tags -> '$.genre', tags ->> '$.year', tags ->> '$.key'
      )`,
    ],
  },
  {
    // After each scan and each restored song, the files that are to be read are looked for. Mostly there are none.
    name: 'IndexUnreadTracks0000000000067',
    steps: [
      `CREATE INDEX idx_tracks_unread ON tracks (id)
        WHERE scannedAt IS NULL OR isMissing = 0 AND (fileModifiedAt IS NULL OR fileModifiedAt > scannedAt)`,
    ],
  },
  {
    // A set's number within its session changes when more of the session becomes known, and with it the id that the
    // notes hung on. Sets that the user took out of the history are in no table: they are cut once more.
    name: 'AddStartToSetMetadata0000000000068',
    steps: [
      `CREATE TABLE noted_sets (
        id INTEGER PRIMARY KEY AUTOINCREMENT NOT NULL,
        setId TEXT UNIQUE,
        djAppId INTEGER,
        startedAt DATETIME,
        venueId INTEGER REFERENCES venues (id) ON DELETE SET NULL,
        eventTypeId INTEGER REFERENCES event_types (id) ON DELETE SET NULL,
        customName TEXT,
        notes TEXT,
        updatedAt DATETIME NOT NULL DEFAULT (datetime('now')),
        kindOverride TEXT
      );
      WITH plays AS (
        SELECT *, unixepoch(playedAt) AS startSec,
          unixepoch(playedAt) + min(coalesce(playDurationSec, 0), 480) AS endSec
        FROM dj_play_history WHERE sessionId IS NOT NULL AND coalesce(isLoaded, 0) = 0
      ),
      openings AS (
        SELECT *, coalesce(startSec - lag(endSec) OVER session > 600, 1) AS opensSet
        FROM plays WINDOW session AS (PARTITION BY djAppId, sessionId ORDER BY playedAt, id)
      ),
      cut AS (
        SELECT djAppId, sessionId, playedAt, sum(opensSet) OVER (
          PARTITION BY djAppId, sessionId ORDER BY playedAt, id ROWS UNBOUNDED PRECEDING
        ) AS setIndex
        FROM openings
      ),
      sets AS (
        SELECT djAppId || ':' || sessionId || ':' || setIndex AS setId, djAppId, min(playedAt) AS startedAt
        FROM cut GROUP BY djAppId, sessionId, setIndex
      )
      INSERT INTO noted_sets
        (setId, djAppId, startedAt, venueId, eventTypeId, customName, notes, updatedAt, kindOverride)
      SELECT note.setId, sets.djAppId, sets.startedAt, venueId, eventTypeId, customName, notes, updatedAt, kindOverride
      FROM set_metadata AS note LEFT JOIN sets ON sets.setId = note.setId;
      DROP TABLE set_metadata;
      ALTER TABLE noted_sets RENAME TO set_metadata;
      CREATE INDEX IDX_set_metadata_venue ON set_metadata (venueId);
      CREATE INDEX IDX_set_metadata_event ON set_metadata (eventTypeId)`,
    ],
  },
  {
    // When a song was loaded and played in the same second, only the load was kept.
    name: 'ReadPlayLogsOfSeratoAgain0000000000069',
    steps: [
      `DELETE FROM dj_sync_state
        WHERE fileType = 'session' AND djAppId = (SELECT id FROM dj_apps WHERE slug = 'serato')`,
    ],
  },
  {
    name: 'CreateDjHandOvers0000000000070',
    steps: [
      `CREATE TABLE dj_hand_overs (
        id integer PRIMARY KEY AUTOINCREMENT NOT NULL,
        program text NOT NULL,
        trackId integer NOT NULL,
        fields text,
        crateFile text,
        deletedPath text,
        keptPath text,
        failures integer NOT NULL DEFAULT 0,
        dueAt datetime NOT NULL
      );
      CREATE INDEX IDX_dj_hand_overs_trackId ON dj_hand_overs (trackId)`,
    ],
  },
  {
    name: 'AddWriteReasonToMetadataChangeLog0000000000071',
    steps: ['ALTER TABLE metadata_change_log ADD COLUMN writeReason text'],
  },
  {
    // Comments, beat grids and the cue points of Ogg files were read wrongly. Songs without a sample rate are read once
    // more, in the background.
    name: 'ReadAllSongsAgain0000000000072',
    steps: [`UPDATE tracks SET tags = json_remove(tags, '$.sampleRate') WHERE tags ->> '$.sampleRate' IS NOT NULL`],
  },
  {
    // Earlier versions took whatever was mounted at a drive's path for that drive. Where most songs were missing, it was
    // another one of the same name, and the right one would count as away from now on.
    name: 'ForgetDrivesThatLackTheirSongs0000000000073',
    steps: [
      `UPDATE volumes SET fileSystemId = NULL WHERE id IN (
        SELECT volumeId FROM folders JOIN tracks ON folderId = folders.id
        WHERE isDeleted = 0 GROUP BY volumeId HAVING avg(isMissing) >= 0.5
      )`,
    ],
  },
  {
    // It now has Greek and Cyrillic letters without their accents.
    name: 'IndexPlainGreekAndCyrillicLetters0000000000074',
    steps: [],
    outdates: 'textIndex',
  },
];
