import type { Database } from 'better-sqlite3';
import { openConnection } from '../../main/database/connection';
import { createFtsIndex, ftsEntryPages, rebuildFtsIndex } from '../../main/database/full-text/fts-index';
import type { Row } from './row';
import { time } from './timing';

export const textIndex: Row[] = [
  {
    work: 'Make the text index anew',
    limit: { timesBare: 2 },
    async measure({ database }) {
      const connection = openConnection(database);
      const bare = await insertBareEntries(connection);
      const milliseconds = await time(() => rebuildFtsIndex(connection));
      connection.close();
      return { milliseconds, bare };
    },
  },
];

/** What the index holds, ready to be written. */
function insertBareEntries(connection: Database): Promise<number> {
  const entries = [...ftsEntryPages(connection)].flat();
  createFtsIndex(connection);
  const insert = connection.prepare('INSERT INTO tracks_fts (rowid, title, artist) VALUES (?, ?, ?)');
  const insertAll = connection.transaction(() => {
    for (const { id, title, artist } of entries) insert.run(id, title, artist);
  });
  return time(insertAll);
}
