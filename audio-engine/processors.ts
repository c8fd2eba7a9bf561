/*
 * Turns one channel of decoded sound into peaks, a three-band waveform with its beat grid, or the
 * energy of seven frequency ranges. The table leads from an analysis type to its measurement and
 * puts the result under that type's own key. Both waveforms cut the sound into `waveformBins`
 * bins, while the energy is averaged over frames of a fixed length.
 */
import {
  type AnalysisOptions,
  type AnalysisResults,
  type AnalysisType,
  type PeakWaveform,
  type SpectralEnergy,
  TRIBAND_WAVEFORM_VERSION,
  type TribandWaveform,
} from '../common/audio';
import { BandMeter } from '../common/audio-bands';
import { SpectrumMeter } from '../common/audio-fft';
import { detectBeatGrid } from './beat-grid-detector';

/** One channel of a decoded file. */
export interface Sound {
  samples: Float32Array;
  sampleRate: number;
  /** Seconds. */
  duration: number;
}

type Processor = (sound: Sound, options: AnalysisOptions) => AnalysisResults;

export const PROCESSORS: Record<AnalysisType, Processor> = {
  waveform: (sound, options) => ({ waveform: measurePeaks(sound, options) }),
  'triband-waveform': (sound, options) => ({ tribandWaveform: measureBands(sound, options) }),
  'spectral-energy': (sound) => ({ spectralEnergy: measureSpectralEnergy(sound) }),
};

export function measurePeaks(
  { samples, sampleRate, duration }: Sound,
  { waveformBins }: AnalysisOptions,
): PeakWaveform {
  // 1000 samples in 300 bins give 3 a bin, and the last 100 count nowhere. With fewer samples than
  // bins the size is 0, and so is every peak.
  const size = Math.floor(samples.length / waveformBins);
  const peakOf = (part: Float32Array) => part.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0);
  const peaks = Array.from({ length: waveformBins }, (_, bin) =>
    peakOf(samples.subarray(bin * size, (bin + 1) * size)),
  );
  return { peaks, duration, sampleRate };
}

export function measureBands(
  { samples, sampleRate, duration }: Sound,
  { waveformBins: bins, fftSize, bpm: hint }: AnalysisOptions,
): TribandWaveform {
  const meter = new BandMeter(samples, sampleRate, { bins, fftSize });
  // All bins come first, because `bands` scales each band to its loudest bin measured so far.
  for (let bin = 0; bin < bins; bin++) meter.measure(bin);
  const { bpm: detectedBpm, firstBeatTime, confidence: beatgridConfidence } = detectBeatGrid(samples, sampleRate, hint);
  const beat = { detectedBpm, firstBeatTime, beatgridConfidence };
  return { ...meter.bands, bins, duration, sampleRate, version: TRIBAND_WAVEFORM_VERSION, ...beat };
}

const ENERGY_FRAME = 4096;
const BANDS = [
  { label: 'Sub Bass', low: 20, high: 60 },
  { label: 'Bass', low: 60, high: 250 },
  { label: 'Low Mids', low: 250, high: 500 },
  { label: 'Mids', low: 500, high: 2000 },
  { label: 'Upper Mids', low: 2000, high: 4000 },
  { label: 'Presence', low: 4000, high: 6000 },
  { label: 'Brilliance', low: 6000, high: 20_000 },
];

export function measureSpectralEnergy({ samples, sampleRate }: Sound): SpectralEnergy {
  const spectrum = new SpectrumMeter(ENERGY_FRAME);
  const frames = Math.floor(samples.length / ENERGY_FRAME);
  const placeOf = (frequency: number) => Math.floor((frequency * ENERGY_FRAME) / sampleRate);
  const bands = BANDS.map((band) => ({ ...band, energy: 0 }));
  for (let frame = 0; frame < frames; frame++) {
    // The meter hands out the same array each time, so a frame must be summed up before the next
    // is measured.
    const magnitudes = spectrum.measure(samples, frame * ENERGY_FRAME);
    for (const band of bands) {
      // Both ends are included, so neighbours share a place: at 44,100 Hz, 60 Hz falls on place 5,
      // the last of Sub Bass and the first of Bass.
      const part = magnitudes.subarray(placeOf(band.low), placeOf(band.high) + 1);
      band.energy += part.reduce((sum, magnitude) => sum + magnitude * magnitude, 0) / part.length / frames;
    }
  }
  return { bands };
}
