import { create } from 'zustand';
import { DJ_PROGRAM_NAMES, type DjProgramSlug, type DjSyncProgress } from '../../common/dj';
import type { StartupPhase } from '../../common/shell';
import type { UpdateDownloadProgress, UpdateReleaseInfo } from '../../common/updates';
import { onMainEvent } from '../kit/main-events';
import { throttleLatest } from '../kit/throttle';
import { onFoldersAdded } from '../library/folders-added';
import { useLibraryScanStore } from '../library/library-scan-store';

const DJ_PROGRESS_SPAN_MS = 100;

export interface DjSyncProgressView
  extends Pick<
    DjSyncProgress,
    'stage' | 'progress' | 'message' | 'tracksProcessed' | 'playsProcessed' | 'playsTotal' | 'sessionsTotal'
  > {
  djAppName: string;
}

export interface MandatoryUpdate {
  required: boolean;
  info: UpdateReleaseInfo | null;
  downloading: boolean;
  progress: UpdateDownloadProgress | null;
}

export interface StartupState {
  isStartupComplete: boolean;
  currentPhase: StartupPhase;
  stepNumber: number;
  totalSteps: number;
  isInitialized: boolean;
  /** The overlay is asked for while new folders are scanned. */
  scanOverlayVisible: boolean;
  /** Folders came while a scan ran: one more is due when it ends. */
  pendingFolderAdds: boolean;
  djSyncProgress: DjSyncProgressView | null;
  historyImport: { running: boolean; lastCompletedAt: number | null };
  mandatoryUpdate: MandatoryUpdate;

  initialize(): void;
  showScanOverlay(): void;
  hideScanOverlay(): void;
  setPendingFolderAdds(pending: boolean): void;
  /** Covers the window while new folders are scanned, and uncovers it at once when no scan comes of it. */
  scanNewFolders(ids?: number[]): Promise<void>;
}

const NO_UPDATE: MandatoryUpdate = { required: false, info: null, downloading: false, progress: null };

/** What the main process does at start, and the long jobs that a user should see then. */
export const useStartupStore = create<StartupState>((set, get) => ({
  isStartupComplete: false,
  currentPhase: 'checking-updates',
  stepNumber: 0,
  totalSteps: 0,
  isInitialized: false,
  scanOverlayVisible: false,
  pendingFolderAdds: false,
  djSyncProgress: null,
  historyImport: { running: false, lastCompletedAt: null },
  mandatoryUpdate: NO_UPDATE,

  initialize: () => {
    if (get().isInitialized) return;
    set({ isInitialized: true });
    if (!globalThis.RendererBridge) {
      console.warn('[StartupStore] The page runs outside the application: there is no start-up to follow');
      set({ isStartupComplete: true });
      return;
    }
    console.log('[StartupStore] Initializing startup store...');
    followPhases();
    followDjSync();
    followMandatoryUpdate();
    followScans();
    onFoldersAdded((ids) => void get().scanNewFolders(ids));
  },

  showScanOverlay: () => set({ scanOverlayVisible: true }),
  hideScanOverlay: () => set({ scanOverlayVisible: false, pendingFolderAdds: false }),
  setPendingFolderAdds: (pendingFolderAdds) => set({ pendingFolderAdds }),
  scanNewFolders: async (ids = []) => {
    newFolders.push(...ids);
    const isScanning = () => useLibraryScanStore.getState().libraryScanProgress.scanning;
    set({ scanOverlayVisible: true, pendingFolderAdds: isScanning() });
    if (isScanning()) return;
    ownScan = useLibraryScanStore.getState().startLibraryScan(newFolders.splice(0));
    const scanned = await ownScan;
    if (!scanned && !isScanning() && !get().pendingFolderAdds) get().hideScanOverlay();
  },
}));

/** Those that no scan has taken up yet. The songs of the others need not be read again while the user waits. */
const newFolders: number[] = [];

/** The last scan that the overlay asked for. Its answer comes when the main process takes the next one. */
let ownScan: Promise<unknown> = Promise.resolve();

const { getState, setState } = useStartupStore;

function followPhases(): void {
  onMainEvent('startup:phase-update', ({ phase, stepNumber, totalSteps }) => {
    console.log(`[StartupStore] Phase update: ${phase} (step ${stepNumber}/${totalSteps})`);
    setState({ currentPhase: phase, stepNumber, totalSteps, isStartupComplete: phase === 'complete' });
    // Folders that came during the start-up scan are scanned once start-up is over.
    if (phase === 'complete' && getState().pendingFolderAdds) void getState().scanNewFolders();
  });
}

function followDjSync(): void {
  const throttle = throttleLatest(DJ_PROGRESS_SPAN_MS);

  for (const slug of Object.keys(DJ_PROGRAM_NAMES) as DjProgramSlug[]) {
    onMainEvent(`dj:${slug}:sync-progress`, ({ djApp: _, ...progress }) => {
      throttle.run(() => {
        setState({ djSyncProgress: { ...progress, djAppName: DJ_PROGRAM_NAMES[slug] } });
        if (slug === 'serato' && progress.stage === 'history') {
          setState(({ historyImport }) => ({ historyImport: { ...historyImport, running: true } }));
        }
      });
    });
  }
  onMainEvent('dj:history:sync-complete', ({ historyEntriesImported = 0 }) => {
    // A late progress report must not make the import look as if it still ran.
    throttle.cancel();
    setState(({ historyImport: { lastCompletedAt } }) => ({
      historyImport: { running: false, lastCompletedAt: historyEntriesImported > 0 ? Date.now() : lastCompletedAt },
    }));
  });
}

function followMandatoryUpdate(): void {
  onMainEvent('update-mandatory', (info) => {
    console.log('[StartupStore] Mandatory update detected:', info.version);
    setState({ mandatoryUpdate: { required: true, info, downloading: true, progress: null } });
  });
  onMainEvent('download-progress', (progress) => {
    setState(({ mandatoryUpdate }) => ({ mandatoryUpdate: { ...mandatoryUpdate, progress } }));
  });
  onMainEvent('update-error', () => {
    console.log('[StartupStore] Update error - resetting mandatory update state');
    setState({ mandatoryUpdate: NO_UPDATE });
  });
}

/** While the overlay shows the scan of new folders: starts the scan that is still due, or takes the overlay away. */
function followScans(): void {
  useLibraryScanStore.subscribe(({ libraryScanProgress }, before) => {
    const ended = before.libraryScanProgress.scanning && !libraryScanProgress.scanning;
    const { isStartupComplete, scanOverlayVisible, pendingFolderAdds, hideScanOverlay, scanNewFolders } = getState();
    if (!ended || !isStartupComplete || !scanOverlayVisible) return;
    if (pendingFolderAdds) void ownScan.then(() => scanNewFolders());
    else hideScanOverlay();
  });
}
