/*
 * Draws the playhead as a slider with the elapsed and the total time beside it. While a drag
 * lasts, its position stays in local state and the player is not touched; the release clears that
 * state and seeks once.
 */
import Slider from '@mui/material/Slider';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { formatPlayTime } from '../kit/format-play-time';
import { useText } from '../locales/use-text';
import { seekPlayer, useMediaPlayerStore } from './media-player-store';

/** Where the track is, and how to get elsewhere. */
export function SeekBar() {
  const text = useText();
  const { currentTime, duration } = useMediaPlayerStore();
  const [dragged, setDragged] = useState<number>();
  // A drag wins over the store's time, and the duration caps both: with 200 s, a time of 200.4
  // shows as 200. Without a duration the result is 0, and the slider is disabled.
  const position = Math.min(dragged ?? currentTime, duration);

  return (
    <>
      <Slider
        size="small"
        aria-label={text('playhead')}
        aria-valuetext={formatPlayTime(position)}
        min={0}
        max={duration || 1}
        step={1}
        value={position}
        disabled={duration === 0}
        onChange={(_event, seconds) => setDragged(Number(seconds))}
        onChangeCommitted={(_event, seconds) => {
          // Left in place, the old drag position would hide the store's time from here on.
          setDragged(undefined);
          seekPlayer(Number(seconds));
        }}
        // Follows the music without an animation of its own.
        sx={{ '& .MuiSlider-thumb, & .MuiSlider-track': { transition: 'none' } }}
      />
      <Typography variant="body2" sx={{ whiteSpace: 'nowrap', color: 'text.secondary' }}>
        {formatPlayTime(position)} / {formatPlayTime(duration)}
      </Typography>
    </>
  );
}
