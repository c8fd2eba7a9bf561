/*
 * Takes a model's SQL from request to rows. The row limit is normalized first, then the SQL is
 * judged against the table names the database has at that moment, and what passes runs in a forked
 * process that opens the database by its path. The process sends back one message, either rows or
 * an error, and is killed afterwards in every case. Refused SQL comes back as an answer with a
 * reason, while failures and timeouts reject.
 */
import { fork } from 'node:child_process';
import type { AiQueryRequest, ReadOnlyQueryResult } from '../../../common/set-history';
import { builtFile } from '../../built-file';
import { type BoundValue, toBound } from '../../database/data-source';
import type { SqlQueryRunner } from '../../database/worker/database-worker-service';
import { jobs } from '../../jobs';
import { timeLimit } from '../../time-limit';
import { validateSafeSql } from './safe-sql';

/**
 * Sent to the child process as a message, so it may hold only values that can be cloned.
 */
export interface ReadOnlyQuery {
  dbPath: string;
  sql: string;
  params: BoundValue[];
  maxRows: number;
}
interface ReadOnlyRows {
  rows: Record<string, unknown>[];
  /** There may be more. */
  truncated: boolean;
  ms: number;
}
export type ReadOnlyAnswer = ReadOnlyRows | { error: string };

const DEFAULT_MAX_ROWS = 5000;
const DEFAULT_TIMEOUT_MS = 10_000;

/** Runs what an assistant model wants to know of the library. */
export class AiQueries {
  readonly #db: SqlQueryRunner;
  readonly #dbPath: string;

  constructor(db: SqlQueryRunner, dbPath: string) {
    this.#db = db;
    this.#dbPath = dbPath;
  }

  async runReadOnlyQuery(request: AiQueryRequest): Promise<ReadOnlyQueryResult> {
    const { params = [], timeoutMs = DEFAULT_TIMEOUT_MS } = request;
    // Fractions are cut, and zero, negative or unreadable numbers become 1: 2.9 gives 2, -5 gives
    // 1, 'abc' gives 1.
    const maxRows = Math.max(1, Math.trunc(Number(request.maxRows ?? DEFAULT_MAX_ROWS)) || 1);
    const tables = await this.#db.query<{ name: string }>(
      "SELECT name FROM sqlite_schema WHERE type IN ('table', 'view')",
    );
    const verdict = validateSafeSql(request.sql, { maxRows, tables: tables.map(({ name }) => name) });
    if (!verdict.ok) {
      return { ok: false, rows: [], rowCount: 0, truncated: false, ms: 0, rejectedReason: verdict.reason };
    }
    // maxRows goes along although the SQL was limited already: a computed limit such as 1*99 is
    // left in the SQL, and the reader has to stop by itself.
    const query = { dbPath: this.#dbPath, sql: verdict.sql, params: params.map(toBound), maxRows };
    const { rows, truncated, ms } = await jobs.run((signal) => runInProcess(query, signal), timeLimit(timeoutMs));
    return { ok: true, rows, rowCount: rows.length, truncated, ms, finalSql: verdict.sql };
  }
}

/** In a process of its own: nothing else can end a query in the middle of its work, which may never come to an end. */
async function runInProcess(query: ReadOnlyQuery, signal: AbortSignal): Promise<ReadOnlyRows> {
  // A signal that has already fired does not fire again, so the listener below would miss it.
  signal.throwIfAborted();
  // Advanced serialization carries binary values that JSON would distort. The empty execArgv keeps
  // the child from inheriting Node flags of the parent.
  const child = fork(builtFile('workers/read-only-query.js'), { serialization: 'advanced', execArgv: [] });
  try {
    return await new Promise((resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason), { once: true });
      child.on('message', (answer: ReadOnlyAnswer) => {
        if ('error' in answer) reject(new Error(answer.error));
        else resolve(answer);
      });
      child.on('error', reject);
      // After an answer this has no effect, since a promise settles once. It matters when the
      // process dies without having sent one.
      child.on('exit', (code) => reject(new Error(`The query's process ended with code ${code}`)));
      child.send(query);
    });
  } finally {
    child.kill('SIGKILL');
  }
}
