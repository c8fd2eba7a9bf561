import type { Database } from 'better-sqlite3';
import { logger } from '../../logger';

/** A script of SQL statements, or a function where the statements depend on what the database holds. */
export type Step = string | ((connection: Database) => void);

/** What is worked out from other tables: the sets of the play history, and the index of titles and artists. */
export type DerivedData = 'sets' | 'textIndex';

/**
 * One change of the schema. Every database remembers the names of those it has been through, so a migration that was
 * released keeps its name and its steps for good. The last 13 characters of the name are its number.
 *
 * Its steps call nothing that other parts of the application use: that code knows the newest schema, and the library may
 * be years away from it. Derived data are named instead, and worked out anew when all migrations are through.
 */
export interface Migration {
  name: string;
  steps: Step[];
  outdates?: DerivedData;
}

export const says =
  (line: string): Step =>
  () =>
    logger.info(line);

/** Columns that most tables share. */
export const id = 'id integer PRIMARY KEY AUTOINCREMENT NOT NULL';
export const createdAt = "createdAt datetime NOT NULL DEFAULT (datetime('now'))";
export const updatedAt = "updatedAt datetime NOT NULL DEFAULT (datetime('now'))";
