/*
 * Describes the songs a user wishes for and, apart from them, the schedule by which they are
 * searched. The item's id is the schedule's primary key, so an item has at most one schedule row.
 * A new schedule row needs only that id and a due time; it starts as active with no attempts.
 */
import { integer, primaryKey, real, sqliteTable, text } from 'drizzle-orm/sqlite-core';
import { createdAt, generatedId, moment, updatedAt } from './columns';

/**
 * Artist and title are required, while the other details of the song may be null.
 */
export const wishlistItems = sqliteTable('wishlist_items', {
  id: generatedId(),
  artist: text().notNull(),
  title: text().notNull(),
  bpm: real(),
  key: text(),
  genre: text({ mode: 'json' }).$type<string[]>(),
  label: text(),
  sourcePlaylistName: text(),
  sourcePlaylistProvider: text(),
  notes: text(),
  createdAt: createdAt(),
  sourceRoute: text(),
});

/** When each wishlist item is searched for next. */
export const djPoolWishlistSearch = sqliteTable(
  'dj_pool_wishlist_search',
  {
    wishlistItemId: integer().notNull(),
    status: text({ enum: ['active', 'found', 'exhausted'] })
      .notNull()
      .default('active'),
    /** Searches in a row that found nothing. */
    attemptCount: integer().notNull().default(0),
    nextDueAt: moment().notNull(),
    lastAttemptAt: moment(),
    foundAt: moment(),
    foundPoolSlug: text(),
    lastOutcome: text({ enum: ['found', 'partial', 'empty', 'transient'] }),
    lastError: text(),
    createdAt: createdAt(),
    updatedAt: updatedAt(),
  },
  (table) => [primaryKey({ columns: [table.wishlistItemId] })],
);
export type DjPoolWishlistSearch = typeof djPoolWishlistSearch.$inferSelect;
