import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { browserStorage } from '../config/browser-storage';
import { withDefaults } from '../config/with-defaults';
import type { RecipeVersion } from './pool-cloud';

interface DjPoolPreferences {
  /** How songs were told apart when the wishlist was last searched anew as a whole. */
  lastSearchedMatchVersion: number;
  /** By pool, the recipe of that time. */
  lastSeenRecipeVersions: Record<string, RecipeVersion>;

  setLastSearchedMatchVersion(version: number): void;
  setLastSeenRecipeVersion(slug: string, version: RecipeVersion): void;
}

/** What background searches have to remember over a restart. */
export const useDjPoolPreferencesStore = create<DjPoolPreferences>()(
  persist(
    (set) => ({
      lastSearchedMatchVersion: 0,
      lastSeenRecipeVersions: {},
      setLastSearchedMatchVersion: (lastSearchedMatchVersion) => set({ lastSearchedMatchVersion }),
      setLastSeenRecipeVersion: (slug, version) =>
        set(({ lastSeenRecipeVersions }) => ({
          lastSeenRecipeVersions: { ...lastSeenRecipeVersions, [slug]: version },
        })),
    }),
    {
      name: 'dj-pool-preferences',
      storage: browserStorage(),
      version: 1,
      merge: (stored, current) => withDefaults(current, stored),
      onRehydrateStorage: () => (_state, error) => {
        if (error) console.warn('Error rehydrating DJ pool preferences from localStorage:', error);
      },
    },
  ),
);
