/*
 * Shows the update card and feeds it. While the component is mounted, events of the main process
 * are turned into card events, the reducer applies them to the shared store, and the component
 * renders the result. Clicks go the other way, through the request functions of the card or
 * straight to the main process. Mount it once: a second instance would tell the card each event
 * twice, and unmounting either one would reset the store for both.
 */
import CheckCircleRounded from '@mui/icons-material/CheckCircleRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import DownloadRounded from '@mui/icons-material/DownloadRounded';
import RestartAltRounded from '@mui/icons-material/RestartAltRounded';
import SystemUpdateAltRounded from '@mui/icons-material/SystemUpdateAltRounded';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import CircularProgress from '@mui/material/CircularProgress';
import Grow from '@mui/material/Grow';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useEffect } from 'react';
import { askMain } from '../kit/ask-main';
import { FloatingCard } from '../kit/cards/floating-card';
import { onMainEvent } from '../kit/main-events';
import { joinSubscriptions } from '../kit/subscriptions';
import { explainFailure } from '../locales/explain-failure';
import { useText } from '../locales/use-text';
import { DownloadProgress } from './download-progress';
import { checkForUpdates, downloadUpdate, INITIAL_UPDATE_CARD, tellUpdateCard, useUpdateCard } from './update-card';

const UP_TO_DATE_MS = 3000;

/**
 * Kept outside the component because it needs nothing from a render; the timer and the buttons
 * share it.
 */
const hide = () => tellUpdateCard({ type: 'hide' });

/** A small card that offers a new version, and shows what becomes of it. */
export function UpdateNotifier() {
  const text = useText();
  const { isVisible, status, release, progress, isDownloading, isDownloaded, failure, upToDateCount } = useUpdateCard();
  const isChecking = status === 'checking';
  const isUpToDate = status === 'up-to-date';
  // Covers whatever is neither a running check nor its "up to date" answer: an offered,
  // downloading or downloaded release, and a failure.
  const isIdle = !isChecking && !isUpToDate;

  // The function returns its own clean-up, so it can serve as the effect directly. The empty list
  // makes it subscribe once per mount.
  useEffect(subscribeToUpdates, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each answer is shown for its full time.
  useEffect(() => {
    // The count is a dependency because a repeated answer leaves `isUpToDate` true and would not
    // restart the timer. If a second answer comes 2000 ms after the first, the old timer is
    // cleared and the card hides at 5000 ms instead of 3000.
    if (!isUpToDate) return;
    const timer = setTimeout(hide, UP_TO_DATE_MS);
    // Also runs when the status changes, so a timer left from "up to date" cannot hide a release
    // that was announced meanwhile.
    return () => clearTimeout(timer);
  }, [isUpToDate, upToDateCount]);

  // The status is asked before the release, because a release known from earlier stays in the
  // store during a new check.
  const title = () => {
    if (isChecking) return text('update.checking');
    if (isUpToDate) return text('update.up-to-date');
    // Idle without a release is what remains after a check that failed before any version was
    // known.
    if (!release) return text('update.no-answer');
    return text(isDownloaded ? 'update.ready' : 'update.available');
  };

  // The close button is missing during a check, during a download and once the update is
  // downloaded. After a failure, the retry button starts a new check, not the download; if a
  // release is known, its download button is offered beside it and "later" is left out. The bottom
  // offset makes room for the media player and falls back to 0px when its height is not set.
  return (
    <Grow in={isVisible} mountOnEnter unmountOnExit>
      <FloatingCard
        sx={{
          position: 'fixed',
          left: 16,
          bottom: 'calc(16px + var(--media-player-height, 0px))',
          zIndex: 'snackbar',
          borderTop: 4,
          borderTopColor: 'primary.main',
        }}
      >
        <Stack spacing={1.5}>
          <Stack direction="row" spacing={1} sx={{ alignItems: 'center', minHeight: 30 }}>
            {isChecking && <CircularProgress size={20} />}
            {isUpToDate && <CheckCircleRounded color="success" fontSize="small" />}
            {isIdle && <SystemUpdateAltRounded color="primary" fontSize="small" />}
            <Typography variant="subtitle1" sx={{ flexGrow: 1 }}>
              {title()}
            </Typography>
            {!isChecking && !isDownloading && !isDownloaded && (
              <IconButton size="small" aria-label={text('close')} onClick={hide}>
                <CloseRounded fontSize="inherit" />
              </IconButton>
            )}
          </Stack>
          {isChecking && <Typography>{text('update.looking')}</Typography>}
          {isUpToDate && <Typography>{text('update.latest')}</Typography>}
          {release && isIdle && <Typography>{text('update.version', { version: release.version })}</Typography>}
          {failure && (
            <>
              <Typography variant="caption" color="error">
                {text('update.error', { message: explainFailure(failure, text) })}
              </Typography>
              <Button
                size="small"
                variant="outlined"
                color="error"
                sx={{ alignSelf: 'flex-start' }}
                onClick={() => void checkForUpdates(text)}
              >
                {text('update.retry')}
              </Button>
            </>
          )}
          {isDownloading && <DownloadProgress label={text('update.downloading')} progress={progress} />}
          {release && isIdle && !isDownloading && (
            <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
              {isDownloaded ? (
                <>
                  <Button
                    variant="contained"
                    startIcon={<RestartAltRounded />}
                    onClick={() => void askMain('restart-and-install')}
                  >
                    {text('update.restart')}
                  </Button>
                  <Chip
                    variant="outlined"
                    color="success"
                    icon={<CheckCircleRounded />}
                    label={text('update.ready-mark')}
                  />
                </>
              ) : (
                <Button variant="contained" startIcon={<DownloadRounded />} onClick={() => void downloadUpdate(text)}>
                  {text('update.download')}
                </Button>
              )}
              {!isDownloaded && !failure && <Button onClick={hide}>{text('later')}</Button>}
            </Stack>
          )}
        </Stack>
      </FloatingCard>
    </Grow>
  );
}

/** Returns the way to stop. The card then forgets what it knew. */
function subscribeToUpdates(): () => void {
  // A failed check and a failed download arrive as the same 'update-error' event, and both end in
  // 'failed'.
  const stop = joinSubscriptions([
    onMainEvent('update-checking', () => tellUpdateCard({ type: 'checking' })),
    onMainEvent('update-available', (release) => tellUpdateCard({ type: 'available', release })),
    onMainEvent('update-not-available', () => tellUpdateCard({ type: 'up-to-date' })),
    onMainEvent('update-error', (failure) => tellUpdateCard({ type: 'failed', failure })),
    onMainEvent('download-progress', (progress) => tellUpdateCard({ type: 'progress', progress })),
    onMainEvent('update-downloaded', (release) => tellUpdateCard({ type: 'downloaded', release })),
  ]);
  // Listening stops before the reset, so none of these handlers can fill the card again
  // afterwards. The initial card names every field, so merging it into the store leaves nothing of
  // the old state.
  return () => {
    stop();
    useUpdateCard.setState(INITIAL_UPDATE_CARD);
  };
}
