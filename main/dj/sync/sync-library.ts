import { setTimeout as delay } from 'node:timers/promises';
import type { DjProgramSlug } from '../../../common/dj';
import type { DataSource } from '../../database/data-source';
import { RunningPrograms } from '../detection/running-programs';
import type { LocationOf, ProgramLocation } from './program-sync';
import { DjTrackMatcher } from './track-matcher';

/** Others wait for the library's write lock by looking now and then whether it is free: it has to be free for long. */
const WRITE_MS = 20;
const PAUSE_MS = 15;
const PAUSES_BETWEEN_CHECKPOINTS = 2;

/** Our library during one pass over those of the DJ programs, and what is found out once for the whole pass. */
export class SyncLibrary {
  readonly db: DataSource;
  readonly locations: readonly ProgramLocation[];
  readonly programs: Pick<RunningPrograms, 'isSeratoRunning' | 'isVirtualDJRunning'>;
  /** The tracks whose markers a library of the same program has brought in this pass. */
  readonly #claimed = new Map<string, string>();
  #matcher: Promise<DjTrackMatcher> | undefined;
  /** How long the lock was held since the last pause. */
  #heldMs = 0;
  #pauses = 0;

  constructor(
    db: DataSource,
    locations: readonly ProgramLocation[],
    programs: Pick<RunningPrograms, 'isSeratoRunning' | 'isVirtualDJRunning'> = new RunningPrograms(process.platform),
  ) {
    this.db = db;
    this.locations = locations;
    this.programs = programs;
  }

  get matcher(): Promise<DjTrackMatcher> {
    this.#matcher ??= DjTrackMatcher.load(this.db);
    return this.#matcher;
  }

  /** The libraries of one program that are there, always in the same order. */
  locationsOf<Slug extends DjProgramSlug>(program: Slug): LocationOf<Slug>[] {
    return this.locations.filter(({ slug }) => slug === program) as LocationOf<Slug>[];
  }

  /** Of several libraries that know a track, only the first brings its markers. */
  claim({ slug, path }: ProgramLocation, trackId: number): boolean {
    const key = `${slug} ${trackId}`;
    const owner = this.#claimed.get(key) ?? path;
    this.#claimed.set(key, owner);
    return owner === path;
  }

  /** Writes in short transactions, with a pause whenever they have held the lock for a while. */
  async write<Item>(items: Iterable<Item>, write: (item: Item) => void): Promise<void> {
    const iterator = items[Symbol.iterator]();
    for (let next = iterator.next(); !next.done; ) {
      if (this.#heldMs >= WRITE_MS) await this.#pause();
      const start = performance.now();
      this.db.transaction(() => {
        for (; !next.done && performance.now() - start < WRITE_MS; next = iterator.next()) write(next.value);
      });
      this.#heldMs += performance.now() - start;
    }
  }

  /** SQLite's log is taken into the library now, when that holds nobody up. Otherwise the next to write has to do it. */
  async #pause(): Promise<void> {
    const start = performance.now();
    this.#pauses += 1;
    if (this.#pauses % PAUSES_BETWEEN_CHECKPOINTS === 0) this.takeInLog();
    await delay(Math.max(0, PAUSE_MS - (performance.now() - start)));
    this.#heldMs = 0;
  }

  takeInLog(): void {
    this.db.handle.pragma('wal_checkpoint(PASSIVE)');
  }
}
