const collator = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** Negative, 0 or positive, as `sort` wants it. */
export type Comparison = (one: unknown, other: unknown) => number;

/** Runs of digits compare as numbers, everything else without regard to case and accents. */
export const naturalCompare: Comparison = (one, other) => collator.compare(String(one ?? ''), String(other ?? ''));

/** What is no number comes first, and is equal among itself. */
export const compareNumeric: Comparison = (one, other) => {
  const [first, second] = [numberOf(one), numberOf(other)];
  return first === second ? 0 : first - second;
};

/** "2A" before "10A", "8A" before "8B"; a key that begins with no number comes first. */
export const compareCamelotKeys: Comparison = (one, other) =>
  leadingNumber(one) - leadingNumber(other) || naturalCompare(one, other);

function numberOf(value: unknown): number {
  const number = value === null ? Number.NaN : Number(value);
  return Number.isNaN(number) ? Number.NEGATIVE_INFINITY : number;
}

const leadingNumber = (value: unknown) => Number.parseInt(String(value), 10) || 0;

/**
 * The order of all values that a column has shown. Comparing texts is what takes time in a sort, so each value is put in
 * its place once; from then on rows are sorted by whole numbers, also when some have changed, come or gone.
 */
export class ValueOrder<Item> {
  private sorted: unknown[] = [];
  private readonly ranks = new Map<unknown, number>();
  private isRanked = true;

  constructor(
    private readonly read: (item: Item) => unknown,
    private readonly compare: Comparison,
  ) {}

  learn = (items: readonly Item[]): void => {
    const learnt: unknown[] = [];
    for (const item of items) {
      const value = this.valueOf(item);
      if (this.ranks.has(value)) continue;
      this.ranks.set(value, 0);
      learnt.push(value);
    }
    if (learnt.length === 0) return;
    // What is nearly in order costs `sort` few comparisons, and the order of the letters' codes costs next to nothing.
    this.sorted = this.sorted.concat(learnt.sort()).sort(this.compare);
    this.isRanked = false;
  };

  /**
   * The places of the rows, put in order. Rows of equal values keep the order they came in, in both directions.
   */
  sort(items: readonly Item[], descending: boolean): number[] {
    this.learn(items);
    if (!this.isRanked) {
      let rank = 0;
      for (const [place, value] of this.sorted.entries()) {
        if (place > 0 && this.compare(this.sorted[place - 1], value) !== 0) rank = place;
        this.ranks.set(value, rank);
      }
      this.isRanked = true;
    }
    const count = items.length;
    const direction = descending ? -1 : 1;
    const keys = Float64Array.from(items, (item, place) => {
      return direction * (this.ranks.get(this.valueOf(item)) ?? 0) * count + place;
    });
    return Array.from(keys.sort(), (key) => ((key % count) + count) % count);
  }

  /** An array puts `undefined` last without asking how it compares. */
  private valueOf(item: Item): unknown {
    return this.read(item) ?? null;
  }
}
