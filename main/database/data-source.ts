import { join } from 'node:path';
import type { Database, RunResult, Statement } from 'better-sqlite3';
import { type BetterSQLite3Database, drizzle } from 'drizzle-orm/better-sqlite3';
import { desktopShell } from '../../platform/desktop-shell';
import { logger } from '../logger';
import { CONNECTION_SETTINGS, configureConnection, openConnection, SMALL_CACHE } from './connection';
import { databaseMigrations, workOutDerivedData } from './migrations';
import { runMigrations } from './migrations/run-migrations';
import { toStoredTime } from './stored-time';

/** A value as SQLite takes it. */
export type BoundValue = string | number | bigint | Uint8Array | null;
export type SqlValue = BoundValue | boolean | Date;

/** Statements kept ready for their next use. Lists of changing length make ever new ones, so the oldest give way. */
const READY_STATEMENTS = 200;

/** A connection to the library: the main process has one. Its calls are synchronous: none of them can be interrupted. */
export class DataSource {
  #connection: Database | undefined;
  #orm: BetterSQLite3Database | undefined;
  readonly #statements = new Map<string, Statement<unknown[]>>();

  constructor(readonly path: string) {}

  open(): void {
    this.#connection = openConnection(this.path);
    this.#orm = drizzle(this.#connection);
  }

  get isOpen(): boolean {
    return this.#connection?.open ?? false;
  }

  get handle(): Database {
    if (!this.#connection) throw new Error('The library database is not open.');
    return this.#connection;
  }

  /** Everyday queries over the typed tables. Transactions start with `transaction`, which waits for the write lock. */
  get orm(): Omit<BetterSQLite3Database, 'transaction'> {
    if (!this.#orm) throw new Error('The library database is not open.');
    return this.#orm;
  }

  /** The rows of a statement; none for one that only writes. */
  query<Row = Record<string, unknown>>(sql: string, params: SqlValue[] = []): Row[] {
    const statement = this.#prepare(sql);
    if (statement.reader) return statement.all(params.map(toBound)) as Row[];
    statement.run(params.map(toBound));
    return [];
  }

  run(sql: string, params: SqlValue[] = []): RunResult {
    return this.#prepare(sql).run(params.map(toBound));
  }

  /**
   * Commits all of the work or nothing. The outermost one takes the write lock at once, since a transaction that first
   * reads and then writes fails when the worker has written in between. One within another can fail alone.
   */
  transaction<T>(work: () => T): T {
    return this.handle.transaction(work).immediate();
  }

  /** Brings the schema up to date. Yields the names of the migrations that it took. */
  runMigrations(): string[] {
    return runMigrations(this.handle, databaseMigrations, workOutDerivedData);
  }

  destroy(): void {
    this.#statements.clear();
    this.#connection?.close();
  }

  #prepare(sql: string): Statement<unknown[]> {
    const ready = this.#statements.get(sql);
    if (ready) return ready;
    const statement = this.handle.prepare<unknown[]>(sql);
    if (this.#statements.size >= READY_STATEMENTS) {
      const [oldest] = this.#statements.keys();
      if (oldest !== undefined) this.#statements.delete(oldest);
    }
    this.#statements.set(sql, statement);
    return statement;
  }
}

/** Another connection to the library, for a thread that works on it. */
export function openDataSource(path: string): DataSource {
  const dataSource = new DataSource(path);
  dataSource.open();
  configureConnection(dataSource.handle);
  dataSource.handle.pragma(SMALL_CACHE);
  return dataSource;
}

export function toBound(value: SqlValue): BoundValue {
  if (typeof value === 'boolean') return Number(value);
  return value instanceof Date ? toStoredTime(value) : value;
}

let current: DataSource | undefined;

/** Stands for the data source of this process, so that modules can name it before the start-up has built it. */
export const AppDataSource = new Proxy({} as DataSource, {
  get(_target, name) {
    if (!current) {
      const state = desktopShell().process.isReady ? 'ready' : 'not ready';
      throw new Error(
        `Database not initialized. Call initializeDatabase() after app.ready event. Current app state: ${state}`,
      );
    }
    const member: unknown = Reflect.get(current, name, current);
    return typeof member === 'function' ? member.bind(current) : member;
  },
});

/** Builds the data source once, without opening it. */
export function initializeDatabase(): DataSource {
  if (!current) {
    const path = join(desktopShell().process.userDataFolder, 'harbenlow.db');
    logger.info(`📁 DATABASE LOCATION: ${path}`);
    current = new DataSource(path);
  }
  return current;
}

/** Puts another data source behind `AppDataSource`: a test's own file. */
export function installDataSource(dataSource: DataSource): void {
  current = dataSource;
}

export function configureDatabasePerformance(): void {
  if (!current?.isOpen) throw new Error('Cannot configure database: not initialized');
  try {
    for (const { pragma, label } of CONNECTION_SETTINGS) {
      current.handle.pragma(pragma);
      logger.info(`✅ Set PRAGMA ${label}`);
    }
    const [synchronous, cacheSize] = ['synchronous', 'cache_size'].map((name) =>
      current?.handle.pragma(name, { simple: true }),
    );
    logger.info(`📊 Database config - synchronous: ${synchronous}, cache_size: ${cacheSize}`);
  } catch (error) {
    logger.error('❌ Failed to configure database performance:', error);
    throw error;
  }
}
