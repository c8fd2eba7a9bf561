/** The spectrum of short pieces of sound, as the analysis page, the window's previews and the tests compute it. */

interface Twiddles {
  cosines: Float64Array;
  sines: Float64Array;
}

const twiddles = new Map<number, Twiddles>();
const bitReversals = new Map<number, Uint32Array>();

/** For all stages of a transform, one behind the other: that of `half` butterflies a block begins at `half - 1`. */
function getFftTwiddles(size: number): Twiddles {
  return remember(twiddles, size, () => {
    const angles = new Float64Array(size - 1);
    for (let half = 1; half < size; half *= 2) {
      for (let k = 0; k < half; k++) angles[half - 1 + k] = (-Math.PI * k) / half;
    }
    return { cosines: angles.map(Math.cos), sines: angles.map(Math.sin) };
  });
}

/** Where each sample stands before the first stage. */
function getFftBitReversal(size: number): Uint32Array {
  return remember(bitReversals, size, () => {
    const places = new Uint32Array(size);
    for (let index = 1; index < size; index++) {
      places[index] = ((places[index >> 1] as number) >> 1) + (index % 2 ? size / 2 : 0);
    }
    return places;
  });
}

/** Transforms in place what stands at its bit-reversed places. */
function radix2Fft(real: Float32Array, imaginary: Float32Array): void {
  const size = real.length;
  const { cosines, sines } = getFftTwiddles(size);
  for (let half = 1; half < size; half *= 2) {
    for (let k = 0; k < half; k++) {
      const cosine = cosines[half - 1 + k] as number;
      const sine = sines[half - 1 + k] as number;
      for (let lower = k; lower < size; lower += 2 * half) {
        const upper = lower + half;
        const upperReal = real[upper] as number;
        const upperImaginary = imaginary[upper] as number;
        const turnedReal = upperReal * cosine - upperImaginary * sine;
        const turnedImaginary = upperReal * sine + upperImaginary * cosine;
        const lowerReal = real[lower] as number;
        const lowerImaginary = imaginary[lower] as number;
        real[upper] = lowerReal - turnedReal;
        imaginary[upper] = lowerImaginary - turnedImaginary;
        real[lower] = lowerReal + turnedReal;
        imaginary[lower] = lowerImaginary + turnedImaginary;
      }
    }
  }
}

function hannWindow(size: number): Float32Array {
  return Float32Array.from({ length: size }, (_, k) => 0.5 * (1 - Math.cos((2 * Math.PI * k) / (size - 1))));
}

/** Measures how strong each frequency is in a frame of sound, with the same few arrays for every frame. */
export class SpectrumMeter {
  /** The frame measured last: one magnitude for each multiple of the sample rate divided by `size`, below its half. */
  readonly magnitudes: Float32Array;
  readonly #size: number;
  readonly #window: Float32Array;
  readonly #real: Float32Array;
  readonly #imaginary: Float32Array;

  constructor(size: number) {
    this.#size = size;
    this.#window = hannWindow(size);
    this.#real = new Float32Array(size / 2);
    this.#imaginary = new Float32Array(size / 2);
    this.magnitudes = new Float32Array(size / 2);
  }

  /** Behind the last sample there is silence. */
  measure(samples: Float32Array, start: number): Float32Array {
    // Sound has no imaginary part. Every second sample takes its place, which makes the transform half as long.
    const places = getFftBitReversal(this.#size / 2);
    for (let pair = 0; pair < places.length; pair++) {
      const place = places[pair] as number;
      const at = start + 2 * pair;
      this.#real[place] = (samples[at] ?? 0) * (this.#window[2 * pair] as number);
      this.#imaginary[place] = (samples[at + 1] ?? 0) * (this.#window[2 * pair + 1] as number);
    }
    radix2Fft(this.#real, this.#imaginary);
    this.#untangle();
    return this.magnitudes;
  }

  /** The last stage of the whole transform, which joins the even samples with the odd ones. */
  #untangle(): void {
    const half = this.#size / 2;
    const { cosines, sines } = getFftTwiddles(this.#size);
    for (let k = 0; k < half; k++) {
      const mirrored = k === 0 ? 0 : half - k;
      const real = this.#real[k] as number;
      const imaginary = this.#imaginary[k] as number;
      const mirroredReal = this.#real[mirrored] as number;
      const mirroredImaginary = this.#imaginary[mirrored] as number;
      const oddReal = imaginary + mirroredImaginary;
      const oddImaginary = mirroredReal - real;
      const cosine = cosines[half - 1 + k] as number;
      const sine = sines[half - 1 + k] as number;
      const sumReal = real + mirroredReal + oddReal * cosine - oddImaginary * sine;
      const sumImaginary = imaginary - mirroredImaginary + oddReal * sine + oddImaginary * cosine;
      this.magnitudes[k] = Math.sqrt(sumReal * sumReal + sumImaginary * sumImaginary) / 2;
    }
  }
}

export function isPowerOfTwo(size: number): boolean {
  return Number.isInteger(size) && size >= 2 && Number.isInteger(Math.log2(size));
}

function remember<Table>(tables: Map<number, Table>, size: number, make: () => Table): Table {
  const table = tables.get(size) ?? make();
  tables.set(size, table);
  return table;
}
