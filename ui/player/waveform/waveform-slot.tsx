import Box from '@mui/material/Box';
import { useCallback, useState } from 'react';
import { usePlayerMarkers } from '../markers/player-markers';
import { MediaWaveform } from './media-waveform';

const MARGIN_PX = 8;
const MIN_WIDTH_PX = 100;
const MIN_HEIGHT_PX = 60;

/** Gives the waveform the room that the player has left. */
export function WaveformSlot() {
  const { track } = usePlayerMarkers();
  const [size, setSize] = useState<{ width: number; height: number }>();

  const measure = useCallback((slot: HTMLElement | null) => {
    if (!slot) return;
    const observer = new ResizeObserver(() => {
      const { clientWidth: width, clientHeight: height } = slot;
      if (width === 0) return;
      setSize({ width: Math.max(width, MIN_WIDTH_PX), height: Math.max(height - MARGIN_PX, MIN_HEIGHT_PX) });
    });
    observer.observe(slot);
    return () => observer.disconnect();
  }, []);

  return (
    <Box ref={measure} sx={{ flexGrow: 1, minWidth: 0, height: '100%', display: 'flex', alignItems: 'center' }}>
      {track && size && <MediaWaveform track={track} {...size} />}
    </Box>
  );
}
