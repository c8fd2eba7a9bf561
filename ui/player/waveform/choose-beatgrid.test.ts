/*
 * Checks which source the beat grid is taken from, and when none is drawn. The tempos differ on
 * purpose between sources, 64, 127.9 and 128, so the resulting number tells which one was used.
 */
import { expect, it } from 'vitest';
import type { TribandWaveform } from '../../../common/audio';
import { chooseBeatgrid } from './choose-beatgrid';

/**
 * The choice does not read the bands, so empty ones will do.
 */
const bands = { low: new Uint8Array(), mid: new Uint8Array(), high: new Uint8Array() };
const heard = (beatgridConfidence: number): TribandWaveform => {
  const beats = { firstBeatTime: 0.073, detectedBpm: 127.9, beatgridConfidence };
  return { ...bands, bins: 1, duration: 200, sampleRate: 44_100, version: 1, ...beats };
};
const djGrid = { bpm: 64, firstBeat: 0.2 };

// Columns are the name, the DJ grid, the tag's tempo, the confidence and the expected tempo. A tag
// of 350 lies above the usable 300 and counts as none, so 0.34 misses the required 0.35.
it.each([
  ['the grid of the DJ program before all', djGrid, 128, 1, 64],
  ['what was heard, when the tags have a tempo', undefined, 128, 0.1, 127.9],
  ['nothing when no beat was heard', undefined, 128, 0, undefined],
  ['without a tempo in the tags, only what is quite sure', undefined, undefined, 0.35, 127.9],
  ['and nothing less', undefined, 350, 0.34, undefined],
])('draws %s', (_what, grid, tagBpm, confidence, bpm) => {
  expect(chooseBeatgrid({ djGrid: grid, waveform: heard(confidence), tagBpm })?.bpm).toBe(bpm);
});

// The beat detected at 0.073 s has to come out at 0.1, to within 0.0005.
it('draws a detected beat where it is heard', () => {
  const grid = chooseBeatgrid({ djGrid: undefined, waveform: heard(1), tagBpm: 128 });
  expect(grid?.firstBeat).toBeCloseTo(0.1, 3);
});
