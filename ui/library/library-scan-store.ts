import { create } from 'zustand';
import { IDLE_LIBRARY_SCAN, type LibraryScanProgress } from '../../common/library';
import { askMain } from '../kit/ask-main';
import { onMainEvent } from '../kit/main-events';

interface LibraryScanState {
  libraryScanProgress: LibraryScanProgress;
  isInitialized: boolean;
  /** The main process has accepted the signed-in user: from now on it answers the library's requests. */
  isRendererReady: boolean;
  onScanCompleteSubscribers: ReadonlyMap<string, () => void>;

  /** Follows the scans of the main process. */
  initialize(): void;
  setRendererReady(ready: boolean): void;
  /** One callback a key. Returns the way to take it back. */
  subscribeToScanComplete(key: string, callback: () => void): () => void;
  /** Reads these folders again, or all. Answers when the scan has ended: false when it was refused or failed. */
  startLibraryScan(folderIds?: number[]): Promise<boolean>;
  stopLibraryScan(): Promise<void>;
  skipModificationCheck(): Promise<void>;
}

/** The window's copy of the library scan's state. */
export const useLibraryScanStore = create<LibraryScanState>((set, get) => ({
  libraryScanProgress: { ...IDLE_LIBRARY_SCAN },
  isInitialized: false,
  isRendererReady: false,
  onScanCompleteSubscribers: new Map(),

  initialize: () => {
    if (get().isInitialized) return;
    set({ isInitialized: true });

    let hasReport = false;
    onMainEvent('library:scanProgress', (progress) => {
      hasReport = true;
      const wasScanning = get().libraryScanProgress.scanning;
      set({ libraryScanProgress: progress });
      if (wasScanning && !progress.scanning && progress.phase === 'complete') notifyScanComplete(get());
    });
    askMain('library:scanStatus')
      // A report that came meanwhile is newer than the answer.
      .then((status) => hasReport || set({ libraryScanProgress: status }))
      .catch((error) => console.error('Failed to fetch library scan status:', error));
  },

  setRendererReady: (isRendererReady) => set({ isRendererReady }),

  subscribeToScanComplete: (key, callback) => {
    const replace = (change: (subscribers: Map<string, () => void>) => void) => {
      const subscribers = new Map(get().onScanCompleteSubscribers);
      change(subscribers);
      set({ onScanCompleteSubscribers: subscribers });
    };
    replace((subscribers) => subscribers.set(key, callback));
    return () => replace((subscribers) => subscribers.get(key) === callback && subscribers.delete(key));
  },

  startLibraryScan: async (folderIds) => {
    if (get().libraryScanProgress.scanning) {
      console.warn('⚠️ Library scan already in progress, ignoring start request');
      return false;
    }
    try {
      return await askMain('library:scanStart', folderIds);
    } catch (error) {
      console.error('❌ Failed to start library scan', error);
      return false;
    }
  },

  stopLibraryScan: async () => {
    try {
      await askMain('library:scanStop');
    } catch (error) {
      console.error('Failed to stop library scanning:', error);
    }
  },

  skipModificationCheck: async () => {
    try {
      await askMain('library:scanSkipCheck');
    } catch (error) {
      console.error('Failed to skip modification check:', error);
    }
  },
}));

function notifyScanComplete({ onScanCompleteSubscribers }: LibraryScanState): void {
  for (const [key, callback] of onScanCompleteSubscribers) {
    try {
      callback();
    } catch (error) {
      console.error(`Error in scan complete subscriber ${key}:`, error);
    }
  }
}
