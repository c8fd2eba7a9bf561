/*
 * Takes a scan through its two halves: findDuplicates, which only reads, and ScanRecorder, which
 * changes the library. Between them beginSaving settles whether a cancellation came first. The
 * scan's row is completed only after the saving, and an error on the way is left to the caller.
 */
import type { DuplicateScanOutcome, DuplicateScanProgress } from '../../../common/duplicates';
import type { DataSource } from '../../database/data-source';
import { DuplicateScans, type ScanOrder } from './duplicate-scans';
import { findDuplicates } from './find-duplicates';
import { ScanRecorder } from './save-duplicates';

interface ScanWatcher {
  report(progress: DuplicateScanProgress): void;
  /** From here on the scan changes the library. False when it was cancelled before that. */
  beginSaving(): boolean;
}

/** A scan from its first look at the library to its last word. Nothing when it was cancelled. */
export async function runScan(
  db: DataSource,
  { scanId, ...options }: ScanOrder,
  { report, beginSaving }: ScanWatcher,
): Promise<DuplicateScanOutcome | undefined> {
  const start = performance.now();
  const { pairs, ...found } = findDuplicates(db, options, report);
  // Measures the search alone; the time spent on saving is not in it.
  const duration = Math.round(performance.now() - start);
  // Has to stay ahead of the first write, so that a cancelled scan leaves nothing behind.
  if (!beginSaving()) return undefined;

  // Counts the live tracks of the folder or library, unlike the total in the search's reports,
  // which covers candidate clusters only.
  const totalTracks = countTracks(db, options.folderId);
  const counts = { totalTracks, clustersProcessed: 0, totalClusters: 0 };
  const clusters = await new ScanRecorder(db, scanId).save(pairs, (progress) =>
    report({ stage: 'saving', ...counts, ...progress }),
  );
  const groupsFound = pairs.length;
  const result = { ...found, totalTracks, groupsFound, clustersCreated: clusters, scanDuration: duration };
  // Comes after save has resolved, so a scan whose saving fails is never marked as completed.
  new DuplicateScans(db).complete(scanId, result);
  report({
    stage: 'complete',
    progress: 100,
    totalTracks,
    clustersProcessed: clusters,
    totalClusters: clusters,
    clustersFound: clusters,
    duplicatesFound: groupsFound,
    message: 'Scan complete',
  });
  return { success: true, scanId, groupsFound, duration, ...found };
}

function countTracks(db: DataSource, folderId?: number): number {
  // Without a folder the parameter is null, and folderId is compared with itself. The plus signs
  // keep SQLite from using an index on these columns.
  const [live] = db.query<{ count: number }>(
    `SELECT count(*) AS count FROM tracks
    WHERE +isMissing = 0 AND +isDeleted = 0 AND +folderId = coalesce(?, folderId)`,
    [folderId ?? null],
  );
  return live?.count ?? 0;
}
