import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads';
import { messageOf } from '../common/failures';
import { openConnection } from '../main/database/connection';
import type { ReadOnlyAnswer, ReadOnlyQuery } from '../main/set-history/ai-query/ai-queries';

/** More would keep the application busy for long, and no model reads as much. */
const LARGEST_ANSWER = 8_000_000;

// Runs one query on the library and sends its rows. This is a process and not a thread, so that it can be killed. The
// query has a thread of its own in it, because an endless one must also end when the application dies.
if (isMainThread) {
  process.once('disconnect', () => process.kill(process.pid, 'SIGKILL'));
  process.once('message', (query: ReadOnlyQuery) => {
    const thread = new Worker(import.meta.filename, { workerData: query });
    thread.once('message', (rows: ReadOnlyAnswer) => process.send?.(rows));
  });
} else {
  parentPort?.postMessage(answer(workerData));
}

function answer({ dbPath, sql, params, maxRows }: ReadOnlyQuery): ReadOnlyAnswer {
  try {
    const connection = openConnection(dbPath, { readonly: true });
    connection.pragma('query_only = ON');
    const begin = performance.now();
    const rows: Record<string, unknown>[] = [];
    let size = 0;
    let truncated = false;
    for (const row of connection.prepare<unknown[], Record<string, unknown>>(sql).iterate(...params)) {
      size += sizeOf(row);
      truncated = size > LARGEST_ANSWER || rows.push(row) >= maxRows;
      if (truncated) break;
    }
    return { rows, truncated, ms: Math.round(performance.now() - begin) };
  } catch (error) {
    return { error: messageOf(error) };
  }
}

function sizeOf(row: Record<string, unknown>): number {
  const sizes = Object.values(row).map((value) => (value as string | Buffer | null)?.length ?? 8);
  return sizes.reduce((sum, size) => sum + size, 0);
}
