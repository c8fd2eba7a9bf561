import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { ShareBar } from '../../kit/cards/share-bar';
import { useText } from '../../locales/use-text';
import { type PlayerTrack, useMediaPlayerStore } from '../media-player-store';
import { useDjBeatgrid } from '../use-dj-beatgrid';
import { BeatgridCanvas } from './beatgrid-canvas';
import { chooseBeatgrid } from './choose-beatgrid';
import { HoverTime } from './hover-time';
import { MarkerOverlay } from './marker-overlay';
import { Playhead } from './playhead';
import { Scene } from './scene';
import { TribandCanvas } from './triband-canvas';
import { usePreviewWaveform } from './use-preview-waveform';
import { useSceneFrames } from './use-scene-frames';
import { useTrackWaveform } from './use-track-waveform';
import { useWaveformPointer } from './use-waveform-pointer';

interface MediaWaveformProps {
  track: PlayerTrack;
  /** CSS pixels. */
  width: number;
  height: number;
}

/**
 * The waveform of what is in the player, with its beats and markers.
 *
 * It is drawn on canvases of our own over the one media element. A waveform kit was tried in their place: it takes the
 * peaks without decoding the song, but scrolls a page sixty-four windows wide, which cost twice the time in each frame,
 * and all that it would draw is covered by the three bands.
 */
export function MediaWaveform({ track, width, height }: MediaWaveformProps) {
  const text = useText();
  const [scene] = useState(() => new Scene());
  const isZoomed = useMediaPlayerStore(({ zoomLevel }) => zoomLevel > 0);
  const isLoading = useMediaPlayerStore(({ loadingTrack }) => loadingTrack !== undefined);
  const { waveform: stored, isTooBig, isAnalyzing } = useTrackWaveform(track);
  const preview = usePreviewWaveform(track);
  const waveform = stored ?? preview;
  const grid = chooseBeatgrid({ djGrid: useDjBeatgrid(track), waveform, tagBpm: track.bpm });
  useSceneFrames(scene, width);
  const { pointer, isDragging } = useWaveformPointer(scene, width);
  const layer = { scene, width, height };

  return (
    <Box
      role="group"
      aria-label={text('waveform')}
      {...pointer}
      sx={{
        position: 'relative',
        width,
        height,
        overflow: 'hidden',
        contain: 'strict',
        borderRadius: 0.5,
        // Dark in every theme: the colours of the bands and the white lines need it.
        backgroundColor: '#141414',
        color: '#fff',
        touchAction: 'none',
        userSelect: 'none',
        cursor: isDragging ? 'grabbing' : isZoomed ? 'grab' : 'pointer',
        ...(isDragging && { '& *': { cursor: 'grabbing !important' } }),
      }}
    >
      {waveform ? <TribandCanvas data={waveform} {...layer} /> : <FlatLine />}
      {grid && !isLoading && <BeatgridCanvas grid={grid} {...layer} />}
      {!isLoading && <MarkerOverlay scene={scene} width={width} />}
      <Playhead scene={scene} width={width} />
      <HoverTime scene={scene} width={width} />
      {isTooBig && !isLoading && <TooBigNote />}
      {(isLoading || isAnalyzing) && <LoadingOverlay />}
    </Box>
  );
}

/** Stands there until the waveform is known, and for files that cannot be analysed. */
function FlatLine() {
  return <Box sx={{ position: 'absolute', top: 'calc(50% - 1px)', insetInline: 0, height: 2, background: '#666' }} />;
}

function TooBigNote() {
  const text = useText();
  return (
    <Typography
      variant="caption"
      sx={{
        position: 'absolute',
        bottom: 4,
        insetInline: 0,
        textAlign: 'center',
        color: '#999',
        pointerEvents: 'none',
      }}
    >
      {text('waveform.too-big')}
    </Typography>
  );
}

/** Appears only when it takes long, so that nothing flashes when a song of this computer starts. */
function LoadingOverlay() {
  const text = useText();
  const percent = useMediaPlayerStore(({ loadingProgress }) => Math.round(loadingProgress));
  const isPartlyLoaded = percent > 0 && percent < 100;
  return (
    <Box
      sx={{
        position: 'absolute',
        inset: 0,
        pointerEvents: 'none',
        animation: 'waveform-loading 0.2s 0.3s both',
        '@keyframes waveform-loading': { from: { opacity: 0 } },
      }}
    >
      <Box sx={{ height: 'calc(50% - 2px)', display: 'flex', alignItems: 'center', justifyContent: 'center', gap: 1 }}>
        <CircularProgress size={14} color="inherit" />
        <Typography variant="caption">
          {isPartlyLoaded ? text('waveform.loading', { percent }) : text('waveform.analyzing')}
        </Typography>
      </Box>
      {percent < 100 && <ShareBar value={percent} sx={{ backgroundColor: '#333' }} />}
    </Box>
  );
}
