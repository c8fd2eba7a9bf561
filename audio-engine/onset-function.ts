import { SpectrumMeter } from '../common/audio-fft';

/** Samples from one value of the onset function to the next. */
export const HOP_SIZE = 512;
const FRAME_SIZE = 1024;
/** Hertz: up to here the bass drum has most of its strength. */
const BASS_MAX = 220;

interface OnsetFunction {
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
  const energies = hopEnergies(samples);
  const levels = new Float64Array(FRAME_SIZE / 2).fill(1);
  for (let frame = 0; frame < frames; frame++) {
    const magnitudes = spectrum.measure(samples, frame * HOP_SIZE);
    const riseBelow = measureRise(levels, magnitudes, 0, lowEnd);
    const rise = riseBelow + measureRise(levels, magnitudes, lowEnd, magnitudes.length);
    // Against the silence before it, the first moment would always be an onset.
    if (frame === 0 || isEnd(energies, frame)) continue;
    flux[frame] = rise;
    fluxLow[frame] = riseBelow;
  }
  return { flux, fluxLow };
}

/** By how much the frequencies from `start` to `end` are louder than their last levels, which it replaces. */
function measureRise(levels: Float64Array, magnitudes: Float32Array, start: number, end: number): number {
  let rise = 0;
  let louder = 1;
  let before = 1;
  for (let k = start; k < end; k++) {
    const last = levels[k] as number;
    const level = 1 + 100 * (magnitudes[k] as number);
    levels[k] = level;
    // Twice the greater one. Sound is too random for a processor to guess which one it is, so a choice would take longer.
    louder *= level + last + Math.abs(level - last);
    before *= 2 * last;
    // What counts is the sum of the logarithms. That of a product takes far less time, as long as it stays in range.
    if (k % 32 !== 31) continue;
    rise += Math.log(louder / before);
    louder = 1;
    before = 1;
  }
  return rise + Math.log(louder / before);
}

function hopEnergies(samples: Float32Array): Float32Array {
  return Float32Array.from({ length: Math.floor(samples.length / HOP_SIZE) }, (_, hop) => {
    let energy = 0;
    for (let at = hop * HOP_SIZE; at < (hop + 1) * HOP_SIZE; at++) energy += (samples[at] as number) ** 2;
    return energy;
  });
}

/** A sound that is cut off makes a crack like one that begins. What comes before and after the frame tells them apart. */
function isEnd(energies: Float32Array, frame: number): boolean {
  const before = energies[frame - 1] ?? 0;
  const after = energies[frame + FRAME_SIZE / HOP_SIZE] ?? 0;
  return after < 0.1 * before;
}

/** What stands out of its surroundings, which reach three quarters of a second to each side. */
export function conditionODF(values: Float32Array, framesPerSecond: number): Float32Array {
  const reach = Math.max(4, Math.round(0.75 * framesPerSecond));
  const softened = soften(values);
  const sums = new Float64Array(values.length + 1);
  for (const [at, value] of softened.entries()) sums[at + 1] = (sums[at] as number) + value;
  return softened.map((value, at) => {
    const start = Math.max(0, at - reach);
    const end = Math.min(values.length, at + reach + 1);
    const mean = ((sums[end] as number) - (sums[start] as number)) / (end - start);
    return Math.max(0, value - mean);
  });
}

/**
 * A sharp onset is in one frame, or in two when it falls between them. Spread over its neighbours it counts the same
 * either way; else every second beat of some tempi would seem weaker, and the tempo half as fast.
 */
function soften(values: Float32Array): Float32Array {
  return values.map((value, at) => (2 * value + (values[at - 1] ?? 0) + (values[at + 1] ?? 0)) / 4);
}
