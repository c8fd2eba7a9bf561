/*
 * Checks the overall percentage with four steps, so each is worth 25.
 */
import { expect, test } from 'vitest';
import type { StartupPhase } from '../../common/shell';
import { startupProgress } from './startup-progress';

const idle = { scanning: false, overallProgress: 0 };

// At step 3 a scan at 50 gives 2 × 25 + 12.5 = 62.5, but a scan that no longer runs adds nothing,
// even at 100. An import at 250 would reach 137.5 and is capped at 100.
test.each<[StartupPhase, number, { scanning: boolean; overallProgress: number }, number | null, number]>([
  ['checking-updates', 0, idle, null, 0],
  ['reconciliation', 2, idle, null, 25],
  ['folder-scan', 3, { scanning: true, overallProgress: 50 }, null, 62.5],
  ['folder-scan', 3, { scanning: false, overallProgress: 100 }, null, 50],
  ['dj-sync', 4, idle, 40, 85],
  ['dj-sync', 4, idle, null, 75],
  ['dj-sync', 4, idle, 250, 100],
  ['complete', 4, idle, 100, 100],
])('%s (step %i)', (currentPhase, stepNumber, scan, djProgress, percent) => {
  const djSync = djProgress === null ? null : { progress: djProgress };
  expect(startupProgress({ currentPhase, stepNumber, totalSteps: 4 }, scan, djSync)).toBe(percent);
});
