import { useMemo } from 'react';
import type { SerializedTrack } from '../../../common/library';
import { chooseTracks, type TrackChoice } from './track-filters';

/**
 * What a choice leaves of the tracks. One that is changed stays in view until the next load or choice, even when it no
 * longer belongs there: the user is still at work on it.
 */
export function useChosenTracks(tracks: SerializedTrack[] | undefined, loadedAt: number, choice: TrackChoice) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: chosen anew when the list is loaded, not when a row changes
  const chosenIds = useMemo(() => {
    const chosen = tracks && chooseTracks(tracks, choice);
    return chosen === tracks ? undefined : new Set(chosen?.map(({ id }) => id));
  }, [loadedAt, choice]);

  return useMemo(() => (chosenIds ? tracks?.filter(({ id }) => chosenIds.has(id)) : tracks), [tracks, chosenIds]);
}
