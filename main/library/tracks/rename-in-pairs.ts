import type { DataSource } from '../../database/data-source';

/** What the tables of duplicates hold for each of the two tracks of a pair. */
const SIDES = { duplicate_groups: ['Path', 'Id', 'Metadata'], duplicate_hidden: ['Path', 'Id'] };

/** Pairs are known by their paths, the smaller one first. Those that the user has decided on would else be shown again. */
export function renameInPairs(db: DataSource, trackId: number, filePath: string): void {
  for (const [table, columns] of Object.entries(SIDES)) {
    const [first, second] = [1, 2].map((side) => columns.map((column) => `track${side}${column}`));
    for (const side of [1, 2])
      db.run(`UPDATE OR IGNORE ${table} SET track${side}Path = ? WHERE track${side}Id = ?`, [filePath, trackId]);
    db.run(
      `UPDATE OR IGNORE ${table} SET (${first}, ${second}) = (${second}, ${first})
      WHERE track1Path > track2Path AND (track1Id = ? OR track2Id = ?)`,
      [trackId, trackId],
    );
  }
}
