import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DataSource, installDataSource } from './data-source';
import { registerFtsSanitizer } from './full-text/clean-fts';

/**
 * Puts a new, empty and fully migrated library in a folder of its own behind `AppDataSource`. `close` ends it and
 * removes the folder.
 */
export function openTestDatabase(
  folder = mkdtempSync(join(tmpdir(), 'harbenlow-library-')),
): DataSource & { close(): void } {
  const dataSource = new DataSource(join(folder, 'harbenlow.db'));
  dataSource.open();
  registerFtsSanitizer(dataSource.handle);
  dataSource.runMigrations();
  installDataSource(dataSource);
  return Object.assign(dataSource, {
    close() {
      dataSource.destroy();
      rmSync(folder, { recursive: true });
    },
  });
}
