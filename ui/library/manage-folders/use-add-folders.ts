import { useCallback, useState } from 'react';
import { askMain } from '../../kit/ask-main';
import { analytics } from '../../services/analytics';
import { useStartupStore } from '../../startup/startup-store';

/** Lets the user choose folders for the library, and has the new ones scanned. */
export function useAddFolders(isFirst: boolean, onAdded: () => Promise<void>) {
  const [isAdding, setAdding] = useState(false);

  const addFolders = useCallback(async () => {
    setAdding(true);
    analytics.logFolderDialogOpened();
    const folders = await askMain('folder:showDialog').catch((error) => {
      console.error('Error adding folder:', error);
      return [];
    });
    if (folders.length > 0) {
      analytics.logFolderDialogResult('completed', folders.length);
      if (isFirst) analytics.logOnboardingStep('first_folder_added');
      for (const { path } of folders) analytics.logFolderAdd(path);
      await onAdded();
      void useStartupStore.getState().scanNewFolders();
    } else {
      analytics.logFolderDialogResult('abandoned');
    }
    setAdding(false);
  }, [isFirst, onAdded]);

  return { isAdding, addFolders };
}
