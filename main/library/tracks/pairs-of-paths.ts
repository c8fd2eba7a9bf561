import type { DataSource, SqlValue } from '../../database/data-source';

/** What the tables of duplicates hold for each of the two tracks of a pair. */
const SIDES = { duplicate_groups: ['Path', 'Id', 'Metadata'], duplicate_hidden: ['Path', 'Id'] };

/** Pairs that the user has decided on would be shown again under the new path. */
export function renameInPairs(db: DataSource, trackId: number, filePath: string): void {
  for (const table of Object.keys(SIDES))
    for (const side of [1, 2])
      db.run(`UPDATE OR IGNORE ${table} SET track${side}Path = ? WHERE track${side}Id = ?`, [filePath, trackId]);
  orderPairs(db, 'AND (track1Id = ? OR track2Id = ?)', [trackId, trackId]);
}

/** Pairs are known by their paths, the smaller one first. To be called after paths were changed. */
export function orderPairs(db: DataSource, condition = '', values: SqlValue[] = []): void {
  for (const [table, columns] of Object.entries(SIDES)) {
    const [first, second] = [1, 2].map((side) => columns.map((column) => `track${side}${column}`));
    db.run(
      `UPDATE OR IGNORE ${table} SET (${first}, ${second}) = (${second}, ${first})
      WHERE track1Path > track2Path ${condition}`,
      values,
    );
  }
}
