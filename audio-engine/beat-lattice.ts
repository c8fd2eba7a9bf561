import { interp, peakOffset, weightedMedian } from './samples';

/** All positions and periods here are counted in values of the onset function, with fractions. */

export interface RefinedGrid {
  periodFrames: number;
  contrast: number;
  /** How far the beats lie from an even grid, in periods. */
  residual: number;
  /** 0 to 1: how even the beats are. */
  stability: number;
}

interface WindowPhase {
  phase: number;
  contrast: number;
}

interface GridRegression {
  period: number;
  anchorPhase: number;
  residual: number;
  meanContrast: number;
}

/** One place where the beat was found, counted in beats from another such place. */
interface GridPoint {
  position: number;
  beat: number;
  weight: number;
}

const PHASE_STEP = 0.25;
const LEAST_BEATS = 4;

/** Finds how long a beat really is, close to the given tempo. Undefined where no beat can be followed. */
export function refineGrid(onsets: Float32Array, periodFrames: number): RefinedGrid | undefined {
  let period = periodFrames;
  let grid: GridRegression | undefined;
  for (let round = 0; round < 3; round++) {
    grid = regressGrid(onsets, period);
    if (!grid) return undefined;
    const change = Math.abs(grid.period - period) / period;
    period = grid.period;
    if (change < 5e-6) break;
  }
  if (!grid) return undefined;
  const { meanContrast: contrast, residual } = grid;
  return { periodFrames: period, contrast, residual, stability: Math.max(0, 1 - 8 * residual) };
}

/** Looks where the beat falls in several parts of the track, and lays an even grid through these places. */
function regressGrid(onsets: Float32Array, period: number): GridRegression | undefined {
  const size = Math.min(Math.round(24 * period), Math.floor(onsets.length / 2));
  if (size < LEAST_BEATS * period) return undefined;
  const count = Math.max(2, Math.min(10, Math.floor(onsets.length / (size / 2))));
  const phases = Array.from({ length: count }, (_, n) => Math.round((n * (onsets.length - size)) / (count - 1)))
    .map((start) => fitWindowPhase(onsets, start, size, period))
    .filter((phase) => phase !== undefined);
  const [first] = phases;
  if (!first || phases.length < 2) return undefined;

  const reference = phases.reduce((best, phase) => (phase.contrast > best.contrast ? phase : best), first);
  const estimate = estimatePeriod(phases, period);
  const points = phases.map(({ phase, contrast }) => ({
    position: phase,
    // Where there are only hi-hats, the strongest onsets often fall halfway between the beats.
    beat: Math.round((2 * (phase - reference.phase)) / estimate) / 2,
    weight: Math.max(0.05, contrast - 1),
  }));
  const line = fitLine(points);
  if (!line) return undefined;
  const distance = ({ position, beat }: GridPoint, { anchor, period }: Line) =>
    Math.abs(position - anchor - beat * period) / period;
  const inliers = points.filter((point) => distance(point, line) <= 0.15);
  const hasInliers = inliers.length >= 2;
  const better = (hasInliers && fitLine(inliers)) || line;
  return {
    period: better.period,
    anchorPhase: better.anchor,
    residual: meanOf(hasInliers ? inliers : points, (point) => distance(point, better)),
    meanContrast: meanOf(phases, ({ contrast }) => contrast),
  };
}

/** The length of a beat between neighbouring places; those that miss the expected one by far have lost the beat. */
function estimatePeriod(phases: WindowPhase[], period: number): number {
  const local = phases.slice(1).flatMap((next, index) => {
    const previous = phases[index] as WindowPhase;
    const beats = Math.round((next.phase - previous.phase) / period);
    const value = (next.phase - previous.phase) / beats;
    if (beats < LEAST_BEATS || Math.abs(value - period) / period > 0.02) return [];
    return { value, weight: Math.max(0.05, Math.min(previous.contrast, next.contrast) - 1) };
  });
  return weightedMedian(local) ?? period;
}

interface Line {
  anchor: number;
  period: number;
}

/** Weighted least squares. */
function fitLine(points: GridPoint[]): Line | undefined {
  let [weights, beats, positions, squares, products] = [0, 0, 0, 0, 0];
  for (const { position, beat, weight } of points) {
    weights += weight;
    beats += weight * beat;
    positions += weight * position;
    squares += weight * beat * beat;
    products += weight * beat * position;
  }
  const determinant = weights * squares - beats * beats;
  if (Math.abs(determinant) < 1e-9) return undefined;
  const period = (weights * products - beats * positions) / determinant;
  if (period <= 0) return undefined;
  return { period, anchor: (positions * squares - beats * products) / determinant };
}

/** Where in a part of the track beats of the given length meet the strongest onsets. */
function fitWindowPhase(onsets: Float32Array, start: number, size: number, period: number): WindowPhase | undefined {
  const beats = Math.floor(size / period);
  if (beats < LEAST_BEATS) return undefined;
  const strengthAt = (offset: number) => sumOnGrid(onsets, start + offset, period, beats);
  const { best, strength, mean } = strongestOffset(period, strengthAt);
  if (mean <= 0) return undefined;
  const correction = peakOffset(strengthAt(best - PHASE_STEP), strength, strengthAt(best + PHASE_STEP), 1);
  return { phase: start + best + correction * PHASE_STEP, contrast: strength / mean };
}

/** Where beats of this length meet the whole track best, for a grid that is known to fit. */
export function fullPhase(values: Float32Array, period: number): WindowPhase | undefined {
  const beats = Math.floor(values.length / period) - 1;
  if (beats < LEAST_BEATS) return undefined;
  const { best, strength, mean } = strongestOffset(period, (offset) => sumOnGrid(values, offset, period, beats));
  return { phase: best, contrast: mean > 0 ? strength / mean : 0 };
}

/** How strong the onsets are on a grid, or beside it by an offset. */
export function meanAt(values: Float32Array, phase: number, period: number, offset = 0): number {
  const count = Math.floor((values.length - phase) / period);
  return count > 0 ? sumOnGrid(values, phase + offset, period, count) / count : 0;
}

function strongestOffset(period: number, strengthAt: (offset: number) => number) {
  let best = 0;
  let strength = Number.NEGATIVE_INFINITY;
  let total = 0;
  let trials = 0;
  for (let offset = 0; offset < period; offset += PHASE_STEP) {
    const value = strengthAt(offset);
    total += value;
    trials++;
    if (value <= strength) continue;
    strength = value;
    best = offset;
  }
  return { best, strength, mean: total / trials };
}

function sumOnGrid(values: Float32Array, start: number, period: number, beats: number): number {
  let sum = 0;
  for (let beat = 0; beat < beats; beat++) sum += interp(values, start + beat * period);
  return sum;
}

function meanOf<Item>(items: Item[], measure: (item: Item) => number): number {
  return items.reduce((sum, item) => sum + measure(item), 0) / items.length;
}
