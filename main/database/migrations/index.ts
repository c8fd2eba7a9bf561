import type { Database } from 'better-sqlite3';
import { refreshMaterializedSets } from '../../set-history/materialize-sets';
import { rebuildFtsIndex } from '../full-text/fts-index';
import { migrations01To14 } from './from-01-to-14';
import { migrations15To34 } from './from-15-to-34';
import { migrations35To50 } from './from-35-to-50';
import { migrations51To59 } from './from-51-to-59';
import { migrationsFrom60 } from './from-60';
import type { DerivedData, Migration } from './migration';

/** How today's code works out the data that a migration can outdate. */
export const workOutDerivedData: Record<DerivedData, (connection: Database) => unknown> = {
  sets: refreshMaterializedSets,
  textIndex: rebuildFtsIndex,
};

/** Every migration in the order of its number. None has the number 4. */
export const databaseMigrations: Migration[] = [
  ...migrations01To14,
  ...migrations15To34,
  ...migrations35To50,
  ...migrations51To59,
  ...migrationsFrom60,
];
