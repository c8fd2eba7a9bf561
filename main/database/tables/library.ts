import { blob, integer, real, sqliteTable, text } from 'drizzle-orm/sqlite-core';
import type { DeletionSource, TrackTags, VolumeType } from '../../../common/library';
import { createdAt, flag, generatedId, moment, updatedAt } from './columns';

export const folders = sqliteTable('folders', {
  id: generatedId(),
  path: text().notNull(),
  /** Null when no volume could be determined; the folder then counts as online. */
  volumeId: integer(),
  createdAt: createdAt(),
});
export type Folder = typeof folders.$inferSelect;

export const volumes = sqliteTable('volumes', {
  id: generatedId(),
  mountPath: text().notNull(),
  volumeName: text().notNull(),
  volumeType: text().$type<VolumeType>().notNull(),
  isOnline: flag().notNull().default(true),
  lastSeenAt: moment().notNull(),
  createdAt: createdAt(),
  updatedAt: updatedAt(),
  /** What the system calls the file system that was last seen there. Null where it has no name for it. */
  fileSystemId: text(),
});
export type Volume = typeof volumes.$inferSelect;

/** A track without its waveform, which no list may load: it can be 32 KB a row. */
export const tracks = sqliteTable('tracks', {
  id: generatedId(),
  filePath: text().notNull(),
  isVideo: flag().notNull(),
  /** Null until the file's tags were read. */
  tags: text({ mode: 'json' }).$type<TrackTags>(),
  folderId: integer().notNull(),
  /** When the tags were last read from the file or written by the application. */
  scannedAt: moment(),
  isMissing: flag().notNull().default(false),
  isDeleted: flag().notNull().default(false),
  createdAt: createdAt(),
  fileModifiedAt: moment(),
});
export type Track = typeof tracks.$inferSelect;

/** The waveform columns of the same rows. */
export const trackWaveforms = sqliteTable('tracks', {
  id: generatedId(),
  waveformData: blob({ mode: 'buffer' }),
  waveformVersion: integer(),
});

export const deletedFiles = sqliteTable('deleted_files', {
  id: generatedId(),
  trackId: integer().notNull(),
  originalPath: text().notNull(),
  deletedPath: text().notNull(),
  deletionSource: text().$type<DeletionSource>().notNull(),
  deletedAt: moment().notNull(),
  createdAt: createdAt(),
  /** The song's own title, artist and length: its track may have become another one since. */
  title: text(),
  artist: text({ mode: 'json' }).$type<string[]>(),
  /** Seconds. */
  duration: real(),
  /** Bytes. */
  fileSize: integer(),
  /** Tells which drive held the file, as `volumes` has it. */
  fileSystemId: text(),
  /** Tells which drive holds its place in the Deleted folder. */
  deletedFileSystemId: text(),
});
export type DeletedFile = typeof deletedFiles.$inferSelect;

/** Soft deletions whose file could not be reached and still has to be moved. */
export const pendingFileDeletions = sqliteTable('pending_file_deletions', {
  id: generatedId(),
  trackId: integer().notNull(),
  deletedFileId: integer().notNull(),
  originalPath: text().notNull(),
  deletedPath: text().notNull(),
  status: text({ enum: ['pending', 'processing', 'completed', 'failed'] })
    .notNull()
    .default('pending'),
  moveAttempts: integer().notNull().default(0),
  moveError: text(),
  completedAt: moment(),
  createdAt: createdAt(),
});
export type PendingFileDeletion = typeof pendingFileDeletions.$inferSelect;
