/** Between two values of a row; 0 outside it. */
export function interp(values: Float32Array, position: number): number {
  const before = Math.floor(position);
  if (position < 0 || position >= values.length - 1) return 0;
  const value = values[before] as number;
  return value + ((values[before + 1] as number) - value) * (position - before);
}

/** How far the top of the curve through three neighbours lies from the middle one, at most `limit`. */
export function peakOffset(left: number, middle: number, right: number, limit = 0.5): number {
  const bend = left - 2 * middle + right;
  const offset = bend === 0 ? 0 : (0.5 * (left - right)) / bend;
  return Math.min(Math.max(offset, -limit), limit);
}

export interface Weighted {
  value: number;
  weight: number;
}

/** The first value, from the smallest on, at which half of the weight is reached. */
export function weightedMedian(items: Weighted[]): number | undefined {
  const half = items.reduce((total, { weight }) => total + weight, 0) / 2;
  let weightSoFar = 0;
  return items
    .toSorted((one, other) => one.value - other.value)
    .find(({ weight }) => {
      weightSoFar += weight;
      return weightSoFar >= half;
    })?.value;
}

/** Whether two tempi differ by less than about this share of each other. */
export function isNear(one: number, other: number, tolerance: number): boolean {
  return Math.abs(Math.log(one / other)) < tolerance;
}
