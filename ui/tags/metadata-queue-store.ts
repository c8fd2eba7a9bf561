import { create } from 'zustand';
import type { MetadataQueueStatus, TagEditAnswer } from '../../common/tags';
import { askMain } from '../kit/ask-main';
import { onMainEvent } from '../kit/main-events';
import { throttleLatest } from '../kit/throttle';

const PROGRESS_SPAN_MS = 100;
const MUTED_KEY = 'harbenlow-metadata-queue-muted';

interface MetadataQueueState extends MetadataQueueStatus {
  /** The user hid the card. */
  isDismissed: boolean;
  /** Tags are being written because the user changed them, not because suggestions were applied by themselves. */
  manualWriteActive: boolean;
  /** The card shows only what the user did, and what failed. */
  isMuted: boolean;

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

  return {
    pendingFiles: 0,
    pendingChanges: 0,
    failedChanges: 0,
    failedFiles: 0,
    currentFile: null,
    isPaused: false,
    isProcessing: false,
    pendingTrackIds: [],
    lastError: null,
    isDismissed: false,
    manualWriteActive: false,
    isMuted: localStorage.getItem(MUTED_KEY) === 'true',

    updateProgress: (status) =>
      set(({ pendingChanges, isDismissed, isMuted, manualWriteActive }) => {
        const hasNewWork = status.pendingChanges > pendingChanges && (!isMuted || manualWriteActive);
        return {
          ...status,
          isDismissed: isDismissed && !hasNewWork,
          manualWriteActive: manualWriteActive && status.pendingChanges > 0,
        };
      }),
    dismiss: () => set({ isDismissed: true }),
    resetDismissed: () => set({ isDismissed: false }),
    toggleMute: () => {
      const isMuted = !get().isMuted;
      localStorage.setItem(MUTED_KEY, String(isMuted));
      set({ isMuted });
    },
    setManualWriteActive: () => set({ manualWriteActive: true, isDismissed: false }),

    pause: () => askMain('metadata-queue:pause'),
    resume: () => askMain('metadata-queue:resume'),
    cancelBatch: (batchId) =>
      askMain('metadata-queue:cancel-batch', batchId).catch(({ message }) => ({ success: false, error: message })),

    registerProgressListener: () => {
      stopListening?.();
      stopListening = onMainEvent('metadata-queue:progress', (status) =>
        throttle.run(() => get().updateProgress(status)),
      );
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
  const { pendingChanges, failedChanges, isProcessing, isDismissed, isMuted, manualWriteActive } = queue;
  if (isDismissed || (pendingChanges === 0 && failedChanges === 0 && !isProcessing)) return false;
  return !isMuted || manualWriteActive || failedChanges > 0;
}
