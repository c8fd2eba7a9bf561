/*
 * Mirrors the main process's fingerprint runs in a store. initialize has to be called first: it
 * listens for progress reports, asks once for the present status and loads the stats. Starting and
 * cancelling only send requests; fingerprintProgress changes through reports and the first status
 * answer. When a report ends a known run, the stats are loaded again and the registered callback
 * is called. Failed requests are logged here and do not reject.
 */
import { create } from 'zustand';
import { errorOf } from '../../common/failures';
import type { FingerprintProgress, FingerprintStats } from '../../common/fingerprints';
import { askMain } from '../kit/ask-main';
import { onMainEvent } from '../kit/main-events';

interface FingerprintState {
  fingerprintProgress: FingerprintProgress;
  fingerprintStats: FingerprintStats;
  isInitialized: boolean;
  /** What comes after a run, whether it was cancelled or not. */
  onGenerationComplete: (() => void) | undefined;

  /** Follows the runs of the main process. */
  initialize(): void;
  startFingerprintGeneration(trackIds?: number[]): Promise<void>;
  /** Whether the main process could be told. */
  cancelFingerprintGeneration(): Promise<boolean>;
  refreshStats(): Promise<void>;
  setOnGenerationComplete(callback: (() => void) | undefined): void;
  cleanup(): void;
}

/**
 * Also what cleanup goes back to. set merges, so a field missing here would keep its old value;
 * that is why onGenerationComplete is listed although it is undefined.
 */
const INITIAL = {
  fingerprintProgress: {
    isGenerating: false,
    phase: 'idle',
    totalTracks: 0,
    processedTracks: 0,
    progress: 0,
    failedTracks: 0,
  },
  fingerprintStats: { total: 0, completed: 0, pending: 0, failed: 0, coverage: 0 },
  isInitialized: false,
  onGenerationComplete: undefined,
} satisfies Partial<FingerprintState>;

/** The window's copy of how far the library's songs have been made comparable by their sound. */
export const useFingerprintStore = create<FingerprintState>((set, get) => {
  // Kept outside the state, since nothing is drawn from it.
  let stopListening: (() => void) | undefined;

  return {
    ...INITIAL,

    initialize: () => {
      if (get().isInitialized) return;
      // Set before anything is awaited, so a second call in the same moment already returns above.
      set({ isInitialized: true });

      let hasReport = false;
      stopListening = onMainEvent('fingerprint:generate-progress', (progress) => {
        hasReport = true;
        // Has to be read before the next line overwrites it.
        const wasGenerating = get().fingerprintProgress.isGenerating;
        set({ fingerprintProgress: progress });
        // Goes on only when a run that was going has now ended as 'complete'. A second closing
        // report finds wasGenerating false and stops here, so one run calls the callback once.
        if (!wasGenerating || progress.isGenerating || progress.phase !== 'complete') return;
        void get().refreshStats();
        get().onGenerationComplete?.();
      });
      askMain('fingerprint:generate-status')
        // A report that came meanwhile is newer than the answer.
        .then((progress) => hasReport || set({ fingerprintProgress: progress }))
        .catch((error) => console.error('Failed to fetch initial fingerprint state:', error));
      void get().refreshStats();
    },

    startFingerprintGeneration: async (trackIds) => {
      if (get().fingerprintProgress.isGenerating) {
        console.warn('Fingerprint generation already in progress, ignoring start request');
        return;
      }
      try {
        const answer = await askMain('fingerprint:generate-start', trackIds);
        // Thrown inside the try so that a refusal is logged like a failed request. The caller's
        // promise resolves in both cases.
        if (!answer.success) throw errorOf(answer);
      } catch (error) {
        console.error('Failed to start fingerprint generation:', error);
      }
    },

    cancelFingerprintGeneration: async () => {
      try {
        await askMain('fingerprint:generate-cancel');
        return true;
      } catch (error) {
        console.error('Failed to cancel fingerprint generation:', error);
        return false;
      }
    },

    refreshStats: async () => {
      try {
        set({ fingerprintStats: await askMain('fingerprint:get-stats') });
      } catch (error) {
        console.error('Failed to refresh fingerprint stats:', error);
      }
    },

    setOnGenerationComplete: (onGenerationComplete) => set({ onGenerationComplete }),

    cleanup: () => {
      stopListening?.();
      // Puts isInitialized back to false, so initialize can listen anew afterwards.
      set(INITIAL);
    },
  };
});
