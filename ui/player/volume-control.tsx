/*
 * Offers a mute button with a vertical volume slider that appears above it. Slider changes go to
 * the store at once, while their report to analytics waits until the level has rested. Muting is
 * reported and applied directly. The popup opens by CSS alone, through hover and focus, which is
 * why the focus has to be given up after a drag.
 */
import VolumeOffRounded from '@mui/icons-material/VolumeOffRounded';
import VolumeUpRounded from '@mui/icons-material/VolumeUpRounded';
import Box from '@mui/material/Box';
import IconButton from '@mui/material/IconButton';
import Paper from '@mui/material/Paper';
import Slider from '@mui/material/Slider';
import { type SyntheticEvent, useEffect, useRef } from 'react';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { useMediaPlayerStore } from './media-player-store';

const REPORT_DELAY_MS = 500;

/** A drag would leave the focus on the slider, which then stays open and takes the keys. By key it is meant to. */
function leaveKeysToThePlayer(event: Event | SyntheticEvent): void {
  // A change made by key comes with a keyboard or change event, fails this test and keeps its
  // focus.
  if (/^(mouse|touch|pointer)/.test(event.type)) (document.activeElement as HTMLElement | null)?.blur();
}

/** Mutes at a click; the level stands above it while the pointer or the focus is here. */
export function VolumeControl() {
  const text = useText();
  const { volume, isMuted, setVolume, toggleMute } = useMediaPlayerStore();
  // Holds the timer's id across redraws without causing one.
  const report = useRef<number>(undefined);
  // A report still waiting when the control goes away is dropped.
  useEffect(() => () => window.clearTimeout(report.current), []);

  // Takes the level from 0 to 1, while the slider counts to 100. The way back is rounded, since
  // 0.29 * 100 gives 28.999999999999996.
  const onChange = (level: number) => {
    setVolume(level);
    // Each change restarts the wait, so a drag is reported once with its last level: changes at 0,
    // 200 and 400 ms lead to one report at 900 ms.
    window.clearTimeout(report.current);
    report.current = window.setTimeout(() => analytics.logPlayerVolumeChange(level), REPORT_DELAY_MS);
  };
  const onMute = () => {
    // This is the state before the click, so a muted player is about to be unmuted.
    if (isMuted) analytics.logPlayerUnmute();
    else analytics.logPlayerMute();
    toggleMute();
  };

  // Opacity alone would leave an unseen slider that still takes the pointer, hence the visibility
  // as well. While muted, the slider shows 0 although the volume in the store may be higher.
  return (
    <Box
      sx={{
        position: 'relative',
        display: { xs: 'none', md: 'block' },
        '& > .level': { opacity: 0, visibility: 'hidden', transition: 'opacity 0.2s, visibility 0.2s' },
        '&:hover > .level, &:focus-within > .level': { opacity: 1, visibility: 'visible' },
      }}
    >
      <Paper
        className="level"
        variant="outlined"
        sx={{
          position: 'absolute',
          bottom: '100%',
          left: '50%',
          translate: '-50%',
          height: 120,
          paddingBlock: 2,
          // Above the hint on the cue keys.
          zIndex: 1,
        }}
      >
        <Slider
          orientation="vertical"
          size="small"
          aria-label={text('volume')}
          value={isMuted ? 0 : Math.round(volume * 100)}
          onChange={(_event, level) => onChange(Number(level) / 100)}
          onChangeCommitted={leaveKeysToThePlayer}
        />
      </Paper>
      <IconButton aria-label={text(isMuted ? 'unmute' : 'mute')} onClick={onMute}>
        {isMuted || volume === 0 ? <VolumeOffRounded /> : <VolumeUpRounded />}
      </IconButton>
    </Box>
  );
}
