/*
 * Serves one SQLite connection to the thread that started this one. A message names an operation
 * and its arguments; `answer` performs it and replies with a result or a failure under the id of
 * the request. It awaits nothing, so one request is answered before the next is taken up. The
 * connection is opened while the module loads, so a database that fails to open ends the thread
 * before it listens.
 */
import { parentPort, workerData } from 'node:worker_threads';
import type { Database } from 'better-sqlite3';
import { failureOf } from '../common/failures';
import { toSearchText } from '../common/search-text';
import { configureConnection, openConnection, SMALL_CACHE } from '../main/database/connection';
import { registerFtsSanitizer } from '../main/database/full-text/clean-fts';
import { AsciiJsonWriter } from '../main/database/worker/ascii-json';
import type {
  OperationName,
  Statement,
  WorkerOperations,
  WorkerRequest,
  WorkerResponse,
  WorkerStartData,
} from '../main/database/worker/operations';
import { keyJudge } from '../main/set-history/key-judge';
import { refreshMaterializedSets } from '../main/set-history/materialize-sets';

const { dbPath, mode } = workerData as WorkerStartData;
const connection = open();
const json = new AsciiJsonWriter();

const operations: WorkerOperations = {
  query({ sql, params = [] }) {
    const statement = connection.prepare<unknown[]>(sql);
    // Null says that the statement would write and was not run, unlike the empty list of one that
    // ran.
    if (mode === 'reader' && !statement.readonly) return null;
    // `all` throws on a statement that gives no rows, so such a statement goes to `run`.
    if (statement.reader) return statement.all(params);
    statement.run(params);
    return [];
  },
  queryJson({ sql, params = [] }) {
    // Each row must hold its JSON text in the first column, since `pluck` drops the others.
    return json.writeList(connection.prepare<unknown[], string>(sql).pluck().iterate(params));
  },
  run,
  // `immediate` takes the write lock at the start, not at the first write. If one statement
  // throws, all are rolled back.
  transaction: (statements) => connection.transaction(() => statements.map(run)).immediate(),
  refreshMaterializedSets: () => refreshMaterializedSets(connection),
  close() {
    connection.close();
    // The answer still leaves; then nothing keeps the thread.
    setImmediate(() => parentPort?.close());
  },
};

parentPort?.on('message', (request: WorkerRequest) => {
  const response = answer(request);
  const { result } = response;
  // The bytes move to the other thread without a copy, and the array here is unusable afterwards.
  parentPort?.postMessage(response, result instanceof Uint8Array ? [result.buffer as ArrayBuffer] : []);
});

function answer<Name extends OperationName>({ id, operation, args }: WorkerRequest<Name>): WorkerResponse {
  try {
    const perform = operations[operation] as (...args: Parameters<WorkerOperations[Name]>) => unknown;
    return { id, result: perform(...args) };
  } catch (error) {
    return { id, failure: { ...failureOf(error), stack: (error as Error).stack } };
  }
}

function run({ sql, params = [] }: Statement) {
  return connection.prepare<unknown[]>(sql).run(params);
}

function open(): Database {
  try {
    const connection = openConnection(dbPath, { fileMustExist: true });
    configureConnection(connection);
    if (mode === 'reader') {
      // SQLite itself now refuses writes, also from operations that do not check `readonly` as
      // `query` does.
      connection.pragma('query_only = ON');
      connection.pragma(SMALL_CACHE);
    }
    registerFtsSanitizer(connection);
    // For searches in texts that no index holds.
    connection.function('search_text', { deterministic: true }, (text: unknown) => toSearchText(String(text ?? '')));
    connection.function('is_in_key', { deterministic: true }, keyJudge());
    return connection;
  } catch (error) {
    throw new Error(`Database initialization failed: ${error instanceof Error ? error.message : error}`);
  }
}
