import { setTimeout as delay } from 'node:timers/promises';
import type { DataSource } from './data-source';

/** Others wait for the library's write lock by looking now and then whether it is free: it has to be free for long. */
const WRITE_MS = 15;
const PAUSE_MS = 20;

/** For a thread with much to write: short transactions, with a pause whenever they have held the lock for a while. */
export class ShortWrites {
  readonly #db: DataSource;
  /** How long the lock was held since the last pause. */
  #heldMs = 0;

  constructor(db: DataSource) {
    this.#db = db;
  }

  async writeAll<Item>(items: Iterable<Item>, write: (item: Item) => void): Promise<void> {
    const iterator = items[Symbol.iterator]();
    for (let next = iterator.next(); !next.done; ) {
      if (this.#heldMs >= WRITE_MS) {
        await delay(PAUSE_MS);
        this.#heldMs = 0;
      }
      const start = performance.now();
      this.#db.transaction(() => {
        do {
          write(next.value);
          next = iterator.next();
        } while (!next.done && performance.now() - start < WRITE_MS);
      });
      this.#heldMs += performance.now() - start;
    }
  }
}
