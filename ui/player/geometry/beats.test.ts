/*
 * Checks the arithmetic of beats and loops: snapping a time to the grid, making a loop from the
 * playhead, and dragging one edge of a loop. Times are whole milliseconds, and most cases use 120
 * BPM, where a beat lasts 500 ms.
 */
import { expect, it } from 'vitest';
import { beatLoopFromPlayhead, snapToBeat } from './beats';
import { draggedBounds } from './loop-bounds';

// With the first beat at 50 ms, 10 100 is 20.1 beats further on, which rounds to 20: 50 + 20 × 500
// = 10 050. A tempo of 0 gives no beat length, so the time comes back unchanged.
it.each([
  ['to the nearest beat', 10_100, 120, 10_050],
  ['also before the first one', 40, 120, 50],
  ['but never before the track', 10, 30, 50],
  ['and nowhere without a tempo', 10_100, 0, 10_100],
])('goes %s', (_where, ms, bpm, expected) => {
  // `firstBeat` is in seconds, unlike `ms`: 0.05 is 50 ms.
  expect(snapToBeat(ms, { bpm, firstBeat: 0.05 })).toBe(expected);
});

// At 128 BPM a beat lasts 468.75 ms, so four end at 1000 + 1875 = 2875. The third and fourth cases
// lie on either side of half a beat (250 ms): 300 ms left before the end make a shortened loop,
// 200 ms make none. A duration of 0 sets no end.
it.each([
  [1000, 4, 128, 0, { startMs: 1000, endMs: 2875 }],
  [-200, 1, 120, 0, { startMs: 0, endMs: 500 }],
  [299_700, 4, 120, 300_000, { startMs: 299_700, endMs: 300_000 }],
  [299_800, 4, 120, 300_000, undefined],
  [1000, 4, undefined, 0, undefined],
])('from %i ms, a loop of %i beats at %s BPM ends with the track', (startMs, beats, bpm, durationMs, expected) => {
  expect(beatLoopFromPlayhead(startMs, beats, bpm, durationMs)).toEqual(expected);
});

/**
 * Beats fall on multiples of 500 ms, so 4190 snaps to 4000.
 */
const grid = { bpm: 120, firstBeat: 0 };
// The start is held back from the end at 3000: by 250 ms with the grid, which gives 2750, and by
// 100 ms without one, which gives 2900.
it.each([
  ['an end to a beat', 'endMs', 4190, grid, false, { startMs: 2000, endMs: 4000 }],
  ['an end freely', 'endMs', 4190, grid, true, { startMs: 2000, endMs: 4190 }],
  ['a start no nearer than half a beat', 'startMs', 9000, grid, false, { startMs: 2750, endMs: 3000 }],
  ['a start no nearer than 100 ms without a grid', 'startMs', 9000, undefined, false, { startMs: 2900, endMs: 3000 }],
  ['an end no further than the track', 'endMs', 99_000, undefined, false, { startMs: 2000, endMs: 60_000 }],
] as const)('drags %s', (_what, edge, ms, beatgrid, isFree, expected) => {
  const loop = { startMs: 2000, endMs: 3000 };
  // `trackMs` is what holds the end dragged to 99 000 at 60 000.
  expect(draggedBounds(loop, edge, ms, { beatgrid, isFree, trackMs: 60_000 })).toEqual(expected);
});
