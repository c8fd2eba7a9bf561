/** Chance that takes the same turns for the same seed, on every machine. */
export class Chance {
  #state: number;

  constructor(seed: number) {
    this.#state = seed;
  }

  /** From 0 up to, not including, 1. */
  fraction(): number {
    this.#state = (this.#state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(this.#state ^ (this.#state >>> 15), 1 | this.#state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  }

  /** A whole number, both ends included. */
  whole(from: number, to: number): number {
    return from + Math.floor(this.fraction() * (to - from + 1));
  }

  happens(share: number): boolean {
    return this.fraction() < share;
  }

  pick<Item>(list: readonly Item[]): Item {
    return this.#at(list, this.fraction());
  }

  /** As `pick`, but the first ones come up far more often, as a few artists fill most of a collection. */
  favourite<Item>(list: readonly Item[]): Item {
    return this.#at(list, this.fraction() ** 3);
  }

  /** As often as its share says; the shares add up to 1. */
  weighted<Item extends { share: number }>(list: readonly Item[]): Item {
    const place = this.fraction();
    let passed = 0;
    for (const item of list) {
      passed += item.share;
      if (place < passed) return item;
    }
    return this.pick(list);
  }

  #at<Item>(list: readonly Item[], place: number): Item {
    const item = list[Math.floor(place * list.length)];
    if (item === undefined) throw new RangeError('Nothing to choose from');
    return item;
  }
}
