import { openConnection } from '../main/database/connection';
import type { ReadOnlyAnswer, ReadOnlyQuery } from '../main/set-history/ai-query/ai-queries';

/** Runs one query on the library and sends its rows. This is a process and not a thread, so that it can be killed. */
process.once('message', (query: ReadOnlyQuery) => process.send?.(answer(query)));

function answer({ dbPath, sql, params, maxRows }: ReadOnlyQuery): ReadOnlyAnswer {
  try {
    const connection = openConnection(dbPath, { readonly: true });
    connection.pragma('query_only = ON');
    const begin = performance.now();
    const rows: Record<string, unknown>[] = [];
    for (const row of connection.prepare<unknown[], Record<string, unknown>>(sql).iterate(...params)) {
      if (rows.push(row) >= maxRows) break;
    }
    return { rows, ms: Math.round(performance.now() - begin) };
  } catch (error) {
    return { error: error instanceof Error ? error.message : String(error) };
  }
}
