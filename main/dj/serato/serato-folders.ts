import { join } from 'node:path';
import type { SystemPlaces } from '../system-places';

/** Where a Serato library keeps its files, below the folder that holds it. */
export const seratoDatabasePath = (volumePath: string) => join(volumePath, '_Serato_', 'database V2');
export const seratoSubcratesPath = (volumePath: string) => join(volumePath, '_Serato_', 'Subcrates');
export const seratoHistoryPath = (volumePath: string) => join(volumePath, '_Serato_', 'History');

/** The library that newer versions keep beside those files, one for each user. */
export function seratoSqlitePath({ platform, home, applicationData, path }: SystemPlaces): string {
  const folder = platform === 'win32' ? applicationData : path.join(home, 'Library', 'Application Support');
  return path.join(folder, 'Serato', 'Library', 'master.sqlite');
}
