import { createdAt, id, type Migration, says, updatedAt } from './migration';

/** The ties to the DJ programs, fingerprints, tag suggestions and changes, the wishlist; and a library begun anew. */
export const migrations15To34: Migration[] = [
  {
    name: 'AddDjIntegrationTables0000000000015',
    steps: [
      `CREATE TABLE dj_apps (
        ${id},
        slug text NOT NULL UNIQUE,
        name text NOT NULL,
        config text,
        ${createdAt}
      )`,
      says('Created dj_apps table'),
      `CREATE TABLE dj_track_data (
        ${id},
        trackId integer NOT NULL,
        djAppId integer NOT NULL,
        trackColor text,
        bpmLock boolean NOT NULL DEFAULT (0),
        lastSyncedAt datetime,
        sourceFilePath text,
        ${createdAt},
        ${updatedAt},
        CONSTRAINT FK_dj_track_data_trackId FOREIGN KEY (trackId) REFERENCES tracks (id) ON DELETE CASCADE,
        CONSTRAINT FK_dj_track_data_djAppId FOREIGN KEY (djAppId) REFERENCES dj_apps (id) ON DELETE CASCADE
      );
      CREATE UNIQUE INDEX IDX_dj_track_data_trackId_djAppId ON dj_track_data (trackId, djAppId);
      CREATE INDEX IDX_dj_track_data_djAppId ON dj_track_data (djAppId);
      CREATE INDEX IDX_dj_track_data_trackId ON dj_track_data (trackId)`,
      says('Created dj_track_data table with indexes'),
      `CREATE TABLE dj_cue_points (
        ${id},
        djTrackDataId integer NOT NULL,
        "index" integer NOT NULL,
        positionMs integer NOT NULL,
        color text,
        name text,
        ${createdAt},
        CONSTRAINT FK_dj_cue_points_djTrackDataId FOREIGN KEY (djTrackDataId) REFERENCES dj_track_data (id) ON DELETE CASCADE
      );
      CREATE INDEX IDX_dj_cue_points_djTrackDataId ON dj_cue_points (djTrackDataId);
      CREATE UNIQUE INDEX IDX_dj_cue_points_djTrackDataId_index ON dj_cue_points (djTrackDataId, "index")`,
      says('Created dj_cue_points table with indexes'),
      `CREATE TABLE dj_loops (
        ${id},
        djTrackDataId integer NOT NULL,
        "index" integer NOT NULL,
        startMs integer NOT NULL,
        endMs integer NOT NULL,
        color text,
        name text,
        isLocked boolean NOT NULL DEFAULT (0),
        isActive boolean NOT NULL DEFAULT (1),
        ${createdAt},
        CONSTRAINT FK_dj_loops_djTrackDataId FOREIGN KEY (djTrackDataId) REFERENCES dj_track_data (id) ON DELETE CASCADE
      );
      CREATE INDEX IDX_dj_loops_djTrackDataId ON dj_loops (djTrackDataId);
      CREATE UNIQUE INDEX IDX_dj_loops_djTrackDataId_index ON dj_loops (djTrackDataId, "index")`,
      says('Created dj_loops table with indexes'),
      `CREATE TABLE dj_crates (
        ${id},
        djAppId integer NOT NULL,
        name text NOT NULL,
        path text NOT NULL,
        parentId integer,
        sourceFilePath text,
        ${createdAt},
        ${updatedAt},
        CONSTRAINT FK_dj_crates_djAppId FOREIGN KEY (djAppId) REFERENCES dj_apps (id) ON DELETE CASCADE,
        CONSTRAINT FK_dj_crates_parentId FOREIGN KEY (parentId) REFERENCES dj_crates (id) ON DELETE CASCADE
      );
      CREATE INDEX IDX_dj_crates_djAppId ON dj_crates (djAppId);
      CREATE INDEX IDX_dj_crates_parentId ON dj_crates (parentId);
      CREATE UNIQUE INDEX IDX_dj_crates_djAppId_path ON dj_crates (djAppId, path)`,
      says('Created dj_crates table with indexes'),
      `CREATE TABLE dj_crate_tracks (
        ${id},
        crateId integer NOT NULL,
        trackId integer NOT NULL,
        sortOrder integer NOT NULL DEFAULT (0),
        ${createdAt},
        CONSTRAINT FK_dj_crate_tracks_crateId FOREIGN KEY (crateId) REFERENCES dj_crates (id) ON DELETE CASCADE,
        CONSTRAINT FK_dj_crate_tracks_trackId FOREIGN KEY (trackId) REFERENCES tracks (id) ON DELETE CASCADE
      );
      CREATE UNIQUE INDEX IDX_dj_crate_tracks_crateId_trackId ON dj_crate_tracks (crateId, trackId);
      CREATE INDEX IDX_dj_crate_tracks_trackId ON dj_crate_tracks (trackId)`,
      says('Created dj_crate_tracks table with indexes'),
      `CREATE TABLE dj_play_history (
        ${id},
        djAppId integer NOT NULL,
        trackId integer,
        originalFilePath text NOT NULL,
        playedAt datetime NOT NULL,
        sessionFile text,
        ${createdAt},
        CONSTRAINT FK_dj_play_history_djAppId FOREIGN KEY (djAppId) REFERENCES dj_apps (id) ON DELETE CASCADE,
        CONSTRAINT FK_dj_play_history_trackId FOREIGN KEY (trackId) REFERENCES tracks (id) ON DELETE SET NULL
      );
      CREATE INDEX IDX_dj_play_history_djAppId_playedAt ON dj_play_history (djAppId, playedAt);
      CREATE INDEX IDX_dj_play_history_trackId ON dj_play_history (trackId)`,
      says('Created dj_play_history table with indexes'),
      `CREATE TABLE dj_sync_state (
        ${id},
        djAppId integer NOT NULL,
        filePath text NOT NULL,
        fileType text NOT NULL,
        lastModifiedAt datetime NOT NULL,
        lastSyncedAt datetime NOT NULL,
        ${createdAt},
        CONSTRAINT FK_dj_sync_state_djAppId FOREIGN KEY (djAppId) REFERENCES dj_apps (id) ON DELETE CASCADE
      );
      CREATE INDEX IDX_dj_sync_state_djAppId ON dj_sync_state (djAppId);
      CREATE UNIQUE INDEX IDX_dj_sync_state_djAppId_filePath ON dj_sync_state (djAppId, filePath)`,
      says('Created dj_sync_state table with indexes'),
      `INSERT INTO dj_apps (slug, name, config) VALUES
        ('serato', 'Serato DJ',
          '{"maxCuePoints":8,"maxLoops":8,"supportsTrackColor":true,"supportsBpmLock":true}'),
        ('virtualdj', 'VirtualDJ',
          '{"maxCuePoints":32,"maxLoops":-1,"supportsTrackColor":true,"supportsBpmLock":false}')`,
      says('Seeded Serato DJ and VirtualDJ apps'),
    ],
  },
  {
    name: 'AddAudioFingerprintTable0000000000016',
    steps: [
      `CREATE TABLE audio_fingerprints (
        ${id},
        trackId integer NOT NULL UNIQUE,
        fingerprint text NOT NULL,
        duration real NOT NULL,
        algorithmVersion integer NOT NULL DEFAULT (1),
        status text NOT NULL DEFAULT ('pending'),
        errorMessage text,
        ${createdAt},
        ${updatedAt},
        CONSTRAINT FK_audio_fingerprints_trackId FOREIGN KEY (trackId) REFERENCES tracks (id) ON DELETE CASCADE
      )`,
      says('Created audio_fingerprints table'),
      'CREATE UNIQUE INDEX IDX_audio_fingerprints_trackId ON audio_fingerprints (trackId)',
      says('Created unique index on trackId'),
      'CREATE INDEX IDX_audio_fingerprints_status ON audio_fingerprints (status)',
      says('Created index on status'),
    ],
  },
  {
    name: 'AddFingerprintScoreToDuplicateGroups0000000000017',
    steps: ['ALTER TABLE duplicate_groups ADD COLUMN fingerprintScore DECIMAL(5,2) NULL'],
  },
  {
    name: 'AddFingerprintStatsToScans0000000000018',
    steps: [
      `ALTER TABLE duplicate_scans ADD COLUMN fingerprintMatchedDuplicates INTEGER NULL;
      ALTER TABLE duplicate_scans ADD COLUMN tracksWithFingerprints INTEGER NULL`,
    ],
  },
  {
    name: 'AddFileModifiedAtToTracks0000000000019',
    steps: [
      `ALTER TABLE tracks ADD COLUMN fileModifiedAt datetime;
      CREATE INDEX IDX_tracks_fileModifiedAt ON tracks (fileModifiedAt)`,
    ],
  },
  {
    name: 'AddMetadataSearchStateTable0000000000020',
    steps: [
      `CREATE TABLE metadata_search_state (
        ${id},
        trackId integer NOT NULL UNIQUE,
        searchedAt datetime NOT NULL,
        hasSuggestions boolean NOT NULL DEFAULT (0),
        ${createdAt},
        CONSTRAINT FK_metadata_search_state_trackId FOREIGN KEY (trackId) REFERENCES tracks (id) ON DELETE CASCADE
      )`,
      says('Created metadata_search_state table'),
      'CREATE UNIQUE INDEX IDX_metadata_search_state_trackId ON metadata_search_state (trackId)',
      says('Created unique index on trackId'),
    ],
  },
  {
    name: 'AddSuggestionsJsonToMetadataSearchState0000000000021',
    steps: [
      'ALTER TABLE metadata_search_state ADD COLUMN suggestionsJson text',
      says('Added suggestionsJson column to metadata_search_state table'),
    ],
  },
  {
    // The fingerprints of tracks that have none are computed again in the background.
    name: 'ResetFingerprintsForFormatFix0000000000022',
    steps: ['DELETE FROM audio_fingerprints'],
  },
  {
    name: 'ResetAiSuggestions0000000000023',
    steps: ['DELETE FROM metadata_search_state'],
  },
  {
    name: 'WipeLibraryData0000000000024',
    steps: [
      says('Wiping all library data to fix incomplete reset (orphaned records from missing cascade deletes)'),
      `DELETE FROM dj_cue_points;
      DELETE FROM dj_loops;
      DELETE FROM dj_crate_tracks;
      DELETE FROM dj_track_data;
      DELETE FROM dj_play_history;
      DELETE FROM dj_sync_state;
      DELETE FROM dj_crates;
      DELETE FROM dj_apps;
      DELETE FROM audio_fingerprints;
      DELETE FROM metadata_search_state;
      DELETE FROM deleted_files;
      DELETE FROM duplicate_hidden;
      DELETE FROM duplicate_actions;
      DELETE FROM duplicate_groups;
      DELETE FROM duplicate_clusters;
      DELETE FROM duplicate_scans;
      DELETE FROM tracks;
      DELETE FROM folders;
      DELETE FROM volumes;
      DELETE FROM sqlite_sequence WHERE name <> 'migrations'`,
    ],
  },
  {
    name: 'AddMetadataChangeLog0000000000025',
    steps: [
      `CREATE TABLE metadata_change_log (
        ${id},
        trackId integer NOT NULL,
        filePath text NOT NULL,
        field varchar(30) NOT NULL,
        oldValue text,
        newValue text,
        batchId varchar(36) NOT NULL,
        source varchar(30) NOT NULL,
        fileWriteStatus varchar(12) NOT NULL DEFAULT 'pending',
        writeAttempts integer NOT NULL DEFAULT 0,
        writeError text,
        fileWrittenAt datetime,
        isReverted boolean NOT NULL DEFAULT (0),
        revertedAt datetime,
        revertsChangeId integer,
        ${createdAt},
        CONSTRAINT FK_mcl_trackId FOREIGN KEY (trackId) REFERENCES tracks (id) ON DELETE CASCADE
      )`,
      says('Created metadata_change_log table'),
      `CREATE INDEX IDX_mcl_trackId ON metadata_change_log (trackId);
      CREATE INDEX IDX_mcl_batchId ON metadata_change_log (batchId);
      CREATE INDEX IDX_mcl_fileWriteStatus ON metadata_change_log (fileWriteStatus);
      CREATE INDEX IDX_mcl_filePath_status ON metadata_change_log (filePath, fileWriteStatus);
      CREATE INDEX IDX_mcl_createdAt ON metadata_change_log (createdAt)`,
      says('Created indexes for metadata_change_log'),
    ],
  },
  {
    name: 'AddWaveformDataToTracks0000000000026',
    steps: [
      `ALTER TABLE tracks ADD COLUMN waveformData blob;
      ALTER TABLE tracks ADD COLUMN waveformVersion integer`,
    ],
  },
  {
    name: 'CreateWishlistTable0000000000027',
    steps: [
      `CREATE TABLE wishlist_items (
        ${id},
        artist text NOT NULL,
        title text NOT NULL,
        bpm real,
        key text,
        genre text,
        label text,
        sourcePlaylistName text,
        sourcePlaylistProvider text,
        notes text,
        ${createdAt}
      );
      CREATE INDEX IDX_wishlist_artist_title ON wishlist_items (artist, title)`,
    ],
  },
  {
    name: 'RebuildFtsIndex0000000000028',
    steps: [],
    outdates: 'textIndex',
  },
  {
    name: 'AddWishlistUniqueConstraint0000000000029',
    steps: [
      `DELETE FROM wishlist_items
        WHERE id NOT IN (SELECT min(id) FROM wishlist_items GROUP BY lower(artist), lower(title));
      DROP INDEX IF EXISTS IDX_wishlist_artist_title;
      CREATE UNIQUE INDEX UQ_wishlist_artist_title ON wishlist_items (artist COLLATE NOCASE, title COLLATE NOCASE)`,
    ],
  },
  {
    name: 'CreatePendingFileDeletions0000000000030',
    steps: [
      `CREATE TABLE pending_file_deletions (
        ${id},
        trackId integer NOT NULL,
        deletedFileId integer NOT NULL,
        originalPath text NOT NULL,
        deletedPath text NOT NULL,
        status varchar(12) NOT NULL DEFAULT 'pending',
        moveAttempts integer NOT NULL DEFAULT 0,
        moveError text,
        completedAt datetime,
        ${createdAt},
        CONSTRAINT FK_pfd_trackId FOREIGN KEY (trackId) REFERENCES tracks (id) ON DELETE CASCADE,
        CONSTRAINT FK_pfd_deletedFileId FOREIGN KEY (deletedFileId) REFERENCES deleted_files (id) ON DELETE CASCADE
      )`,
      says('Created pending_file_deletions table'),
      `CREATE INDEX IDX_pfd_status ON pending_file_deletions (status);
      CREATE INDEX IDX_pfd_trackId ON pending_file_deletions (trackId);
      CREATE INDEX IDX_pfd_deletedFileId ON pending_file_deletions (deletedFileId)`,
      says('Created indexes for pending_file_deletions'),
    ],
  },
  {
    name: 'AddAppVersionToMetadataChangeLog0000000000031',
    steps: [
      'ALTER TABLE metadata_change_log ADD COLUMN appVersion varchar(20) DEFAULT NULL',
      says('Added appVersion column to metadata_change_log'),
      `UPDATE metadata_change_log SET appVersion = '1.0.1' WHERE appVersion IS NULL`,
      says('Backfilled existing rows with appVersion = 1.0.1'),
      'CREATE INDEX IDX_mcl_appVersion ON metadata_change_log (appVersion)',
      says('Created index IDX_mcl_appVersion'),
    ],
  },
  {
    name: 'RebuildFtsForColonSanitizer0000000000032',
    steps: [],
    outdates: 'textIndex',
  },
  {
    name: 'AddBeatgridToDjTrackData0000000000033',
    steps: [
      `ALTER TABLE dj_track_data ADD COLUMN beatgridFirstBeat real;
      ALTER TABLE dj_track_data ADD COLUMN beatgridBpm real`,
    ],
  },
  {
    name: 'TriggerMetadataRescanForNewFields0000000000034',
    steps: [says('Marker migration — secondary metadata backfill runs via query-based detection')],
  },
];
