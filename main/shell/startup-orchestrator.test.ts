/*
 * Runs the orchestrator with steps that only note their names in `done`, while the test window
 * collects the phases it is sent. Compared with each other, the two show what ran and what the
 * window was told, also when steps fail, the library is empty or the sequence is stopped. Fake
 * timers stand in for the hourly scan and the five minutes of the first set-up.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { StartupPhaseUpdate } from '../../common/shell';
import { installTestShell, type TestShell, type TestWindow } from '../../platform/testing';
import { StartupOrchestrator, type StartupSteps } from './startup-orchestrator';

const MINUTE = 60_000;

let shell: TestShell;
let window: TestWindow;
let done: string[];

beforeEach(async () => {
  vi.useFakeTimers();
  shell = installTestShell();
  window = (await shell.windows.create({ width: 1200, height: 800 })) as TestWindow;
  done = [];
});

afterEach(() => {
  vi.useRealTimers();
});

/** Every step, each noting that it ran. */
function allSteps(): Required<StartupSteps> {
  const step =
    <Answer>(name: string, answer: Answer) =>
    async () => {
      done.push(name);
      return answer;
    };
  return {
    // Any number above zero passes over the first set-up. The tests of that set-up replace this
    // with 0.
    countFolders: () => 2,
    checkForUpdates: step('updates', undefined),
    offerUpdate: step('an offer', undefined),
    awaitReconciliation: step('reconciliation', undefined),
    processPendingDeletions: step('deletions', 1),
    // Only the scan of the start-up skips the modification check, so the option tells it from the
    // hourly one. The answer must be true, since the hourly scan goes on to the DJ programs only
    // then.
    scanLibrary: async ({ skipModificationCheck }) => {
      done.push(skipModificationCheck ? 'quick scan' : 'full scan');
      return true;
    },
    syncDjPrograms: step('dj sync', { tracksMatched: 1, cuePointsImported: 2, loopsImported: 3 }),
    startVolumeMonitoring: step('volumes', undefined),
    startPeriodicReconciliation: step('periodic reconciliation', undefined),
    startDjBackgroundSync: step('background sync', undefined),
    importDjHistory: step('history', { historyEntriesImported: 0, errors: [] }),
    backfillSecondaryMetadata: step('backfill', undefined),
    generateFingerprints: step('fingerprints', 'no program'),
    scanForDuplicates: step('duplicates', undefined),
  };
}

const phases = () =>
  (window.payloads('startup:phase-update') as StartupPhaseUpdate[]).map(
    ({ phase, stepNumber, totalSteps }) => `${phase} ${stepNumber}/${totalSteps}`,
  );

/**
 * Steps without a phase, such as the pending deletions, do not raise the number, so the library
 * scan is 3 although it runs fifth.
 */
const ALL_PHASES = ['checking-updates 1/4', 'reconciliation 2/4', 'folder-scan 3/4', 'dj-sync 4/4', 'complete 4/4'];

test('the work runs in its order, and the heaviest after the window was told that all is ready', async () => {
  await new StartupOrchestrator(allSteps()).runStartupSequence();
  expect(phases()).toEqual(ALL_PHASES);
  // The sequence resolves without waiting for the analysis, which gets its turn here.
  await vi.advanceTimersByTimeAsync(0);
  expect(done).toEqual([
    ...['updates', 'reconciliation', 'deletions', 'quick scan', 'dj sync'],
    ...['volumes', 'periodic reconciliation', 'background sync'],
    ...['history', 'backfill', 'fingerprints', 'duplicates'],
  ]);
});

test('a library is scanned again every hour, with its DJ programs, until the application quits', async () => {
  const orchestrator = new StartupOrchestrator(allSteps());
  await orchestrator.runStartupSequence();
  await vi.advanceTimersByTimeAsync(0);
  done = [];
  // Exactly one interval passes, so one scan is due.
  await vi.advanceTimersByTimeAsync(60 * MINUTE);
  expect(done).toEqual(['full scan', 'dj sync']);
  orchestrator.cleanup();
  await vi.advanceTimersByTimeAsync(60 * MINUTE);
  expect(done).toHaveLength(2);
});

// In both cases the number of folders stays unknown, through a missing answer or a logged error,
// so no 'setup-folders' phase comes before the others.
test.each<[string, () => StartupSteps]>([
  ['a step is missing', () => ({})],
  [
    'every step fails',
    () => Object.fromEntries(Object.keys(allSteps()).map((name) => [name, () => Promise.reject(new Error(name))])),
  ],
])('every phase is told when %s', async (_name, steps) => {
  await new StartupOrchestrator(steps()).runStartupSequence();
  expect(phases()).toEqual(ALL_PHASES);
});

test.each<[string, () => unknown]>([
  ['the window reports the first folders', () => shell.invoke('startup:setup-complete')],
  ['five minutes are over', () => vi.advanceTimersByTimeAsync(5 * MINUTE)],
])('an empty library waits for its first folders until %s', async (_name, release) => {
  // Not awaited yet, because the sequence cannot end before `release` has run.
  const sequence = new StartupOrchestrator({ ...allSteps(), countFolders: () => 0 }).runStartupSequence();
  // One millisecond short of the limit the sequence must still be waiting. In the second case
  // `release` then moves the clock past it.
  await vi.advanceTimersByTimeAsync(5 * MINUTE - 1);
  expect(phases()).toEqual(['setup-folders 0/4']);
  await release();
  await sequence;
  expect(phases().slice(1)).toEqual(ALL_PHASES);
  // The handler is removed as soon as the wait ends, so a late report finds nobody to answer it.
  await expect(shell.invoke('startup:setup-complete')).rejects.toThrow();
});

test('a page loaded again in the middle of the first set-up starts over, and the old sequence ends', async () => {
  const steps = { ...allSteps(), countFolders: () => 0 };
  const first = new StartupOrchestrator(steps);
  const sequence = first.runStartupSequence();
  await vi.advanceTimersByTimeAsync(MINUTE);
  first.cleanup();
  // Stopping also ends the wait for the first folders. The old sequence therefore resolves instead
  // of hanging, and returns before its update check.
  await sequence;
  expect(done).toEqual([]);

  const second = new StartupOrchestrator(steps).runStartupSequence();
  // The new sequence has to count the folders first; only then is its handler there to take the
  // report.
  await vi.advanceTimersByTimeAsync(0);
  await shell.invoke('startup:setup-complete');
  await second;
  expect(phases()).toEqual(['setup-folders 0/4', 'setup-folders 0/4', ...ALL_PHASES]);
  expect(done.filter((step) => step === 'quick scan')).toHaveLength(1);
});

test('a sequence that is stopped between two steps tells nothing more', async () => {
  const steps = allSteps();
  // The step names `orchestrator` before it is assigned, which works because the name is read only
  // when the step runs.
  const orchestrator = new StartupOrchestrator({ ...steps, checkForUpdates: async () => orchestrator.cleanup() });
  await orchestrator.runStartupSequence();
  // This phase was sent before its step ran. The stop is noticed at the next turn of the loop, so
  // not even 'complete' follows.
  expect(phases()).toEqual(['checking-updates 1/4']);
  expect(done).toEqual([]);
});
