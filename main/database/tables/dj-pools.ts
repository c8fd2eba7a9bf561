import { integer, sqliteTable, text } from 'drizzle-orm/sqlite-core';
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

export const customDjPools = sqliteTable('custom_dj_pools', {
  id: generatedId(),
  slug: text().notNull(),
  displayName: text().notNull(),
  homepageUrl: text().notNull(),
  createdAt: createdAt(),
});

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
