import type { BeatgridInfo } from '../../../common/dj';
import type { WaveformFrame } from './view';

const BEATS_PER_BAR = 4;
/** A grid over the whole track has a line every eight bars. */
const OVERVIEW_BEATS = 8 * BEATS_PER_BAR;
/** A tick needs less room than a line with its number. */
const TICK_ROOM_PX = 5;
const LABEL_ROOM_PX = 30;

interface GridLine {
  /** CSS pixels. */
  x: number;
  /** The number of the bar that begins here. None on the beats within a bar. */
  bar?: number;
  isFirstBeat: boolean;
}

/** The beats and bars in the view. Where they would stand too close, only every other one is drawn, or fewer. */
export function gridLines(
  { view, duration }: WaveformFrame,
  { bpm, firstBeat }: BeatgridInfo,
  width: number,
): GridLine[] {
  const start = view?.startTime ?? 0;
  const length = (view?.endTime ?? duration) - start;
  if (!(bpm > 0) || duration <= 0 || length <= 0) return [];

  const period = 60 / bpm;
  const beatWidth = (period / length) * width;
  let step = view ? 1 : OVERVIEW_BEATS;
  while (step * beatWidth < (step < BEATS_PER_BAR ? TICK_ROOM_PX : LABEL_ROOM_PX)) step *= 2;

  const indexAt = (seconds: number) => (seconds - firstBeat) / period;
  const lines: GridLine[] = [];
  // The number of a bar reaches into the view for a while after its line has left it.
  const first = indexAt(Math.max(start - (LABEL_ROOM_PX / width) * length, 0));
  const last = indexAt(Math.min(start + length, duration));
  for (let beat = Math.ceil(first / step) * step; beat <= last; beat += step) {
    lines.push({
      x: ((firstBeat + beat * period - start) / length) * width,
      bar: beat % BEATS_PER_BAR === 0 ? barNumber(beat) : undefined,
      isFirstBeat: beat === 0,
    });
  }
  return lines;
}

/** Counted from 1; the bars before the first downbeat from -1 backwards. */
function barNumber(beat: number): number {
  const bar = Math.floor(beat / BEATS_PER_BAR);
  return bar < 0 ? bar : bar + 1;
}
