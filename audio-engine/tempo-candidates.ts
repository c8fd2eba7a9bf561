/*
 * Finds the tempi at which a track's onsets repeat by comparing the onset curve with delayed
 * copies of itself. Windows of up to twelve seconds, spread over the track, add their scores to
 * one shared histogram of tempi from 60 to 200 BPM. Its peaks, strongest first and without near
 * duplicates, become the candidates.
 */
import { interp, isNear, peakOffset } from './samples';

export interface TempoCandidate {
  bpm: number;
  salience: number;
}

const SLOWEST = 60;
const FASTEST = 200;
const HISTOGRAM_BINS = 600;
const MOST_WINDOWS = 12;
const MOST_CANDIDATES = 8;
/** A beat also repeats after two, three and four of its lengths. */
const HARMONICS = [1, 2, 3, 4];

/** The tempi at which the onsets repeat, the most likely first. Parts from all over the track have a say. */
export function tempoCandidates(onsets: Float32Array, framesPerSecond: number): TempoCandidate[] {
  const size = Math.min(onsets.length, Math.round(12 * framesPerSecond));
  if (size < 4 * framesPerSecond) return [];
  const histogram = new Float32Array(HISTOGRAM_BINS);
  for (const start of windowStarts(onsets.length, size)) {
    addWindow(histogram, onsets.subarray(start, start + size), framesPerSecond);
  }
  const candidates: TempoCandidate[] = [];
  for (const peak of findPeaks(histogram)) {
    // Peaks arrive strongest first, so among tempi within about 1.5% of each other the strongest
    // stays.
    if (!candidates.some(({ bpm }) => isNear(bpm, peak.bpm, 0.015))) candidates.push(peak);
    if (candidates.length === MOST_CANDIDATES) break;
  }
  return candidates;
}

/**
 * Several windows lie evenly apart, the first at the start and the last ending with the track. At
 * 100 frames a second, 30 seconds are 3000 frames with a size of 1200, which gives four windows,
 * at 0, 600, 1200 and 1800.
 */
function windowStarts(frames: number, size: number): number[] {
  const count = Math.min(MOST_WINDOWS, Math.max(1, Math.floor((frames - size) / (size / 2)) + 1));
  return Array.from({ length: count }, (_, k) => (count === 1 ? 0 : Math.floor((k * (frames - size)) / (count - 1))));
}

function addWindow(histogram: Float32Array, onsets: Float32Array, framesPerSecond: number): void {
  const shortestLag = Math.floor(0.3 * framesPerSecond);
  // Four beats at 60 BPM take four seconds; the two extra lags keep that place inside what
  // `interp` can read.
  const longestLag = Math.min(onsets.length - 1, Math.ceil(4 * framesPerSecond) + 2);
  const likeness = autocorrelate(onsets, shortestLag, longestLag);
  if (!likeness) return;
  for (let lag = shortestLag; lag <= Math.ceil(framesPerSecond); lag++) {
    const bpm = (60 * framesPerSecond) / lag;
    if (bpm < SLOWEST || bpm > FASTEST) continue;
    const harmonics = HARMONICS.filter((harmonic) => harmonic * lag <= longestLag);
    const total = harmonics.reduce((sum, harmonic) => sum + interp(likeness, harmonic * lag) / harmonic, 0);
    // Dividing by the weights in use keeps lags comparable when a short window leaves out late
    // harmonics: 1 to 3 weigh 1.83 together, all four 2.08.
    addToHistogram(histogram, bpm, total / harmonics.reduce((sum, harmonic) => sum + 1 / harmonic, 0));
  }
}

/** How well the onsets match themselves after each lag, 0 to 1. Undefined for silence. */
function autocorrelate(onsets: Float32Array, shortestLag: number, longestLag: number): Float32Array | undefined {
  const mean = onsets.reduce((sum, value) => sum + value, 0) / onsets.length;
  const values = onsets.map((value) => value - mean);
  const energy = values.reduce((sum, value) => sum + value * value, 0);
  if (energy <= 0) return undefined;
  const likeness = new Float32Array(longestLag + 1);
  for (let lag = shortestLag; lag <= longestLag; lag++) {
    let sum = 0;
    for (let at = lag; at < values.length; at++) sum += (values[at] as number) * (values[at - lag] as number);
    likeness[lag] = Math.max(0, sum / energy);
  }
  return likeness;
}

/** The histogram's axis is logarithmic, so that a bin is the same share of any tempo. */
const LOG_SCALE = (HISTOGRAM_BINS - 1) / Math.log(FASTEST / SLOWEST);

function addToHistogram(histogram: Float32Array, bpm: number, score: number): void {
  const position = Math.log(bpm / SLOWEST) * LOG_SCALE;
  const middle = Math.floor(position);
  // At position 10.4, bins 8 to 12 get 0.04, 0.44, 0.84, 0.76 and 0.36 of the score, so slightly
  // different tempi still add up to one peak.
  for (let bin = Math.max(0, middle - 2); bin <= Math.min(HISTOGRAM_BINS - 1, middle + 2); bin++) {
    histogram[bin] = (histogram[bin] as number) + score * Math.max(0, 1 - Math.abs(position - bin) / 2.5);
  }
}

function findPeaks(histogram: Float32Array): TempoCandidate[] {
  const peaks: TempoCandidate[] = [];
  for (let bin = 2; bin < HISTOGRAM_BINS - 2; bin++) {
    const [left = 0, salience = 0, right = 0] = histogram.subarray(bin - 1, bin + 2);
    // Strict on the left only, so two equal bins side by side give one peak, not two.
    if (salience <= left || salience < right || salience <= 0) continue;
    const position = bin + peakOffset(left, salience, right);
    peaks.push({ bpm: SLOWEST * Math.exp(position / LOG_SCALE), salience });
  }
  return peaks.sort((one, other) => other.salience - one.salience);
}
