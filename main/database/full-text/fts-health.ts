import type { Database } from 'better-sqlite3';
import { logger } from '../../logger';
import { AppDataSource } from '../data-source';
import { ftsEntryPages, rebuildFtsIndex } from './fts-index';

interface FtsHealth {
  /** Tracks that should have an entry, deleted and missing ones too. */
  tracksCount: number;
  ftsCount: number;
  needsRepair: boolean;
}

type FtsRepair = { success: true; entriesCreated: number } | { success: false; entriesCreated: 0; error: string };

/** Looks after the text index at the start. Whatever it finds, the start goes on. */
export async function ensureFtsHealthy(): Promise<void> {
  const { tracksCount, ftsCount, needsRepair } = await checkFtsHealth();
  logger.info(`FTS Health Check: ${tracksCount} scanned tracks, ${ftsCount} FTS entries`);
  if (!needsRepair) {
    logger.info('FTS index is healthy. Track matching ready.');
    return;
  }
  logger.warn(
    ftsCount > tracksCount
      ? `FTS index has ${ftsCount - tracksCount} orphaned entries (likely from track deletions without FTS cleanup).`
      : 'FTS index needs repair. Track matching may not work correctly without this fix.',
  );
  logger.info('Initiating automatic FTS repair...');
  const repair = repairFtsIndex();
  if (repair.success) {
    logger.info(`FTS repair successful! Indexed ${repair.entriesCreated} tracks for search.`);
  } else {
    logger.error(`FTS repair failed: ${repair.error}`);
    logger.error('Track matching functionality may be impaired. Please restart the application.');
  }
}

export async function checkFtsHealth(): Promise<FtsHealth> {
  try {
    const ftsCount = countEntries(AppDataSource.handle);
    const tracksCount = await countSearchableTracks(AppDataSource.handle);
    return {
      tracksCount,
      ftsCount: ftsCount ?? 0,
      needsRepair: ftsCount === undefined || isOff(tracksCount, ftsCount),
    };
  } catch (error) {
    logger.error('Error checking FTS health:', error);
    return { tracksCount: 0, ftsCount: 0, needsRepair: true };
  }
}

/** A few entries more or less are no reason to make the index anew. */
export function isOff(tracksCount: number, ftsCount: number): boolean {
  return ftsCount < 0.5 * tracksCount || (ftsCount > 1.1 * tracksCount && ftsCount - tracksCount > 10);
}

/** None when there is no index. */
function countEntries(connection: Database): number | undefined {
  const exists = connection.prepare("SELECT 1 FROM sqlite_master WHERE name = 'tracks_fts'").get();
  if (!exists) return undefined;
  return connection.prepare<[], number>('SELECT count(*) FROM tracks_fts').pluck().get();
}

/** Lets the rest of the start go on between the pages: a big library takes a few hundred milliseconds. */
async function countSearchableTracks(connection: Database): Promise<number> {
  let count = 0;
  for (const page of ftsEntryPages(connection)) {
    count += page.length;
    await new Promise(setImmediate);
  }
  return count;
}

function repairFtsIndex(): FtsRepair {
  logger.info('Starting FTS index repair...');
  try {
    const entriesCreated = rebuildFtsIndex(AppDataSource.handle);
    logger.info(`FTS index repair complete. Indexed ${entriesCreated} tracks.`);
    return { success: true, entriesCreated };
  } catch (error) {
    logger.error('FTS index repair failed:', error);
    return { success: false, entriesCreated: 0, error: error instanceof Error ? error.message : 'Unknown error' };
  }
}
