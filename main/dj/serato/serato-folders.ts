import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { SystemPlaces } from '../system-places';

/** Where a Serato library keeps its files, below the folder that holds it. */
export const seratoDatabasePath = (volumePath: string) => join(volumePath, '_Serato_', 'database V2');
export const seratoSubcratesPath = (volumePath: string) => join(volumePath, '_Serato_', 'Subcrates');
export const seratoHistoryPath = (volumePath: string) => join(volumePath, '_Serato_', 'History');

/** The library that newer versions keep beside those files, one for each user. */
export function seratoSqlitePath(places: SystemPlaces): string {
  const { platform, home, applicationData, localApplicationData, path } = places;
  const isWindows = platform === 'win32';
  const folders = isWindows
    ? [localApplicationData, applicationData]
    : [path.join(home, 'Library', 'Application Support')];
  const libraries = folders.map((folder) => path.join(folder, 'Serato', 'Library', 'master.sqlite'));
  return libraries.find((library) => existsSync(library)) ?? (libraries[0] as string);
}
