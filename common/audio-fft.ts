/** The spectrum of short pieces of sound, as the analysis page, the window's previews and the tests compute it. */

/** One behind the other, each with its real part first. The engine is faster with doubles than with floats. */
type ComplexNumbers = Float64Array;

/** Points that go once around, clockwise. */
function unitCircle(count: number): ComplexNumbers {
  return Float64Array.from({ length: 2 * count }, (_, at) => {
    const angle = (2 * Math.PI * Math.floor(at / 2)) / count;
    return at % 2 === 0 ? Math.cos(angle) : -Math.sin(angle);
  });
}

/**
 * A stage of the transform that joins four numbers at a time, which takes less than two stages that join two. It leaves
 * them in another array, so that they stand in their order after the last stage. The first `stride` is 2, and each
 * stage makes it four times as long.
 */
function joinFours(from: ComplexNumbers, to: ComplexNumbers, stride: number, circle: ComplexNumbers): void {
  const quarter = from.length / 4;
  const scale = circle.length / from.length;
  for (let start = 0; start < quarter; start += stride) {
    const turn = start * scale;
    const cosine1 = circle[turn] as number;
    const sine1 = circle[turn + 1] as number;
    const cosine2 = circle[2 * turn] as number;
    const sine2 = circle[2 * turn + 1] as number;
    const cosine3 = circle[3 * turn] as number;
    const sine3 = circle[3 * turn + 1] as number;
    for (let at = start; at < start + stride; at += 2) {
      const real0 = from[at] as number;
      const imaginary0 = from[at + 1] as number;
      const real1 = from[at + quarter] as number;
      const imaginary1 = from[at + quarter + 1] as number;
      const real2 = from[at + 2 * quarter] as number;
      const imaginary2 = from[at + 2 * quarter + 1] as number;
      const real3 = from[at + 3 * quarter] as number;
      const imaginary3 = from[at + 3 * quarter + 1] as number;

      const evenReal = real0 + real2;
      const evenImaginary = imaginary0 + imaginary2;
      const oddReal = real1 + real3;
      const oddImaginary = imaginary1 + imaginary3;
      const evenRealGap = real0 - real2;
      const evenImaginaryGap = imaginary0 - imaginary2;
      const oddRealGap = real1 - real3;
      const oddImaginaryGap = imaginary1 - imaginary3;

      const sumReal1 = evenRealGap + oddImaginaryGap;
      const sumImaginary1 = evenImaginaryGap - oddRealGap;
      const sumReal2 = evenReal - oddReal;
      const sumImaginary2 = evenImaginary - oddImaginary;
      const sumReal3 = evenRealGap - oddImaginaryGap;
      const sumImaginary3 = evenImaginaryGap + oddRealGap;

      const place = at + 3 * start;
      to[place] = evenReal + oddReal;
      to[place + 1] = evenImaginary + oddImaginary;
      to[place + stride] = sumReal1 * cosine1 - sumImaginary1 * sine1;
      to[place + stride + 1] = sumReal1 * sine1 + sumImaginary1 * cosine1;
      to[place + 2 * stride] = sumReal2 * cosine2 - sumImaginary2 * sine2;
      to[place + 2 * stride + 1] = sumReal2 * sine2 + sumImaginary2 * cosine2;
      to[place + 3 * stride] = sumReal3 * cosine3 - sumImaginary3 * sine3;
      to[place + 3 * stride + 1] = sumReal3 * sine3 + sumImaginary3 * cosine3;
    }
  }
}

/** The last stage where the count of numbers is no power of four. */
function joinTwos(from: ComplexNumbers, to: ComplexNumbers): void {
  const half = from.length / 2;
  for (let at = 0; at < half; at++) {
    const one = from[at] as number;
    const other = from[at + half] as number;
    to[at] = one + other;
    to[at + half] = one - other;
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
  readonly #circle: ComplexNumbers;
  #numbers: ComplexNumbers;
  #spare: ComplexNumbers;

  constructor(size: number) {
    this.#window = hannWindow(size);
    this.#circle = unitCircle(size);
    this.#numbers = new Float64Array(size);
    this.#spare = new Float64Array(size);
    this.magnitudes = new Float32Array(size / 2);
  }

  /** Behind the last sample there is silence. */
  measure(samples: Float32Array, start: number): Float32Array {
    this.#load(samples, start);
    const { length } = this.#numbers;
    let stride = 2;
    for (; 4 * stride <= length; stride *= 4) {
      joinFours(this.#numbers, this.#spare, stride, this.#circle);
      this.#swap();
    }
    if (stride < length) {
      joinTwos(this.#numbers, this.#spare);
      this.#swap();
    }
    this.#untangle();
    return this.magnitudes;
  }

  /** Sound has no imaginary part. Every second sample takes its place, which makes the transform half as long. */
  #load(samples: Float32Array, start: number): void {
    const numbers = this.#numbers;
    const window = this.#window;
    // Where a loop once reads behind the end of an array, the engine makes it several times as slow for good.
    const frame = samples.subarray(start, start + numbers.length);
    for (let at = 0; at < frame.length; at++) numbers[at] = (frame[at] as number) * (window[at] as number);
    numbers.fill(0, frame.length);
  }

  #swap(): void {
    [this.#numbers, this.#spare] = [this.#spare, this.#numbers];
  }

  /** The last stage of the whole transform joins the even samples with the odd ones. It yields two magnitudes at once. */
  #untangle(): void {
    const { magnitudes } = this;
    const numbers = this.#numbers;
    const circle = this.#circle;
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
