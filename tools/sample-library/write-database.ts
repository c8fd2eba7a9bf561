/*
 * Creates the application's database under the given home and fills it with the whole collection.
 * The connection is prepared and the tables are migrated first, then the writers run in turn
 * within one transaction, and the database is closed at the end.
 */
import { join } from 'node:path';
import { DataSource } from '../../main/database/data-source';
import { registerFtsSanitizer } from '../../main/database/full-text/clean-fts';
import { rebuildFtsIndex } from '../../main/database/full-text/fts-index';
import type { Chance } from './chance';
import { musicFolders } from './collection';
import { writeCrates, writePreparation } from './dj-rows';
import { writeDuplicates } from './duplicate-rows';
import { writeLibrary } from './library-rows';
import type { DjCollection } from './make-sample';
import { writePlays } from './play-rows';
import { writeSuggestions } from './suggestion-rows';

/** The application's own library of a collection. */
export function writeDatabase(home: string, chance: Chance, { tracks, crates, sessions }: DjCollection): void {
  const dataSource = new DataSource(join(home, 'data', 'harbenlow.db'));
  dataSource.open();
  const connection = dataSource.handle;
  // SQLite cannot switch to WAL within a transaction, so this has to come before the one below.
  connection.pragma('journal_mode = WAL');
  registerFtsSanitizer(connection);
  dataSource.runMigrations();
  dataSource.transaction(() => {
    writeLibrary(connection, chance, musicFolders(home), tracks);
    writePreparation(connection, tracks);
    writeCrates(connection, crates, home);
    writePlays(connection, sessions, home);
    writeDuplicates(connection, tracks);
    writeSuggestions(connection, tracks);
    // Comes last, so that the index is built once, from rows that are all in place.
    rebuildFtsIndex(connection);
  });
  dataSource.destroy();
}
