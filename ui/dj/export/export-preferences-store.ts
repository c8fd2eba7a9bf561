/*
 * Remembers in browser storage which targets are ticked and whether a first export is still to
 * come. Actions replace the list instead of changing it in place, so components that use it see a
 * new array and render again. The first-export flag goes one way: no action sets it back to true.
 */
import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import type { DjExportTarget } from '../../../common/dj-export';
import { browserStorage } from '../../config/browser-storage';
import { withDefaults } from '../../config/with-defaults';

interface ExportPreferences {
  /** In the order in which they are written. */
  selectedTargets: DjExportTarget[];
  rememberSelection: boolean;
  /** Nothing was ever exported: the programs that are there are chosen for the user. */
  isFirstExport: boolean;
}

interface ExportPreferencesStore extends ExportPreferences {
  setSelectedTargets(targets: DjExportTarget[]): void;
  toggleTarget(target: DjExportTarget): void;
  markFirstExportComplete(): void;
}

const DEFAULTS: ExportPreferences = { selectedTargets: [], rememberSelection: true, isFirstExport: true };

export const useExportPreferencesStore = create<ExportPreferencesStore>()(
  persist(
    (set) => ({
      ...DEFAULTS,
      setSelectedTargets: (selectedTargets) => set({ selectedTargets }),
      // Removing keeps the order of the rest and adding appends, so a target that is unticked and
      // ticked again moves to the end: from [A, B], toggling A twice gives [B, A].
      toggleTarget: (target) =>
        set(({ selectedTargets: targets }) => ({
          selectedTargets: targets.includes(target)
            ? targets.filter((other) => other !== target)
            : [...targets, target],
        })),
      markFirstExportComplete: () => set({ isFirstExport: false }),
    }),
    {
      name: 'export-preferences',
      storage: browserStorage(),
      version: 1,
      merge: (stored, current) => withDefaults(current, stored),
    },
  ),
);
