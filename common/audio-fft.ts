/** The spectrum of short pieces of sound, as the analysis page, the window's previews and the tests compute it. */

/** One behind the other, each with its real part first. The engine is faster with doubles than with floats. */
type ComplexNumbers = Float64Array;

const twiddles = new Map<number, ComplexNumbers>();
const bitReversals = new Map<number, Uint32Array>();

/** Points that go once around, clockwise. */
function getFftTwiddles(size: number): ComplexNumbers {
  return remember(twiddles, size, () =>
    Float64Array.from({ length: 2 * size }, (_, at) => {
      const angle = (2 * Math.PI * Math.floor(at / 2)) / size;
      return at % 2 === 0 ? Math.cos(angle) : -Math.sin(angle);
    }),
  );
}

/** Where each number stands before the first stage. */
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
function radix2Fft(numbers: ComplexNumbers): void {
  const size = numbers.length / 2;
  const hasOddStages = Math.log2(size) % 2 === 1;
  if (hasOddStages) joinTwos(numbers);
  for (let half = hasOddStages ? 2 : 1; half < size; half *= 4) joinFours(numbers, half);
}

/** The first stage, in which nothing has to be turned. */
function joinTwos(numbers: ComplexNumbers): void {
  for (let at = 0; at < numbers.length; at += 4) {
    const real = numbers[at] as number;
    const imaginary = numbers[at + 1] as number;
    const upperReal = numbers[at + 2] as number;
    const upperImaginary = numbers[at + 3] as number;
    numbers[at] = real + upperReal;
    numbers[at + 1] = imaginary + upperImaginary;
    numbers[at + 2] = real - upperReal;
    numbers[at + 3] = imaginary - upperImaginary;
  }
}

/** Two stages at once, that of `half` butterflies a block and the next one, which takes less than one after the other. */
function joinFours(numbers: ComplexNumbers, half: number): void {
  const circle = getFftTwiddles(numbers.length / 2);
  const step = circle.length / (4 * half);
  const gap = 2 * half;
  for (let k = 0; k < half; k++) {
    const turn = k * step;
    const cosine1 = circle[2 * turn] as number;
    const sine1 = circle[2 * turn + 1] as number;
    const cosine2 = circle[turn] as number;
    const sine2 = circle[turn + 1] as number;
    const cosine3 = circle[3 * turn] as number;
    const sine3 = circle[3 * turn + 1] as number;
    for (let at0 = 2 * k; at0 < numbers.length; at0 += 4 * gap) {
      const at1 = at0 + gap;
      const at2 = at1 + gap;
      const at3 = at2 + gap;
      const real0 = numbers[at0] as number;
      const imaginary0 = numbers[at0 + 1] as number;
      const unturnedReal1 = numbers[at1] as number;
      const unturnedImaginary1 = numbers[at1 + 1] as number;
      const unturnedReal2 = numbers[at2] as number;
      const unturnedImaginary2 = numbers[at2 + 1] as number;
      const unturnedReal3 = numbers[at3] as number;
      const unturnedImaginary3 = numbers[at3 + 1] as number;

      const real1 = unturnedReal1 * cosine1 - unturnedImaginary1 * sine1;
      const imaginary1 = unturnedReal1 * sine1 + unturnedImaginary1 * cosine1;
      const real2 = unturnedReal2 * cosine2 - unturnedImaginary2 * sine2;
      const imaginary2 = unturnedReal2 * sine2 + unturnedImaginary2 * cosine2;
      const real3 = unturnedReal3 * cosine3 - unturnedImaginary3 * sine3;
      const imaginary3 = unturnedReal3 * sine3 + unturnedImaginary3 * cosine3;

      numbers[at0] = real0 + real1 + (real2 + real3);
      numbers[at0 + 1] = imaginary0 + imaginary1 + (imaginary2 + imaginary3);
      numbers[at1] = real0 - real1 + (imaginary2 - imaginary3);
      numbers[at1 + 1] = imaginary0 - imaginary1 - (real2 - real3);
      numbers[at2] = real0 + real1 - (real2 + real3);
      numbers[at2 + 1] = imaginary0 + imaginary1 - (imaginary2 + imaginary3);
      numbers[at3] = real0 - real1 - (imaginary2 - imaginary3);
      numbers[at3 + 1] = imaginary0 - imaginary1 + (real2 - real3);
    }
  }
}

function hannWindow(size: number): Float64Array {
  return Float64Array.from({ length: size }, (_, k) => 0.5 * (1 - Math.cos((2 * Math.PI * k) / (size - 1))));
}

/** Measures how strong each frequency is in a frame of sound, with the same few arrays for every frame. */
export class SpectrumMeter {
  /** The frame measured last: one magnitude for each multiple of the sample rate divided by `size`, below its half. */
  readonly magnitudes: Float32Array;
  readonly #window: Float64Array;
  readonly #numbers: ComplexNumbers;

  constructor(size: number) {
    this.#window = hannWindow(size);
    this.#numbers = new Float64Array(size);
    this.magnitudes = new Float32Array(size / 2);
  }

  /** Behind the last sample there is silence. */
  measure(samples: Float32Array, start: number): Float32Array {
    this.#load(samples, start);
    radix2Fft(this.#numbers);
    this.#untangle();
    return this.magnitudes;
  }

  /** Sound has no imaginary part. Every second sample takes its place, which makes the transform half as long. */
  #load(samples: Float32Array, start: number): void {
    const places = getFftBitReversal(this.#numbers.length / 2);
    const numbers = this.#numbers;
    const window = this.#window;
    let frame = samples.subarray(start, start + numbers.length);
    if (frame.length < numbers.length) {
      // Where a loop once reads behind the end of an array, the engine makes it several times as slow for good.
      const whole = new Float32Array(numbers.length);
      whole.set(frame);
      frame = whole;
    }
    for (let pair = 0; pair < places.length; pair++) {
      const at = 2 * pair;
      const place = 2 * (places[pair] as number);
      numbers[place] = (frame[at] as number) * (window[at] as number);
      numbers[place + 1] = (frame[at + 1] as number) * (window[at + 1] as number);
    }
  }

  /** The last stage of the whole transform joins the even samples with the odd ones. It yields two magnitudes at once. */
  #untangle(): void {
    const { magnitudes } = this;
    const numbers = this.#numbers;
    const circle = getFftTwiddles(numbers.length);
    magnitudes[0] = Math.abs((numbers[0] as number) + (numbers[1] as number));
    for (let k = 1; k <= magnitudes.length / 2; k++) {
      const mirrored = magnitudes.length - k;
      const real = numbers[2 * k] as number;
      const imaginary = numbers[2 * k + 1] as number;
      const mirroredReal = numbers[2 * mirrored] as number;
      const mirroredImaginary = numbers[2 * mirrored + 1] as number;
      const evenReal = real + mirroredReal;
      const evenImaginary = imaginary - mirroredImaginary;
      const oddReal = imaginary + mirroredImaginary;
      const oddImaginary = mirroredReal - real;
      const cosine = circle[2 * k] as number;
      const sine = circle[2 * k + 1] as number;
      const turnedReal = oddReal * cosine - oddImaginary * sine;
      const turnedImaginary = oddReal * sine + oddImaginary * cosine;
      magnitudes[k] = lengthOf(evenReal + turnedReal, evenImaginary + turnedImaginary) / 2;
      magnitudes[mirrored] = lengthOf(evenReal - turnedReal, evenImaginary - turnedImaginary) / 2;
    }
  }
}

function lengthOf(real: number, imaginary: number): number {
  return Math.sqrt(real * real + imaginary * imaginary);
}

export function isPowerOfTwo(size: number): boolean {
  return Number.isInteger(size) && size >= 2 && Number.isInteger(Math.log2(size));
}

function remember<Table>(tables: Map<number, Table>, size: number, make: () => Table): Table {
  const table = tables.get(size) ?? make();
  tables.set(size, table);
  return table;
}
