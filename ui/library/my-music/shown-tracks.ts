import { create } from 'zustand';
import { onOtherUser } from '../../accounts/auth-store';
import type { SuggestionFilter } from '../../tag-suggestions/review/tag-suggestion-review-bar';
import { EVERYTHING, type TrackChoice } from './track-filters';

export interface ShownTracks {
  searchQuery: string;
  choice: TrackChoice;
  suggestionFilter: SuggestionFilter;
}

export const ALL_TRACKS: ShownTracks = { searchQuery: '', choice: EVERYTHING, suggestionFilter: 'none' };

/** What is searched and filtered. Who looks at another screen in between comes back to it, until the window closes. */
export const useShownTracks = create(() => ALL_TRACKS);
onOtherUser(() => useShownTracks.setState(ALL_TRACKS));

export const setSearchQuery = (searchQuery: string) => useShownTracks.setState({ searchQuery });
export const choose = (choice: TrackChoice) => useShownTracks.setState({ choice });
export const setSuggestionFilter = (suggestionFilter: SuggestionFilter) =>
  useShownTracks.setState({ suggestionFilter });
