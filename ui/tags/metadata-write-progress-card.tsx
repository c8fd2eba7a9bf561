/*
 * Draws the floating card for the queue that writes tags into files, with buttons to mute, pause
 * and close it. The card keeps no state of its own: it subscribes to the whole queue store, whose
 * listener runs for as long as the component is mounted, and derives the status line, the file
 * names and the progress bar from the latest report. The store also decides whether the card is
 * drawn at all, so the component has to stay mounted while nothing is visible.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import NotificationsActiveOutlined from '@mui/icons-material/NotificationsActiveOutlined';
import NotificationsOffOutlined from '@mui/icons-material/NotificationsOffOutlined';
import PauseRounded from '@mui/icons-material/PauseRounded';
import PlayArrowRounded from '@mui/icons-material/PlayArrowRounded';
import SyncRounded from '@mui/icons-material/SyncRounded';
import IconButton from '@mui/material/IconButton';
import LinearProgress from '@mui/material/LinearProgress';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { type ReactNode, useEffect } from 'react';
import { FloatingCard } from '../kit/cards/floating-card';
import { TURNING } from '../kit/icons/turning';
import { fileNameFromPath } from '../kit/values/file-path';
import { explainFailure } from '../locales/explain-failure';
import { useText } from '../locales/use-text';
import { hasNewFailure, isCardShown, useMetadataQueueStore } from './metadata-queue-store';
import { useProgramNotices } from './use-program-notices';

const TURNING_SLOWLY = { ...TURNING, animationDuration: '2s' };

/** Shows in the corner of the window how far changed tags have reached their files. */
export function MetadataWriteProgressCard() {
  const text = useText();
  // This runs even while the card is hidden: hooks must come before the early return below, and
  // the notices do not depend on the queue.
  useProgramNotices();
  const queue = useMetadataQueueStore();
  const { registerProgressListener, removeProgressListener } = queue;
  // Both actions are created once with the store, so progress reports that render the card again
  // do not subscribe again. The removal is handed to React as the cleanup.
  useEffect(() => {
    registerProgressListener();
    return removeProgressListener;
  }, [registerProgressListener, removeProgressListener]);
  if (!isCardShown(queue)) return null;

  const { pendingFiles, failedFiles, isPaused, isProcessing, isMuted, lastError, lastReason } = queue;
  const isTurning = isProcessing && !isPaused;
  // Files are left and nothing is being written, but there was an error: they wait for another
  // try. Without an error they are merely remaining.
  const isWaiting = pendingFiles > 0 && !isProcessing && lastError !== null;
  // The first match wins. With 2 files pending and 3 newly failed it tells of the 2 that remain;
  // the failures get their turn once nothing is pending. The last text is reached, for example,
  // while the queue still reports processing with no files left.
  const status = () => {
    if (isPaused) return text('tag-queue.paused');
    if (isWaiting) return text('tag-queue.waiting', { count: pendingFiles });
    if (pendingFiles > 0) return text('tag-queue.remaining', { count: pendingFiles });
    if (hasNewFailure(queue)) return text('tag-queue.failed', { count: failedFiles });
    return text('tag-queue.complete');
  };
  // The names must fit the status line: retried files while waiting, failed ones only when nothing
  // is pending and the failure is new. Otherwise the list is empty and FileNames draws nothing,
  // whatever the count.
  const troubled = isWaiting
    ? { count: pendingFiles, paths: queue.retriedPaths }
    : { count: failedFiles, paths: pendingFiles === 0 && hasNewFailure(queue) ? queue.failedPaths : [] };

  // The bar shows activity, not a share of the work: it moves while files are being written, and
  // otherwise stands full at 100.
  return (
    <FloatingCard>
      <Stack direction="row" sx={{ alignItems: 'center', marginBottom: 0.5 }}>
        <SyncRounded color="primary" fontSize="small" sx={isTurning ? TURNING_SLOWLY : undefined} />
        <Typography variant="subtitle1" sx={{ flexGrow: 1, marginInlineStart: 1 }}>
          {text('tag-queue.title')}
        </Typography>
        <CardButton title={text(isMuted ? 'tag-queue.unmute' : 'tag-queue.mute')} onClick={queue.toggleMute}>
          {isMuted ? <NotificationsOffOutlined /> : <NotificationsActiveOutlined />}
        </CardButton>
        <CardButton
          title={text(isPaused ? 'tag-queue.resume' : 'pause')}
          onClick={() => void (isPaused ? queue.resume() : queue.pause())}
        >
          {isPaused ? <PlayArrowRounded /> : <PauseRounded />}
        </CardButton>
        <CardButton title={text('tag-queue.dismiss')} onClick={queue.dismiss}>
          <CloseRounded />
        </CardButton>
      </Stack>
      <Typography
        variant="body2"
        title={lastError ? explainFailure({ error: lastError, reason: lastReason ?? undefined }, text) : undefined}
        sx={{ marginBottom: 1 }}
      >
        {status()}
      </Typography>
      {!isPaused && <FileNames {...troubled} />}
      <LinearProgress
        variant={isTurning && pendingFiles > 0 ? 'indeterminate' : 'determinate'}
        value={100}
        aria-label={text('tag-queue.title')}
        sx={{ height: 3 }}
      />
    </FloatingCard>
  );
}

/** The first few of so many files. */
function FileNames({ count, paths }: { count: number; paths: string[] }) {
  if (paths.length === 0) return null;
  // The count can exceed the paths that came with it: 12 files with 5 paths give five names and an
  // ellipsis. The full path is key and tooltip, since files in different folders can share a name.
  return (
    <Typography variant="caption" component="div" sx={{ marginBottom: 1 }}>
      {paths.map((path) => (
        <Typography key={path} variant="inherit" noWrap title={path}>
          {fileNameFromPath(path)}
        </Typography>
      ))}
      {count > paths.length && '…'}
    </Typography>
  );
}

function CardButton({ title, onClick, children }: { title: string; onClick: () => void; children: ReactNode }) {
  // The button holds nothing but an icon, so the title is also its name for screen readers.
  return (
    <Tooltip title={title}>
      <IconButton size="small" aria-label={title} onClick={onClick} sx={{ '& svg': { fontSize: '1.125rem' } }}>
        {children}
      </IconButton>
    </Tooltip>
  );
}
