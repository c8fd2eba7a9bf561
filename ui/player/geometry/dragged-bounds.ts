import type { BeatgridInfo } from '../../../common/dj';
import { beatLengthMs, type LoopBounds, snapToBeat } from './beats';

const MIN_LOOP_MS = 100;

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
