import { integer, real, sqliteTable, text } from 'drizzle-orm/sqlite-core';
import type { DjProgramSlug } from '../../../common/dj';
import { createdAt, flag, generatedId, moment, updatedAt } from './columns';

/** What a DJ program can hold for one track. A limit of -1 is none. */
export interface DjAppConfig {
  maxCuePoints: number;
  maxLoops: number;
  supportsTrackColor: boolean;
  supportsBpmLock: boolean;
}

export const djApps = sqliteTable('dj_apps', {
  id: generatedId(),
  slug: text().$type<DjProgramSlug>().notNull(),
  name: text().notNull(),
  config: text({ mode: 'json' }).$type<Partial<DjAppConfig>>(),
  createdAt: createdAt(),
});
export type DjApp = typeof djApps.$inferSelect;

/** What one program holds for one track. Colours, here and below, are "#" and six hexadecimal digits. */
export const djTrackData = sqliteTable('dj_track_data', {
  id: generatedId(),
  trackId: integer().notNull(),
  djAppId: integer().notNull(),
  trackColor: text(),
  bpmLock: flag().notNull().default(false),
  lastSyncedAt: moment(),
  sourceFilePath: text(),
  createdAt: createdAt(),
  updatedAt: updatedAt(),
  /** Seconds from the start of the audio. */
  beatgridFirstBeat: real(),
  beatgridBpm: real(),
  /** The markers that the program or the track's file held when it was last read or written. */
  sourceHash: text(),
  /** When markers were last edited here, until the track's file has them too. */
  unwrittenSince: moment(),
});
export type DjTrackData = typeof djTrackData.$inferSelect;

export const djCuePoints = sqliteTable('dj_cue_points', {
  id: generatedId(),
  djTrackDataId: integer().notNull(),
  /** The slot, from 0. */
  index: integer().notNull(),
  positionMs: integer().notNull(),
  color: text(),
  name: text(),
  createdAt: createdAt(),
});
export type DjCuePoint = typeof djCuePoints.$inferSelect;

export const djLoops = sqliteTable('dj_loops', {
  id: generatedId(),
  djTrackDataId: integer().notNull(),
  /** The slot, from 0. */
  index: integer().notNull(),
  startMs: integer().notNull(),
  endMs: integer().notNull(),
  color: text(),
  name: text(),
  isLocked: flag().notNull().default(false),
  isActive: flag().notNull().default(true),
  createdAt: createdAt(),
});
export type DjLoop = typeof djLoops.$inferSelect;

export const djCrates = sqliteTable('dj_crates', {
  id: generatedId(),
  djAppId: integer().notNull(),
  name: text().notNull(),
  /** The names of the parents and its own, joined by "/". */
  path: text().notNull(),
  parentId: integer(),
  sourceFilePath: text(),
  createdAt: createdAt(),
  updatedAt: updatedAt(),
});

export const djCrateTracks = sqliteTable('dj_crate_tracks', {
  id: generatedId(),
  crateId: integer().notNull(),
  trackId: integer().notNull(),
  /** The place in the program's own list, from 0; entries without a library track leave gaps. */
  sortOrder: integer().notNull().default(0),
  createdAt: createdAt(),
});

/** Program files that were imported, so that an unchanged one is skipped the next time. */
export const djSyncState = sqliteTable('dj_sync_state', {
  id: generatedId(),
  djAppId: integer().notNull(),
  filePath: text().notNull(),
  fileType: text({ enum: ['crate', 'database', 'session'] }).notNull(),
  lastModifiedAt: moment().notNull(),
  lastSyncedAt: moment().notNull(),
  createdAt: createdAt(),
});
export type DjSyncState = typeof djSyncState.$inferSelect;

export const djPlayHistory = sqliteTable('dj_play_history', {
  id: generatedId(),
  djAppId: integer().notNull(),
  /** Null when the played file is no library track. */
  trackId: integer(),
  originalFilePath: text().notNull(),
  playedAt: moment().notNull(),
  sessionFile: text(),
  createdAt: createdAt(),
  sessionKind: text({ enum: ['gig', 'prep', 'unknown'] }),
  /** The program's own session number; a session can hold several sets. */
  sessionId: integer(),
  sessionHardware: text(),
  playDurationSec: integer(),
  playEndedAt: moment(),
  deckNumber: integer(),
  /** With the deck's pitch. */
  bpmAtPlay: real(),
  /** Only loaded or browsed, not played. */
  isLoaded: flag(),
  /** Number of the set within its session, from 1. */
  setIndex: integer(),
  /** Program, session and set index joined by ":". */
  setId: text(),
});

/** What a DJ program has still to learn. Its files can be locked for a while, or their drive be away. */
export const djHandOvers = sqliteTable('dj_hand_overs', {
  id: generatedId(),
  program: text({ enum: ['serato', 'virtualdj'] }).notNull(),
  /** The one with new tags, or the one that takes the place of another in a crate. */
  trackId: integer().notNull(),
  /** The tags that were changed. Null for a crate. */
  fields: text({ mode: 'json' }).$type<string[]>(),
  /** The crate that goes on naming a deleted file, that file, and the one to be named instead. */
  crateFile: text(),
  deletedPath: text(),
  keptPath: text(),
  /** How often in a row it could not be done. */
  failures: integer().notNull().default(0),
  dueAt: moment().notNull(),
});
