import type { BeatgridInfo } from '../../../common/dj';

/** Beats of the loops that are made at one press. */
export const BEAT_LOOP_LENGTHS = [1, 2, 4, 8, 16, 32];

export interface LoopBounds {
  startMs: number;
  endMs: number;
}

/** None for a tempo that nothing can be counted by. */
export function beatLengthMs(bpm: number | undefined): number | undefined {
  return bpm && Number.isFinite(bpm) && bpm > 0 ? 60_000 / bpm : undefined;
}

/** The nearest beat, also before the first one. */
export function snapToBeat(ms: number, { bpm, firstBeat }: BeatgridInfo): number {
  const beat = beatLengthMs(bpm);
  if (beat === undefined) return ms;
  const anchor = firstBeat * 1000;
  return Math.max(0, anchor + Math.round((ms - anchor) / beat) * beat);
}

/** None when the track ends before half a beat is over. A length of 0 means that it is not known. */
export function beatLoopFromPlayhead(
  startMs: number,
  beats: number,
  bpm: number | undefined,
  durationMs: number,
): LoopBounds | undefined {
  const beat = beatLengthMs(bpm);
  if (beat === undefined || !Number.isFinite(startMs) || beats <= 0) return undefined;
  const start = Math.max(0, startMs);
  const wantedEnd = start + beats * beat;
  const end = durationMs > 0 ? Math.min(wantedEnd, durationMs) : wantedEnd;
  return end - start < beat / 2 ? undefined : { startMs: Math.round(start), endMs: Math.round(end) };
}

export function countBeats({ startMs, endMs }: LoopBounds, bpm: number | undefined): number | undefined {
  const beat = beatLengthMs(bpm);
  return beat && Math.max(1, Math.round((endMs - startMs) / beat));
}
