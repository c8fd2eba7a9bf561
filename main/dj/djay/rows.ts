import type { Database } from 'better-sqlite3';
import { giveWay } from '../../long-work';

/** The longest time for which the event loop is held. */
const STRETCH_MS = 20;

/** The values of one row, in the order in which they were asked for. */
export type Row = unknown[];

/** The rows of one statement. What else the application has to do is done in between. */
export async function* walkRows(connection: Database, sql: string, ...parameters: unknown[]): AsyncGenerator<Row> {
  let begin = performance.now();
  for (const row of connection
    .prepare<unknown[], Row>(sql)
    .raw()
    .iterate(...parameters)) {
    yield row;
    if (performance.now() - begin < STRETCH_MS) continue;
    await giveWay();
    begin = performance.now();
  }
}

/** A list of columns to ask for. One that the table lacks is null in every row. */
export function columnList(columns: (string | undefined)[]): string {
  return columns.map((column) => (column ? quoted(column) : 'NULL')).join(', ');
}

/** A name from the library's own catalogue, safe to stand in a statement. */
export function quoted(name: string): string {
  return `"${name.replaceAll('"', '""')}"`;
}
