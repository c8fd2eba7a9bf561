/*
 * Runs the folder chooser, logs how it ended and hands the ids of the chosen folders on. The
 * outcome is settled before anything else is logged, so a cancelled choice leaves no trace of
 * added folders.
 */
import { useCallback } from 'react';
import { analytics } from '../../services/analytics';
import { useFolderChooser } from '../folders';
import { foldersAdded } from '../folders-added';

/** Lets the user choose folders for the library, and has the new ones scanned. */
export function useAddFolders(isFirst: boolean) {
  const { isChoosing, chooseFolders } = useFolderChooser();

  const addFolders = useCallback(async () => {
    analytics.logFolderDialogOpened();
    const folders = await chooseFolders();
    // An empty list counts as giving up: no onboarding step, no scan.
    if (folders.length === 0) {
      analytics.logFolderDialogResult('abandoned');
      return;
    }
    analytics.logFolderDialogResult('completed', folders.length);
    if (isFirst) analytics.logOnboardingStep('first_folder_added');
    for (const { path } of folders) analytics.logFolderAdd(path);
    foldersAdded(folders.map(({ id }) => id));
  }, [isFirst, chooseFolders]);

  return { isAdding: isChoosing, addFolders };
}
