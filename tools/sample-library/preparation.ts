import type { TrackTags } from '../../common/library';
import type { DjCueMarker, DjLoopMarker } from '../../main/dj/program-markers';
import type { Chance } from './chance';

/** What the collection's owner has set on one track before playing it. All DJ programs hold the same. */
export interface Preparation {
  color: string | undefined;
  isBpmLocked: boolean;
  /** Seconds. */
  firstBeat: number;
  cuePoints: DjCueMarker[];
  loops: DjLoopMarker[];
}

const COLORS = ['#cc0000', '#cc8800', '#88cc00', '#00cccc', '#0000cc', '#cc00cc'];
const CUE_NAMES = ['Intro', 'Vocal', 'Drop', 'Break', 'Outro', 'Mix out', '', ''];
/** Alpha first, as Serato colours all its loops. */
const LOOP_COLOR = '#0027aae1';
const LOOP_BEATS = [4, 8, 16, 32];

/** Markers stand on the beat, from the start of the track to its end. */
export function prepare(chance: Chance, { bpm = 120, duration = 240 }: TrackTags): Preparation {
  const firstBeat = chance.whole(0, 900) / 1000;
  const beatMs = 60_000 / bpm;
  const bars = Math.floor((duration * 1000) / (4 * beatMs));
  const barMs = (bar: number) => Math.round(firstBeat * 1000 + bar * 4 * beatMs);
  const cues = chance.whole(0, 5);
  return {
    color: chance.happens(0.2) ? chance.pick(COLORS) : undefined,
    isBpmLocked: chance.happens(0.1),
    firstBeat,
    cuePoints: Array.from({ length: cues }, (_, index) => ({
      index,
      positionMs: barMs(Math.floor((index * bars) / cues)),
      color: chance.pick(COLORS),
      name: chance.pick(CUE_NAMES) || undefined,
    })),
    loops: Array.from({ length: chance.happens(0.15) ? chance.whole(1, 3) : 0 }, (_, index) => {
      const startMs = barMs(chance.whole(0, bars - 8));
      return {
        index,
        startMs,
        endMs: Math.round(startMs + chance.pick(LOOP_BEATS) * beatMs),
        color: LOOP_COLOR,
        name: chance.pick(CUE_NAMES) || undefined,
        isLocked: chance.happens(0.5),
      };
    }),
  };
}
