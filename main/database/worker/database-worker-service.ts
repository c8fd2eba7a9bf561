import type { RunResult } from 'better-sqlite3';
import { JsonList } from '../../../platform/desktop-shell';
import { builtFile } from '../../built-file';
import { logger } from '../../logger';
import { type SqlValue, toBound } from '../data-source';
import { DatabaseThread } from './database-thread';

/** Reads that take long do not wait for each other up to this number. */
const MAX_READERS = 3;

interface SqlStatement {
  sql: string;
  params?: SqlValue[];
}

/** Where SQL can be sent that may take its time. */
export interface SqlQueryRunner {
  query<Row = Record<string, unknown>>(sql: string, params?: SqlValue[]): Promise<Row[]>;
}

/**
 * Runs SQL beside the main process: reads on a few threads, everything that writes one after another on one more.
 * A thread that dies takes its waiting requests along; the next request starts another one.
 */
export class DatabaseWorkerService implements SqlQueryRunner {
  static #instance: DatabaseWorkerService | undefined;
  static getInstance(): DatabaseWorkerService {
    DatabaseWorkerService.#instance ??= new DatabaseWorkerService();
    return DatabaseWorkerService.#instance;
  }

  readonly #script: string;
  #dbPath: string | undefined;
  #writer: DatabaseThread | undefined;
  #readers: DatabaseThread[] = [];

  constructor(script = builtFile('workers/db-worker.js')) {
    this.#script = script;
  }

  /** Resolves once the library is open on the writing thread. */
  async initialize(dbPath: string): Promise<void> {
    if (this.#dbPath) {
      logger.warn('DatabaseWorkerService already initialized');
      return;
    }
    this.#dbPath = dbPath;
    await this.transaction([]);
    logger.info('DatabaseWorkerService ready');
  }

  isReady(): boolean {
    return this.#dbPath !== undefined;
  }

  /** The rows of a statement. One that writes is carried out as well and yields what it returns, mostly nothing. */
  async query<Row = Record<string, unknown>>(sql: string, params?: SqlValue[]): Promise<Row[]> {
    const statement = toStatement({ sql, params });
    const rows = (await this.#reader().call('query', statement)) ?? (await this.#writing().call('query', statement));
    return rows as Row[];
  }

  /**
   * For big answers: each row has one column, a record as JSON text. The list goes to the window unread, with a part for
   * each set of parameters. It comes back with its first part; a later one that fails is met by who passes it on.
   */
  async queryJson(sql: string, ...paramSets: SqlValue[][]): Promise<JsonList> {
    const parts = paramSets.map((params) => this.#reader().call('queryJson', toStatement({ sql, params })));
    for (const part of parts) part.catch(() => undefined);
    await parts[0];
    return new JsonList(parts);
  }

  async run(sql: string, params?: SqlValue[]): Promise<RunResult> {
    return this.#writing().call('run', toStatement({ sql, params }));
  }

  /** All statements or none. */
  async transaction(statements: SqlStatement[]): Promise<RunResult[]> {
    return this.#writing().call('transaction', statements.map(toStatement));
  }

  /** Cuts the play history into sets anew, after plays or a set's kind have changed. */
  async refreshMaterializedSets(): Promise<void> {
    return this.#writing().call('refreshMaterializedSets');
  }

  async close(): Promise<void> {
    const threads = [...this.#readers, ...(this.#writer ? [this.#writer] : [])].filter(({ isAlive }) => isAlive);
    this.#dbPath = undefined;
    this.#writer = undefined;
    this.#readers = [];
    await Promise.allSettled(threads.map((thread) => thread.call('close')));
  }

  #writing(): DatabaseThread {
    if (!this.#writer?.isAlive) this.#writer = this.#start('writer');
    return this.#writer;
  }

  #reader(): DatabaseThread {
    this.#readers = this.#readers.filter(({ isAlive }) => isAlive).sort((a, b) => a.load - b.load);
    const [idlest] = this.#readers;
    if (idlest && (idlest.load === 0 || this.#readers.length === MAX_READERS)) return idlest;
    const reader = this.#start('reader');
    this.#readers.push(reader);
    return reader;
  }

  #start(mode: 'reader' | 'writer'): DatabaseThread {
    if (!this.#dbPath) throw new Error('DatabaseWorkerService not initialized');
    logger.info(`Starting database ${mode} (worker: ${this.#script})`);
    return new DatabaseThread(this.#script, { dbPath: this.#dbPath, mode });
  }
}

function toStatement({ sql, params = [] }: SqlStatement) {
  return { sql, params: params.map(toBound) };
}
