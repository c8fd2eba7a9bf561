import { keepPreviousData, useMutation, useQuery } from '@tanstack/react-query';
import type { DeletedFilesQuery, RestoreDeletedRequest } from '../../../common/library';
import { askMain } from '../../kit/ask-main';
import { useLibraryScanStore } from '../library-scan-store';

/** One page of the list. The page before stays on show until the next has come. */
export function useDeletedFiles(query: DeletedFilesQuery) {
  const { page, limit, search, sortBy, sortOrder, source } = query;
  return useQuery({
    queryKey: ['deleted-files', page, limit, search, sortBy, sortOrder, source],
    queryFn: () => askMain('deleted-files:get-all', query),
    placeholderData: keepPreviousData,
    staleTime: 30_000,
    refetchOnWindowFocus: true,
  });
}

export function useRestoreDeletedFiles() {
  return useMutation({ mutationFn: (request: RestoreDeletedRequest) => askMain('track:restore-deleted', request) });
}

export function useDeletedFilesCount() {
  return useQuery({
    queryKey: ['deleted-files', 'count'],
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
    queryKey: ['deleted-files', 'size'],
    queryFn: () => askMain('deleted-files:calculate-size'),
    enabled: isRendererReady,
    staleTime: 300_000,
    refetchOnWindowFocus: false,
  });
}
