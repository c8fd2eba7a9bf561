import { keepPreviousData, useMutation, useQuery, useQueryClient } from '@tanstack/react-query';
import type { DeletedFilesQuery, RestoreDeletedRequest } from '../../../common/library';
import { askMain } from '../../kit/ask-main';
import { useLibraryScanStore } from '../library-scan-store';

/** Every cached answer about deleted files stands under this key, and is fetched again after a change. */
export const DELETED_FILES_KEY = 'deleted-files';

/** One page of the list. The page before stays on show until the next has come. */
export function useDeletedFiles(query: DeletedFilesQuery) {
  return useQuery({
    queryKey: [DELETED_FILES_KEY, query],
    queryFn: () => askMain('deleted-files:get-all', query),
    placeholderData: keepPreviousData,
    staleTime: 30_000,
    refetchOnWindowFocus: true,
  });
}

export function useRestoreDeletedFiles() {
  const client = useQueryClient();
  return useMutation({
    mutationFn: (request: RestoreDeletedRequest) => askMain('track:restore-deleted', request),
    onSuccess: () => {
      void client.invalidateQueries({ queryKey: [DELETED_FILES_KEY] });
      void client.invalidateQueries({ queryKey: ['analytics'] });
    },
  });
}

export function useDeletedFilesCount() {
  return useQuery({
    queryKey: [DELETED_FILES_KEY, 'count'],
    queryFn: async () => (await askMain('deleted-files:get-all', { page: 1, limit: 1 })).total,
    staleTime: 10_000,
    refetchOnWindowFocus: true,
    refetchInterval: 30_000,
  });
}

/** What the Deleted folder takes up, known once the main process answers this user. */
export function useDeletedFilesSize() {
  const isRendererReady = useLibraryScanStore((state) => state.isRendererReady);
  return useQuery({
    queryKey: [DELETED_FILES_KEY, 'size'],
    queryFn: () => askMain('deleted-files:calculate-size'),
    enabled: isRendererReady,
    staleTime: 300_000,
    refetchOnWindowFocus: false,
  });
}
