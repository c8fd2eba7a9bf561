/*
 * Joins the folder list with a second query for track counts, matched by folder id. The folders
 * show at once and their figures follow, since the counts wait for the ids.
 */
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import type { FolderInfo } from '../../../common/library';
import { askMain } from '../../kit/ask-main';
import { queryClient } from '../../services/query-client';
import { useFolders } from '../folders';

export interface FolderRow extends FolderInfo {
  /** Missing while the tracks are being counted, null when they could not be. */
  trackCount?: number | null;
  lastUpdated?: string | null;
}

/** The library's folders with their figures. */
export function useFolderRows() {
  const { data: folders, error } = useFolders();
  const ids = folders?.map(({ id }) => id) ?? [];
  const { data: counts, error: countError } = useQuery({
    queryKey: ['folders', 'counts', ids],
    // The ids are in the query key, so another set of folders asks again, while the previous
    // counts stay in place.
    queryFn: () => askMain('track:getCountByFoldersBulk', ids),
    enabled: ids.length > 0,
    placeholderData: keepPreviousData,
  });

  const rows = useMemo(() => {
    const countOf = new Map(counts?.map((count) => [count.folderId, count]));
    return folders?.map((folder): FolderRow => {
      // The default applies where a folder has no count: null after a failed query, else
      // undefined. A count of 0 stays 0.
      const { count: trackCount = countError ? null : undefined, lastUpdated } = countOf.get(folder.id) ?? {};
      return { ...folder, trackCount, lastUpdated };
    });
  }, [folders, counts, countError]);
  return { rows, error: error ?? countError, reload: () => queryClient.invalidateQueries({ queryKey: ['folders'] }) };
}
