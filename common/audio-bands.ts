import { SpectrumMeter } from './audio-fft';

const LOW_MAX = 250;
const MID_MAX = 2000;

interface Bands {
  low: Uint8Array;
  mid: Uint8Array;
  high: Uint8Array;
}

interface BandOptions {
  bins: number;
  fftSize: number;
}

/** How loud one channel of sound is below 250 Hz, below 2000 Hz and above, in as many bins as asked for. */
export class BandMeter {
  readonly #samples: Float32Array;
  readonly #samplesPerBin: number;
  readonly #spectrum: SpectrumMeter;
  /** The first frequencies that belong to the middle and to the high band. */
  readonly #midStart: number;
  readonly #highStart: number;
  readonly #low: Float64Array;
  readonly #mid: Float64Array;
  readonly #high: Float64Array;

  constructor(samples: Float32Array, sampleRate: number, { bins, fftSize }: BandOptions) {
    this.#samples = samples;
    this.#samplesPerBin = samplesPerBin(samples.length, bins);
    this.#spectrum = new SpectrumMeter(fftSize);
    this.#midStart = Math.floor((LOW_MAX * fftSize) / sampleRate);
    this.#highStart = Math.floor((MID_MAX * fftSize) / sampleRate);
    this.#low = new Float64Array(bins);
    this.#mid = new Float64Array(bins);
    this.#high = new Float64Array(bins);
  }

  measure(bin: number): void {
    const magnitudes = this.#spectrum.measure(this.#samples, bin * this.#samplesPerBin);
    this.#low[bin] = sum(magnitudes, 0, this.#midStart);
    this.#mid[bin] = sum(magnitudes, this.#midStart, this.#highStart);
    this.#high[bin] = sum(magnitudes, this.#highStart, magnitudes.length);
  }

  /** Each band scaled to its own loudest bin. */
  get bands(): Bands {
    return { low: normalizeToUint8(this.#low), mid: normalizeToUint8(this.#mid), high: normalizeToUint8(this.#high) };
  }
}

/** The rest that fills no whole bin, less than a quarter of a second, is left out. */
function samplesPerBin(sampleCount: number, bins: number): number {
  return Math.max(1, Math.floor(sampleCount / bins));
}

function sum(values: Float32Array, start: number, end: number): number {
  let total = 0;
  for (let at = start; at < end; at++) total += values[at] as number;
  return total;
}

function normalizeToUint8(values: Float64Array): Uint8Array {
  const max = values.reduce((one, other) => Math.max(one, other), 0);
  return Uint8Array.from(values, (value) => (max > 0 ? Math.round((value / max) * 255) : 0));
}
