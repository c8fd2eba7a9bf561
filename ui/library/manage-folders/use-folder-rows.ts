import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { FolderInfo } from '../../../common/library';
import { askMain } from '../../kit/ask-main';
import { useFolders } from '../folders';

export interface FolderRow extends FolderInfo {
  /** Missing while the tracks are being counted. */
  trackCount?: number;
  lastUpdated?: string | null;
}

/** The library's folders with their figures. */
export function useFolderRows() {
  const { data: folders, error, refetch } = useFolders();
  const ids = folders?.map(({ id }) => id) ?? [];
  const { data: counts } = useQuery({
    queryKey: ['folders', 'counts', ids],
    queryFn: () => askMain('track:getCountByFoldersBulk', ids),
    enabled: ids.length > 0,
    placeholderData: keepPreviousData,
  });

  const rows = useMemo(() => {
    const countOf = new Map(counts?.map((count) => [count.folderId, count]));
    return folders?.map((folder): FolderRow => {
      const { count: trackCount, lastUpdated } = countOf.get(folder.id) ?? {};
      return { ...folder, trackCount, lastUpdated };
    });
  }, [folders, counts]);
  return { rows, error, reload: refetch };
}
