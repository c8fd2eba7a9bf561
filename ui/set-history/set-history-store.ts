/*
 * Holds the filters of the set-history screens in one Zustand store and changes them through its
 * own actions. The persist middleware writes out the range and, at the next start, merges it over
 * the initial values. As there is no migration, raising the version number makes a stored range be
 * ignored. A helper turns the visibility switches into the list of kinds that requests carry.
 */
import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import type { SetKind } from '../../common/set-history';
import { browserStorage } from '../config/browser-storage';
import type { SetHistoryRange } from './time/time-window';

/** The kinds of sets that count. "other" are those that are neither a gig nor a preparation. */
export interface KindVisibility {
  gig: boolean;
  prep: boolean;
  other: boolean;
}

export interface SetHistoryFilters {
  range: SetHistoryRange;
  /** None: those of the program that is shown by default. */
  djAppIds: number[];
  kindVisibility: KindVisibility;
  includeShortSets: boolean;
  lastViewedSetId: string | null;
}

interface SetHistoryUiState extends SetHistoryFilters {
  setRange(range: SetHistoryRange): void;
  setDjAppIds(ids: number[]): void;
  toggleDjAppId(id: number): void;
  setKindVisibility(visibility: KindVisibility): void;
  toggleKind(kind: keyof KindVisibility): void;
  setIncludeShortSets(included: boolean): void;
  setLastViewedSetId(id: string | null): void;
  reset(): void;
}

/**
 * At first only gigs count, over the whole time and without short sets.
 */
const INITIAL: SetHistoryFilters = {
  range: 'all',
  djAppIds: [],
  kindVisibility: { gig: true, prep: false, other: false },
  includeShortSets: false,
  lastViewedSetId: null,
};

/** What the set-history screens are asked to count. Only the range outlasts the window. */
export const useSetHistoryUiStore = create<SetHistoryUiState>()(
  persist(
    (set) => ({
      ...INITIAL,
      setRange: (range) => set({ range }),
      setDjAppIds: (djAppIds) => set({ djAppIds }),
      // Works from the latest state, so two toggles in a row both count. With 1 and 2 chosen,
      // toggling 2 leaves 1, and toggling 3 gives 1, 2, 3. Taking away the last one leaves the
      // empty list described above.
      toggleDjAppId: (id) =>
        set(({ djAppIds }) => ({
          djAppIds: djAppIds.includes(id) ? djAppIds.filter((other) => other !== id) : [...djAppIds, id],
        })),
      setKindVisibility: (kindVisibility) => set({ kindVisibility }),
      toggleKind: (kind) =>
        set(({ kindVisibility }) => ({ kindVisibility: { ...kindVisibility, [kind]: !kindVisibility[kind] } })),
      setIncludeShortSets: (includeShortSets) => set({ includeShortSets }),
      setLastViewedSetId: (lastViewedSetId) => set({ lastViewedSetId }),
      // Zustand merges this into the state, so the actions survive. The range goes back to "all"
      // in storage too.
      reset: () => set(INITIAL),
    }),
    { name: 'set-history-ui', storage: browserStorage(), version: 1, partialize: ({ range }) => ({ range }) },
  ),
);

/**
 * The switch "other" is called "unknown" among the kinds. The initial visibility gives just "gig",
 * and with all switches off the list is empty.
 */
export function kindsFromVisibility({ gig, prep, other }: KindVisibility): SetKind[] {
  const kinds: [SetKind, boolean][] = [
    ['gig', gig],
    ['prep', prep],
    ['unknown', other],
  ];
  return kinds.flatMap(([kind, isShown]) => (isShown ? kind : []));
}
