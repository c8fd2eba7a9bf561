import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useDjPreferencesStore } from '../../dj/dj-preferences-store';
import { askMain } from '../../kit/ask-main';
import { useTableStore } from '../../kit/table/table-store';
import { TABLE_ID } from './table-id';

/** So many tracks fill the window; they are there long before the whole of a big library. */
const FIRST_TRACKS = 200;

/** The library's tracks, with the cue points and loops that they have in the chosen DJ program. */
export function useTracks() {
  const djAppSlug = useDjPreferencesStore(({ selectedDjApp }) => selectedDjApp);
  const isSorted = useTableStore(({ tables }) => Boolean(tables[TABLE_ID]?.sorting.length));

  const first = useQuery({
    queryKey: ['tracks', 'first', djAppSlug],
    queryFn: () => askMain('track:getAll', { djAppSlug, limit: FIRST_TRACKS }),
    // In another order than that of the library, its first tracks are not the first to be seen.
    enabled: !isSorted,
    staleTime: Number.POSITIVE_INFINITY,
  });
  const all = useQuery({
    queryKey: ['tracks', 'all', djAppSlug],
    queryFn: () => askMain('track:getAll', { djAppSlug }),
    placeholderData: keepPreviousData,
    refetchOnWindowFocus: false,
    // Comparing a hundred thousand tracks with those from before takes longer than showing them.
    structuralSharing: false,
  });

  const { data: tracks, dataUpdatedAt: loadedAt } = all.data ? all : first;
  return { tracks, loadedAt, isWhole: all.data !== undefined, error: all.error, reload: all.refetch };
}
