import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import type { SerializedTrack } from '../../../common/library';
import { browserStorage } from '../../config/browser-storage';
import { useDjPreferencesStore } from '../../dj/dj-preferences-store';
import { askMain } from '../../kit/ask-main';
import { useTableStore } from '../../kit/table/table-store';
import { TABLE_ID } from './table-id';

/** So many tracks fill the window; they are there long before the whole of a big library. */
const FIRST_TRACKS = 200;
const SEEN_TRACKS = 60;

/** The top of the table as the user last saw it. Of a sorted one it is shown again until the whole library has come. */
const useSeenTracks = create(
  persist((): { tracks: SerializedTrack[] } => ({ tracks: [] }), {
    name: 'my-music-first-tracks',
    storage: browserStorage(),
  }),
);

export const rememberFirstTracks = (shown: SerializedTrack[]) =>
  useSeenTracks.setState({ tracks: shown.slice(0, SEEN_TRACKS) });

/** The library's tracks, with the cue points and loops that they have in the chosen DJ program. */
export function useTracks() {
  const djAppSlug = useDjPreferencesStore(({ selectedDjApp }) => selectedDjApp);
  const isSorted = useTableStore(({ tables }) => Boolean(tables[TABLE_ID]?.sorting.length));

  const first = useQuery({
    queryKey: ['tracks', 'first', djAppSlug],
    queryFn: () =>
      isSorted ? useSeenTracks.getState().tracks : askMain('track:getAll', { djAppSlug, limit: FIRST_TRACKS }),
    staleTime: Number.POSITIVE_INFINITY,
  });
  const all = useQuery({
    queryKey: ['tracks', 'all', djAppSlug],
    queryFn: () => askMain('track:getAll', { djAppSlug }),
    placeholderData: keepPreviousData,
    // Who comes back to the screen finds the list as it was left: loading it again would cost all processes hundreds of
    // megabytes. What changes the library tells so.
    staleTime: Number.POSITIVE_INFINITY,
    // Comparing a hundred thousand tracks with those from before takes longer than showing them.
    structuralSharing: false,
  });

  const isWhole = all.data !== undefined;
  const { data: tracks, dataUpdatedAt: loadedAt } = isWhole ? all : first;
  return {
    // Only the whole list can tell that there are none.
    tracks: isWhole || tracks?.length ? tracks : undefined,
    loadedAt,
    isWhole,
    error: all.error,
    reload: all.refetch,
  };
}
