/*
 * Shows one page of the deleted files and restores them singly or all listed at once. The list
 * address holds page, sorting and source; together with the search text it forms the query of
 * useDeletedFiles, and the filters and the page switch change the address rather than the data.
 * Each restore runs through useRestore, which may hand back a question that is shown as a conflict
 * dialog.
 */
import RestoreRounded from '@mui/icons-material/RestoreRounded';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import { useCallback, useEffect, useState } from 'react';
import { ReadFailure } from '../../kit/answers/read-failure';
import { ConfirmDialog } from '../../kit/dialogs/confirm-dialog';
import { PageHeader } from '../../kit/page/page-header';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { DeletedTracksTable } from './deleted-tracks-table';
import { ListFilters } from './list-filters';
import { PageSwitch } from './page-switch';
import { RestoreConflictDialog } from './restore-conflict-dialog';
import { useDeletedFiles } from './use-deleted-files';
import { useListAddress } from './use-list-address';
import { useRestore } from './use-restore';

/** The files that were deleted and can still come back. */
export default function DeletedTracksPage() {
  const text = useText();
  const { address, search, setSearch, change, clear } = useListAddress();
  const { page, pageSize: limit, sortBy, sortOrder, source } = address;
  const { data, error, refetch } = useDeletedFiles({ page, limit, search, sortBy, sortOrder, source });
  const { isRestoring, restore, question } = useRestore();
  const [isAsking, setAsking] = useState(false);
  // Holds the ids of the loaded page only: with 45 files and 20 to a page, the button restores 20
  // at most. It is empty while nothing is loaded, which disables the button.
  const listed = data?.items.map(({ id }) => id) ?? [];
  // The last file of the last page has come back.
  useEffect(() => {
    // With 40 files left at 20 to a page, an empty page 3 leads to page 2. The check on total
    // keeps an empty list from asking for page 0.
    if (data?.items.length === 0 && data.total > 0) change({ page: Math.ceil(data.total / data.limit) });
  }, [data, change]);
  // Stays the same function as long as restore does, so that the table's memoised columns are not
  // rebuilt at each render.
  const restoreOne = useCallback((id: number) => void restore([id]), [restore]);

  return (
    <>
      <PageHeader description={text('deleted-tracks.description')}>
        <Button
          variant="contained"
          loading={isRestoring}
          loadingPosition="start"
          startIcon={<RestoreRounded />}
          disabled={listed.length === 0}
          onClick={() => setAsking(true)}
        >
          {text('restore.all')}
        </Button>
      </PageHeader>
      <Stack direction="row" sx={{ alignItems: 'center', gap: 2, marginBottom: 2, flexWrap: 'wrap' }}>
        <ListFilters search={search} source={source} onSearchChange={setSearch} onChange={change} onClear={clear} />
        {data && data.total > 0 && <PageSwitch {...data} onChange={(next) => change({ page: next })} />}
      </Stack>
      {error ? (
        <ReadFailure
          message={text('deleted-tracks.failed', { message: explainFailure(error, text) })}
          onRetry={refetch}
        />
      ) : (
        <DeletedTracksTable files={data?.items} isFiltered={search.trim() !== '' || !!source} onRestore={restoreOne} />
      )}
      <ConfirmDialog
        open={isAsking}
        title={text('restore.title', { count: listed.length })}
        content={text('restore.question', { count: listed.length })}
        confirmLabel={text(listed.length === 1 ? 'restore' : 'restore.all')}
        confirmColor="primary"
        onClose={() => setAsking(false)}
        onConfirm={() => {
          // The dialog closes at once; progress then shows on the header button through
          // isRestoring.
          setAsking(false);
          void restore(listed);
        }}
        onAnalyticsOpened={() => analytics.logRestoreConfirmOpened()}
        onAnalyticsCancelled={() => analytics.logRestoreConfirmCancelled()}
        onAnalyticsConfirmed={() => analytics.logRestoreConfirmed()}
      />
      {question && <RestoreConflictDialog {...question} />}
    </>
  );
}
