/*
 * Holds the results of the genre analysis and carries out the edits that mend them. The edits
 * share one helper, which sends their requests in turn, analyses the library again if something
 * changed, and then rejects with the first failure. A rejected promise therefore does not mean
 * that nothing was changed.
 */
import { create } from 'zustand';
import { errorOf } from '../../common/failures';
import type {
  CompoundGenre,
  GenreOperationResult,
  GenreStatistics,
  GenreVariationGroup,
  InvalidGenre,
} from '../../common/tags';
import { askMain } from '../kit/ask-main';
import { useMetadataQueueStore } from '../tags/metadata-queue-store';

interface GenreState {
  /**
   * Undefined until an analysis has come through; the empty lists alone could not tell that from a
   * library without trouble.
   */
  genreStats: GenreStatistics | undefined;
  genreVariations: GenreVariationGroup[];
  invalidGenres: InvalidGenre[];
  compoundGenres: CompoundGenre[];
  isAnalyzing: boolean;
  isUpdating: boolean;

  analyzeGenres(): Promise<void>;
  /** This and the following change the genres of all tracks, and then analyse them anew. */
  consolidateVariations(variations: string[], canonical: string): Promise<void>;
  replaceInvalidGenre(genre: string, replacement: string): Promise<void>;
  removeGenres(genres: string[]): Promise<void>;
  splitCompoundGenres(compounds: string[]): Promise<void>;
}

/** What is the matter with the library's genres. Outlasts the screen, which shows it until it knows better. */
export const useGenreStore = create<GenreState>((set, get) => {
  /** One edit after the other, whatever comes of each. The first failure is told when all are through. */
  async function edit(requests: (() => Promise<GenreOperationResult>)[]): Promise<void> {
    const failures: unknown[] = [];
    let hasChanged = false;
    set({ isUpdating: true });
    for (const request of requests) {
      try {
        const answer = await request();
        // Tracks may have been updated although the answer is a failure: { success: false,
        // tracksUpdated: 3 } still calls for a new analysis.
        hasChanged ||= answer.success || answer.tracksUpdated > 0;
        if (answer.tracksUpdated > 0) useMetadataQueueStore.getState().setManualWriteActive();
        // Thrown into the catch just below, so refusals and exceptions end in the same list and
        // the loop goes on.
        if (!answer.success) throw errorOf(answer);
      } catch (error) {
        failures.push(error);
      }
    }
    // When an analysis follows, it raises isAnalyzing in the same synchronous stretch, so a button
    // that watches both flags stays busy.
    set({ isUpdating: false });
    if (hasChanged) await get().analyzeGenres();
    if (failures.length > 0) throw failures[0];
  }

  return {
    genreStats: undefined,
    genreVariations: [],
    invalidGenres: [],
    compoundGenres: [],
    isAnalyzing: false,
    isUpdating: false,

    analyzeGenres: async () => {
      set({ isAnalyzing: true });
      try {
        // All four or none: if one request fails, the former results stay as they are, and figures
        // and lists still belong together.
        const [genreStats, genreVariations, invalidGenres, compoundGenres] = await Promise.all([
          askMain('genres:get-statistics'),
          askMain('genres:get-variations'),
          askMain('genres:get-invalid'),
          askMain('genres:get-compounds'),
        ]);
        set({ genreStats, genreVariations, invalidGenres, compoundGenres });
      } finally {
        set({ isAnalyzing: false });
      }
    },
    consolidateVariations: (variations, canonical) =>
      edit([() => askMain('genres:consolidate', variations, canonical)]),
    replaceInvalidGenre: (genre, replacement) => edit([() => askMain('genres:replace', genre, replacement)]),
    // These are functions, not promises: a request starts only when edit calls it. An empty list
    // sends nothing and analyses nothing.
    removeGenres: (genres) => edit(genres.map((genre) => () => askMain('genres:remove', genre))),
    splitCompoundGenres: (compounds) =>
      edit(compounds.map((compound) => () => askMain('genres:split-compound', compound))),
  };
});
