/** Bars and the gaps between them once a bin is wider than both, in CSS pixels. */
const TILE_BAR_WIDTH_PX = 2;
const TILE_BAR_GAP_PX = 1;
/** The widest canvas that every engine can draw on. */
const MAX_CANVAS_PX = 32_767;

/** What the waveform is drawn for. Lengths here are pixels of the screen. */
export interface TileView {
  /** The left edge of the view on the strip that the whole track would make at this zoom. */
  startPx: number;
  trackPx: number;
  width: number;
  height: number;
  ratio: number;
  isZoomed: boolean;
}

/** A piece of that strip which is drawn ahead, so that a moving view is only copied from it. */
export interface TileGeometry extends Pick<TileView, 'trackPx' | 'width' | 'height' | 'ratio'> {
  tileStartPx: number;
  tileWidthPx: number;
  /** From one bar to the next. */
  step: number;
  barWidth: number;
}

/** Bars have gaps only where a bin is wider than a bar and its gap. */
function shouldUseGaps(binWidth: number, ratio: number): boolean {
  return binWidth > (TILE_BAR_WIDTH_PX + TILE_BAR_GAP_PX) * ratio;
}

export function computeTileGeometry(view: TileView, bins: number): TileGeometry {
  const { startPx, trackPx, width, height, ratio, isZoomed } = view;
  const hasGaps = shouldUseGaps(trackPx / bins, ratio);
  const step = hasGaps ? (TILE_BAR_WIDTH_PX + TILE_BAR_GAP_PX) * ratio : 1;
  const barWidth = hasGaps ? TILE_BAR_WIDTH_PX * ratio : 1;
  const tileWidthPx = isZoomed ? Math.min(3 * width, MAX_CANVAS_PX) : width;
  const tileStartPx = Math.floor((startPx - (tileWidthPx - width) / 2) / step) * step;
  return { trackPx, width, height, ratio, tileStartPx, tileWidthPx, step, barWidth };
}

/** A tile lasts until the middle of the view leaves its middle third, or until the zoom or the size changes. */
export function tileNeedsRebuild(tile: TileGeometry | undefined, view: TileView): boolean {
  if (!tile) return true;
  const isOther =
    tile.width !== view.width ||
    tile.height !== view.height ||
    tile.ratio !== view.ratio ||
    Math.round(tile.trackPx) !== Math.round(view.trackPx);
  const middle = (view.startPx + view.width / 2 - tile.tileStartPx) / tile.tileWidthPx;
  return isOther || middle < 1 / 3 || middle > 2 / 3;
}

/** Where the played part ends in the view: at the end of a bar. */
export function tileProgressPx(playedPx: number, { step }: TileGeometry, { startPx, width }: TileView): number {
  return Math.min(Math.max(Math.round(Math.ceil(playedPx / step) * step) - startPx, 0), width);
}
