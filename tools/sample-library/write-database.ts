import { join } from 'node:path';
import { DataSource } from '../../main/database/data-source';
import { registerFtsSanitizer } from '../../main/database/full-text/clean-fts';
import { rebuildFtsIndex } from '../../main/database/full-text/fts-index';
import { Chance } from './chance';
import { fillFolders, musicFolders } from './collection';
import { writePreparation } from './dj-rows';
import { writeDuplicates } from './duplicate-rows';
import { writeLibrary } from './library-rows';
import type { Sample } from './make-sample';
import { writePlays } from './play-rows';

/** The library of a DJ who has collected, prepared and played for years, and the files that it names. */
export function writeDatabase({ home, tracks: count, seed }: Sample): void {
  const chance = new Chance(seed);
  const tracks = fillFolders(chance, count, home);
  const dataSource = new DataSource(join(home, 'data', 'harbenlow.db'));
  dataSource.open();
  const connection = dataSource.handle;
  connection.pragma('journal_mode = WAL');
  registerFtsSanitizer(connection);
  dataSource.runMigrations();
  dataSource.transaction(() => {
    writeLibrary(connection, chance, musicFolders(home), tracks);
    writePreparation(connection, chance, tracks);
    writePlays(connection, chance, tracks);
    writeDuplicates(connection, tracks);
    rebuildFtsIndex(connection);
  });
  dataSource.destroy();
}
