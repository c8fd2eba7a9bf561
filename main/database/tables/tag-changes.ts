import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core';
import type { Reason } from '../../../common/failures';
import type { TrackTags } from '../../../common/library';
import { createdAt, flag, generatedId, moment } from './columns';

/** Every change of a tag, and how far it has come on its way into the file. */
export const metadataChangeLog = sqliteTable('metadata_change_log', {
  id: generatedId(),
  trackId: integer().notNull(),
  filePath: text().notNull(),
  field: text().$type<keyof TrackTags>().notNull(),
  /** JSON text, here and below; null where the tag has no value. */
  oldValue: text(),
  newValue: text(),
  /** Shared by all changes of one user action. */
  batchId: text().notNull(),
  source: text().notNull(),
  fileWriteStatus: text({
    enum: ['pending', 'writing', 'written', 'failed', 'skipped', 'superseded', 'cancelled'],
  })
    .notNull()
    .default('pending'),
  writeAttempts: integer().notNull().default(0),
  writeError: text(),
  writeReason: text({ mode: 'json' }).$type<Reason>(),
  fileWrittenAt: moment(),
  isReverted: flag().notNull().default(false),
  revertedAt: moment(),
  /** On an undo, the change that it takes back. */
  revertsChangeId: integer(),
  createdAt: createdAt(),
  appVersion: text(),
});
export type MetadataChangeLog = typeof metadataChangeLog.$inferSelect;

/** Which tracks were searched for tag suggestions, and the suggestions still open, as JSON text. */
export const metadataSearchState = sqliteTable('metadata_search_state', {
  id: generatedId(),
  trackId: integer().notNull(),
  searchedAt: moment().notNull(),
  hasSuggestions: flag().notNull().default(false),
  createdAt: createdAt(),
  suggestionsJson: text(),
});
