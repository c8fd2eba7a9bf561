import { useCallback, useState } from 'react';
import { askMain } from '../../kit/ask-main';
import { showNotice } from '../../kit/notice';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { foldersAdded } from '../folders-added';

/** Lets the user choose folders for the library, and has the new ones scanned. */
export function useAddFolders(isFirst: boolean) {
  const text = useText();
  const [isAdding, setAdding] = useState(false);

  const addFolders = useCallback(async () => {
    setAdding(true);
    analytics.logFolderDialogOpened();
    const folders = await askMain('folder:showDialog').catch((error) => {
      showNotice(text('folder.not-added', { message: error.message }), 'error');
      return [];
    });
    if (folders.length > 0) {
      analytics.logFolderDialogResult('completed', folders.length);
      if (isFirst) analytics.logOnboardingStep('first_folder_added');
      for (const { path } of folders) analytics.logFolderAdd(path);
      foldersAdded();
    } else {
      analytics.logFolderDialogResult('abandoned');
    }
    setAdding(false);
  }, [isFirst, text]);

  return { isAdding, addFolders };
}
