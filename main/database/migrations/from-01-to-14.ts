import type { Database } from 'better-sqlite3';
import { logger } from '../../logger';
import { deriveVolumes } from './derive-volumes';
import { createdAt, id, type Migration, says, updatedAt } from './migration';

/** The core of the library: folders, volumes, tracks and their text index, duplicates, soft deletion. */
export const migrations01To14: Migration[] = [
  {
    name: 'CreateInitialSchema0000000000001',
    steps: [
      `CREATE TABLE IF NOT EXISTS folders (
        ${id},
        path varchar NOT NULL,
        ${createdAt},
        CONSTRAINT UQ_folders_path UNIQUE (path)
      );
      CREATE TABLE IF NOT EXISTS tracks (
        ${id},
        filePath varchar NOT NULL,
        isVideo boolean NOT NULL DEFAULT 0,
        importSources text,
        tags text
      )`,
    ],
  },
  {
    name: 'AddFolderIdToTracks0000000000002',
    steps: [
      `CREATE TABLE tracks_new (
        ${id},
        filePath varchar NOT NULL,
        isVideo boolean NOT NULL DEFAULT 0,
        tags text,
        folderId integer NOT NULL,
        scannedAt datetime,
        ${createdAt},
        CONSTRAINT FK_tracks_folderId FOREIGN KEY (folderId) REFERENCES folders (id) ON DELETE CASCADE
      );
      INSERT INTO tracks_new (id, filePath, isVideo, tags, folderId) SELECT id, filePath, isVideo, tags, 1 FROM tracks;
      DROP TABLE tracks;
      ALTER TABLE tracks_new RENAME TO tracks;
      CREATE INDEX IDX_tracks_folderId ON tracks (folderId)`,
    ],
  },
  {
    name: 'AddIsMissingToTracks0000000000003',
    steps: [
      `CREATE TABLE tracks_new (
        ${id},
        filePath varchar NOT NULL,
        isVideo boolean NOT NULL DEFAULT 0,
        tags text,
        folderId integer NOT NULL,
        scannedAt datetime,
        isMissing boolean NOT NULL DEFAULT 0,
        ${createdAt},
        CONSTRAINT FK_tracks_folderId FOREIGN KEY (folderId) REFERENCES folders (id) ON DELETE CASCADE
      );
      INSERT INTO tracks_new (id, filePath, isVideo, tags, folderId, scannedAt, createdAt)
        SELECT id, filePath, isVideo, tags, folderId, scannedAt, createdAt FROM tracks;
      DROP TABLE tracks;
      ALTER TABLE tracks_new RENAME TO tracks;
      CREATE INDEX IDX_tracks_folderId ON tracks (folderId)`,
    ],
  },
  {
    name: 'RebuildFtsWithImprovedSanitizer0000000000005',
    steps: [createTriggeredTextIndex()],
  },
  {
    name: 'CreateDuplicateDetectionTables0000000000006',
    steps: [
      `CREATE TABLE duplicate_scans (
        ${id},
        status varchar(20) NOT NULL,
        totalTracks integer NOT NULL,
        groupsFound integer NOT NULL DEFAULT 0,
        threshold integer NOT NULL,
        startedAt datetime NOT NULL,
        completedAt datetime,
        scanDuration integer,
        clustersCreated integer,
        totalComparisons integer,
        errorMessage text,
        ${createdAt},
        ${updatedAt}
      );
      CREATE INDEX IDX_duplicate_scans_status ON duplicate_scans (status);
      CREATE INDEX IDX_duplicate_scans_startedAt ON duplicate_scans (startedAt);

      CREATE TABLE duplicate_groups (
        ${id},
        scanId integer NOT NULL,
        confidence varchar(10) NOT NULL,
        confidenceScore decimal(5,2) NOT NULL,
        duplicateType varchar(20),
        status varchar(20) NOT NULL DEFAULT 'pending',
        track1Path text NOT NULL,
        track1Metadata text NOT NULL,
        track1Id integer,
        track2Path text NOT NULL,
        track2Metadata text NOT NULL,
        track2Id integer,
        reasoning text,
        artistScore decimal(5,2),
        titleScore decimal(5,2),
        bpmScore decimal(5,2),
        ${createdAt},
        ${updatedAt},
        CONSTRAINT FK_duplicate_groups_scanId FOREIGN KEY (scanId) REFERENCES duplicate_scans (id) ON DELETE CASCADE,
        CONSTRAINT FK_duplicate_groups_track1Id FOREIGN KEY (track1Id) REFERENCES tracks (id) ON DELETE SET NULL,
        CONSTRAINT FK_duplicate_groups_track2Id FOREIGN KEY (track2Id) REFERENCES tracks (id) ON DELETE SET NULL
      );
      CREATE INDEX IDX_duplicate_groups_scanId_status ON duplicate_groups (scanId, status);
      CREATE INDEX IDX_duplicate_groups_confidence ON duplicate_groups (confidence);
      CREATE INDEX IDX_duplicate_groups_status ON duplicate_groups (status);

      CREATE TABLE duplicate_actions (
        ${id},
        groupId integer NOT NULL,
        action varchar(20) NOT NULL,
        keptTrackPath text,
        deletedTrackPath text,
        keptTrackId integer,
        deletedTrackId integer,
        userNote text,
        isUndone boolean NOT NULL DEFAULT 0,
        undoneAt datetime,
        ${createdAt},
        CONSTRAINT FK_duplicate_actions_groupId FOREIGN KEY (groupId) REFERENCES duplicate_groups (id) ON DELETE CASCADE,
        CONSTRAINT FK_duplicate_actions_keptTrackId FOREIGN KEY (keptTrackId) REFERENCES tracks (id) ON DELETE SET NULL,
        CONSTRAINT FK_duplicate_actions_deletedTrackId FOREIGN KEY (deletedTrackId) REFERENCES tracks (id) ON DELETE SET NULL
      );
      CREATE INDEX IDX_duplicate_actions_groupId ON duplicate_actions (groupId);
      CREATE INDEX IDX_duplicate_actions_createdAt ON duplicate_actions (createdAt);

      CREATE TABLE duplicate_ignores (
        ${id},
        track1Path text NOT NULL,
        track2Path text NOT NULL,
        track1Id integer,
        track2Id integer,
        reason varchar(30) NOT NULL,
        userNote text,
        ${createdAt},
        CONSTRAINT FK_duplicate_ignores_track1Id FOREIGN KEY (track1Id) REFERENCES tracks (id) ON DELETE SET NULL,
        CONSTRAINT FK_duplicate_ignores_track2Id FOREIGN KEY (track2Id) REFERENCES tracks (id) ON DELETE SET NULL
      );
      CREATE UNIQUE INDEX IDX_duplicate_ignores_track1Path_track2Path ON duplicate_ignores (track1Path, track2Path);
      CREATE INDEX IDX_duplicate_ignores_createdAt ON duplicate_ignores (createdAt)`,
      says('Created duplicate detection tables successfully'),
    ],
  },
  {
    name: 'AddErrorMessageToDuplicateScans0000000000007',
    steps: [
      (connection) => {
        if (hasColumn(connection, 'duplicate_scans', 'errorMessage')) {
          logger.info('errorMessage column already exists, skipping');
          return;
        }
        connection.exec('ALTER TABLE duplicate_scans ADD COLUMN errorMessage text');
        logger.info('Added errorMessage column to duplicate_scans table');
      },
    ],
  },
  {
    name: 'OptimizeDuplicatePerformance0000000000008',
    steps: [
      says('Creating duplicate_clusters table...'),
      `CREATE TABLE IF NOT EXISTS duplicate_clusters (
        ${id},
        scanId integer NOT NULL,
        confidence varchar(10) NOT NULL CHECK (confidence IN ('high', 'medium', 'low')),
        avgConfidenceScore decimal(5,2) NOT NULL,
        trackCount integer NOT NULL,
        representativeArtist text,
        representativeTitle text,
        representativeBpm decimal(5,2),
        ${createdAt},
        FOREIGN KEY (scanId) REFERENCES duplicate_scans (id) ON DELETE CASCADE
      )`,
      says('Adding clusterId column to duplicate_groups...'),
      (connection) => {
        if (hasColumn(connection, 'duplicate_groups', 'clusterId')) {
          logger.info('clusterId column already exists, skipping...');
          return;
        }
        connection.exec('ALTER TABLE duplicate_groups ADD COLUMN clusterId integer');
      },
      says('Creating performance indices on duplicate_groups...'),
      `CREATE INDEX IF NOT EXISTS IDX_duplicate_groups_status ON duplicate_groups (status);
      CREATE INDEX IF NOT EXISTS IDX_duplicate_groups_confidence ON duplicate_groups (confidence);
      CREATE INDEX IF NOT EXISTS IDX_duplicate_groups_scanId ON duplicate_groups (scanId);
      CREATE INDEX IF NOT EXISTS IDX_duplicate_groups_clusterId ON duplicate_groups (clusterId)`,
      says('Creating performance indices on duplicate_clusters...'),
      `CREATE INDEX IF NOT EXISTS IDX_duplicate_clusters_scanId ON duplicate_clusters (scanId);
      CREATE INDEX IF NOT EXISTS IDX_duplicate_clusters_confidence ON duplicate_clusters (confidence);
      CREATE INDEX IF NOT EXISTS IDX_duplicate_clusters_trackCount ON duplicate_clusters (trackCount)`,
    ],
  },
  {
    name: 'AddUniqueConstraintToFilePath0000000000009',
    steps: [
      says('Adding unique constraint to filePath column...'),
      `CREATE TABLE tracks_new (
        ${id},
        filePath varchar NOT NULL UNIQUE,
        isVideo boolean NOT NULL DEFAULT 0,
        tags text,
        folderId integer NOT NULL,
        scannedAt datetime,
        isMissing boolean NOT NULL DEFAULT 0,
        ${createdAt},
        CONSTRAINT FK_tracks_folderId FOREIGN KEY (folderId) REFERENCES folders (id) ON DELETE CASCADE
      )`,
      says('Migrating data and removing duplicates...'),
      `INSERT INTO tracks_new (id, filePath, isVideo, tags, folderId, scannedAt, isMissing, createdAt)
        SELECT id, filePath, isVideo, tags, folderId, scannedAt, isMissing, createdAt FROM tracks
        WHERE id IN (SELECT min(id) FROM tracks GROUP BY filePath) ORDER BY id`,
      (connection) => {
        const [original, final] = [countRows(connection, 'tracks'), countRows(connection, 'tracks_new')];
        logger.info(`Removed ${original - final} duplicate tracks (original: ${original}, final: ${final})`);
      },
      `DROP TABLE tracks;
      ALTER TABLE tracks_new RENAME TO tracks;
      CREATE INDEX IDX_tracks_isVideo ON tracks (isVideo);
      CREATE INDEX IDX_tracks_isMissing ON tracks (isMissing);
      CREATE UNIQUE INDEX IDX_tracks_filePath ON tracks (filePath)`,
    ],
  },
  {
    name: 'AddVolumeTracking0000000000010',
    steps: [
      `CREATE TABLE volumes (
        ${id},
        mountPath text NOT NULL,
        volumeName text NOT NULL,
        volumeType text NOT NULL,
        isOnline boolean NOT NULL DEFAULT 1,
        lastSeenAt datetime NOT NULL,
        ${createdAt},
        ${updatedAt}
      );
      CREATE INDEX IDX_volumes_mountPath ON volumes (mountPath);
      CREATE INDEX IDX_volumes_isOnline ON volumes (isOnline)`,
      says('✅ Created volumes table with indexes'),
      `CREATE TABLE folders_new (
        ${id},
        path text NOT NULL UNIQUE,
        volumeId integer,
        ${createdAt},
        CONSTRAINT FK_folders_volumeId FOREIGN KEY (volumeId) REFERENCES volumes (id) ON DELETE SET NULL
      );
      INSERT INTO folders_new (id, path, createdAt) SELECT id, path, createdAt FROM folders;
      DROP TABLE folders;
      ALTER TABLE folders_new RENAME TO folders;
      CREATE UNIQUE INDEX IDX_folders_path ON folders (path)`,
      says('✅ Added volumeId column to folders table'),
      (connection) => deriveVolumes(connection),
    ],
  },
  {
    name: 'AddSoftDeleteSupport0000000000011',
    steps: [
      (connection) => logger.info(`Migrating ${countRows(connection, 'tracks')} tracks...`),
      `CREATE TABLE tracks_new (
        ${id},
        filePath text NOT NULL,
        isVideo boolean NOT NULL,
        tags text,
        folderId integer NOT NULL,
        scannedAt datetime,
        isMissing boolean NOT NULL DEFAULT (0),
        isDeleted boolean NOT NULL DEFAULT (0),
        ${createdAt},
        CONSTRAINT UQ_tracks_filePath UNIQUE (filePath),
        CONSTRAINT FK_tracks_folderId FOREIGN KEY (folderId) REFERENCES folders (id) ON DELETE CASCADE
      );
      INSERT INTO tracks_new (id, filePath, isVideo, tags, folderId, scannedAt, isMissing, createdAt)
        SELECT id, filePath, isVideo, tags, folderId, scannedAt, isMissing, createdAt FROM tracks;
      DROP TABLE tracks;
      ALTER TABLE tracks_new RENAME TO tracks;
      CREATE INDEX IDX_tracks_isVideo ON tracks (isVideo);
      CREATE INDEX IDX_tracks_isMissing ON tracks (isMissing);
      CREATE INDEX IDX_tracks_isDeleted ON tracks (isDeleted);
      CREATE UNIQUE INDEX IDX_tracks_filePath ON tracks (filePath);

      CREATE TABLE deleted_files (
        ${id},
        trackId integer NOT NULL,
        originalPath text NOT NULL,
        deletedPath text NOT NULL,
        deletionSource varchar(20) NOT NULL,
        deletedAt datetime NOT NULL,
        ${createdAt},
        CONSTRAINT FK_deleted_files_trackId FOREIGN KEY (trackId) REFERENCES tracks (id) ON DELETE CASCADE
      );
      CREATE INDEX IDX_deleted_files_trackId ON deleted_files (trackId);
      CREATE INDEX IDX_deleted_files_deletedAt ON deleted_files (deletedAt);
      CREATE INDEX IDX_deleted_files_deletionSource ON deleted_files (deletionSource)`,
    ],
  },
  {
    name: 'RenameIgnoreToHidden0000000000012',
    steps: [
      `UPDATE duplicate_groups SET status = 'hidden' WHERE status = 'ignored';
      ALTER TABLE duplicate_ignores RENAME TO duplicate_hidden;
      UPDATE duplicate_actions SET action = 'hide' WHERE action = 'ignore'`,
    ],
  },
  {
    name: 'AddDeletedFileIdToDuplicateActions0000000000013',
    steps: [
      `ALTER TABLE duplicate_actions ADD COLUMN deletedFileId INTEGER NULL;
      CREATE INDEX IDX_duplicate_actions_deletedFileId ON duplicate_actions (deletedFileId)`,
    ],
  },
  {
    name: 'FixFtsToContentless0000000000014',
    steps: [
      `DROP TRIGGER IF EXISTS tracks_au;
      DROP TRIGGER IF EXISTS tracks_ad;
      DROP TRIGGER IF EXISTS tracks_ai`,
      `DROP TABLE IF EXISTS tracks_fts;
      CREATE VIRTUAL TABLE tracks_fts USING fts5(
        title, artist, content='', tokenize='unicode61 remove_diacritics 2'
      )`,
      says('Note: FTS will be updated automatically when tracks are scanned.'),
    ],
    outdates: 'textIndex',
  },
];

/** An index over "tracks" itself, which triggers kept in step. Later migrations take both away again. */
function createTriggeredTextIndex(): string {
  const title = (row: string) => `sanitize_fts(json_extract(${row}.tags, '$.title'))`;
  const artist = (row: string) =>
    `sanitize_fts((SELECT group_concat(value, ' ') FROM json_each(${row}.tags, '$.artist')))`;
  const insert = `INSERT INTO tracks_fts (rowid, title, artist) VALUES (new.id, ${title('new')}, ${artist('new')});`;
  const remove = `INSERT INTO tracks_fts (tracks_fts, rowid, title, artist)
    VALUES ('delete', old.id, ${title('old')}, ${artist('old')});`;
  return `
    DROP TRIGGER IF EXISTS tracks_au;
    DROP TRIGGER IF EXISTS tracks_ad;
    DROP TRIGGER IF EXISTS tracks_ai;
    DROP TABLE IF EXISTS tracks_fts;
    CREATE VIRTUAL TABLE tracks_fts USING fts5(
      title, artist, content='tracks', content_rowid='id', tokenize='unicode61 remove_diacritics 2'
    );
    CREATE TRIGGER tracks_ai AFTER INSERT ON tracks BEGIN ${insert} END;
    CREATE TRIGGER tracks_ad AFTER DELETE ON tracks BEGIN ${remove} END;
    CREATE TRIGGER tracks_au AFTER UPDATE ON tracks BEGIN ${remove} ${insert} END;
    INSERT INTO tracks_fts (rowid, title, artist)
      SELECT id, ${title('tracks')}, ${artist('tracks')} FROM tracks WHERE tags IS NOT NULL`;
}

function hasColumn(connection: Database, table: string, column: string): boolean {
  return connection.prepare('SELECT 1 FROM pragma_table_info(?) WHERE name = ?').get(table, column) !== undefined;
}

function countRows(connection: Database, table: string): number {
  return connection.prepare<[], number>(`SELECT count(*) FROM ${table}`).pluck().get() ?? 0;
}
