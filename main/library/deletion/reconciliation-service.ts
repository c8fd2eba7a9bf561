/*
 * Compares the names in the Deleted folder with the rows that record deleted files, and settles
 * the rows whose file is missing. A pass comes from the start of the app, from the interval or
 * from a direct call, and one flag keeps two from overlapping. It lists the folder between two
 * reads of the rows, then takes the missing ones one at a time, looking at each again before
 * anything is changed. Files without a row are only reported. Failures of interval passes stretch
 * the time to the next one until the interval is stopped.
 */
import { mkdir, readdir } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { ReconciliationResult } from '../../../common/library';
import { addBreadcrumb } from '../../diagnostics/breadcrumbs';
import { askDrive } from '../../files/drive-calls';
import { inTurn } from '../../files/turns';
import { inBackground } from '../../in-background';
import { jobs, StoppedError } from '../../jobs';
import { logger } from '../../logger';
import type { Drives } from '../volumes/drives';
import type { DeletedFileRepository, DeletedPaths } from './deleted-file-repository';
import type { PendingDeletionProcessor } from './pending-deletion-processor';

const INTERVAL_MS = 5 * 60_000;
const MAX_FAILURES = 5;
/**
 * Caps the wait at 8 intervals, which is 40 minutes.
 */
const MAX_BACKOFF = 8;

interface Collaborators {
  deletedFiles: DeletedFileRepository;
  pendingDeletions: PendingDeletionProcessor;
  drives: Drives;
  /** Songs came back: their tags are to be read, and those written that were edited meanwhile. */
  followReturn(): void;
}

/** The user can empty the Deleted folder by hand. This brings its record in line with what it really holds. */
export class ReconciliationService {
  readonly #with: Collaborators;
  readonly #folder: string;
  #timer: NodeJS.Timeout | undefined;
  #isRunning = false;
  #failureCount = 0;
  /**
   * A time in milliseconds that only the interval heeds; a direct call of reconcile runs
   * regardless. Zero lets the first tick through.
   */
  #nextRun = 0;

  constructor(folder: string, collaborators: Collaborators) {
    this.#folder = folder;
    this.#with = collaborators;
  }

  /**
   * A failure here reaches the caller and does not count towards the limit of the interval.
   */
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
    // The first pass comes after five minutes, not at once.
    this.#timer = setInterval(() => inBackground('reconciling', () => this.#runReconciliation()), INTERVAL_MS);
  }

  stopPeriodicReconciliation(): void {
    if (!this.#timer) return;
    clearInterval(this.#timer);
    this.#timer = undefined;
    logger.info('Stopped periodic reconciliation');
  }

  /**
   * Rejects when the pass as a whole fails, but answers a call during another pass with an empty
   * result. The flag is set before the first await, so two calls cannot both get past the check.
   */
  async reconcile(): Promise<ReconciliationResult> {
    if (this.#isRunning) {
      logger.warn('Reconciliation already in progress, skipping');
      const actionsPerformed = ['Skipped - reconciliation already in progress'];
      return { filesChecked: 0, discrepancies: 0, actionsPerformed };
    }
    this.#isRunning = true;
    try {
      logger.info(`Starting reconciliation for: ${this.#folder}`);
      addBreadcrumb('reconciliation', 'start', { dir: this.#folder });
      const result = await jobs.run((signal) => this.#compare(signal));
      const { filesChecked, discrepancies, actionsPerformed } = result;
      logger.info(
        `Reconciliation complete: ${filesChecked} files checked, ${discrepancies} discrepancies found, ${actionsPerformed.length} actions performed`,
      );
      addBreadcrumb('reconciliation', 'complete', { filesChecked, discrepancies });
      return result;
    } catch (error) {
      // Being stopped is no error worth logging, but the caller still has to learn that the pass
      // did not finish.
      if (!(error instanceof StoppedError)) logger.error('Error during reconciliation:', error);
      throw error;
    } finally {
      this.#isRunning = false;
    }
  }

  async #compare(signal: AbortSignal): Promise<ReconciliationResult> {
    const actionsPerformed: string[] = [];
    // This has to come before the folder is made. Otherwise mkdir could create an empty one where
    // the drive is normally mounted, and the deleted files would look as if they were gone.
    if (await this.#with.drives.isAway(this.#folder)) {
      logger.warn(`The drive that holds ${this.#folder} is not connected`);
      return { filesChecked: 0, discrepancies: 0, actionsPerformed };
    }
    // With recursive set, mkdir yields a path only if it had to create something, so an existing
    // folder adds no action.
    if (await askDrive(this.#folder, () => mkdir(this.#folder, { recursive: true }))) {
      logger.info(`Created deleted folder: ${this.#folder}`);
      actionsPerformed.push('Created deleted folder');
    }
    // A deletion writes its row before it moves its file: rows read before the folder is listed can miss a file, and
    // rows read after it cannot.
    const before = this.#with.deletedFiles.findInFolder(this.#folder);
    const names = await askDrive(this.#folder, () => readdir(this.#folder));
    const after = this.#with.deletedFiles.findInFolder(this.#folder);

    const listed = new Set(names.map(comparable));
    const recorded = new Set(after.map(({ deletedPath }) => comparable(basename(deletedPath))));
    // These are only suspects: a deletion may have written its row and not yet moved its file. The
    // decision falls later, when the row has its turn.
    const missing = before.filter(({ deletedPath }) => !listed.has(comparable(basename(deletedPath))));
    // Hidden files are the system's own.
    const orphans = names.filter((name) => !name.startsWith('.') && !recorded.has(comparable(name)));
    for (const row of missing) {
      // Checked between rows, so that a stop does not cut off the settling of one halfway.
      signal.throwIfAborted();
      const action = await this.#settle(row);
      if (action) actionsPerformed.push(action);
    }
    for (const name of orphans) {
      logger.warn(`Orphaned file found in deleted folder: ${join(this.#folder, name)}`);
      actionsPerformed.push(`Found orphaned file: ${name}`);
    }
    // A missing row counts even if settling it led to no action, and hidden files count as
    // checked. Two missing rows and one orphan make 3 discrepancies.
    return { filesChecked: names.length, discrepancies: missing.length + orphans.length, actionsPerformed };
  }

  /** Yields what was done, if anything. A failure with one file keeps no other from being looked at. */
  async #settle({ id, trackId, originalPath }: DeletedPaths): Promise<string | undefined> {
    try {
      // Waits for other work that holds the turn of the same original path, such as a deletion
      // still moving the song.
      return await inTurn(originalPath, () => this.#handleFileMissingFromFolder(id));
    } catch (error) {
      logger.error(`Error reconciling track ${trackId}:`, error);
      return `Error reconciling track ${trackId}: ${error}`;
    }
  }

  async #handleFileMissingFromFolder(id: number): Promise<string | undefined> {
    // Much can have happened to the file until it had its turn.
    const row = this.#with.deletedFiles.findById(id);
    // Goes on only if the copy is certainly gone. A drive that is away, or a file that has turned
    // up since the listing, leaves the row as it is.
    if (!row || (await this.#with.drives.find(row.deletedPath, row.deletedFileSystemId)) !== 'gone') return undefined;
    const { trackId, originalPath, deletedPath } = row;
    logger.info(`File missing from deleted folder: ${deletedPath}. Checking original location.`);
    // While the deletion of the file is still pending, its absence from the Deleted folder proves
    // nothing.
    if (this.#with.pendingDeletions.isOpen(id)) {
      logger.info(`Skipping reconciliation for track ${trackId} — pending file deletion exists`);
      return undefined;
    }
    // Three outcomes: an absent drive leaves the row for a later pass, a file that is there brings
    // the song back, and only one missing from both places is discarded.
    const place = await this.#with.drives.find(originalPath, row.fileSystemId);
    if (place === 'away') return undefined;
    if (place === 'there') {
      this.#with.deletedFiles.bringBack(row);
      this.#with.followReturn();
      return `Marked track ${trackId} as restored (found at original location)`;
    }
    logger.warn(`File not found at original location or deleted folder. Hard deleting track ${trackId}.`);
    return this.#with.deletedFiles.discard(row) === 'track'
      ? `Hard deleted track ${trackId} (file missing from both locations)`
      : `Forgot a deleted copy of track ${trackId}`;
  }

  async #runReconciliation(): Promise<void> {
    if (Date.now() < this.#nextRun) return;
    // Without this check, reconcile would answer with its skipped result and the failure count
    // would be reset by a pass that never ran.
    if (this.#isRunning) {
      logger.warn('Reconciliation already in progress, skipping this interval');
      return;
    }
    try {
      await this.reconcile();
      this.#failureCount = 0;
    } catch (error) {
      if (error instanceof StoppedError) return;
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
    // Failures 1 to 4 give 2, 4, 8 and 8 intervals, so waits of 10, 20, 40 and 40 minutes. The
    // fifth never gets here. The interval keeps ticking meanwhile, and ticks before the time set
    // here return at once.
    const backoff = Math.min(2 ** this.#failureCount, MAX_BACKOFF);
    this.#nextRun = Date.now() + backoff * INTERVAL_MS;
    logger.info(`Applying backoff multiplier: ${backoff}x (next run in ${5 * backoff} minutes)`);
  }
}

/** File systems give names back in another Unicode form than they were written in. */
function comparable(name: string): string {
  // An é written as one character and an e followed by a combining accent become equal. The result
  // serves for comparing only; paths and messages keep the name as it was.
  return name.normalize('NFC');
}
