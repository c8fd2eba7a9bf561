import { integer, primaryKey, real, sqliteTable, text } from 'drizzle-orm/sqlite-core';
import type { RoutingCondition } from '../../../common/dj-pools';
import { createdAt, flag, generatedId, moment, updatedAt } from './columns';

export const djPoolSubscriptions = sqliteTable('dj_pool_subscriptions', {
  slug: text().primaryKey(),
  isEnabled: flag().notNull().default(true),
  /** When the user was last seen signed in; null once a check found them signed out. */
  lastLoginAt: moment(),
  addedAt: createdAt(),
  hasRecordedRecipe: flag().notNull().default(false),
  lastVerifiedAt: moment(),
});
export type DjPoolSubscription = typeof djPoolSubscriptions.$inferSelect;

export const djPoolRoutingRules = sqliteTable('dj_pool_routing_rules', {
  id: generatedId(),
  order: integer('ruleOrder').notNull(),
  condition: text({ mode: 'json' }).$type<RoutingCondition>().notNull(),
  destinationPath: text().notNull(),
  isEnabled: flag().notNull().default(true),
});
export type DjPoolRoutingRule = typeof djPoolRoutingRules.$inferSelect;

export const customDjPools = sqliteTable('custom_dj_pools', {
  id: generatedId(),
  slug: text().notNull(),
  displayName: text().notNull(),
  homepageUrl: text().notNull(),
  createdAt: createdAt(),
});
export type CustomDjPool = typeof customDjPools.$inferSelect;

/** Sign-in details, encrypted by the operating system's own service and kept as Base64. */
export const djPoolCredentials = sqliteTable('dj_pool_credentials', {
  id: generatedId(),
  slug: text().notNull(),
  encryptedUsername: text().notNull(),
  encryptedPassword: text().notNull(),
  loginUrl: text(),
  createdAt: createdAt(),
  updatedAt: updatedAt(),
});
export type DjPoolCredential = typeof djPoolCredentials.$inferSelect;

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
export type WishlistItem = typeof wishlistItems.$inferSelect;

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
