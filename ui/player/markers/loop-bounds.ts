import type { LoopBounds } from '../geometry/beats';

const NUDGE_MS = 10;
const MIN_LOOP_MS = 100;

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
