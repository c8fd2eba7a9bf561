/*
 * Measures the free space and passes it to the waveform as numbers, which is rendered once a track
 * and a size are known.
 */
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

  // The empty dependency list keeps this ref callback the same; a new one each render would
  // disconnect and rebuild the observer.
  const measure = useCallback((slot: HTMLElement | null) => {
    if (!slot) return;
    const read = () => {
      // A slot that is not laid out measures 0; the last size is kept then.
      if (slot.clientWidth === 0) return;
      const width = Math.max(slot.clientWidth, MIN_WIDTH_PX);
      const height = Math.max(slot.clientHeight - MARGIN_PX, MIN_HEIGHT_PX);
      setSize((last) => (last?.width === width && last.height === height ? last : { width, height }));
    };
    read();
    const observer = new ResizeObserver(read);
    observer.observe(slot);
    return () => observer.disconnect();
  }, []);

  return (
    <Box ref={measure} sx={{ flexGrow: 1, minWidth: 0, height: '100%', display: 'flex', alignItems: 'center' }}>
      {track && size && <MediaWaveform track={track} {...size} />}
    </Box>
  );
}
