/*
 * Turns a track's preparation into two ID3 frames, one with colour, cues, loops and tempo lock,
 * the other with a beat grid of a single marker: the first beat and one tempo for the whole track.
 */
import { bytes, entry, f32, geobFrame, geobObject, markers2, syncSafe, u32 } from '../../tests/tag-bytes';
import type { Preparation } from './preparation';

const DEFAULT_COLOR = 0xffffff;

/** The frames of an ID3 tag in which Serato keeps a track's markers and its beat grid. */
export function seratoFrames({ color, isBpmLocked, firstBeat, cuePoints, loops }: Preparation, bpm = 120): Buffer[] {
  const payload = markers2(
    entry('COLOR', 0, colorBytes(color)),
    ...cuePoints.map((cue) =>
      entry('CUE', 0, cue.index, u32(cue.positionMs), 0, colorBytes(cue.color), 0, 0, cue.name ?? '', 0),
    ),
    ...loops.map(({ index, startMs, endMs, isLocked, name, ...loop }) =>
      entry(
        'LOOP',
        ...[0, index, u32(startMs), u32(endMs), u32(0xffffffff), u32(Number.parseInt(loop.color.slice(1), 16))],
        ...[0, Number(isLocked), name ?? '', 0],
      ),
    ),
    entry('BPMLOCK', Number(isBpmLocked)),
  );
  const grid = bytes(1, 0, u32(1), f32(firstBeat), f32(bpm), 0);
  return [geobFrame('Serato Markers2', geobObject(payload), syncSafe), geobFrame('Serato BeatGrid', grid, syncSafe)];
}

/**
 * Three bytes, without the leading one of u32: #cc8800 gives cc 88 00. Loop colours have eight
 * digits and need all four bytes, so they do not come through here.
 */
function colorBytes(color: string | undefined): Buffer {
  return u32(color ? Number.parseInt(color.slice(1), 16) : DEFAULT_COLOR).subarray(1);
}
