import { HOP_SIZE } from './onset-function';
import { interp, peakOffset, weightedMedian } from './samples';

/** All positions here are counted in values of the onset function, with fractions. */

/** The first clear onset within half a minute. Undefined when nothing stands out. */
export function firstOnset(onsets: Float32Array, framesPerSecond: number): number | undefined {
  const sounding = onsets.filter((value) => value > 0);
  const mean = sounding.reduce((sum, value) => sum + value, 0) / Math.max(1, sounding.length);
  const limit = Math.min(onsets.length - 1, Math.round(30 * framesPerSecond));
  for (const threshold of [3, 2, 1.3]) {
    for (let at = 1; at < limit; at++) {
      const [left = 0, value = 0, right = 0] = onsets.subarray(at - 1, at + 2);
      if (value > threshold * mean && value >= left && value >= right) return at + peakOffset(left, value, right);
    }
  }
  return undefined;
}

/** Whether an onset falls on a beat of the grid or halfway between two: an upbeat or a crackle does not. */
export function isOnGrid(onset: number, phase: number, period: number): boolean {
  const halfBeats = (2 * (onset - phase)) / period;
  return Math.abs(halfBeats - Math.round(halfBeats)) < 0.2;
}

/** So many times stronger must the bass be between the beats: a bass line alone often plays there. */
const BASS_DRUM_LEAD = 2.5;

/**
 * Hi-hats between the beats can be sharper than a soft bass drum on them. Where nearly all bass begins halfway between the
 * beats of a grid, the beats are there.
 */
export function beatOfBassDrum(bass: Float32Array, phase: number, period: number): number {
  const between = phase + period / 2;
  return strengthNear(bass, between, period) > BASS_DRUM_LEAD * strengthNear(bass, phase, period) ? between : phase;
}

/** Bass takes a moment to rise. */
function strengthNear(bass: Float32Array, phase: number, period: number): number {
  let sum = 0;
  for (let at = phase; at < bass.length; at += period) {
    const middle = Math.round(at);
    sum += Math.max(...bass.subarray(Math.max(0, middle - 2), middle + 3));
  }
  return sum;
}

/** Moves a grid by as much as the onsets close to its beats lie beside them. */
export function polishPhase(onsets: Float32Array, phase: number, period: number): number {
  const offsets: { value: number; weight: number }[] = [];
  const beats = Math.floor((onsets.length - phase) / period);
  for (let beat = 0; beat < beats; beat++) {
    const expected = phase + beat * period;
    const peak = nearestPeak(onsets, Math.round(expected));
    if (peak && Math.abs(peak.position - expected) <= 1.5) {
      offsets.push({ value: peak.position - expected, weight: peak.strength });
    }
  }
  return offsets.length < 8 ? phase : phase + (weightedMedian(offsets) ?? 0);
}

function nearestPeak(onsets: Float32Array, at: number): { position: number; strength: number } | undefined {
  if (at < 1 || at >= onsets.length - 1) return undefined;
  const strengthAt = (place: number) => onsets[place] ?? 0;
  const top = [at, at - 1, at + 1].reduce((best, place) => (strengthAt(place) > strengthAt(best) ? place : best));
  if (top < 1 || top >= onsets.length - 1 || strengthAt(top) <= 0) return undefined;
  const offset = peakOffset(strengthAt(top - 1), strengthAt(top), strengthAt(top + 1));
  return { position: top + offset, strength: strengthAt(top) };
}

/** The grid's beat at the first onset, or the one after it. */
export function beatAtOnset(phase: number, period: number, onset: number | undefined): number {
  if (onset === undefined) return phase;
  return phase + Math.max(0, Math.round((onset - phase) / period)) * period;
}

/** A track may begin quietly: goes back from beat to beat as long as there is one to be heard. */
export function walkBackAnchor(
  { samples, onsets, framesPerSecond }: { samples: Float32Array; onsets: Float32Array; framesPerSecond: number },
  anchor: number,
  period: number,
): number {
  const loudness = (position: number) => loudnessAt(samples, position, period);
  const referenceLoudness = loudness(anchor);
  const referenceOnset = interp(onsets, anchor);
  if (referenceLoudness <= 0) return anchor;
  let position = anchor;
  for (let step = 0; step < 512 && position > 0; step++) {
    const earlier = position - period;
    const isBeforeStart = earlier < -0.03 * framesPerSecond;
    const isSilent = loudness(earlier) < 0.25 * referenceLoudness;
    const isNoBeat = earlier > 5 && referenceOnset > 0 && interp(onsets, earlier) < 0.15 * referenceOnset;
    if (isBeforeStart || isSilent || isNoBeat) break;
    position = earlier;
  }
  return position;
}

function loudnessAt(samples: Float32Array, position: number, period: number): number {
  const centre = Math.round(Math.max(0, position) * HOP_SIZE);
  const reach = Math.max(HOP_SIZE, Math.round(0.15 * period * HOP_SIZE));
  const part = samples.subarray(Math.max(0, centre - reach), centre + reach);
  return Math.sqrt(part.reduce((sum, sample) => sum + sample * sample, 0) / Math.max(1, part.length));
}
