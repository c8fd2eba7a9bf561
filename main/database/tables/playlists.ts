import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core';
import { createdAt, flag, generatedId, updatedAt } from './columns';

/** The library tracks that the user took or refused as matches of a playlist's track. */
export const playlistTrackAssociations = sqliteTable('playlist_track_associations', {
  id: generatedId(),
  playlistTrackId: text().notNull(),
  /** Can name a track that is gone. */
  localTrackId: integer().notNull(),
  isSelected: flag().notNull().default(true),
  createdAt: createdAt(),
  updatedAt: updatedAt(),
});
