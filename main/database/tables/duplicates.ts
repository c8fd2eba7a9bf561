import { integer, real, sqliteTable, text } from 'drizzle-orm/sqlite-core';
import type { MatchReasoning, PairTrackMetadata } from '../../../common/duplicates';
import { createdAt, flag, generatedId, moment, updatedAt } from './columns';

const confidence = () => text({ enum: ['high', 'medium', 'low'] });

export const duplicateScans = sqliteTable('duplicate_scans', {
  id: generatedId(),
  status: text({ enum: ['running', 'completed', 'failed'] }).notNull(),
  totalTracks: integer().notNull(),
  groupsFound: integer().notNull().default(0),
  /** The lowest overall score, 0 to 100, that makes a pair. */
  threshold: integer().notNull(),
  startedAt: moment().notNull(),
  completedAt: moment(),
  /** Milliseconds. */
  scanDuration: integer(),
  clustersCreated: integer(),
  totalComparisons: integer(),
  errorMessage: text(),
  createdAt: createdAt(),
  /** The time of insertion: nothing changes it. */
  updatedAt: createdAt(),
  fingerprintMatchedDuplicates: integer(),
  tracksWithFingerprints: integer(),
});

/** Pairs of tracks that look alike, the smaller path first. Scores run from 0 to 100. */
export const duplicateGroups = sqliteTable('duplicate_groups', {
  id: generatedId(),
  scanId: integer().notNull(),
  confidence: confidence().notNull(),
  confidenceScore: real().notNull(),
  duplicateType: text({ enum: ['exact', 'metadata', 'probable', 'version', 'false'] }),
  status: text({ enum: ['pending', 'resolved', 'hidden', 'stale'] })
    .notNull()
    .default('pending'),
  track1Path: text().notNull(),
  track1Metadata: text({ mode: 'json' }).$type<PairTrackMetadata>().notNull(),
  track1Id: integer(),
  track2Path: text().notNull(),
  track2Metadata: text({ mode: 'json' }).$type<PairTrackMetadata>().notNull(),
  track2Id: integer(),
  reasoning: text({ mode: 'json' }).$type<MatchReasoning>(),
  artistScore: real(),
  titleScore: real(),
  bpmScore: real(),
  createdAt: createdAt(),
  /** The time of insertion: nothing changes it. */
  updatedAt: createdAt(),
  clusterId: integer(),
  /** Null when the pair was not compared by fingerprint. */
  fingerprintScore: real(),
});

/** Tracks linked to each other through the pairs of one scan. */
export const duplicateClusters = sqliteTable('duplicate_clusters', {
  id: generatedId(),
  scanId: integer().notNull(),
  confidence: confidence().notNull(),
  avgConfidenceScore: real().notNull(),
  trackCount: integer().notNull(),
  representativeArtist: text(),
  representativeTitle: text(),
  representativeBpm: real(),
  createdAt: createdAt(),
});

export const duplicateActions = sqliteTable('duplicate_actions', {
  id: generatedId(),
  groupId: integer().notNull(),
  action: text({ enum: ['keep_first', 'keep_second', 'keep_both', 'hide', 'unhide'] }).notNull(),
  /** For "keep_both", both paths joined by ";". */
  keptTrackPath: text(),
  deletedTrackPath: text(),
  keptTrackId: integer(),
  deletedTrackId: integer(),
  userNote: text(),
  isUndone: flag().notNull().default(false),
  undoneAt: moment(),
  createdAt: createdAt(),
  deletedFileId: integer(),
});

/** Pairs that the user never wants to see again, kept by path over all scans, the smaller path first. */
export const duplicateHidden = sqliteTable('duplicate_hidden', {
  id: generatedId(),
  track1Path: text().notNull(),
  track2Path: text().notNull(),
  track1Id: integer(),
  track2Id: integer(),
  reason: text().notNull(),
  userNote: text(),
  createdAt: createdAt(),
});

export const audioFingerprints = sqliteTable('audio_fingerprints', {
  id: generatedId(),
  trackId: integer().notNull(),
  /** Empty for a file that could not be read. */
  fingerprint: text().notNull(),
  /** Seconds. */
  duration: real().notNull(),
  algorithmVersion: integer().notNull().default(1),
  status: text({ enum: ['pending', 'completed', 'failed'] })
    .notNull()
    .default('pending'),
  errorMessage: text(),
  createdAt: createdAt(),
  updatedAt: updatedAt(),
});
