import { create } from 'zustand';
import type { MetadataQueueStatus, TagEditAnswer } from '../../common/tags';
import { keepInBrowser } from '../config/browser-storage';
import { askMain, onRequestDone } from '../kit/ask-main';
import { onMainEvent } from '../kit/main-events';
import { joinSubscriptions } from '../kit/subscriptions';
import { throttleLatest } from '../kit/throttle';

const PROGRESS_SPAN_MS = 100;
const MUTED_KEY = 'harbenlow-metadata-queue-muted';
const SEEN_FAILURES_KEY = 'harbenlow-metadata-queue-seen-failures';

type Failures = Pick<MetadataQueueStatus, 'failedChanges' | 'newestFailedId'>;

const NO_FAILURES: Failures = { failedChanges: 0, newestFailedId: 0 };

interface MetadataQueueState extends MetadataQueueStatus {
  /** The user hid the card. */
  isDismissed: boolean;
  /** Tags are being written because the user changed them, not because suggestions were applied by themselves. */
  manualWriteActive: boolean;
  /** The card shows only what the user did, and what failed. */
  isMuted: boolean;
  /** What had failed when the card was closed. Damaged files fail again at every start, which is no news. */
  seenFailures: Failures;

  updateProgress(status: MetadataQueueStatus): void;
  dismiss(): void;
  resetDismissed(): void;
  toggleMute(): void;
  /** Whoever changes tags for the user calls it, so that the card shows again. */
  setManualWriteActive(): void;
  pause(): Promise<unknown>;
  resume(): Promise<unknown>;
  cancelBatch(batchId: string): Promise<TagEditAnswer>;
  registerProgressListener(): void;
  removeProgressListener(): void;
}

/** How far the main process is with writing changed tags into the files. */
export const useMetadataQueueStore = create<MetadataQueueState>((set, get) => {
  const throttle = throttleLatest(PROGRESS_SPAN_MS);
  let stopListening: (() => void) | undefined;
  const rememberFailures = (seenFailures: Failures) => {
    keepInBrowser(SEEN_FAILURES_KEY, JSON.stringify(seenFailures));
    set({ seenFailures });
  };

  return {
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
    isDismissed: false,
    manualWriteActive: false,
    isMuted: localStorage.getItem(MUTED_KEY) === 'true',
    seenFailures: { ...NO_FAILURES, ...JSON.parse(localStorage.getItem(SEEN_FAILURES_KEY) ?? '{}') },

    updateProgress: (status) =>
      set(({ pendingChanges, isDismissed, isMuted, manualWriteActive }) => {
        const hasNewWork = status.pendingChanges > pendingChanges && (!isMuted || manualWriteActive);
        return {
          ...status,
          isDismissed: isDismissed && !hasNewWork,
          manualWriteActive: manualWriteActive && status.pendingChanges > 0,
        };
      }),
    dismiss: () => {
      const { failedChanges, newestFailedId } = get();
      if (failedChanges > 0) rememberFailures({ failedChanges, newestFailedId });
      set({ isDismissed: true });
    },
    resetDismissed: () => set({ isDismissed: false }),
    toggleMute: () => {
      const isMuted = !get().isMuted;
      keepInBrowser(MUTED_KEY, String(isMuted));
      set({ isMuted });
    },
    setManualWriteActive: () => set({ manualWriteActive: true, isDismissed: false }),

    pause: () => askMain('metadata-queue:pause'),
    resume: () => askMain('metadata-queue:resume'),
    cancelBatch: (batchId) =>
      askMain('metadata-queue:cancel-batch', batchId).catch(({ message }) => ({ success: false, error: message })),

    registerProgressListener: () => {
      stopListening?.();
      stopListening = joinSubscriptions([
        onMainEvent('metadata-queue:progress', (status) => throttle.run(() => get().updateProgress(status))),
        // The changes of the next library are counted from 1 again.
        onRequestDone((name) => name === 'library:reset' && rememberFailures(NO_FAILURES)),
      ]);
      // What was tried again at the start can have failed before the window listened.
      askMain('metadata-queue:status')
        .then(get().updateProgress)
        .catch((error) => console.error('Error reading how far tags are written:', error));
    },
    removeProgressListener: () => {
      stopListening?.();
      stopListening = undefined;
      throttle.flush();
    },
  };
});

export function isCardShown(queue: MetadataQueueState): boolean {
  const { pendingChanges, isProcessing, isDismissed, isMuted, manualWriteActive } = queue;
  if (hasNewFailure(queue)) return true;
  if (isDismissed || (pendingChanges === 0 && !isProcessing)) return false;
  return !isMuted || manualWriteActive;
}

/** Whether anything has failed since the card was last closed. */
export function hasNewFailure({ failedChanges, newestFailedId, seenFailures }: MetadataQueueState): boolean {
  return failedChanges > seenFailures.failedChanges || newestFailedId > seenFailures.newestFailedId;
}
