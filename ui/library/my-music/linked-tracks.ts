import { useEffect } from 'react';
import { useSearchParams } from 'react-router';
import type { SerializedTrack } from '../../../common/library';
import type { SuggestionFilter } from '../../tag-suggestions/review/tag-suggestion-review-bar';
import { EVERYTHING, isValueFilter, type TrackChoice } from './track-filters';

interface Linked {
  search?: string;
  choice?: TrackChoice;
  suggestionFilter?: SuggestionFilter;
}

/** What an address asks for: one track, a key, or a filter with its value or its file type. */
export function readLink(parameters: URLSearchParams, tracks: readonly SerializedTrack[]): Linked {
  const trackId = parameters.get('trackId');
  const linked = trackId === null ? undefined : tracks.find(({ id }) => id === Number(trackId));
  if (linked) return { search: linked.tags?.title ?? '' };

  const key = parameters.get('key');
  if (key) return { choice: { ...EVERYTHING, filter: 'byKey', value: key } };

  const filter = parameters.get('filter');
  const value = parameters.get('value');
  const format = parameters.get('format');
  if (!filter) return {};
  if (filter === 'suggestions') return { suggestionFilter: 'all' };
  if (filter === 'fileFormat' && format) return { choice: { ...EVERYTHING, fileTypes: [format.toLowerCase()] } };
  return { choice: { ...EVERYTHING, filter, value: isValueFilter(filter) ? value : null } };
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
    if (link.search !== undefined) search(link.search);
    if (link.choice) choose(link.choice);
    if (link.suggestionFilter) filterBySuggestions(link.suggestionFilter);
  }, [tracks, parameters, setParameters, choose, search, filterBySuggestions]);
}
