import type { LibraryScanProgress } from '../../common/library';
import type { StartupPhase } from '../../common/shell';
import type { MessageKey } from '../locales/locale';
import type { DjSyncProgressView, StartupState } from './startup-store';

export interface StartupStep {
  phase: StartupPhase;
  label: MessageKey;
}

export const STARTUP_STEPS: StartupStep[] = [
  { phase: 'checking-updates', label: 'startup.checking-updates' },
  { phase: 'reconciliation', label: 'startup.reconciliation' },
  { phase: 'folder-scan', label: 'startup.folder-scan' },
  { phase: 'dj-sync', label: 'startup.dj-sync' },
];

/** The place of the running step; before the first report it is the first. */
export function currentStepIndex(stepNumber: number): number {
  return Math.max(0, stepNumber - 1);
}

/** Percent of the whole start-up: each step has an equal share, which the scan and the import fill as they go. */
export function startupProgress(
  { currentPhase, stepNumber, totalSteps }: Pick<StartupState, 'currentPhase' | 'stepNumber' | 'totalSteps'>,
  scan: Pick<LibraryScanProgress, 'scanning' | 'overallProgress'>,
  djSync: Pick<DjSyncProgressView, 'progress'> | null,
): number {
  // The bar is still in sight while the overlay fades.
  if (currentPhase === 'complete') return 100;
  const share = 100 / (totalSteps || STARTUP_STEPS.length);
  const within =
    (currentPhase === 'folder-scan' && scan.scanning && scan.overallProgress) ||
    (currentPhase === 'dj-sync' && djSync?.progress) ||
    0;
  return Math.min(100, currentStepIndex(stepNumber) * share + (within / 100) * share);
}
