/*
 * Paints the three-band waveform from a prepared tile. The bars are drawn once to an offscreen
 * canvas, and each frame then copies the part in view, which is far cheaper than drawing every bar
 * again. The tile is rebuilt only when tileNeedsRebuild finds that it no longer fits the view.
 */
import { useMemo } from 'react';
import type { TribandWaveform } from '../../../common/audio';
import { type Bar, barBetween, barOver, buildBars, type TribandBars } from '../geometry/triband-bars';
import {
  computeTileGeometry,
  type TileGeometry,
  type TileView,
  tileNeedsRebuild,
  tileProgressPx,
} from '../geometry/triband-tile';
import { waveTimeline } from '../geometry/wave-time';
import { CanvasLayer, fitCanvas, type LayerProps, type PaintLayer } from './canvas-layer';

const PLAYED_OPACITY = 0.5;
const PEAK_OPACITY = 0.55;

/** Shows how loud the bass, the middle and the treble are. What is played already is dimmed. */
export function TribandCanvas({ data, ...layer }: LayerProps & { data: TribandWaveform }) {
  // The painter owns its bars and its tile, so it must last across renders; a new one is needed
  // only for new data.
  const paint = useMemo(() => createPainter(data), [data]);
  return <CanvasLayer {...layer} paint={paint} />;
}

function createPainter(data: TribandWaveform): PaintLayer {
  const bars = buildBars(data);
  const { secondsPerBin, start } = waveTimeline(data);
  const canvas = new OffscreenCanvas(1, 1);
  const tileContext = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
  let tile: TileGeometry | undefined;

  return (context, { view, duration, playhead }, ratio) => {
    const { width, height } = context.canvas;
    const pixelsPerSecond = width / (view ? view.endTime - view.startTime : duration);
    // A duration of 0, as before a track is known, would make the scale infinite.
    if (!Number.isFinite(pixelsPerSecond)) return;

    const trackPx = data.bins * secondsPerBin * pixelsPerSecond;
    // The left edge of the view in canvas pixels, counted from the waveform's own start, which
    // need not be the track's zero.
    const startPx = Math.round(((view?.startTime ?? 0) - start) * pixelsPerSecond);
    const tileView: TileView = { startPx, trackPx, width, height, ratio, isZoomed: view !== undefined };
    if (!tile || tileNeedsRebuild(tile, tileView)) {
      tile = computeTileGeometry(tileView, bars.bins);
      fitCanvas(canvas, tile.tileWidthPx, height);
      drawTileBars(tileContext, tile, bars);
    }
    // Where the view begins within the tile: a view at 1200 px over a tile that starts at 1000
    // copies from 200.
    const offset = startPx - tile.tileStartPx;
    const split = tileProgressPx((playhead - start) * pixelsPerSecond, tile, tileView);
    const copy = (from: number, to: number, opacity: number) => {
      if (to <= from) return;
      context.globalAlpha = opacity;
      context.drawImage(canvas, offset + from, 0, to - from, height, from, 0, to - from, height);
    };
    // Split is the canvas x up to which the track has been played. At either end one of the two
    // copies is empty and is skipped.
    copy(0, split, PLAYED_OPACITY);
    copy(split, width, 1);
  };
}

function drawTileBars(context: OffscreenCanvasRenderingContext2D, tile: TileGeometry, bars: TribandBars): void {
  const { tileStartPx, tileWidthPx, trackPx, step, barWidth, height } = tile;
  const binsPerPixel = bars.bins / trackPx;
  const barAt = (x: number): Bar | undefined => {
    // Pixels to bins: 1000 bins over 4000 px make 0.25 a pixel, so a step of 4 px covers one bin.
    // Bars without gaps sum up their whole step, others take the single point where they start.
    const from = (tileStartPx + x) * binsPerPixel;
    return barWidth === step ? barOver(bars, from, from + step * binsPerPixel) : barBetween(bars, from);
  };
  context.clearRect(0, 0, tileWidthPx, height);
  for (let x = 0; x < tileWidthPx; x += step) {
    const bar = barAt(x);
    if (!bar) continue;
    const fill = (share: number, opacity: number) => {
      context.fillStyle = `rgb(${bar.color.join(' ')} / ${opacity})`;
      // Centred on the middle line: a share of 0.5 at height 100 fills from 25 to 75.
      context.fillRect(x, ((1 - share) * height) / 2, barWidth, share * height);
    };
    // What is loud for a moment only stands out behind the rest, as in the overviews of DJ programs.
    if (bar.peak > bar.height) fill(bar.peak, PEAK_OPACITY);
    fill(bar.height, 1);
  }
}
