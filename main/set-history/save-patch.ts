import type { SqlValue } from '../database/data-source';

/** A field that is undefined stays as it is. The names are those of columns, never what was sent. */
type Patch = Record<string, SqlValue | undefined>;

/** The statement that changes a row, which is made with the fields of the patch when it is not there yet. */
export function savePatch(table: string, [key, id]: [column: string, id: SqlValue], patch: Patch) {
  const given = givenFields(patch);
  const columns = [key, ...given.map(([column]) => column)];
  const changes = [
    ...columns.slice(1).map((column) => `${column} = excluded.${column}`),
    "updatedAt = datetime('now')",
  ];
  const sql = `INSERT INTO ${table} (${columns.join()}) VALUES (${columns.map(() => '?').join()})
    ON CONFLICT (${key}) DO ${given.length === 0 ? 'NOTHING' : `UPDATE SET ${changes.join()}`}`;
  return { sql, params: [id, ...given.map(([, value]) => value)] };
}

export function givenFields(patch: Patch): [column: string, value: SqlValue][] {
  return Object.entries(patch).flatMap(([column, value]) => (value === undefined ? [] : [[column, value]]));
}
