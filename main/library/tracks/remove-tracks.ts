import type { DataSource } from '../../database/data-source';
import { removeFtsEntries } from '../../database/full-text/fts-index';
import { LISTED } from '../../database/listed';

interface PairTable {
  table: string;
  columns: string[];
}

/** Pairs of tracks mean nothing without one of the two. All else goes with its track by itself. */
const DUPLICATE_GROUPS: PairTable[] = [{ table: 'duplicate_groups', columns: ['track1Id', 'track2Id'] }];
const CLUSTERS_OF_TRACKS = `SELECT DISTINCT clusterId AS id FROM duplicate_groups
  WHERE track1Id IN ${LISTED} OR track2Id IN ${LISTED}`;
/** The clusters of a running scan may not have all of their pairs yet. */
const DELETE_EMPTY_CLUSTERS = `DELETE FROM duplicate_clusters
  WHERE id IN ${LISTED} AND id NOT IN (SELECT clusterId FROM duplicate_groups WHERE clusterId = duplicate_clusters.id)
    AND scanId NOT IN (SELECT id FROM duplicate_scans WHERE status = 'running')`;
/** The pairs that the user hid are kept by path, for a file that comes back; they go with their folder only. */
export const ALL_PAIRS: PairTable[] = [
  { table: 'duplicate_hidden', columns: ['track1Id', 'track2Id'] },
  { table: 'duplicate_actions', columns: ['keptTrackId', 'deletedTrackId'] },
  ...DUPLICATE_GROUPS,
];

/**
 * Takes tracks out of the library and yields how many there were. Whoever has a copy in the Deleted folder keeps its row,
 * without which nobody could restore that copy.
 */
export function removeTracks(db: DataSource, ids: number[], pairs = DUPLICATE_GROUPS): number {
  const list = [JSON.stringify(ids)];
  const hide = `UPDATE tracks SET isDeleted = 1
    WHERE id IN ${LISTED} AND id IN (SELECT trackId FROM deleted_files) RETURNING id`;
  return db.transaction(() => {
    const clusters = db.query<{ id: number }>(CLUSTERS_OF_TRACKS, [...list, ...list]);
    for (const { table, columns } of pairs)
      for (const column of columns) db.run(`DELETE FROM ${table} WHERE ${column} IN ${LISTED}`, list);
    db.run(DELETE_EMPTY_CLUSTERS, [JSON.stringify(clusters.map(({ id }) => id))]);
    const hidden = new Set(db.query<{ id: number }>(hide, list).map(({ id }) => id));
    const gone = ids.filter((id) => !hidden.has(id));
    removeFtsEntries(db.handle, gone);
    return hidden.size + db.run(`DELETE FROM tracks WHERE id IN ${LISTED}`, [JSON.stringify(gone)]).changes;
  });
}
