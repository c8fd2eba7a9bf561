/*
 * Lays the loops and cue points over the waveform, each kind only if the preferences show it.
 * Loops come first and cue points after them, so cue points lie on top.
 */
import Box from '@mui/material/Box';
import { useDjPreferencesStore } from '../../dj/dj-preferences-store';
import type { LoopBounds } from '../geometry/beats';
import { usePlayerMarkers } from '../markers/player-markers';
import { CueMarker } from './cue-marker';
import { LoopRegion } from './loop-region';
import { markerStyle } from './marker-style';
import type { Scene } from './scene';

export interface MarkerPlaceProps {
  scene: Scene;
  /** CSS pixels. */
  width: number;
}

/** The cue points and loops over the waveform. */
export function MarkerOverlay(place: MarkerPlaceProps) {
  const { cuePoints, loops } = usePlayerMarkers();
  const { showCuePoints, showLoops } = useDjPreferencesStore();
  // A short loop within a long one can be reached.
  const longestFirst = loops.toSorted((one, other) => lengthOf(other) - lengthOf(one));
  return (
    <Box sx={markerStyle}>
      {showLoops && longestFirst.map((loop) => <LoopRegion key={loop.id} loop={loop} {...place} />)}
      {showCuePoints && cuePoints.map((cue) => <CueMarker key={cue.id} cue={cue} {...place} />)}
    </Box>
  );
}

/**
 * In milliseconds. A loop from 1000 to 5000 gives 4000 and is rendered before one of 500, which
 * thus lies above it and takes the clicks.
 */
const lengthOf = ({ startMs, endMs }: LoopBounds) => endMs - startMs;
