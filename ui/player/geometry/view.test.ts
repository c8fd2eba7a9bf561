/*
 * Checks the arithmetic between seconds of the track and pixels of the view: frames around a
 * playhead, places of markers and loops, bar numbers and the length of a waveform bin. The cases
 * pass literal values to functions that return plain results, so they share no state and can run
 * in any order.
 */
import { expect, it } from 'vitest';
import { gridLines } from './grid-lines';
import { cueMarkerPosition, frameAround, loopRegionPosition } from './view';
import { waveTimeline } from './wave-time';

it('moves a zoomed view by whole pixels, so that what is drawn in it keeps its distances', () => {
  const markerAt = (playhead: number) => cueMarkerPosition(100.37, frameAround(playhead, 240, 64, 900), 900, 1).x;
  // At zoom 64 a track of 240 s shows 3.75 s, so each of the 900 pixels is about 4.17 ms.
  const pixel = 240 / 64 / 900;
  for (let step = 1; step < 50; step++) expect(markerAt(100 + step * pixel)).toBe(markerAt(100) - step);
});

it('cuts a loop off outside the view, and hides what is further off', () => {
  const frame = { view: { startTime: 10, endTime: 20 }, duration: 300, playhead: 15 };
  // The start would lie at -1000 and is cut at -50; the end lies at 200, which leaves a width of
  // 250.
  expect(loopRegionPosition(0, 12, frame, 1000, 1)).toEqual({ x: -50, width: 250, visible: true });
  expect(loopRegionPosition(30, 40, frame, 1000, 1).visible).toBe(false);
  expect(cueMarkerPosition(9.6, frame, 1000, 1)).toEqual({ x: -40, visible: true });
  expect(cueMarkerPosition(9.4, frame, 1000, 1).visible).toBe(false);
});

it.each([
  ['every bar and beat', { startTime: 8, endTime: 12 }, 120, [-1, undefined, undefined, undefined, 1]],
  ['every eighth bar of a whole track', undefined, 120, [1, 9, 17, 25, 33, 41]],
  ['fewer where they would stand too close', undefined, 3600, [1, 65, 129]],
])('draws %s', (_what, view, duration, expected) => {
  // 3600 s on 1000 pixels give a beat 0.14 pixels, so the step doubles from 32 to 256 beats, which
  // is 64 bars.
  const lines = gridLines({ view, duration, playhead: 0 }, { bpm: 120, firstBeat: 10 }, duration > 1000 ? 1000 : 600);
  expect(lines.map(({ bar }) => bar).slice(0, expected.length)).toEqual(expected);
});

it('knows when the last bin of a waveform is heard', () => {
  // 10,799 samples are left over: spread over the bins they would shift the end by a quarter of a second.
  const duration = Math.fround((10_800 * 980 + 10_700) / 44_100);
  const bands = { low: new Uint8Array(), mid: new Uint8Array(), high: new Uint8Array(), version: 1 };
  const { secondsPerBin } = waveTimeline({ ...bands, bins: 10_800, duration, sampleRate: 44_100 });
  expect(secondsPerBin * 44_100).toBeCloseTo(980, 6);
});
