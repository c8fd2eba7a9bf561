/*
 * Keeps one database row for each scan, which begin adds as running and which ends up completed,
 * failed or deleted. begin gives back the order that the scan then carries with it, and the id in
 * that order is what complete, fail and withdraw need. DuplicateScanner calls begin, fail and
 * withdraw, while runScan makes an instance of its own to call complete.
 */
import { desc, eq } from 'drizzle-orm';
import type { DuplicateScan, DuplicateScanOptions } from '../../../common/duplicates';
import type { DataSource } from '../../database/data-source';
import { duplicateScans } from '../../database/tables/duplicates';

/** What a scan is asked for, once it has its row. */
export interface ScanOrder extends DuplicateScanOptions {
  scanId: number;
}

const MOST_SCANS = 50;

/** The record of scans, one row each. */
export class DuplicateScans {
  readonly #db: DataSource;

  constructor(db: DataSource) {
    this.#db = db;
  }

  /**
   * The order matters: rows still marked as running are failed first, or the new row would be
   * failed with them. Without a threshold 70 is used. The folder goes into the order, but not into
   * the row.
   */
  begin({ threshold = 70, folderId }: DuplicateScanOptions): ScanOrder {
    // Only one runs at a time.
    this.#db.run(
      "UPDATE duplicate_scans SET status = 'failed', errorMessage = 'The application ended' WHERE status = 'running'",
    );
    const row = { status: 'running', totalTracks: 0, threshold, startedAt: new Date() } as const;
    const { id: scanId } = this.#db.orm.insert(duplicateScans).values(row).returning().get();
    return { scanId, threshold, folderId };
  }

  complete(
    id: number,
    result: Pick<
      DuplicateScan,
      | 'totalTracks'
      | 'groupsFound'
      | 'clustersCreated'
      | 'scanDuration'
      | 'totalComparisons'
      | 'fingerprintMatchedDuplicates'
      | 'tracksWithFingerprints'
    >,
  ): void {
    const completed = { ...result, status: 'completed', completedAt: new Date() } as const;
    this.#db.orm.update(duplicateScans).set(completed).where(eq(duplicateScans.id, id)).run();
  }

  /**
   * Sets completedAt too, so a date there does not mean success. That is why findLastCompletion
   * also asks for the status.
   */
  fail(id: number, errorMessage: string): void {
    const failed = { status: 'failed', completedAt: new Date(), errorMessage } as const;
    this.#db.orm.update(duplicateScans).set(failed).where(eq(duplicateScans.id, id)).run();
  }

  /** It never happened. */
  withdraw(id: number): void {
    this.#db.run('DELETE FROM duplicate_scans WHERE id = ?', [id]);
  }

  /**
   * The id decides between scans that have the same startedAt.
   */
  getNewest(): DuplicateScan[] {
    return this.#db.orm
      .select()
      .from(duplicateScans)
      .orderBy(desc(duplicateScans.startedAt), desc(duplicateScans.id))
      .limit(MOST_SCANS)
      .all();
  }

  findById(id: number): DuplicateScan | undefined {
    return this.#db.orm.select().from(duplicateScans).where(eq(duplicateScans.id, id)).get();
  }

  /** When the last one ended that came to its end. */
  findLastCompletion(): Date | undefined {
    // The empty object takes the place of a missing row, so that the result is undefined when no
    // scan has completed yet.
    const { completedAt } =
      this.#db.orm
        .select()
        .from(duplicateScans)
        .where(eq(duplicateScans.status, 'completed'))
        .orderBy(desc(duplicateScans.completedAt))
        .limit(1)
        .get() ?? {};
    return completedAt ?? undefined;
  }
}
