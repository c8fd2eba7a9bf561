import { SpectrumMeter } from '../common/audio-fft';

/** Samples from one value of the onset function to the next. */
export const HOP_SIZE = 512;
const FRAME_SIZE = 1024;
/** Hertz: up to here the bass drum has most of its strength. */
const BASS_MAX = 220;

export interface OnsetFunction {
  /** How much louder each moment is than the one before, over all frequencies. */
  flux: Float32Array;
  /** The same in the bass. */
  fluxLow: Float32Array;
}

/** Where something begins to sound, and how strongly. */
export function computeODF(samples: Float32Array, sampleRate: number): OnsetFunction {
  const frames = Math.max(0, Math.floor((samples.length - FRAME_SIZE) / HOP_SIZE) + 1);
  const flux = new Float32Array(frames);
  const fluxLow = new Float32Array(frames);
  const lowEnd = Math.max(2, Math.round((BASS_MAX * FRAME_SIZE) / sampleRate));
  const spectrum = new SpectrumMeter(FRAME_SIZE);
  const previous = new Float32Array(FRAME_SIZE / 2);
  for (let frame = 0; frame < frames; frame++) {
    const magnitudes = spectrum.measure(samples, frame * HOP_SIZE);
    let rise = 0;
    let riseBelow = 0;
    for (let k = 0; k < magnitudes.length; k++) {
      const level = Math.log(1 + 100 * (magnitudes[k] as number));
      rise += Math.max(0, level - (previous[k] as number));
      previous[k] = level;
      if (k === lowEnd - 1) riseBelow = rise;
    }
    // Against the silence before it, the first moment would always be an onset.
    if (frame === 0) continue;
    flux[frame] = rise;
    fluxLow[frame] = riseBelow;
  }
  return { flux, fluxLow };
}

/** What stands out of its surroundings, which reach three quarters of a second to each side. */
export function conditionODF(values: Float32Array, framesPerSecond: number): Float32Array {
  const reach = Math.max(4, Math.round(0.75 * framesPerSecond));
  const sums = new Float64Array(values.length + 1);
  for (let at = 0; at < values.length; at++) sums[at + 1] = (sums[at] as number) + (values[at] as number);
  return values.map((value, at) => {
    const start = Math.max(0, at - reach);
    const end = Math.min(values.length, at + reach + 1);
    const mean = ((sums[end] as number) - (sums[start] as number)) / (end - start);
    return Math.max(0, value - mean);
  });
}
