import type { BeatgridInfo } from '../../../common/dj';
import { beatLengthMs, type LoopBounds, snapToBeat } from './beats';

/** No loop that the user makes or changes by hand is shorter. */
export const MIN_LOOP_MS = 100;
const NUDGE_MS = 10;

interface DragRules {
  /** The grid of the DJ program: no loop is shorter than half a beat of it. */
  beatgrid: BeatgridInfo | undefined;
  isFree: boolean;
  trackMs: number;
}

/** The loop after one of its edges was dragged to a moment. It goes to the nearest beat, unless it may stand anywhere. */
export function draggedBounds(
  { startMs, endMs }: LoopBounds,
  edge: keyof LoopBounds,
  ms: number,
  { beatgrid, isFree, trackMs }: DragRules,
): LoopBounds {
  const wanted = Math.round(beatgrid && !isFree ? snapToBeat(ms, beatgrid) : ms);
  const inTrack = Math.min(Math.max(wanted, 0), trackMs);
  const beat = beatLengthMs(beatgrid?.bpm);
  const shortest = beat ? Math.round(beat / 2) : MIN_LOOP_MS;
  return edge === 'startMs'
    ? { startMs: Math.min(inTrack, endMs - shortest), endMs }
    : { startMs, endMs: Math.max(inTrack, startMs + shortest) };
}

/** Moves one edge by a small step, as far as the track and the shortest loop allow. */
export function nudgeEdge(bounds: LoopBounds, edge: keyof LoopBounds, direction: -1 | 1, trackMs: number): LoopBounds {
  const wanted = bounds[edge] + direction * NUDGE_MS;
  return edge === 'startMs'
    ? { ...bounds, startMs: Math.max(0, Math.min(wanted, bounds.endMs - MIN_LOOP_MS)) }
    : { ...bounds, endMs: Math.min(trackEnd(trackMs), Math.max(wanted, bounds.startMs + MIN_LOOP_MS)) };
}

/** Halves or doubles the loop; it keeps its start. */
export function scaleLoop({ startMs, endMs }: LoopBounds, factor: 0.5 | 2, trackMs: number): LoopBounds {
  const end = Math.max(startMs + MIN_LOOP_MS, startMs + Math.round((endMs - startMs) * factor));
  return { startMs, endMs: Math.min(trackEnd(trackMs), end) };
}

/** A length of 0 means that it is not known. */
const trackEnd = (trackMs: number) => (trackMs > 0 ? trackMs : Number.POSITIVE_INFINITY);
