/*
 * Draws the button that starts, pauses or resumes the preview of one version. A press goes to
 * playPreview, which acts on the player store, and the icon and label are read back from that
 * store, so they also follow changes made elsewhere in the player. Only the wait during a press is
 * kept locally.
 */
import PauseRounded from '@mui/icons-material/PauseRounded';
import PlayArrowRounded from '@mui/icons-material/PlayArrowRounded';
import IconButton from '@mui/material/IconButton';
import Tooltip from '@mui/material/Tooltip';
import { useState } from 'react';
import type { PoolSearchVariant } from '../../../common/dj-pool-recipes';
import type { WantedTrack } from '../../../common/dj-pools';
import { showNotice } from '../../kit/notice';
import { useText } from '../../locales/use-text';
import { useMediaPlayerStore } from '../../player/media-player-store';
import { explainPoolFailure } from '../explain-pool-failure';
import { playPreview } from './preview';

interface PreviewButtonProps {
  playerId: string;
  slug: string;
  variant: PoolSearchVariant;
  wanted: WantedTrack;
  onExpired: () => void;
}

export function PreviewButton({ onExpired, ...preview }: PreviewButtonProps) {
  const text = useText();
  const [isFinding, setIsFinding] = useState(false);
  // A paused preview is still the current track, so both tests are needed: it shows the play icon,
  // and the next press resumes it.
  const isPlaying = useMediaPlayerStore((player) => player.isPlaying && player.currentTrack?.id === preview.playerId);
  const label = text(isPlaying ? 'pools.stop-preview' : 'pools.preview');

  const press = async () => {
    setIsFinding(true);
    try {
      // A press on the current preview passes through here too; playPreview then only toggles it
      // and returns undefined.
      if ((await playPreview(preview)) === 'expired') {
        showNotice(text('pools.preview-expired'), 'info');
        onExpired();
      }
    } catch (error) {
      showNotice(text('pools.preview-failed', { message: explainPoolFailure(error as Error, text) }), 'error');
    } finally {
      setIsFinding(false);
    }
  };
  return (
    <Tooltip title={label}>
      <IconButton
        size="small"
        color={isPlaying ? 'primary' : 'default'}
        loading={isFinding}
        aria-label={label}
        aria-pressed={isPlaying}
        onClick={() => void press()}
      >
        {isPlaying ? <PauseRounded fontSize="inherit" /> : <PlayArrowRounded fontSize="inherit" />}
      </IconButton>
    </Tooltip>
  );
}
