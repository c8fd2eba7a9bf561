import { type InfiniteData, useInfiniteQuery } from '@tanstack/react-query';
import { changesKey, useLastingChanges } from '../playlists/lasting/lasting-changes';
import { type CloudPage, FIRST_PLACE, itemsOf, nextPlace } from '../services/cloud-pages';
import { queryClient } from '../services/query-client';
import {
  deleteGeneratedPlaylist,
  fetchGeneratedPlaylist,
  listGeneratedPlaylists,
  SETS_PER_PAGE,
} from './ai-agents-api';
import { useAIAgentsStore } from './ai-agents-store';
import type { GeneratedPlaylist } from './discovery-records';

const SETS = ['ai-agents', 'list'];

/** The sets that the service keeps for the user, page by page. */
export function useStoredSets() {
  return useInfiniteQuery({
    queryKey: SETS,
    queryFn: async ({ pageParam: { offset }, signal }) => ({
      items: (await listGeneratedPlaylists(offset, SETS_PER_PAGE, signal)).playlists,
    }),
    initialPageParam: FIRST_PLACE,
    getNextPageParam: (_last, pages: CloudPage<GeneratedPlaylist>[]) => nextPlace(pages),
    select: ({ pages }) => itemsOf(pages),
    retry: 2,
  });
}

export const storedSet = (id: string) => ({
  queryKey: ['ai-agents', 'detail', id],
  queryFn: ({ signal }: { signal: AbortSignal }) => fetchGeneratedPlaylist(id, signal),
  retry: 2,
});

export const refreshStoredSets = () => void queryClient.invalidateQueries({ queryKey: SETS });

/** Takes it from the list at once: reading the list anew can take a while, or fail. */
export async function deleteStoredSet(id: string): Promise<void> {
  await deleteGeneratedPlaylist(id);
  useLastingChanges.setState({ [changesKey(id)]: undefined });
  queryClient.setQueryData<InfiniteData<CloudPage<GeneratedPlaylist>>>(
    SETS,
    (list) =>
      list && { ...list, pages: list.pages.map(({ items }) => ({ items: items.filter((set) => set.id !== id) })) },
  );
  refreshStoredSets();
}

/** The next time that it is shown, it is read anew. */
export function forgetSet(id: string): void {
  const { activePlaylistId, clearAll } = useAIAgentsStore.getState();
  if (activePlaylistId === id) clearAll();
  void queryClient.resetQueries({ queryKey: storedSet(id).queryKey });
}
