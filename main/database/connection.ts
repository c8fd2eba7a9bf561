import Database from 'better-sqlite3';

/** What every connection to the library's file is set to, in this order, and how the log names it. */
export const CONNECTION_SETTINGS = [
  { pragma: 'journal_mode = WAL', label: 'journal_mode = WAL' },
  { pragma: 'busy_timeout = 5000', label: 'busy_timeout = 5000ms' },
  { pragma: 'synchronous = NORMAL', label: 'synchronous = NORMAL' },
  { pragma: 'cache_size = -49152', label: 'cache_size = 48MB' },
] as const;

/**
 * For threads beside the main one: each has its own cache, and they add up. They read the library from end to end, which
 * a larger one made no faster.
 */
export const SMALL_CACHE = 'cache_size = -16384';

export function configureConnection(connection: Database.Database): void {
  for (const { pragma } of CONNECTION_SETTINGS) connection.pragma(pragma);
}

/** Opens a file, or makes it. The delete rules of the tables hold on every connection from its first statement. */
export function openConnection(path: string, options?: Database.Options): Database.Database {
  const connection = new Database(path, options);
  connection.pragma('foreign_keys = ON');
  const prepare = connection.prepare.bind(connection);
  connection.prepare = ((sql: string) => tellingFailure(prepare(sql))) as typeof connection.prepare;
  return connection;
}

/**
 * What a statement wrote is stored when its last row was read. `get` reads one, and keeps to itself when that then fails,
 * as on a full drive.
 */
function tellingFailure(statement: Database.Statement<unknown[]>): Database.Statement<unknown[]> {
  if (statement.reader && !statement.readonly) statement.get = (...params) => statement.all(...params)[0];
  return statement;
}
