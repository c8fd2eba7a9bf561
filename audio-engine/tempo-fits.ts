import { fullPhase, meanAt, type RefinedGrid, refineGrid } from './beat-lattice';
import { isNear } from './samples';
import type { TempoCandidate } from './tempo-candidates';

/** A tempo with the even grid that fits it best. */
interface TempoFit {
  bpm: number;
  grid: RefinedGrid;
  /** Counted, like the grid's period, in values of the onset function. */
  phase: number;
  /** How much stronger the onsets are on the beat than elsewhere. */
  lift: number;
  score: number;
}

export interface TrackOnsets {
  /** Over all frequencies alike. */
  onsets: Float32Array;
  /** With more weight on the bass, which tells where the beat falls. */
  accents: Float32Array;
  /** The mean of `onsets`. */
  mean: number;
  framesPerSecond: number;
  /** What the track's tags give as its tempo; 0 for nothing. */
  hint: number;
}

const SLOWEST = 55;
const FASTEST = 210;
/** A beat is easily taken for half a one, for two, or for one of three. */
const RATIOS = [1, 2, 0.5, 1.5, 2 / 3, 4 / 3, 0.75];
const MOST_FITS = 14;
/** A doubled tempo is not faster than this: a beat of a hundred with loud hi-hats in between is no beat of two hundred. */
const FASTEST_DOUBLED = 182;
/** Hardly a song is slower. */
const SLOWEST_USUAL = 70;
/** In music, nothing stands out so clearly from everything else. */
const METRONOME_LIFT = 6;

/** All tempi that a track may have, each with its grid, and the choice among them. */
export class TempoFits {
  readonly #track: TrackOnsets;
  readonly #topSalience: number;
  /** In the order in which they were built. */
  readonly #fits: TempoFit[] = [];

  constructor(track: TrackOnsets, candidates: TempoCandidate[]) {
    this.#track = track;
    const tempi = withRelatives(candidates);
    this.#topSalience = Math.max(0, ...tempi.map(({ salience }) => salience)) || 1;
    for (const { bpm, salience } of tempi.slice(0, MOST_FITS)) {
      const fit = this.buildFit(bpm, salience);
      if (fit && !this.#fits.some((kept) => isNear(kept.bpm, fit.bpm, 0.004))) this.#fits.push(fit);
    }
  }

  /** The fit that the tags speak for, if the beats do not speak against it. */
  get hinted(): TempoFit | undefined {
    const { hint } = this.#track;
    const distance = ({ bpm }: TempoFit) => Math.abs(Math.log(bpm / hint));
    const [nearest] = this.#fits
      .filter(({ bpm }) => hint > 0 && isNear(bpm, hint, 0.05))
      .sort((one, other) => distance(one) - distance(other));
    return nearest && (nearest.grid.stability > 0.25 || nearest.lift > 1.6) ? nearest : undefined;
  }

  /** The fit with the highest score, or one of twice or half its tempo when the beats in between say so. */
  get best(): TempoFit | undefined {
    let [current] = this.#byScore;
    for (let round = 0; round < 2 && current; round++) {
      const better: TempoFit | undefined =
        this.#ofMetronome(current) ?? this.#doubled(current) ?? this.#halved(current);
      if (!better) break;
      current = better;
    }
    return current;
  }

  get #byScore(): TempoFit[] {
    return this.#fits.toSorted((one, other) => other.score - one.score);
  }

  /** Clicks may sound sharper at every second or third beat. Where nothing else sounds, the others are beats too. */
  #ofMetronome({ bpm, lift }: TempoFit): TempoFit | undefined {
    if (bpm >= SLOWEST_USUAL || lift < METRONOME_LIFT) return undefined;
    return [2, 3].map((ratio) => this.#fitOf(ratio * bpm)).find((fit) => fit && fit.lift > 0.55 * lift);
  }

  /** When something as strong sounds halfway between the beats, these are beats too. */
  #doubled({ bpm, phase, grid: { periodFrames }, lift }: TempoFit): TempoFit | undefined {
    const { onsets } = this.#track;
    const onBeat = meanAt(onsets, phase, periodFrames);
    const between = meanAt(onsets, phase, periodFrames, periodFrames / 2);
    if (onBeat <= 0 || between / onBeat <= 0.75 || 2 * bpm > FASTEST_DOUBLED) return undefined;
    const fit = this.#fitOf(2 * bpm);
    return fit && fit.lift > 0.72 * lift ? fit : undefined;
  }

  /** When every second beat is hardly there, it is none. */
  #halved({ bpm, phase, grid: { periodFrames }, lift }: TempoFit): TempoFit | undefined {
    const { onsets } = this.#track;
    const even = meanAt(onsets, phase, 2 * periodFrames);
    const odd = meanAt(onsets, phase + periodFrames, 2 * periodFrames);
    const stronger = Math.max(even, odd);
    if (stronger <= 0 || Math.min(even, odd) / stronger >= 0.32 || bpm / 2 < SLOWEST) return undefined;
    const fit = this.#fitOf(bpm / 2);
    return fit && fit.lift > 0.9 * lift ? fit : undefined;
  }

  #fitOf(bpm: number): TempoFit | undefined {
    return this.#byScore.find((fit) => isNear(fit.bpm, bpm, 0.02)) ?? this.buildFit(bpm, this.#topSalience);
  }

  /** Undefined where the onsets follow no grid of about this tempo. */
  buildFit(tempo: number, salience: number): TempoFit | undefined {
    const { onsets, accents, mean, framesPerSecond, hint } = this.#track;
    const grid = refineGrid(onsets, (60 * framesPerSecond) / tempo);
    if (!grid) return undefined;
    const bpm = (60 * framesPerSecond) / grid.periodFrames;
    const beat = isTempo(bpm) && fullPhase(accents, grid.periodFrames);
    if (!beat) return undefined;
    const lift = meanAt(onsets, beat.phase, grid.periodFrames) / mean;
    const score =
      lift *
      likelihoodOf(bpm) *
      hintBonus(bpm, hint) *
      (0.75 + (0.25 * salience) / this.#topSalience) *
      (0.75 + 0.25 * grid.stability);
    return { bpm, grid, phase: beat.phase, lift, score };
  }
}

export function isTempo(bpm: number): boolean {
  return bpm >= SLOWEST && bpm <= FASTEST;
}

/** The likeliest four, each followed by the tempi that it may be mistaken for. */
function withRelatives(candidates: TempoCandidate[]): TempoCandidate[] {
  const tempi: TempoCandidate[] = [];
  for (const { bpm, salience } of candidates.slice(0, 4)) {
    for (const ratio of RATIOS) {
      const relative = { bpm: bpm * ratio, salience: ratio === 1 ? salience : 0.9 * salience };
      if (isTempo(relative.bpm) && !tempi.some((taken) => isNear(taken.bpm, relative.bpm, 0.007))) tempi.push(relative);
    }
  }
  return tempi;
}

function likelihoodOf(bpm: number): number {
  if (bpm < 70) return 0.8;
  if (bpm < 85) return 0.95;
  return bpm > 180 ? 0.92 : 1;
}

function hintBonus(bpm: number, hint: number): number {
  if (hint === 0) return 1;
  if (isNear(bpm, hint, 0.02)) return 1.1;
  return isNear(bpm, 2 * hint, 0.02) || isNear(2 * bpm, hint, 0.02) ? 1.03 : 1;
}
