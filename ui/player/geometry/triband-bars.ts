import type { TribandWaveform } from '../../../common/audio';

const BAND_COLORS = { low: [200, 50, 30], mid: [30, 170, 40], high: [50, 80, 210] } as const;
/** Lets the loudest band win the colour. */
const BAND_MIX_GAMMA = 2.5;
const MIX_WEIGHTS = Float32Array.from({ length: 256 }, (_, level) => (level / 255) ** BAND_MIX_GAMMA);
/** Lifts the quiet passages. */
const BAR_HEIGHT_GAMMA = 0.65;

/** What a waveform looks like, bin by bin. */
export interface TribandBars {
  bins: number;
  /** Red, green and blue of each bin. */
  colors: Uint8ClampedArray;
  /** 0 to 1. */
  heights: Float32Array;
}

export interface Bar {
  color: [red: number, green: number, blue: number];
  height: number;
  /** The height of the loudest bin. */
  peak: number;
}

export function buildBars({ low, mid, high, bins }: TribandWaveform): TribandBars {
  const colors = new Uint8ClampedArray(bins * 3);
  const heights = new Float32Array(bins);
  for (let bin = 0; bin < bins; bin++) {
    const lowLevel = low[bin] ?? 0;
    const midLevel = mid[bin] ?? 0;
    const highLevel = high[bin] ?? 0;
    const lowWeight = MIX_WEIGHTS[lowLevel] ?? 0;
    const midWeight = MIX_WEIGHTS[midLevel] ?? 0;
    const highWeight = MIX_WEIGHTS[highLevel] ?? 0;
    const total = lowWeight + midWeight + highWeight || 1;
    for (const channel of [0, 1, 2] as const) {
      const { low, mid, high } = BAND_COLORS;
      const mixed = lowWeight * low[channel] + midWeight * mid[channel] + highWeight * high[channel];
      colors[bin * 3 + channel] = mixed / total;
    }
    heights[bin] = Math.max(lowLevel, midLevel, highLevel);
  }
  const loudest = heights.reduce((one, other) => Math.max(one, other), 0) || 1;
  return { bins, colors, heights: heights.map((height) => (height / loudest) ** BAR_HEIGHT_GAMMA) };
}

/** A bar between two bins, for a zoom at which a bin is wider than a bar. */
export function barBetween(bars: TribandBars, position: number): Bar | undefined {
  if (position < 0 || position >= bars.bins) return undefined;
  const before = Math.floor(position);
  const after = Math.min(before + 1, bars.bins - 1);
  const share = position - before;
  const between = (values: ArrayLike<number>, at: number, next: number) =>
    (values[at] ?? 0) * (1 - share) + (values[next] ?? 0) * share;
  const channel = (offset: number) => between(bars.colors, before * 3 + offset, after * 3 + offset);
  const height = between(bars.heights, before, after);
  return { color: [channel(0), channel(1), channel(2)], height, peak: height };
}

/** One bar for all bins that fall on it. The loud ones make its colour. */
export function barOver({ bins, colors, heights }: TribandBars, from: number, to: number): Bar | undefined {
  const first = Math.floor(from);
  const end = Math.min(Math.max(first + 1, Math.ceil(to)), bins);
  if (first < 0 || first >= end) return undefined;
  const color: Bar['color'] = [0, 0, 0];
  let total = 0;
  let peak = 0;
  for (let bin = first; bin < end; bin++) {
    const height = heights[bin] ?? 0;
    total += height;
    peak = Math.max(peak, height);
    for (const channel of [0, 1, 2] as const) color[channel] += (colors[bin * 3 + channel] ?? 0) * height;
  }
  for (const channel of [0, 1, 2] as const) color[channel] /= total || 1;
  return { color, height: total / (end - first), peak };
}
