/*
 * Shows a floating card with the progress of a fingerprint run, and nothing at all when no run is
 * going. Mounting it starts the store's listening to the main process; from then on each report
 * changes the store and so redraws the card. The close button only asks the main process to
 * cancel. The card itself goes away once the store holds a progress whose isGenerating is false.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import GraphicEqRounded from '@mui/icons-material/GraphicEqRounded';
import Chip from '@mui/material/Chip';
import IconButton from '@mui/material/IconButton';
import LinearProgress from '@mui/material/LinearProgress';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { useEffect } from 'react';
import type { FingerprintProgress } from '../../common/fingerprints';
import { FloatingCard } from '../kit/cards/floating-card';
import { showNotice } from '../kit/notice';
import { Percent } from '../kit/values/percent';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';
import { useFingerprintStore } from './fingerprint-store';

/**
 * Record demands a text for each phase, so a phase added to FingerprintProgress does not compile
 * until it has one here.
 */
const PHASES: Record<FingerprintProgress['phase'], MessageKey> = {
  idle: 'fingerprints.starting',
  analyzing: 'fingerprints.analyzing',
  complete: 'fingerprints.complete',
};

/** Shows in the corner of the window that songs are being made comparable by their sound. */
export function FingerprintProgressCard() {
  const text = useText();
  const { initialize, cancelFingerprintGeneration, fingerprintProgress } = useFingerprintStore();
  // Must stay above the early return below, because React needs the same hooks in each render. It
  // also has to run while no run is going, or the card would never hear of one that starts later.
  // The store ignores repeated calls, so mounting the card again is harmless.
  useEffect(() => initialize(), [initialize]);
  const { isGenerating, phase, currentTrack, totalTracks, processedTracks, failedTracks, progress } =
    fingerprintProgress;
  if (!isGenerating) return null;

  const cancel = async () => {
    // The store turns a failed request into false and logs it, so the notice appears only when the
    // main process took the request.
    if (await cancelFingerprintGeneration()) showNotice(text('fingerprints.cancelled'), 'info');
  };

  return (
    <FloatingCard>
      <Stack direction="row" sx={{ alignItems: 'center', marginBottom: 1 }}>
        <GraphicEqRounded color="primary" fontSize="small" />
        <Typography variant="subtitle1" sx={{ flexGrow: 1, marginInlineStart: 1 }}>
          {text('fingerprints.title')}
        </Typography>
        <Tooltip title={text('fingerprints.cancel')}>
          <IconButton size="small" aria-label={text('fingerprints.cancel')} onClick={cancel}>
            <CloseRounded />
          </IconButton>
        </Tooltip>
      </Stack>
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
        <Chip size="small" variant="light" color="primary" label={text(PHASES[phase])} />
        <Typography variant="caption" noWrap title={currentTrack} sx={{ maxWidth: 200 }}>
          {currentTrack}
        </Typography>
      </Stack>
      {totalTracks > 0 && (
        <>
          <Stack direction="row" sx={{ justifyContent: 'space-between', marginBlock: 1 }}>
            <Typography variant="body2">
              {failedTracks > 0
                ? text('fingerprints.failed', { count: failedTracks })
                : text('fingerprints.processing')}
            </Typography>
            <Typography variant="body2">
              {processedTracks} / {totalTracks} (<Percent value={progress} />)
            </Typography>
          </Stack>
          <LinearProgress variant="determinate" value={progress} aria-label={text('fingerprints.title')} />
        </>
      )}
    </FloatingCard>
  );
}
