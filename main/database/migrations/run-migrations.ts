import type { Database } from 'better-sqlite3';
import { logger } from '../../logger';
import type { DerivedData, Migration } from './migration';

/**
 * Takes a database through the migrations that it lacks, and works out anew what they outdate: all of it, or nothing
 * when something fails. Yields their names.
 *
 * Foreign keys are not enforced meanwhile. Rebuilding a table drops the old one, and with enforcement on that would delete or
 * unlink the rows of every table that refers to it.
 */
export function runMigrations(
  connection: Database,
  migrations: Migration[],
  workOut: Partial<Record<DerivedData, (connection: Database) => unknown>> = {},
): string[] {
  connection.exec(`CREATE TABLE IF NOT EXISTS migrations (
    id integer PRIMARY KEY AUTOINCREMENT NOT NULL, timestamp bigint NOT NULL, name varchar NOT NULL)`);
  const applied = new Set(connection.prepare('SELECT name FROM migrations').pluck().all());
  const pending = migrations.filter(({ name }) => !applied.has(name));
  if (pending.length === 0) return [];

  connection.pragma('foreign_keys = OFF');
  try {
    const run = connection.transaction(() => {
      for (const migration of pending) apply(connection, migration);
      const outdated = new Set(pending.flatMap(({ outdates }) => outdates ?? []));
      for (const data of outdated) workOut[data]?.(connection);
    });
    run.immediate();
  } finally {
    connection.pragma('foreign_keys = ON');
  }
  return pending.map(({ name }) => name);
}

function apply(connection: Database, { name, steps }: Migration): void {
  logger.info(`Running migration: ${name}`);
  try {
    for (const step of steps) {
      if (typeof step === 'string') connection.exec(step);
      else step(connection);
    }
  } catch (error) {
    logger.error(`Migration ${name} failed:`, error);
    throw error;
  }
  connection.prepare('INSERT INTO migrations (timestamp, name) VALUES (?, ?)').run(Number(name.slice(-13)), name);
  logger.info(`Migration ${name} completed successfully`);
}
