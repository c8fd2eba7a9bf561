/*
 * Shows one bulk job from search to download. Mounting starts the search, which writes its finds
 * and proposals into the store; the dialog reads counts and picks from there, while the rows let
 * the user change them. Starting the download freezes the choices and creates `run`, whose
 * `result` arrives at the end. So no `run` means searching or choosing, a `run` without result
 * means downloading, and one with a result means finished. Closing unmounts the search hook, which
 * aborts what is left of the search.
 */
import Button from '@mui/material/Button';
import Dialog from '@mui/material/Dialog';
import DialogActions from '@mui/material/DialogActions';
import DialogContent from '@mui/material/DialogContent';
import DialogTitle from '@mui/material/DialogTitle';
import LinearProgress from '@mui/material/LinearProgress';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useEffect, useRef, useState } from 'react';
import type { WishlistItem } from '../../../common/wishlist';
import { useDjPoolStore } from '../../dj-pools/store/dj-pool-store';
import { showNotice } from '../../kit/notice';
import { useText } from '../../locales/use-text';
import { type BulkDownloadResult, picksToDownload, runBulkDownload } from './bulk-download';
import { BulkDownloadItemRow } from './bulk-item-row';
import { runBulkSearch } from './bulk-search';

interface BulkDownloadDialogProps {
  items: WishlistItem[];
  onClose: () => void;
}

/** Finds many wishes in the pools, lets the user look over what it proposes, and downloads it. */
export function BulkDownloadDialog({ items, onClose }: BulkDownloadDialogProps) {
  const text = useText();
  const { searchedCount, downloadedCount, perTrack } = useDjPoolStore((store) => store.wishlistBulkJob);
  useSearch(items);
  const { run, start, stop, isStopping } = useDownloads(items);

  const isSearching = !run && searchedCount < items.length;
  // While this holds the dialog cannot be closed, only stopped, because the close handler checks
  // it and the close button gives way to the stop button.
  const isDownloading = run !== undefined && !run.result;
  // Uses the same test as `picksToDownload`, so the number on the button matches what a click will
  // take. Both must change together.
  const pickedCount = items.filter(({ id }) => perTrack[id]?.pick && perTrack[id].downloadStatus !== 'done').length;
  // Once a run exists the bar starts over and measures downloads against the number picked at the
  // start, no longer searches against wishes.
  const [done, total] = run ? [downloadedCount, run.picked] : [searchedCount, items.length];
  // An empty list would divide by zero, so it stays at 0. With 3 of 8 done it is 37.5, shown as
  // 38.
  const percent = total > 0 ? Math.round((done / total) * 100) : 0;
  const status = () => {
    if (run?.result) return text('bulk.done', { done: run.result.done, picked: run.result.picked });
    if (run) return text('bulk.downloading', { done, picked: run.picked });
    return isSearching
      ? text('bulk.searching', { done, total })
      : text('bulk.ready', { picked: pickedCount, total: items.length });
  };

  return (
    <Dialog
      open
      fullWidth
      maxWidth="lg"
      onClose={() => !isDownloading && onClose()}
      slotProps={{ paper: { sx: { minHeight: 'min(600px, 90vh)', maxHeight: '90vh' } } }}
    >
      <DialogTitle>{text('bulk.title', { count: items.length })}</DialogTitle>
      <Stack spacing={0.5} sx={{ paddingInline: 3, paddingBottom: 2 }}>
        <Stack direction="row" spacing={1.5} sx={{ alignItems: 'center' }}>
          <LinearProgress variant="determinate" value={percent} aria-label={status()} sx={{ flexGrow: 1 }} />
          <Typography variant="caption" sx={{ minWidth: 36, textAlign: 'end' }}>
            {text('bulk.percent', { percent })}
          </Typography>
        </Stack>
        <Typography variant="body2" role="status">
          {status()}
        </Typography>
      </Stack>
      <DialogContent dividers sx={{ padding: 0 }}>
        {items.length === 0 && <Typography sx={{ padding: 3 }}>{text('bulk.none')}</Typography>}
        {items.map((item) => (
          <BulkDownloadItemRow key={item.id} item={item} isFixed={run !== undefined} />
        ))}
      </DialogContent>
      <DialogActions>
        {isDownloading ? (
          <Button size="small" color="secondary" loading={isStopping} loadingPosition="start" onClick={stop}>
            {text('bulk.stop')}
          </Button>
        ) : (
          <Button size="small" color="secondary" onClick={onClose}>
            {text(run ? 'close' : 'cancel')}
          </Button>
        )}
        {!run?.result && (
          <Button
            size="small"
            variant="contained"
            disabled={pickedCount === 0 || isSearching}
            loading={isDownloading}
            loadingPosition="start"
            onClick={() => void start()}
          >
            {text('bulk.download', { count: run?.picked ?? pickedCount })}
          </Button>
        )}
      </DialogActions>
    </Dialog>
  );
}

/** Begins with the dialog and ends with it. */
function useSearch(items: WishlistItem[]): void {
  // Holds the items of the first render, so a new array from the parent does not start the search
  // again.
  const first = useRef(items);
  useEffect(() => {
    const search = new AbortController();
    // Nobody awaits the search, so a failure has to be caught here or it would be an unhandled
    // rejection.
    runBulkSearch(first.current, search.signal).catch((error) => console.error('The bulk search failed:', error));
    return () => {
      search.abort();
      // Read afresh at cleanup, since the status has moved on since the effect ran. Only a job
      // still searching becomes cancelled; one that waits for a choice or is done keeps its
      // status.
      const { wishlistBulkJob, setBulkStatus } = useDjPoolStore.getState();
      if (wishlistBulkJob.status === 'searching') setBulkStatus('cancelled');
    };
  }, []);
}

interface DownloadRun {
  /**
   * Fixed at the start. A count taken from the store would shrink with each song that is done.
   */
  picked: number;
  /** There once it is over. */
  result?: BulkDownloadResult;
}

/**
 * Allows one run for the life of the dialog: `run` is never cleared, and `start` does nothing once
 * it is there.
 */
function useDownloads(items: WishlistItem[]) {
  const text = useText();
  const [run, setRun] = useState<DownloadRun>();
  const [isStopping, setIsStopping] = useState(false);
  // An aborted controller cannot be used again, which is enough here because there is only one
  // run.
  const stopper = useRef(new AbortController());

  const start = async () => {
    const picks = picksToDownload(items);
    if (picks.length === 0 || run) return;
    setRun({ picked: picks.length });
    // Does not reject over a song that fails: those come back as a number in the result, which
    // picks the words and the colour of the notice.
    const result = await runBulkDownload(picks, stopper.current.signal);
    setRun({ picked: picks.length, result });
    const { done, picked, failed } = result;
    const words =
      failed > 0 ? text('bulk.some-failed', { done, picked, failed }) : text('bulk.downloaded', { done, picked });
    showNotice(words, failed > 0 ? 'warning' : 'success');
  };
  const stop = () => {
    // Stays set until the run ends, as songs already under way are finished first and the button
    // shows the wait.
    setIsStopping(true);
    stopper.current.abort();
  };
  return { run, start, stop, isStopping };
}
