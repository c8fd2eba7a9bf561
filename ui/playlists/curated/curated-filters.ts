/*
 * Keeps the filters of the curated playlists in a zustand store that is saved to the window's
 * session storage. Filters set by the user and filters read back from storage both pass through
 * `normalizeCuratedFilters`, so readers of the store get plain lists of names and a tempo range
 * that is either complete or absent.
 */
import { create } from 'zustand';
import { createJSONStorage, persist } from 'zustand/middleware';
import { withDefaults } from '../../config/with-defaults';

export interface CuratedPlaylistFilters {
  providers: string[];
  genres: string[];
  bpmRange?: { min: number; max: number };
  searchTerm: string;
  showFavoritesOnly: boolean;
}

/**
 * Has no `bpmRange`, which stands for any tempo.
 */
export const DEFAULT_FILTERS: CuratedPlaylistFilters = {
  providers: [],
  genres: [],
  searchTerm: '',
  showFavoritesOnly: false,
};

/** Filters as the window kept them, perhaps those of an earlier version, which knew more of a genre than its name. */
export function normalizeCuratedFilters(stored: unknown): CuratedPlaylistFilters {
  const filters = withDefaults(DEFAULT_FILTERS, stored);
  // Stored data can have any shape, so both ends are checked as unknown values. Half a range, such
  // as { min: 100 }, becomes `undefined`.
  const { min, max } = (filters.bpmRange ?? {}) as Partial<Record<string, unknown>>;
  return {
    ...filters,
    bpmRange: typeof min === 'number' && typeof max === 'number' ? { min, max } : undefined,
    providers: namesIn(filters.providers, 'value'),
    genres: namesIn(filters.genres, 'value', 'label'),
  };
}

/**
 * Takes a name from a plain string or from the first filled field of a record, and trims it. With
 * the fields 'value' and 'label', ['House', { value: '', label: ' Techno ' }, null] becomes
 * ['House', 'Techno']: `flatMap` drops an entry that ends as an empty list. Duplicates stay.
 */
function namesIn(entries: unknown[], ...fields: string[]): string[] {
  return entries.flatMap((entry) => {
    const record = (entry ?? {}) as Record<string, unknown>;
    const name = typeof entry === 'string' ? entry : fields.map((field) => record[field]).find(Boolean);
    return (typeof name === 'string' && name.trim()) || [];
  });
}

interface CuratedPlaylistsView {
  filters: CuratedPlaylistFilters;
  setFilters(filters: CuratedPlaylistFilters): void;
  resetFilters(): void;
}

/** What the user looks for among the curated playlists, until the application ends. */
export const useCuratedPlaylistsViewStore = create<CuratedPlaylistsView>()(
  persist(
    (set) => ({
      filters: DEFAULT_FILTERS,
      setFilters: (filters) => set({ filters: normalizeCuratedFilters(filters) }),
      // Replaces the whole `filters` object, so a chosen tempo range goes too.
      resetFilters: () => set({ filters: DEFAULT_FILTERS }),
    }),
    {
      name: 'curated-playlists-view',
      storage: createJSONStorage(() => sessionStorage),
      // JSON holds no functions, so the two methods must come from `current`; only the filters are
      // taken from storage.
      merge: (stored, current) => ({
        ...current,
        filters: normalizeCuratedFilters((stored as Partial<CuratedPlaylistsView> | undefined)?.filters),
      }),
    },
  ),
);
