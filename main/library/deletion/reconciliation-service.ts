import { mkdir, readdir } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { ReconciliationResult } from '../../../common/library';
import { addBreadcrumb } from '../../diagnostics/breadcrumbs';
import { exists } from '../../files/not-found';
import { inTurn } from '../../files/turns';
import { logger } from '../../logger';
import type { VolumeRepository } from '../volumes/volume-repository';
import type { DeletedFileRepository, DeletedPaths } from './deleted-file-repository';
import type { PendingDeletionProcessor } from './pending-deletion-processor';

const INTERVAL = 5 * 60_000;
const MAX_FAILURES = 5;
const MAX_BACKOFF = 8;

/** The user can empty the Deleted folder by hand. This brings its record in line with what it really holds. */
export class ReconciliationService {
  #timer: NodeJS.Timeout | undefined;
  #isRunning = false;
  #failureCount = 0;
  #nextRun = 0;

  constructor(
    private readonly deletedFiles: DeletedFileRepository,
    private readonly pendingDeletions: PendingDeletionProcessor,
    private readonly volumes: VolumeRepository,
    private readonly folder: string,
  ) {}

  runOnStartup(): Promise<ReconciliationResult> {
    logger.info('Running reconciliation on app startup');
    return this.reconcile();
  }

  startPeriodicReconciliation(): void {
    if (this.#timer) {
      logger.warn('Periodic reconciliation already running');
      return;
    }
    logger.info('Starting periodic reconciliation (every 5 minutes)');
    this.#timer = setInterval(() => this.#runReconciliation(), INTERVAL);
  }

  stopPeriodicReconciliation(): void {
    if (!this.#timer) return;
    clearInterval(this.#timer);
    this.#timer = undefined;
    logger.info('Stopped periodic reconciliation');
  }

  async reconcile(): Promise<ReconciliationResult> {
    if (this.#isRunning) {
      logger.warn('Reconciliation already in progress, skipping');
      const actionsPerformed = ['Skipped - reconciliation already in progress'];
      return { filesChecked: 0, discrepancies: 0, actionsPerformed };
    }
    this.#isRunning = true;
    try {
      logger.info(`Starting reconciliation for: ${this.folder}`);
      addBreadcrumb('reconciliation', 'start', { dir: this.folder });
      const result = await this.#compare();
      const { filesChecked, discrepancies, actionsPerformed } = result;
      logger.info(
        `Reconciliation complete: ${filesChecked} files checked, ${discrepancies} discrepancies found, ${actionsPerformed.length} actions performed`,
      );
      addBreadcrumb('reconciliation', 'complete', { filesChecked, discrepancies });
      return result;
    } catch (error) {
      logger.error('Error during reconciliation:', error);
      throw error;
    } finally {
      this.#isRunning = false;
    }
  }

  async #compare(): Promise<ReconciliationResult> {
    const actionsPerformed: string[] = [];
    if (await this.volumes.isAway(this.folder)) {
      logger.warn(`The drive that holds ${this.folder} is not connected`);
      return { filesChecked: 0, discrepancies: 0, actionsPerformed };
    }
    if (await mkdir(this.folder, { recursive: true })) {
      logger.info(`Created deleted folder: ${this.folder}`);
      actionsPerformed.push('Created deleted folder');
    }
    // A deletion writes its row before it moves its file: rows read before the folder is listed can miss a file, and
    // rows read after it cannot.
    const before = this.deletedFiles.findInFolder(this.folder);
    const names = await readdir(this.folder);
    const after = this.deletedFiles.findInFolder(this.folder);

    const listed = new Set(names.map(comparable));
    const recorded = new Set(after.map(({ deletedPath }) => comparable(basename(deletedPath))));
    const missing = before.filter(({ deletedPath }) => !listed.has(comparable(basename(deletedPath))));
    // Hidden files are the system's own.
    const orphans = names.filter((name) => !name.startsWith('.') && !recorded.has(comparable(name)));
    for (const row of missing) {
      const action = await this.#settle(row);
      if (action) actionsPerformed.push(action);
    }
    for (const name of orphans) {
      logger.warn(`Orphaned file found in deleted folder: ${join(this.folder, name)}`);
      actionsPerformed.push(`Found orphaned file: ${name}`);
    }
    return { filesChecked: names.length, discrepancies: missing.length + orphans.length, actionsPerformed };
  }

  /** Yields what was done, if anything. A failure with one file keeps no other from being looked at. */
  async #settle({ id, trackId, originalPath }: DeletedPaths): Promise<string | undefined> {
    try {
      return await inTurn(originalPath, () => this.#handleFileMissingFromFolder(id));
    } catch (error) {
      logger.error(`Error reconciling track ${trackId}:`, error);
      return `Error reconciling track ${trackId}: ${error}`;
    }
  }

  async #handleFileMissingFromFolder(id: number): Promise<string | undefined> {
    // Much can have happened to the file until it had its turn.
    const row = this.deletedFiles.findById(id);
    if (!row || !(await this.volumes.isGone(row.deletedPath))) return undefined;
    const { trackId, originalPath, deletedPath } = row;
    logger.info(`File missing from deleted folder: ${deletedPath}. Checking original location.`);
    if (this.pendingDeletions.isOpen(id)) {
      logger.info(`Skipping reconciliation for track ${trackId} — pending file deletion exists`);
      return undefined;
    }
    if (await exists(originalPath)) {
      this.deletedFiles.bringBack(row, { mayDiffer: true });
      return `Marked track ${trackId} as restored (found at original location)`;
    }
    if (!(await this.volumes.isGone(originalPath))) return undefined;
    logger.warn(`File not found at original location or deleted folder. Hard deleting track ${trackId}.`);
    return this.deletedFiles.discard(row) === 'track'
      ? `Hard deleted track ${trackId} (file missing from both locations)`
      : `Forgot a deleted copy of track ${trackId}`;
  }

  async #runReconciliation(): Promise<void> {
    if (Date.now() < this.#nextRun) return;
    if (this.#isRunning) {
      logger.warn('Reconciliation already in progress, skipping this interval');
      return;
    }
    try {
      await this.reconcile();
      this.#failureCount = 0;
    } catch (error) {
      this.#failureCount += 1;
      logger.error(`Reconciliation failed (${this.#failureCount}/${MAX_FAILURES}):`, error);
      this.#slowDown();
    }
  }

  #slowDown(): void {
    if (this.#failureCount >= MAX_FAILURES) {
      logger.error('Maximum reconciliation failures reached, stopping periodic reconciliation');
      this.stopPeriodicReconciliation();
      return;
    }
    const backoff = Math.min(2 ** this.#failureCount, MAX_BACKOFF);
    this.#nextRun = Date.now() + backoff * INTERVAL;
    logger.info(`Applying backoff multiplier: ${backoff}x (next run in ${5 * backoff} minutes)`);
  }
}

/** File systems give names back in another Unicode form than they were written in. */
function comparable(name: string): string {
  return name.normalize('NFC');
}
