/*
 * Shows the suggested values of one field for many tracks and writes those that are checked. One
 * reducer holds the rows, their check marks and the rows as the table shows them; tools and table
 * change it through steps, and counts, alerts and buttons are worked out from it. Applying hands
 * the values to the bulk store and sends the results back as a step, so that the tried rows get
 * their outcome. The panel closes itself when all succeeded, and otherwise stays open with the
 * failed rows on top.
 */
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import Typography from '@mui/material/Typography';
import { useMemo, useReducer, useState } from 'react';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { isApplied } from '../applied-tags';
import { useAutoApplySettingsStore } from '../auto-apply-settings';
import { useBulkApplyProgressStore } from './bulk-apply-progress-store';
import { type BulkRow, beginReview, isTried, passesFilter, type RowFilter, reviewStep, toApply } from './bulk-review';
import { BulkTable, showFailedFirst } from './bulk-table';
import { BulkTools } from './bulk-tools';
import type { ReviewedField } from './tag-suggestion-bulk-dialog';

interface BulkReviewPanelProps extends ReviewedField {
  /**
   * isDone picks the analytics event that the dialog logs. The dialog ignores the call while a run
   * is on.
   */
  onClose: (isDone: boolean) => void;
}

export function BulkReviewPanel({ field, tracks, onClose }: BulkReviewPanelProps) {
  const text = useText();
  // beginReview runs only for the first render, so a later change of tracks or field would not
  // rebuild the rows.
  const [review, step] = useReducer(reviewStep, undefined, () => beginReview(tracks, field));
  const [filter, setFilter] = useState<RowFilter>('all');
  const [searchQuery, setSearchQuery] = useState('');
  const [error, setError] = useState<Error>();
  const { isRunning, applyBulk } = useBulkApplyProgressStore();
  const isAutoApplied = useAutoApplySettingsStore(({ autoApplyFields }) => autoApplyFields.includes(field));

  const { checked, shown } = review;
  // Dismissed rows leave the table but stay in review.rows, so offlineCount does not rise with
  // them.
  const rows = useMemo(() => review.rows.filter((row) => !row.isDismissed), [review.rows]);
  // The table works out its search and its order anew for each list that it is given.
  const filteredBy = filter === 'unchecked' ? checked : undefined;
  const filtered = useMemo(
    () => rows.filter((row) => passesFilter(row, filter, filteredBy)),
    [rows, filter, filteredBy],
  );
  // Covers only rows that the table shows, while onAutoApply takes the checked ones from all rows:
  // with 5 checked and a search that leaves 2, the button applies 2 and the switch 5.
  const chosen = toApply(shown, checked);
  const count = (outcome: BulkRow['outcome']) => rows.filter((row) => row.outcome === outcome).length;
  const [appliedCount, failedCount, offlineCount] = [
    count('applied'),
    count('failed'),
    tracks.length - review.rows.length,
  ];
  const hasOutcomes = appliedCount + failedCount > 0;
  // A failed row counts as tried too, so this can be true while some tracks could still be applied
  // again.
  const isDone = isTried(rows, checked);

  // appliedCount comes from the render in which the run began, and toApply leaves applied rows
  // out, so the sum in the notice counts nothing twice: 3 applied before and 2 now give 5.
  async function apply(tried: BulkRow[]) {
    if (tried.length === 0) return;
    analytics.logBulkApplyConfirmed();
    setError(undefined);
    try {
      const values = tried.map(({ track, value }) => ({ trackId: track.id, value }));
      // reviewStep matches results to tried by position, so both must keep the same order.
      const results = await applyBulk(field, values);
      step({ type: 'applied', tried, results });
      if (!results.every(isApplied)) return showFailedFirst();
      // It closes before anybody could read it there.
      showNotice(text('bulk-apply.done', { count: appliedCount + results.length }), 'success');
      // isDone still dates from before the run here, hence the fixed true. The dialog closes only
      // if the store no longer reports a run.
      onClose(true);
    } catch (error) {
      setError(error as Error);
    }
  }

  return (
    <>
      <DialogTitle>{text('bulk-apply.title', { field, count: shown.length })}</DialogTitle>
      <DialogContent sx={{ display: 'flex', flexDirection: 'column', gap: 1, overflow: 'hidden' }}>
        <BulkTools
          field={field}
          review={review}
          step={step}
          isRunning={isRunning}
          filter={filter}
          onFilterChange={setFilter}
          searchQuery={searchQuery}
          onSearchChange={setSearchQuery}
          checkedCount={toApply(rows, checked).length}
          onAutoApply={() => void apply(toApply(rows, checked))}
        />
        {error && <Alert severity="error">{explainFailure(error, text) || text('bulk-apply.failed')}</Alert>}
        {offlineCount > 0 && <Alert severity="info">{text('bulk-apply.offline', { count: offlineCount })}</Alert>}
        {isAutoApplied && !isDone && !isRunning && <Alert severity="info">{text('auto-apply.on', { field })}</Alert>}
        {!isRunning && hasOutcomes && (
          <Alert severity={failedCount > 0 ? 'warning' : 'success'}>
            {text('bulk-apply.done', { count: appliedCount })}{' '}
            {failedCount > 0 && text('bulk-apply.done.failed', { count: failedCount })}
          </Alert>
        )}
        <BulkTable
          field={field}
          rows={filtered}
          checked={checked}
          step={step}
          searchQuery={searchQuery}
          isRunning={isRunning}
          hasOutcomes={hasOutcomes}
        />
      </DialogContent>
      <DialogActions>
        {isRunning && <Progress />}
        <Button size="small" color="secondary" disabled={isRunning} onClick={() => onClose(isDone)}>
          {text(isDone ? 'close' : 'cancel')}
        </Button>
        {chosen.length > 0 && (
          <Button
            size="small"
            variant="contained"
            disabled={isRunning}
            onClick={() => void apply(chosen)}
            sx={{ textTransform: 'none' }}
          >
            {text('bulk-apply.apply', { count: chosen.length })}
          </Button>
        )}
      </DialogActions>
    </>
  );
}

/**
 * Reads failedCount from the store, because the rows get their outcomes only after the run has
 * ended.
 */
function Progress() {
  const text = useText();
  const { completed, total, failedCount } = useBulkApplyProgressStore();
  return (
    <>
      <CircularProgress size={16} />
      <Typography variant="body2" sx={{ flexGrow: 1, fontVariantNumeric: 'tabular-nums' }}>
        {text('bulk-apply.progress', { completed, total })}{' '}
        {failedCount > 0 && text('bulk-apply.progress.failed', { count: failedCount })}
      </Typography>
    </>
  );
}
