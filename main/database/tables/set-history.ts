import { sql } from 'drizzle-orm';
import { integer, primaryKey, sqliteTable, text } from 'drizzle-orm/sqlite-core';
import { createdAt, flag, generatedId, isoMoment, moment, updatedAt } from './columns';

/** Names of venues and event types are the same whatever the case of A to Z. */
export const venues = sqliteTable('venues', {
  id: generatedId(),
  name: text().notNull(),
  city: text(),
  notes: text(),
  color: text(),
  createdAt: createdAt(),
  updatedAt: updatedAt(),
  /** An IANA zone name. */
  timezone: text(),
});

export const eventTypes = sqliteTable('event_types', {
  id: generatedId(),
  name: text().notNull(),
  /** One of the built-in types. */
  isDefault: flag().notNull().default(false),
  createdAt: createdAt(),
});

/** What the user adds to a set. It outlives the set, and belongs to the program's set that spans its moment. */
export const setMetadata = sqliteTable('set_metadata', {
  id: generatedId(),
  /** Null while there is no such set, or while the notes of an earlier one count for it. */
  setId: text(),
  /** Null until a set of this id is known. */
  djAppId: integer(),
  /** When the set began as the user saw it. */
  startedAt: moment(),
  venueId: integer(),
  eventTypeId: integer(),
  customName: text(),
  notes: text(),
  updatedAt: updatedAt(),
  /** The user's word over the automatic kind. */
  kindOverride: text({ enum: ['gig', 'prep', 'unknown', 'not_a_set'] }),
});

/** The user's answers to tracks that were offered as forgotten. */
export const forgottenTracksState = sqliteTable(
  'forgotten_tracks_state',
  {
    trackId: integer().notNull(),
    snoozedUntil: isoMoment(),
    dismissed: flag().notNull().default(false),
    updatedAt: updatedAt(),
  },
  (table) => [primaryKey({ columns: [table.trackId] })],
);

/** The sets as they were last cut out of the play history. */
export const djSets = sqliteTable('dj_sets', {
  setId: text().primaryKey(),
  djAppId: integer().notNull(),
  rawSessionId: integer(),
  setIndex: integer(),
  startedAt: moment(),
  endedAt: moment(),
  durationSec: integer(),
  trackCount: integer(),
  hardware: text(),
  autoKind: text({ enum: ['gig', 'prep', 'unknown'] }),
  refreshedAt: moment().default(sql`CURRENT_TIMESTAMP`),
});

/** The programs' own sessions, as their session index records them. */
export const djSessions = sqliteTable(
  'dj_sessions',
  {
    djAppId: integer().notNull(),
    sessionId: integer().notNull(),
    startedAt: isoMoment(),
    endedAt: isoMoment(),
    durationSec: integer(),
  },
  (table) => [primaryKey({ columns: [table.djAppId, table.sessionId] })],
);
