import { create } from 'zustand';
import { type OpenSuggestions, openSuggestions } from './open-suggestions';
import { type SuggestionSearch, suggestionSearch } from './search/suggestion-search';

export type MetadataSuggestionsStore = OpenSuggestions & SuggestionSearch;

/** The open tag suggestions of all tracks, and the search that finds them. */
export const useMetadataSuggestionsStore = create<MetadataSuggestionsStore>()((...store) => ({
  ...openSuggestions(...store),
  ...suggestionSearch(...store),
}));
