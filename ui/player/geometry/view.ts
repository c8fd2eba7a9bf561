/** The part of the track that a zoomed waveform shows, in seconds. It may reach beyond both ends of the track. */
interface ViewWindow {
  startTime: number;
  endTime: number;
}

/** What the waveform shows at one moment. */
export interface WaveformFrame {
  /** None while the whole track is shown. */
  view?: ViewWindow;
  /** Seconds; 0 when it is not known. */
  duration: number;
  playhead: number;
}

interface MarkerPlace {
  x: number;
  visible: boolean;
}

/** Markers that stand so far outside are still drawn, since a part of them may reach in. */
const MARKER_OVERSCAN_PX = 50;

/**
 * What is shown of the track around the playhead. It moves by whole pixels of the screen, so that everything drawn in it
 * keeps its distance from everything else while it scrolls.
 */
export function frameAround(
  playhead: number,
  duration: number,
  zoomFactor: number,
  screenPixels: number,
): WaveformFrame {
  if (duration <= 0 || screenPixels <= 0) return { duration, playhead };
  const length = duration / zoomFactor;
  const pixel = length / screenPixels;
  const onPixel = (seconds: number) => Math.round(seconds / pixel) * pixel;
  const startTime = onPixel(playhead - length / 2);
  const view = zoomFactor > 1 ? { startTime, endTime: startTime + length } : undefined;
  return { view, duration, playhead: onPixel(playhead) };
}

function spanOf({ view, duration }: WaveformFrame): { start: number; length: number } | undefined {
  const start = view?.startTime ?? 0;
  const length = view ? view.endTime - view.startTime : duration;
  return length > 0 ? { start, length } : undefined;
}

/** Where a moment lies in the view: 0 at its left edge, 1 at its right one. */
function timeToViewFraction(seconds: number, frame: WaveformFrame): number | undefined {
  const span = spanOf(frame);
  return span && (seconds - span.start) / span.length;
}

export function xToTime(x: number, frame: WaveformFrame, width: number): number | undefined {
  const span = spanOf(frame);
  return span && width > 0 ? span.start + (x / width) * span.length : undefined;
}

/** Lines that do not stand on the pixels of the screen are blurred. */
function snapToPixelGrid(x: number, ratio: number): number {
  const scale = ratio > 0 ? ratio : 1;
  return Math.round(x * scale) / scale;
}

export function cueMarkerPosition(seconds: number, frame: WaveformFrame, width: number, ratio: number): MarkerPlace {
  const fraction = timeToViewFraction(seconds, frame);
  if (fraction === undefined) return { x: 0, visible: false };
  const x = snapToPixelGrid(fraction * width, ratio);
  return { x, visible: x >= -MARKER_OVERSCAN_PX && x <= width + MARKER_OVERSCAN_PX };
}

/** The loop's band, cut off a little outside the view: at a high zoom it can be many windows wide. */
export function loopRegionPosition(
  startSec: number,
  endSec: number,
  frame: WaveformFrame,
  width: number,
  ratio: number,
): MarkerPlace & { width: number } {
  const start = timeToViewFraction(startSec, frame);
  const end = timeToViewFraction(endSec, frame);
  if (start === undefined || end === undefined) return { x: 0, width: 0, visible: false };
  const x = Math.max(snapToPixelGrid(start * width, ratio), -MARKER_OVERSCAN_PX);
  const right = Math.min(snapToPixelGrid(end * width, ratio), width + MARKER_OVERSCAN_PX);
  return right > x ? { x, width: right - x, visible: true } : { x: 0, width: 0, visible: false };
}
