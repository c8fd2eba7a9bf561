/*
 * Paints the beat grid as one layer over the waveform. The component turns tempo and first beat
 * into a paint function, and the canvas layer runs it whenever the scene calls with a frame. Line
 * positions come in CSS pixels and are scaled here to the pixels of the canvas.
 */
import { useMemo } from 'react';
import type { BeatgridInfo } from '../../../common/dj';
import { gridLines } from '../geometry/grid-lines';
import { CanvasLayer, type LayerProps, type PaintLayer } from './canvas-layer';

/**
 * Only the three channels, as the painter adds a different opacity for ticks, bars and labels.
 */
const FIRST_BEAT_COLOR = '220, 50, 50';
const BEAT_COLOR = '255, 255, 255';
const LABEL_SIZE_PX = 9;
const LABEL_GAP_PX = 3;
/** How much of the height a beat within a bar takes at the top, and again at the bottom. */
const TICK_SHARE = 0.2;

/** The lines of beats and bars over the waveform. */
export function BeatgridCanvas({ grid, ...layer }: LayerProps & { grid: BeatgridInfo }) {
  const { bpm, firstBeat } = grid;
  // Depends on the two numbers, not on the object: an equal grid in a new object keeps the
  // painter, and the layer need not register with the scene again.
  const paint = useMemo(() => createPainter({ bpm, firstBeat }), [bpm, firstBeat]);
  return <CanvasLayer {...layer} paint={paint} />;
}

function createPainter(grid: BeatgridInfo): PaintLayer {
  return (context, frame, ratio) => {
    const { width, height } = context.canvas;
    const isZoomed = frame.view !== undefined;
    const fontSize = Math.round(LABEL_SIZE_PX * ratio);
    context.font = `500 ${fontSize}px monospace`;

    // The canvas width is already multiplied by the ratio, so it is divided back for the geometry.
    for (const { x, bar, isFirstBeat } of gridLines(frame, grid, width / ratio)) {
      // Whole canvas pixels keep the left edge sharp: at a ratio of 2, x 10.3 becomes 21.
      const left = Math.round(x * ratio);
      const color = isFirstBeat ? FIRST_BEAT_COLOR : BEAT_COLOR;
      const line = (top: number, length: number, thickness: number) =>
        context.fillRect(left, top, thickness * ratio, length);
      // A beat without a bar number gets two short ticks: on a canvas 100 high, from 0 to 20 and
      // from 80 to 100.
      if (bar === undefined) {
        context.fillStyle = `rgba(${color}, 0.3)`;
        line(0, TICK_SHARE * height, 1);
        line((1 - TICK_SHARE) * height, TICK_SHARE * height, 1);
      } else {
        context.fillStyle = `rgba(${color}, 0.55)`;
        // In CSS pixels, the first beat is 1.5 thick and other bars 0.5; zoomed in, 2 and 1.
        line(0, height, (isFirstBeat ? 1.5 : 0.5) + (isZoomed ? 0.5 : 0));
        context.fillStyle = `rgba(${color}, 0.65)`;
        // Text stands on its baseline, so one font size down puts the number just below the upper
        // edge.
        context.fillText(String(bar), left + LABEL_GAP_PX * ratio, fontSize);
      }
    }
  };
}
