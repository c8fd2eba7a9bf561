import { keepPreviousData, useQuery, useQueryClient } from '@tanstack/react-query';
import { useCallback, useEffect, useMemo } from 'react';
import type { FolderInfo } from '../../../common/library';
import { askMain } from '../../kit/ask-main';
import { onMainEvent } from '../../kit/main-events';
import { useLibraryScanStore } from '../library-scan-store';

const FOLDERS_KEY = ['folders'];

export interface FolderRow extends FolderInfo {
  /** Missing while the tracks are being counted. */
  trackCount?: number;
  lastUpdated?: string | null;
}

/** The library's folders with their figures, as they are now: scans, drives and changes bring a new list. */
export function useFolders() {
  const client = useQueryClient();
  const isScanning = useLibraryScanStore(({ libraryScanProgress }) => libraryScanProgress.scanning);
  const { data: folders, error } = useQuery({ queryKey: FOLDERS_KEY, queryFn: () => askMain('folder:getAll') });
  const ids = folders?.map(({ id }) => id) ?? [];
  const { data: counts } = useQuery({
    queryKey: [...FOLDERS_KEY, 'counts', ids],
    queryFn: () => askMain('track:getCountByFoldersBulk', ids),
    enabled: ids.length > 0,
    placeholderData: keepPreviousData,
  });

  const reload = useCallback(() => client.invalidateQueries({ queryKey: FOLDERS_KEY }), [client]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list is another one when a scan begins and when it ends
  useEffect(() => void reload(), [reload, isScanning]);
  useEffect(() => onMainEvent('volume:status-changed', () => void reload()), [reload]);

  const rows = useMemo(() => {
    const countOf = new Map(counts?.map((count) => [count.folderId, count]));
    return folders?.map((folder): FolderRow => {
      const { count: trackCount, lastUpdated } = countOf.get(folder.id) ?? {};
      return { ...folder, trackCount, lastUpdated };
    });
  }, [folders, counts]);

  /** The row goes at once; the main process may still bring it back. */
  const remove = useCallback(
    async (id: number) => {
      client.setQueryData<FolderInfo[]>(FOLDERS_KEY, (all) => all?.filter((folder) => folder.id !== id));
      const isRemoved = await askMain('folder:remove', id).catch(() => false);
      if (!isRemoved) await reload();
      void client.invalidateQueries({ queryKey: ['analytics'] });
      return isRemoved;
    },
    [client, reload],
  );

  return { rows, error, isScanning, reload, remove };
}
