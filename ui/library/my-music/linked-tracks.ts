import { useEffect } from 'react';
import { useSearchParams } from 'react-router';
import type { SerializedTrack } from '../../../common/library';
import { fileNameFromPath } from '../../kit/values/file-path';
import type { SuggestionFilter } from '../../tag-suggestions/review/tag-suggestion-review-bar';
import { EVERYTHING, isValueFilter, type TrackChoice } from './track-filters';

interface Linked {
  search: string;
  choice: TrackChoice;
  suggestionFilter: SuggestionFilter;
}

const ALL_TRACKS: Linked = { search: '', choice: EVERYTHING, suggestionFilter: 'none' };

/**
 * What an address asks for: one track, a key, or a filter with its value or its file type. It takes the place of all that
 * was searched and filtered before, which could hide the very tracks that it leads to.
 */
export function readLink(parameters: URLSearchParams, tracks: readonly SerializedTrack[]): Linked | undefined {
  const trackId = parameters.get('trackId');
  const linked = trackId === null ? undefined : tracks.find(({ id }) => id === Number(trackId));
  if (linked) return { ...ALL_TRACKS, search: linked.tags?.title || fileNameFromPath(linked.filePath) };

  const filtered = (choice: Partial<TrackChoice>) => ({ ...ALL_TRACKS, choice: { ...EVERYTHING, ...choice } });
  const key = parameters.get('key');
  if (key) return filtered({ filter: 'byKey', value: key });

  const filter = parameters.get('filter');
  const value = parameters.get('value');
  const format = parameters.get('format');
  if (!filter) return undefined;
  if (filter === 'suggestions') return { ...ALL_TRACKS, suggestionFilter: 'all' };
  if (filter === 'fileFormat' && format) return filtered({ fileTypes: [format.toLowerCase()] });
  return filtered({ filter, value: isValueFilter(filter) ? value : null });
}

/** Follows the link by which the screen was opened, once there are tracks, and clears it from the address. */
export function useLinkedTracks(
  tracks: SerializedTrack[] | undefined,
  choose: (choice: TrackChoice) => void,
  search: (query: string) => void,
  filterBySuggestions: (filter: SuggestionFilter) => void,
): void {
  const [parameters, setParameters] = useSearchParams();
  useEffect(() => {
    if (!tracks?.length || parameters.size === 0) return;
    const link = readLink(parameters, tracks);
    setParameters({}, { replace: true });
    if (!link) return;
    search(link.search);
    choose(link.choice);
    filterBySuggestions(link.suggestionFilter);
  }, [tracks, parameters, setParameters, choose, search, filterBySuggestions]);
}
