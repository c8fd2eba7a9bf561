import { setTimeout as delay } from 'node:timers/promises';
import type { DataSource } from './data-source';

/** Others wait for the library's write lock by looking now and then whether it is free: it has to be free for long. */
const WRITE_MS = 20;
const PAUSE_MS = 15;
const PAUSES_BETWEEN_CHECKPOINTS = 2;

/** For a thread with much to write: short transactions, with a pause whenever they have held the lock for a while. */
export class ShortWrites {
  readonly #db: DataSource;
  /** How long the lock was held since the last pause. */
  #heldMs = 0;
  #pauses = 0;

  constructor(db: DataSource) {
    this.#db = db;
  }

  async writeAll<Item>(items: Iterable<Item>, write: (item: Item) => void): Promise<void> {
    // SQLite's log is taken into the library in the pauses. By itself, SQLite would do that at the end of most
    // transactions, and take three times as long for all.
    this.#db.handle.pragma('wal_autocheckpoint = 0');
    try {
      const iterator = items[Symbol.iterator]();
      for (let next = iterator.next(); !next.done; ) {
        if (this.#heldMs >= WRITE_MS) await this.#pause();
        let start = 0;
        this.#db.transaction(() => {
          start = performance.now();
          do {
            write(next.value);
            next = iterator.next();
          } while (!next.done && performance.now() - start < WRITE_MS);
        });
        this.#heldMs += performance.now() - start;
      }
    } finally {
      this.#db.handle.pragma('wal_autocheckpoint = 1000');
    }
  }

  async #pause(): Promise<void> {
    const start = performance.now();
    this.#pauses += 1;
    if (this.#pauses % PAUSES_BETWEEN_CHECKPOINTS === 0) this.#db.handle.pragma('wal_checkpoint(PASSIVE)');
    await delay(Math.max(0, PAUSE_MS - (performance.now() - start)));
    this.#heldMs = 0;
  }
}
