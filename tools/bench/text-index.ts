import type { Database } from 'better-sqlite3';
import { openConnection } from '../../main/database/connection';
import { createFtsIndex, ftsEntryPages, rebuildFtsIndex } from '../../main/database/full-text/fts-index';
import type { Bench } from './bench';
import type { Row } from './row';
import { time } from './timing';

export const textIndex: Row[] = [
  {
    work: 'Make the text index anew',
    limit: { timesBare: 2 },
    measure: (bench) =>
      withDatabase(bench, async (connection) => ({ milliseconds: await time(() => rebuildFtsIndex(connection)) })),
    bare: (bench) =>
      withDatabase(bench, (connection) => {
        const entries = [...ftsEntryPages(connection)].flat();
        createFtsIndex(connection);
        const insert = connection.prepare('INSERT INTO tracks_fts (rowid, title, artist) VALUES (?, ?, ?)');
        const insertAll = connection.transaction(() => {
          for (const { id, title, artist } of entries) insert.run(id, title, artist);
        });
        return time(insertAll);
      }),
  },
];

async function withDatabase<Answer>(bench: Bench, work: (connection: Database) => Promise<Answer>): Promise<Answer> {
  const connection = openConnection(bench.database);
  try {
    return await work(connection);
  } finally {
    connection.close();
  }
}
