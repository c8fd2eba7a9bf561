/*
 * Compares rebuilding the full-text index with plainly inserting the names into the same table, on
 * one connection.
 */
import type { Database } from 'better-sqlite3';
import { openConnection } from '../../main/database/connection';
import { createFtsIndex, rebuildFtsIndex } from '../../main/database/full-text/fts-index';
import type { Row } from './row';
import { time } from './timing';

export const textIndex: Row[] = [
  {
    work: 'Make the text index anew',
    limit: { timesBare: 2 },
    async measure({ database }) {
      const connection = openConnection(database);
      const bare = await insertBareNames(connection);
      const milliseconds = await time(() => rebuildFtsIndex(connection));
      connection.close();
      return { milliseconds, bare };
    },
  },
];

/** Reads the names with the driver and writes them as they are, in one transaction. */
function insertBareNames(connection: Database): Promise<number> {
  createFtsIndex(connection);
  // `raw` gives each row as an array, in the order of the three placeholders below.
  const names = connection.prepare("SELECT id, tags ->> '$.title', tags ->> '$.artist' FROM tracks").raw();
  const insert = connection.prepare('INSERT INTO tracks_fts (rowid, title, artist) VALUES (?, ?, ?)');
  // `all` fetches every row before the first insert, as the driver refuses to write while a query
  // is being iterated. Reading therefore counts in the time.
  const insertAll = connection.transaction(() => {
    for (const row of names.all()) insert.run(row);
  });
  return time(insertAll);
}
