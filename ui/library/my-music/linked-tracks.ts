import { useEffect } from 'react';
import { useSearchParams } from 'react-router';
import type { SerializedTrack } from '../../../common/library';
import { fileNameFromPath } from '../../kit/values/file-path';
import { ALL_TRACKS, type ShownTracks, useShownTracks } from './shown-tracks';
import { EVERYTHING, isValueFilter, type TrackChoice } from './track-filters';

/**
 * What an address asks for: one track, a key, or a filter with its value or its file type. It takes the place of all that
 * was searched and filtered before, which could hide the very tracks that it leads to.
 */
export function readLink(parameters: URLSearchParams, tracks: readonly SerializedTrack[]): ShownTracks | undefined {
  const trackId = parameters.get('trackId');
  const linked = trackId === null ? undefined : tracks.find(({ id }) => id === Number(trackId));
  if (linked) return { ...ALL_TRACKS, searchQuery: linked.tags?.title || fileNameFromPath(linked.filePath) };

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
export function useLinkedTracks(tracks: SerializedTrack[] | undefined): void {
  const [parameters, setParameters] = useSearchParams();
  useEffect(() => {
    if (!tracks?.length || parameters.size === 0) return;
    const link = readLink(parameters, tracks);
    setParameters({}, { replace: true });
    if (link) useShownTracks.setState(link);
  }, [tracks, parameters, setParameters]);
}
