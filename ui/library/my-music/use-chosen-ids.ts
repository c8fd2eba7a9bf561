import { useMemo } from 'react';
import type { SerializedTrack } from '../../../common/library';
import type { SuggestionFilter } from '../../tag-suggestions/review/tag-suggestion-review-bar';
import { useMetadataSuggestionsStore } from '../../tag-suggestions/suggestions-store';
import { chooseTracks, type TrackChoice } from './track-filters';

/**
 * The ids of the tracks that a choice leaves; none when it leaves all. A track that is changed stays in view until the
 * next load or choice, even when it no longer belongs there: the user is still at work on it.
 */
export function useChosenIds(
  tracks: SerializedTrack[] | undefined,
  loadedAt: number,
  choice: TrackChoice,
  suggestionFilter: SuggestionFilter,
): ReadonlySet<number> | undefined {
  const hasSuggestions = useMetadataSuggestionsStore((state) => state.areSuggestionsLoaded);
  // biome-ignore lint/correctness/useExhaustiveDependencies: chosen anew when the list is loaded, not when a row changes
  return useMemo(() => {
    const chosen = tracks && chooseBySuggestions(chooseTracks(tracks, choice), suggestionFilter);
    return chosen === tracks ? undefined : new Set(chosen?.map(({ id }) => id));
  }, [loadedAt, choice, suggestionFilter, hasSuggestions]);
}

function chooseBySuggestions(tracks: SerializedTrack[], filter: SuggestionFilter): SerializedTrack[] {
  if (filter === 'none') return tracks;
  const { suggestions } = useMetadataSuggestionsStore.getState();
  return tracks.filter(({ id }) => {
    const fields = suggestions.get(id)?.fields;
    return filter === 'all' ? fields : fields?.[filter];
  });
}
