import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import type { DjProgramSlug } from '../../common/dj';
import { browserStorage } from '../config/browser-storage';
import { withDefaults } from '../config/with-defaults';
import { askMain } from '../kit/ask-main';
import { onMainEvent } from '../kit/main-events';

interface DjPreferences {
  /** The DJ program whose cue points and loops the window shows. */
  selectedDjApp: DjProgramSlug | null;
  /** The user picked it. Choosing "None" does not count: a program may then be picked for them again. */
  hasUserSelectedDjApp: boolean;
  showCuePoints: boolean;
  showLoops: boolean;
  hasSeenRailCoachMark: boolean;
  /** The programs whose library the main process reads right now. */
  scanningApps: ReadonlySet<DjProgramSlug>;
  /** Which eight cue points the player shows and the digit keys mean, from 0. */
  cueBank: number;

  setSelectedDjApp(slug: DjProgramSlug | null): void;
  setShowCuePoints(show: boolean): void;
  setShowLoops(show: boolean): void;
  dismissRailCoachMark(): void;
  setScanningApp(slug: DjProgramSlug, scanning: boolean): void;
  setCueBank(bank: number): void;
}

export const useDjPreferencesStore = create<DjPreferences>()(
  persist(
    (set) => ({
      selectedDjApp: null,
      hasUserSelectedDjApp: false,
      showCuePoints: true,
      showLoops: true,
      hasSeenRailCoachMark: false,
      scanningApps: new Set(),
      cueBank: 0,

      setSelectedDjApp: (selectedDjApp) => set({ selectedDjApp, hasUserSelectedDjApp: selectedDjApp !== null }),
      setShowCuePoints: (showCuePoints) => set({ showCuePoints }),
      setShowLoops: (showLoops) => set({ showLoops }),
      dismissRailCoachMark: () => set({ hasSeenRailCoachMark: true }),
      setCueBank: (bank) => set({ cueBank: Math.max(0, bank) }),
      setScanningApp: (slug, scanning) =>
        set(({ scanningApps }) => {
          const others = [...scanningApps].filter((other) => other !== slug);
          return { scanningApps: new Set(scanning ? [...others, slug] : others) };
        }),
    }),
    {
      name: 'dj-preferences',
      storage: browserStorage(),
      version: 1,
      partialize: ({ selectedDjApp, hasUserSelectedDjApp, showCuePoints, showLoops, hasSeenRailCoachMark }) => ({
        selectedDjApp,
        hasUserSelectedDjApp,
        showCuePoints,
        showLoops,
        hasSeenRailCoachMark,
      }),
      merge: (stored, current) => withDefaults(current, stored),
      onRehydrateStorage: () => (_state, error) => {
        if (error) console.warn('Error rehydrating DJ preferences from localStorage:', error);
      },
    },
  ),
);

let hasChosen = false;

/** Shows the program with the most cue points to a user who has not picked one: once, and when new ones came. */
async function autoSelectBestDjApp(): Promise<void> {
  const isOpen = () => {
    const { selectedDjApp, hasUserSelectedDjApp } = useDjPreferencesStore.getState();
    return selectedDjApp === null && !hasUserSelectedDjApp && !hasChosen;
  };
  if (!isOpen()) return;
  try {
    const [best] = await askMain('dj:apps:get-cue-point-counts');
    if (!best || best.cuePointCount === 0 || !isOpen()) return;
    console.log(`Auto-selecting DJ app: ${best.name} (${best.cuePointCount} cue points)`);
    hasChosen = true;
    useDjPreferencesStore.setState({ selectedDjApp: best.slug });
  } catch (error) {
    console.warn('Failed to auto-select DJ app:', error);
  }
}

onMainEvent('startup:phase-update', ({ phase }) => {
  // By then, all libraries were read.
  if (phase === 'complete') void autoSelectBestDjApp();
});
onMainEvent('dj:sync:complete', ({ cuePointsImported }) => {
  console.log(`DJ sync complete: ${cuePointsImported} cue points imported`);
  hasChosen = false;
  void autoSelectBestDjApp();
});

const { setScanningApp } = useDjPreferencesStore.getState();
onMainEvent('dj:app:scan-start', ({ djAppSlug, djAppName }) => {
  console.log(`DJ app scan started: ${djAppName}`);
  setScanningApp(djAppSlug, true);
});
onMainEvent('dj:app:scan-end', ({ djAppSlug, success }) => {
  console.log(`DJ app scan ended: ${djAppSlug} (${success ? 'success' : 'failed'})`);
  setScanningApp(djAppSlug, false);
});
