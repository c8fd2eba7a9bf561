import type { RunResult } from 'better-sqlite3';
import type { Failure } from '../../../common/failures';
import type { BoundValue } from '../data-source';

export interface Statement {
  sql: string;
  params?: BoundValue[];
}

/** What a thread of the database worker can be asked to do, each on its own connection to the library. */
export interface WorkerOperations {
  /** The rows of a statement; none for one that only writes. Null from a reader that would have to write. */
  query(statement: Statement): unknown[] | null;
  /** One JSON list of all rows, each of them the JSON text in the row's only column. */
  queryJson(statement: Statement): Uint8Array<ArrayBuffer>;
  run(statement: Statement): RunResult;
  transaction(statements: Statement[]): RunResult[];
  refreshMaterializedSets(): void;
  close(): void;
}

export type OperationName = keyof WorkerOperations;

export interface WorkerRequest<Name extends OperationName = OperationName> {
  id: number;
  operation: Name;
  args: Parameters<WorkerOperations[Name]>;
}

export interface WorkerResponse {
  id: number;
  result?: unknown;
  /** The engine's own errors do not survive the way between threads. */
  failure?: Failure & { stack?: string };
}

export interface WorkerStartData {
  dbPath: string;
  /** A reader never waits for the library's write lock and never takes it. */
  mode: 'reader' | 'writer';
}
