import type { StartupPhase } from '../../common/shell';
import { desktopShell } from '../../platform/desktop-shell';
import { inBackground } from '../in-background';
import { StoppedError } from '../jobs';
import type { ScanFollowers } from '../later-features';
import { logger } from '../logger';
import { sendToMainWindow } from './main-window';
import { handle } from './requests';

/** The work of the start-up, each piece handed in by the feature that does it. A missing one is passed over. */
export interface StartupSteps extends Partial<ScanFollowers> {
  countFolders?: () => number | Promise<number>;
  /** Waits until an update was looked for. Does not come back when one was found: the application restarts into it. */
  checkForUpdates?: () => Promise<void>;
  /** Looks for an update that is only offered, for as long as no start-up waits for it. */
  offerUpdate?: () => Promise<void>;
  /** Brings the record of deleted files in line with the Deleted folder. */
  awaitReconciliation?: () => Promise<void>;
  /** Yields how many waiting deletions were carried out. */
  processPendingDeletions?: () => Promise<number>;
  /** Scans all folders. False when the scan was cancelled, refused or failed. */
  scanLibrary?: (options: { skipPostScanTriggers: true; skipModificationCheck?: true }) => Promise<boolean>;

  startVolumeMonitoring?: () => void | Promise<void>;
  startPeriodicReconciliation?: () => void;
  startDjBackgroundSync?: () => void;

  importDjHistory?: () => Promise<{ historyEntriesImported: number; errors: string[] }>;
  backfillSecondaryMetadata?: () => Promise<void>;
}

const FINGERPRINT_OUTCOMES = {
  complete: 'Fingerprint generation complete',
  'no program': 'fpcalc not available, skipping fingerprinting',
  'already running': 'Fingerprint generation already in progress, skipping',
};

const TOTAL_STEPS = 4;
const SETUP_LIMIT_MS = 5 * 60_000;
const SCAN_INTERVAL_MS = 60 * 60_000;

/**
 * The start-up work, in its fixed order: first folders, updates, reconciliation, library scan, DJ programs, then the
 * services and the analysis that go on in the background. A step that fails never keeps the next one from running.
 */
export class StartupOrchestrator {
  readonly #steps: StartupSteps;
  readonly #stopping = new AbortController();
  #hourlyLibraryScanTimer: NodeJS.Timeout | undefined;

  constructor(steps: StartupSteps) {
    this.#steps = steps;
  }

  async runStartupSequence(): Promise<void> {
    logger.info('🚀 [ORCHESTRATOR] Starting sequential startup pipeline...');
    const sequence: [StartupPhase | undefined, () => Promise<void>][] = [
      [undefined, () => this.#checkFirstTimeSetup()],
      ['checking-updates', () => this.#awaitUpdateCheck()],
      ['reconciliation', () => this.#awaitReconciliation()],
      [undefined, () => this.#processPendingDeletions()],
      ['folder-scan', () => this.#awaitLibraryScan()],
      ['dj-sync', () => this.#awaitDjSync()],
      [undefined, () => this.#startBackgroundServices()],
    ];
    let stepNumber = 0;
    for (const [phase, run] of sequence) {
      if (this.#isStopped) return;
      if (phase) this.#sendPhaseUpdate(phase, ++stepNumber);
      await run();
    }
    if (this.#isStopped) return;
    this.signalStartupComplete();
    logger.info('✅ [ORCHESTRATOR] Startup pipeline complete');
    inBackground('analysing in the background', () => this.#runBackgroundAnalysis());
  }

  /** A window that was loaded again after the start-up has an overlay to close, too. */
  signalStartupComplete(): void {
    this.#sendPhaseUpdate('complete', TOTAL_STEPS);
  }

  /** Ends the sequence before its next step, and everything that it waits for or has set to come. */
  cleanup(): void {
    this.#stopping.abort();
    clearInterval(this.#hourlyLibraryScanTimer);
  }

  get #isStopped(): boolean {
    return this.#stopping.signal.aborted;
  }

  #sendPhaseUpdate(phase: StartupPhase, stepNumber: number): void {
    sendToMainWindow('startup:phase-update', { phase, stepNumber, totalSteps: TOTAL_STEPS });
  }

  #checkFirstTimeSetup(): Promise<void> {
    return runStep('Error checking first-time setup:', async () => {
      const folders = await this.#steps.countFolders?.();
      if (folders === undefined) return;
      if (folders > 0) {
        say(`Found ${folders} folders, proceeding with pipeline`);
        return;
      }
      say('No folders found - entering first-time setup mode');
      this.#sendPhaseUpdate('setup-folders', 0);
      await this.#waitForSetup();
    });
  }

  /** The window tells when the user has added the first folders. After a while the start-up goes on without. */
  #waitForSetup(): Promise<void> {
    return new Promise((resolve) => {
      const end = () => {
        clearTimeout(limit);
        desktopShell().messages.removeHandler('startup:setup-complete');
        resolve();
      };
      handle('startup:setup-complete', () => {
        say('Setup complete signal received from renderer');
        end();
      });
      const limit = setTimeout(() => {
        logger.warn('[ORCHESTRATOR] Setup timed out after 5 minutes, proceeding with pipeline');
        end();
      }, SETUP_LIMIT_MS);
      this.#stopping.signal.addEventListener('abort', end, { once: true });
    });
  }

  async #awaitUpdateCheck(): Promise<void> {
    const { checkForUpdates } = this.#steps;
    if (!checkForUpdates) {
      logger.warn('[ORCHESTRATOR] Auto-updater not configured, skipping update check');
      return;
    }
    await runStep('Update check failed:', async () => {
      say('Step 1: Checking for updates (blocking if update found)...');
      await checkForUpdates();
      say('Update check complete - no update found');
    });
  }

  #awaitReconciliation(): Promise<void> {
    return runStep('Reconciliation failed:', async () => {
      say('Step 2: Awaiting reconciliation...');
      await this.#steps.awaitReconciliation?.();
      say('Reconciliation complete');
    });
  }

  #processPendingDeletions(): Promise<void> {
    return runStep('Failed to process pending deletions:', async () => {
      const processed = await this.#steps.processPendingDeletions?.();
      if (processed) say(`Processed ${processed} pending file deletion(s)`);
    });
  }

  /** Known files are not looked at again here, so that a large library soon gets to the DJ programs. */
  #awaitLibraryScan(): Promise<void> {
    return runStep('Library scan error:', async () => {
      if (!this.#steps.scanLibrary) return;
      say('Step 3: Starting library scan...');
      const complete = await this.#steps.scanLibrary({ skipPostScanTriggers: true, skipModificationCheck: true });
      if (complete) say('Library scan complete');
      else logger.warn('[ORCHESTRATOR] Library scan returned false (cancelled or failed)');
    });
  }

  #awaitDjSync(): Promise<void> {
    return runStep('DJ sync error:', async () => {
      if (!this.#steps.syncDjPrograms) return;
      say('Step 4: Running DJ sync...');
      const { tracksMatched, cuePointsImported, loopsImported } = await this.#steps.syncDjPrograms();
      say(
        `DJ sync complete: matched ${tracksMatched} tracks, imported ${cuePointsImported} cue points, ${loopsImported} loops`,
      );
    });
  }

  async #startBackgroundServices(): Promise<void> {
    say('Step 6: Starting background services...');
    const steps = this.#steps;
    const services = [
      ['Volume monitoring started', 'Failed to start volume monitoring:', steps.startVolumeMonitoring],
      [
        'Periodic reconciliation started',
        'Failed to start periodic reconciliation:',
        steps.startPeriodicReconciliation,
      ],
      ['DJ background sync started', 'Failed to start DJ background sync:', steps.startDjBackgroundSync],
    ] as const;
    for (const [started, failure, start] of services) {
      if (!start) continue;
      await runStep(failure, async () => {
        await start();
        say(started);
      });
    }
    if (steps.scanLibrary && !this.#isStopped) {
      this.#hourlyLibraryScanTimer = setInterval(() => this.#scanEveryHour(), SCAN_INTERVAL_MS).unref();
      say('Hourly library scan scheduled');
    }
  }

  #scanEveryHour(): Promise<void> {
    return runStep('Hourly library scan error:', async () => {
      if (!(await this.#steps.scanLibrary?.({ skipPostScanTriggers: true }))) return;
      say('Hourly library scan complete');
      await this.#syncAfterScan();
    });
  }

  async #syncAfterScan(): Promise<void> {
    try {
      const summary = await this.#steps.syncDjPrograms?.();
      if (!summary) return;
      const { tracksMatched, cuePointsImported } = summary;
      say(`Post-scan DJ sync: matched ${tracksMatched} tracks, imported ${cuePointsImported} cue points`);
    } catch (error) {
      logger.debug('[ORCHESTRATOR] Post-scan DJ sync error:', error);
    }
  }

  /** The heaviest work comes last, when the window can be used already. */
  async #runBackgroundAnalysis(): Promise<void> {
    await this.#awaitDjHistoryImport();
    if (!this.#isStopped) await this.#runSecondaryMetadataBackfill();
    if (!this.#isStopped) await this.#awaitFingerprintGeneration();
    if (!this.#isStopped) await this.#awaitDuplicateScan();
  }

  #awaitDjHistoryImport(): Promise<void> {
    return runStep('DJ history import error:', async () => {
      if (!this.#steps.importDjHistory) return;
      say('Background: Importing DJ play history...');
      const { historyEntriesImported, errors } = await this.#steps.importDjHistory();
      if (errors.length === 0) {
        say(`DJ history import complete: ${historyEntriesImported} new plays`);
        return;
      }
      const summary = `${errors.length} error(s) (${historyEntriesImported} new plays): ${errors.join('; ')}`;
      logger.error(`[ORCHESTRATOR] DJ history import finished with ${summary}`);
    });
  }

  #runSecondaryMetadataBackfill(): Promise<void> {
    return runStep('Secondary metadata backfill error:', async () => this.#steps.backfillSecondaryMetadata?.());
  }

  #awaitFingerprintGeneration(): Promise<void> {
    return runStep('Fingerprint generation error:', async () => {
      if (!this.#steps.generateFingerprints) return;
      say('Background: Starting fingerprint generation...');
      say(FINGERPRINT_OUTCOMES[await this.#steps.generateFingerprints()]);
    });
  }

  #awaitDuplicateScan(): Promise<void> {
    return runStep('Duplicate scan error:', async () => {
      if (!this.#steps.scanForDuplicates) return;
      say('Background: Running duplicate scan...');
      await this.#steps.scanForDuplicates('post-fingerprint');
      say('Duplicate scan complete');
    });
  }
}

function say(message: string): void {
  logger.info(`[ORCHESTRATOR] ${message}`);
}

/** The steps do not depend on each other: the next one runs, whatever became of this one. */
async function runStep(failure: string, step: () => Promise<void>): Promise<void> {
  try {
    await step();
  } catch (error) {
    if (!(error instanceof StoppedError)) logger.error(`[ORCHESTRATOR] ${failure}`, error);
  }
}
