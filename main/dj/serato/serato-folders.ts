import { join } from 'node:path';

/** Where a Serato library keeps its files, below the folder that holds it. */
export const seratoDatabasePath = (volumePath: string) => join(volumePath, '_Serato_', 'database V2');
export const seratoSubcratesPath = (volumePath: string) => join(volumePath, '_Serato_', 'Subcrates');
export const seratoHistoryPath = (volumePath: string) => join(volumePath, '_Serato_', 'History');
