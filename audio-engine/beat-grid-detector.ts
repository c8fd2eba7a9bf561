import { fullPhase } from './beat-lattice';
import { beatAtOnset, beatOfBassDrum, firstOnset, isOnGrid, polishPhase, walkBackAnchor } from './first-beat';
import { computeODF, conditionODF, HOP_SIZE } from './onset-function';
import { isNear } from './samples';
import { type TempoCandidate, tempoCandidates } from './tempo-candidates';
import { isTempo, TempoFits, type TrackOnsets } from './tempo-fits';

interface BeatGridEstimate {
  /** 0 when none was found. */
  bpm: number;
  /** Seconds. */
  firstBeatTime: number;
  /** 0 to 1. */
  confidence: number;
}

/** The stored first beat lies this much before the place that was found. */
const FIRST_BEAT_OFFSET_SECONDS = 0.013;
/** With such stability, one grid holds from the first beat to the last. */
const EVEN = 0.8;

/**
 * Estimates a track's tempo and its first beat from one channel of its sound. `hintBpm` is what its tags say, 0 for
 * nothing.
 */
export function detectBeatGrid(samples: Float32Array, sampleRate: number, hintBpm: number): BeatGridEstimate {
  const hint = hintBpm >= 40 && hintBpm <= 300 ? hintBpm : 0;
  const framesPerSecond = sampleRate / HOP_SIZE;
  const nothing = { bpm: hint, firstBeatTime: 0, confidence: 0 };
  const { flux, fluxLow } = computeODF(samples, sampleRate);
  if (flux.length < 8 * framesPerSecond) return nothing;

  const onsets = conditionODF(flux, framesPerSecond);
  const bass = conditionODF(fluxLow, framesPerSecond);
  const accents = onsets.map((value, at) => value + 2.5 * (bass[at] as number));
  const mean = onsets.reduce((sum, value) => sum + value, 0) / onsets.length || 1e-9;
  const track = { samples, onsets, bass, accents, mean, framesPerSecond, hint };

  const candidates = withHint(tempoCandidates(onsets, framesPerSecond), hint);
  if (candidates.length === 0) return nothing;
  const fits = new TempoFits(track, candidates);
  const { hinted } = fits;
  const fit = hinted ?? fits.best;
  if (!fit) return nothing;

  const { periodFrames, stability } = fit.grid;
  const bpm = (60 * framesPerSecond) / periodFrames;
  const confidence = Math.min(Math.max((fit.lift - 1.2) / 2.2, 0), 1) * (0.6 + 0.4 * stability) * (hinted ? 1 : 0.9);
  const onset = firstOnset(accents, framesPerSecond);
  // Where the beats are hard to follow, the tags know the tempo better.
  if (confidence < 0.5 && isTempo(hint) && isNear(bpm, hint, 0.05)) {
    const period = (60 / hint) * framesPerSecond;
    const phase = onset ?? fullPhase(accents, period)?.phase;
    if (phase !== undefined) {
      return {
        bpm: hint,
        firstBeatTime: firstBeat(track, phase, period, onset),
        confidence: Math.max(confidence, 0.3),
      };
    }
  }
  const isUpbeat = onset !== undefined && stability > EVEN && !isOnGrid(onset, fit.phase, periodFrames);
  const phase = onset === undefined || isUpbeat ? fit.phase : onset;
  return { bpm, firstBeatTime: firstBeat(track, phase, periodFrames, onset), confidence };
}

/** The hint stands for a tempo of its own where the onsets do not show it. */
function withHint(candidates: TempoCandidate[], hint: number): TempoCandidate[] {
  const [first] = candidates;
  if (!first) return hint ? [{ bpm: hint, salience: 1 }] : [];
  if (!isTempo(hint) || candidates.slice(0, 5).some(({ bpm }) => isNear(bpm, hint, 0.02))) return candidates;
  return [...candidates, { bpm: hint, salience: 0.6 * (first.salience || 1) }];
}

/** In seconds: the beat of the grid at the first onset, or an earlier one that can be heard. */
function firstBeat(
  track: TrackOnsets & { samples: Float32Array; bass: Float32Array },
  phase: number,
  period: number,
  onset: number | undefined,
): number {
  const polished = polishPhase(track.accents, beatOfBassDrum(track.bass, phase % period, period), period);
  const wrapped = ((polished % period) + period) % period;
  const anchor = walkBackAnchor(track, beatAtOnset(wrapped, period, onset), period);
  return anchor / track.framesPerSecond - FIRST_BEAT_OFFSET_SECONDS;
}
