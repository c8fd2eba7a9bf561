const collator = new Intl.Collator('en', { numeric: true, sensitivity: 'base' });

/** Negative, 0 or positive, as `sort` wants it. */
export type Comparison = (one: unknown, other: unknown) => number;

/** Runs of digits compare as numbers, everything else without regard to case, accents and blanks at the ends. */
export const naturalCompare: Comparison = (one, other) =>
  collator.compare(String(one ?? '').trim(), String(other ?? '').trim());

/** What is no number comes first, and is equal among itself. */
export const compareNumeric: Comparison = (one, other) => {
  const first = numberOf(one);
  const second = numberOf(other);
  if (first === second) return 0;
  // A difference with a fraction would take memory of its own, a hundred megabytes of it in the sorts of a big list.
  return first < second ? -1 : 1;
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
  readonly #read: (item: Item) => unknown;
  readonly #compare: Comparison;
  /** Each value's number, in which they were met. */
  readonly #numbers = new Map<unknown, number>();
  readonly #values: unknown[] = [];
  /** The place of each value, by its number. */
  #ranks = new Uint32Array();

  #items: readonly Item[] = [];
  /** The number of each item's value, as far as they have been read. */
  #itemNumbers = new Uint32Array();
  #readCount = 0;

  constructor(read: (item: Item) => unknown, compare: Comparison) {
    this.#read = read;
    this.#compare = compare;
  }

  /** Reads the next rows ahead of the first sort. False when there are none left. */
  prepare(items: readonly Item[], count: number): boolean {
    if (items !== this.#items) {
      this.#items = items;
      this.#itemNumbers = new Uint32Array(items.length);
      this.#readCount = 0;
    }
    const met: unknown[] = [];
    const next = items.slice(this.#readCount, this.#readCount + count);
    for (const item of next) {
      // An array puts `undefined` last without asking how it compares.
      const value = this.#read(item) ?? null;
      const number = this.#numbers.get(value) ?? this.#numbers.size;
      if (number === this.#numbers.size) {
        this.#numbers.set(value, number);
        met.push(value);
      }
      this.#itemNumbers[this.#readCount++] = number;
    }
    // What is nearly in order costs `sort` few comparisons, and the order of the letters' codes costs next to nothing.
    for (const value of met.sort().sort(this.#compare)) this.#values.push(value);
    if (next.length === 0) this.#rankValues();
    return next.length > 0;
  }

  /**
   * The places of the rows, put in order. Rows of equal values keep the order they came in, in both directions.
   */
  sort(items: readonly Item[], descending: boolean): number[] {
    this.prepare(items, items.length);
    this.#rankValues();
    const count = items.length;
    const direction = descending ? -1 : 1;
    const keys = new Float64Array(count);
    this.#itemNumbers.forEach((number, place) => {
      keys[place] = direction * Number(this.#ranks[number]) * count + place;
    });
    return Array.from(keys.sort(), (key) => ((key % count) + count) % count);
  }

  #rankValues(): void {
    if (this.#ranks.length === this.#values.length) return;
    this.#values.sort(this.#compare);
    this.#ranks = new Uint32Array(this.#values.length);
    let rank = 0;
    this.#values.forEach((value, place) => {
      if (place > 0 && this.#compare(this.#values[place - 1], value) !== 0) rank = place;
      this.#ranks[Number(this.#numbers.get(value))] = rank;
    });
  }
}
