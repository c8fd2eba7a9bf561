/*
 * Feeds the queue store sequences of status reports and checks in between whether the card would
 * show. Each call of openCard stands for one start of the window: it puts a fake browser storage
 * in place, loads the store module afresh and hands back its actions. Two starts that are given
 * the same settings map share what was kept between them.
 */
import { expect, test, vi } from 'vitest';
import type { MetadataQueueStatus } from '../../common/tags';

const STATUS: MetadataQueueStatus = {
  pendingFiles: 0,
  pendingChanges: 0,
  failedChanges: 0,
  failedFiles: 0,
  failedPaths: [],
  newestFailedId: 0,
  retriedPaths: [],
  currentFile: null,
  isPaused: false,
  isProcessing: false,
  pendingTrackIds: [],
  lastError: null,
  lastReason: null,
};

async function openCard({ muted = 'false', settings = new Map<string, string>() } = {}) {
  settings.set('harbenlow-metadata-queue-muted', muted);
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => settings.get(key) ?? null,
    setItem: (key: string, value: string) => void settings.set(key, value),
  });
  // The store reads the muted flag and the seen failures once, while its module is evaluated. So
  // the storage has to be stubbed and the module cache emptied before the import, or a second
  // start would go on with the state of the first.
  vi.resetModules();
  const { useMetadataQueueStore: store, isCardShown } = await import('./metadata-queue-store');
  return {
    ...store.getState(),
    // Every report starts from STATUS, so a count that is left out goes back to zero.
    report: (status: Partial<MetadataQueueStatus>) => store.getState().updateProgress({ ...STATUS, ...status }),
    isShown: () => isCardShown(store.getState()),
  };
}

test('the card shows while tags are written and after a failure, and stays hidden until there is more to write', async () => {
  const { isShown, report, dismiss } = await openCard();
  expect(isShown()).toBe(false);
  report({ pendingChanges: 5, isProcessing: true });
  expect(isShown()).toBe(true);
  dismiss();
  // 4 is below the 5 before it and counts as no new work; the 6 that follows is above 4 and brings
  // the card back.
  report({ pendingChanges: 4, isProcessing: true });
  expect(isShown()).toBe(false);
  report({ pendingChanges: 6, isProcessing: true });
  expect(isShown()).toBe(true);
  report({});
  expect(isShown()).toBe(false);
  report({ failedChanges: 3 });
  expect(isShown()).toBe(true);
});

test('a muted card shows only what the user changed, until that is written, and what failed', async () => {
  const { isShown, report, dismiss, setManualWriteActive } = await openCard({ muted: 'true' });
  report({ pendingChanges: 50, isProcessing: true });
  expect(isShown()).toBe(false);
  setManualWriteActive();
  expect(isShown()).toBe(true);
  // No pending changes ends the manual write, so the 2 that come next are not the user's and stay
  // muted.
  report({ isProcessing: true });
  report({ pendingChanges: 2, isProcessing: true });
  expect(isShown()).toBe(false);
  dismiss();
  report({ pendingChanges: 9 });
  expect(isShown()).toBe(false);
  report({ failedChanges: 1, newestFailedId: 59 });
  expect(isShown()).toBe(true);
});

test('a closed card stays closed at the next starts, until something else fails', async () => {
  const settings = new Map<string, string>();
  const first = await openCard({ settings });
  first.report({ failedChanges: 2, newestFailedId: 7 });
  first.dismiss();
  expect(first.isShown()).toBe(false);

  const { isShown, report } = await openCard({ settings });
  report({ failedChanges: 2, newestFailedId: 7 });
  expect(isShown()).toBe(false);
  // Only the seen failures outlive a start, not the dismissal itself, so pending work shows the
  // card again.
  report({ pendingChanges: 1, failedChanges: 1, newestFailedId: 6, isProcessing: true });
  expect(isShown()).toBe(true);
  report({ failedChanges: 2, newestFailedId: 7 });
  expect(isShown()).toBe(false);
  // One that was made before, on a drive that was away.
  report({ failedChanges: 3, newestFailedId: 7 });
  expect(isShown()).toBe(true);
  // The count is still 2, but the id 8 is above the 7 that was seen.
  report({ failedChanges: 2, newestFailedId: 8 });
  expect(isShown()).toBe(true);
});
