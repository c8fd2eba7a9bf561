/*
 * Puts together the page on which the user adds, rescans and removes folders or resets the
 * library. The rows come from `useFolderRows`; search text, selection and the open dialogs are
 * state of this page, handed down to the tools, the table and the dialogs. Both ways to rescan,
 * for the selection and for a single row, meet in `rescan`, which waits for the scan to end and
 * passes its result to `tellUnread`.
 */
import CreateNewFolderRounded from '@mui/icons-material/CreateNewFolderRounded';
import Button, { type ButtonProps } from '@mui/material/Button';
import { useEffect, useEffectEvent, useState } from 'react';
import { useSearchParams } from 'react-router';
import { PageMessage } from '../../kit/answers/page-message';
import { ReadFailure } from '../../kit/answers/read-failure';
import { askMain } from '../../kit/ask-main';
import { showNotice } from '../../kit/notice';
import { PageHeader } from '../../kit/page/page-header';
import type { RowSelection } from '../../kit/table/row-selection';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { useMetadataSuggestionsStore } from '../../tag-suggestions/suggestions-store';
import { useLibraryScanStore } from '../library-scan-store';
import { useUnreadNotice } from '../use-unread-notice';
import { FolderTable } from './folder-table';
import { FolderTools } from './folder-tools';
import { RemoveFolderDialog } from './remove-folder-dialog';
import { ResetLibraryDialog } from './reset-library-dialog';
import { useAddFolders } from './use-add-folders';
import { type FolderRow, useFolderRows } from './use-folder-rows';

/** The folders that make up the library. */
export default function ManageFolders() {
  const text = useText();
  const { rows, error, reload } = useFolderRows();
  // The argument is true for an empty list and also while `rows` is still undefined.
  const { isAdding, addFolders } = useAddFolders(!rows?.length);
  const isScanning = useLibraryScanStore(({ libraryScanProgress }) => libraryScanProgress.scanning);
  const [searchQuery, setSearchQuery] = useState('');
  const [selection, setSelection] = useState<RowSelection>({});
  const [isResetOpen, setResetOpen] = useState(false);
  const [removed, setRemoved] = useState<FolderRow>();
  useAddOnArrival(addFolders);
  const tellUnread = useUnreadNotice();
  const rescan = (ids: number[]) => void rescanFolders(ids).then(tellUnread);

  // Starts from the rows, so an id that is still selected after its folder has gone is not sent:
  // with 3 and 7 selected and only 3 and 5 listed, the result is 3.
  const selected = rows?.filter(({ id }) => selection[id]).map(({ id }) => id) ?? [];
  const addButton = { isAdding, onClick: () => void addFolders() };

  async function resetLibrary() {
    setResetOpen(false);
    const { cancelSearch, clearAllSuggestions } = useMetadataSuggestionsStore.getState();
    // Stops the search for suggestions before the library is emptied. If the reset then fails, the
    // search stays cancelled but the suggestions found so far are kept.
    cancelSearch();
    // A rejected request counts as a refused one, and both end in the same notice.
    const isReset = await askMain('library:reset').catch(() => false);
    if (!isReset) return showNotice(text('reset.failed'), 'error');
    // The tracks of the next library get the same numbers: nothing may be left that knows them.
    cancelSearch();
    await clearAllSuggestions();
  }

  // Error and rows are checked separately, so a failure can appear above rows that are already
  // there. The message about an empty library needs a loaded list of length 0, not just an absent
  // one.
  return (
    <>
      <PageHeader description={text('manage-folders.description')}>
        <AddButton {...addButton} />
        {selected.length > 0 && (
          <Button variant="outlined" color="secondary" disabled={isScanning} onClick={() => rescan(selected)}>
            {text('folder.rescan-selected', { count: selected.length })}
          </Button>
        )}
        <Button color="error" onClick={() => setResetOpen(true)}>
          {text('reset-library')}
        </Button>
      </PageHeader>
      {error && <ReadFailure message={text('folders.failed')} error={error} onRetry={reload} />}
      {rows?.length === 0 && (
        <PageMessage explanation={text('folders.none')}>
          <AddButton {...addButton} size="large" />
        </PageMessage>
      )}
      {rows && rows.length > 0 && (
        <>
          <FolderTools folders={rows} searchQuery={searchQuery} onSearchChange={setSearchQuery} />
          <FolderTable
            folders={rows}
            searchQuery={searchQuery}
            isScanning={isScanning}
            selection={selection}
            onSelectionChange={setSelection}
            onRescan={(id) => rescan([id])}
            onRemove={setRemoved}
          />
        </>
      )}
      <RemoveFolderDialog folder={removed} onClose={() => setRemoved(undefined)} />
      <ResetLibraryDialog
        open={isResetOpen}
        onClose={() => setResetOpen(false)}
        onConfirm={() => void resetLibrary()}
      />
    </>
  );
}

/**
 * The caller's props come last and can replace the defaults, such as size or variant. While
 * folders are being added, the label changes and `loading` disables the button.
 */
function AddButton({ isAdding, ...button }: ButtonProps & { isAdding: boolean }) {
  const text = useText();
  return (
    <Button
      variant="contained"
      loading={isAdding}
      loadingPosition="start"
      startIcon={<CreateNewFolderRounded />}
      {...button}
    >
      {text(isAdding ? 'folder.adding' : 'add-folder')}
    </Button>
  );
}

/** A link of another screen may ask for new folders at once. It does so only once, however often the user comes back. */
function useAddOnArrival(addFolders: () => Promise<void>): void {
  const [parameters, setParameters] = useSearchParams();
  const isAsked = parameters.get('autoAdd') === 'true';
  // An effect event sees the latest `addFolders` without being a dependency. Otherwise a new
  // identity of that function could run the effect a second time.
  const add = useEffectEvent(() => {
    // Clears the request before the folders are added, and replaces the history entry so that
    // going back does not meet `autoAdd` again.
    setParameters({}, { replace: true });
    void addFolders();
  });
  useEffect(() => {
    if (isAsked) add();
  }, [isAsked]);
}

/** Answers at the end of the scan, whose progress the window shows meanwhile. */
async function rescanFolders(folderIds: number[]): Promise<boolean> {
  // Logged before the request, so a scan that is refused or fails is counted too.
  analytics.logFolderRescan(folderIds.length);
  try {
    // Goes to the main process directly, past the check for a running scan in the store's
    // `startLibraryScan`. The controls that lead here are disabled during a scan instead.
    return await askMain('library:scanStart', folderIds);
  } catch (error) {
    console.error('Error rescanning folders:', error);
    // The caller chains only `then`, so a failure has to arrive as false and not as a rejection.
    return false;
  }
}
