/*
 * Feeds calculated tones and silence to the processors and checks that each shows up in the right
 * band, at the right time and height.
 */
import { expect, it } from 'vitest';
import { measureBands, measurePeaks, measureSpectralEnergy, type Sound } from './processors';

const SAMPLE_RATE = 44_100;
const options = { fftSize: 2048, waveformBins: 600, bpm: 0 };

/** One second of each tone. */
function tones(...hertz: number[]): Sound {
  // The whole part of the time picks the tone, and 0 hertz gives silence, as the sine of 0 is 0.
  const samples = Float32Array.from({ length: hertz.length * SAMPLE_RATE }, (_, index) => {
    const second = index / SAMPLE_RATE;
    return 0.5 * Math.sin(2 * Math.PI * (hertz[Math.floor(second)] ?? 0) * second);
  });
  return { samples, sampleRate: SAMPLE_RATE, duration: hertz.length };
}

it('shows each tone in its own band, and nothing of silence', () => {
  const { low, mid, high, bins } = measureBands(tones(100, 0, 1000, 5000), options);
  expect(bins).toBe(600);
  // Four seconds in 600 bins are 150 bins each, so these lie in the middle of each second, away
  // from the changes of tone.
  const middles = [75, 225, 375, 525];
  expect(middles.map((bin) => (low[bin] ?? 0) > 100)).toEqual([true, false, false, false]);
  expect(middles.map((bin) => (mid[bin] ?? 0) > 100)).toEqual([false, false, true, false]);
  expect(middles.map((bin) => (high[bin] ?? 0) > 100)).toEqual([false, false, false, true]);
  expect([low[225], mid[225], high[225]]).toEqual([0, 0, 0]);
  expect(measureBands(tones(0), options).low.some(Boolean)).toBe(false);
});

it('measures peaks and the energy of each band', () => {
  const { peaks } = measurePeaks(tones(0, 440), options);
  // Two seconds here, so 300 bins each: bin 100 is in the silence and bin 500 in the tone, whose
  // amplitude is 0.5.
  expect([peaks[100], peaks[500]]).toEqual([0, expect.closeTo(0.5, 2)]);
  const { bands } = measureSpectralEnergy(tones(3000, 3000));
  const loudest = bands.toSorted((one, other) => other.energy - one.energy)[0];
  expect(loudest?.label).toBe('Upper Mids');
  // Silence must give exactly 0; a division by a total of zero would show up here as NaN.
  expect(measureSpectralEnergy({ ...tones(1), samples: new Float32Array(4000) }).bands[0]?.energy).toBe(0);
});
