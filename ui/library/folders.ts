import { useQuery } from '@tanstack/react-query';
import { useCallback, useState } from 'react';
import type { FolderInfo } from '../../common/library';
import { askMain } from '../kit/ask-main';
import { IS_MAC } from '../kit/command-key';
import { showNotice } from '../kit/notice';
import { explainFailure } from '../locales/explain-failure';
import { type Text, useText } from '../locales/use-text';
import { queryClient } from '../services/query-client';

/** The library's folders. */
export function useFolders() {
  return useQuery({ queryKey: ['folders'], queryFn: () => askMain('folder:getAll') });
}

/** Opens the system's folder chooser, which puts the chosen folders into the library. Answers those that are new. */
export function useFolderChooser() {
  const text = useText();
  const [isChoosing, setChoosing] = useState(false);

  const chooseFolders = useCallback(async (): Promise<FolderInfo[]> => {
    setChoosing(true);
    try {
      const folders = await askMain('folder:showDialog');
      const count = folders.reduce((sum, { onlineOnly = 0 }) => sum + onlineOnly, 0);
      if (count > 0) showNotice(text('reason.online-only', { count }), 'warning');
      return folders;
    } catch (error) {
      const message = explainFailure(error as Error, text);
      showNotice(text('folder.not-added', { message }), 'error');
      return [];
    } finally {
      setChoosing(false);
    }
  }, [text]);
  return { isChoosing, chooseFolders };
}

/** The folder leaves the list at once, and comes back when the library keeps it. */
export async function removeFolder(id: number): Promise<void> {
  queryClient.setQueryData<FolderInfo[]>(['folders'], (all) => all?.filter((folder) => folder.id !== id));
  await askMain('folder:remove', id).catch((error) => console.error('Error removing folder:', error));
}

/** Why a folder that is there cannot be read, and what the user can do. */
export function tellUnreadable({ path }: Pick<FolderInfo, 'path'>, text: Text): string {
  return IS_MAC ? text('reason.folder-forbidden', { path }) : text('folder.unreadable');
}
