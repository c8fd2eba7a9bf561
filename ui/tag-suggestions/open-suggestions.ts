import type { StateCreator } from 'zustand';
import { errorOf } from '../../common/failures';
import type { TagEditAnswer, TagSuggestion } from '../../common/tags';
import { askMain } from '../kit/ask-main';
import { SUGGESTED_FIELDS, type SuggestedField, withoutFields } from './suggested-field';
import type { MetadataSuggestionsStore } from './suggestions-store';

/** What a search has found for each of its tracks: nothing, where the tags are as good. */
export type SearchedTags = ReadonlyMap<number, TagSuggestion | undefined>;

export interface OpenSuggestions {
  /** By track id, as long as a field is open. */
  suggestions: ReadonlyMap<number, TagSuggestion>;
  areSuggestionsLoaded: boolean;

  /** Loads what earlier searches have found, unless that is done. When it fails, it still has to be done. */
  loadSuggestions(): Promise<void>;
  /** Loads it again, after tracks have left the library or come back. */
  reloadSuggestions(): Promise<void>;
  addSearched(searched: SearchedTags): void;
  /** The tracks have their new value. */
  acceptSuggestions(trackIds: readonly number[], field: SuggestedField): void;
  /** The track keeps the value that it has. */
  rejectSuggestion(trackId: number, field: SuggestedField): void;
  forgetTracks(trackIds: readonly number[]): void;
  clearRatingSuggestions(): void;
  /** Every track then counts as never searched. */
  clearAllSuggestions(): Promise<void>;
}

/** Suggestions from before this day were made by other rules. */
const DATA_VERSION = '2025-01-14';
const DATA_VERSION_KEY = 'ai-suggestions-migration';

const nothingLoaded = () => ({
  suggestions: new Map<number, TagSuggestion>(),
  areSuggestionsLoaded: false,
});

export const openSuggestions: StateCreator<MetadataSuggestionsStore, [], [], OpenSuggestions> = (set, get) => {
  let loading: Promise<void> | undefined;

  const load = async () => {
    await removeOutdated();
    let before: OpenSuggestions['suggestions'];
    let stored: TagSuggestion[];
    do {
      before = get().suggestions;
      stored = await askMain('metadata-search-state:get-all');
      // What was found or dealt with in the meantime may be missing in the answer.
    } while (get().suggestions !== before);
    set({ suggestions: new Map(stored.map((one) => [one.trackId, one])), areSuggestionsLoaded: true });
  };

  const dropFields = (trackIds: Iterable<number>, fields: readonly SuggestedField[]) => {
    const suggestions = new Map(get().suggestions);
    for (const trackId of trackIds) {
      const suggestion = suggestions.get(trackId);
      const left = suggestion && withoutFields(suggestion, fields);
      if (left) suggestions.set(trackId, left);
      else suggestions.delete(trackId);
    }
    set({ suggestions });
  };

  return {
    ...nothingLoaded(),

    loadSuggestions: async () => {
      if (get().areSuggestionsLoaded) return;
      loading ??= load().finally(() => {
        loading = undefined;
      });
      await loading;
    },
    reloadSuggestions: () => {
      // A list that is being loaded is out of date as well: another map has it asked for again.
      set(({ suggestions }) => ({ suggestions: new Map(suggestions), areSuggestionsLoaded: false }));
      return get().loadSuggestions();
    },

    addSearched: (searched) =>
      set((state) => {
        const suggestions = new Map(state.suggestions);
        for (const [trackId, suggestion] of searched) {
          if (suggestion) suggestions.set(trackId, suggestion);
          else suggestions.delete(trackId);
        }
        return { suggestions };
      }),

    acceptSuggestions: (trackIds, field) => dropFields(trackIds, [field]),
    rejectSuggestion: (trackId, field) => {
      dropFields([trackId], [field]);
      askMain('metadata-search-state:remove-fields', trackId, [field])
        .then(throwFailure)
        .catch((error) => console.error('[MetadataSuggestionsStore] Error removing suggestion from database:', error));
    },
    forgetTracks: (trackIds) => dropFields(trackIds, SUGGESTED_FIELDS),
    clearRatingSuggestions: () => dropFields(get().suggestions.keys(), ['rating']),

    clearAllSuggestions: async () => {
      await clearStored().catch((error) =>
        console.error('[MetadataSuggestionsStore] Failed to clear database:', error),
      );
      set(nothingLoaded());
    },
  };
};

async function clearStored(): Promise<void> {
  throwFailure(await askMain('metadata-search-state:clear'));
}

function throwFailure(answer: TagEditAnswer): void {
  if (!answer.success) throw errorOf(answer);
}

async function removeOutdated(): Promise<void> {
  const version = localStorage.getItem(DATA_VERSION_KEY);
  if (version === DATA_VERSION) return;
  // The window can forget its settings while the library stays. What was found since that day is still good then.
  const stored = await askMain('metadata-search-state:get-all');
  if (stored.length === 0 || stored.some(({ searchedAt }) => searchedAt < DATA_VERSION)) {
    console.log(
      `[MetadataSuggestionsStore] Migration needed: stored version "${version}" !== current "${DATA_VERSION}"`,
    );
    await clearStored();
  }
  localStorage.setItem(DATA_VERSION_KEY, DATA_VERSION);
}
