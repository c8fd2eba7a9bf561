import type { PoolRecipe, PoolSearchVariant } from '../../../common/dj-pool-recipes';
import type { WantedTrack } from '../../../common/dj-pools';

export interface QueuedSearch {
  slug: string;
  track: WantedTrack;
  recipe?: PoolRecipe;
}

interface Lane {
  running: number;
  waiting: (() => Promise<void>)[];
}

/** Lets only a few searches run at once on each pool, in the order in which they were asked for. */
export class PoolSearchQueue {
  readonly #search: (search: QueuedSearch) => Promise<PoolSearchVariant[]>;
  readonly #mostPerPool: number;
  readonly #lanes = new Map<string, Lane>();
  /** Who asks for what is being searched already gets the same answer. */
  readonly #inFlight = new Map<string, Promise<PoolSearchVariant[]>>();

  constructor(search: (search: QueuedSearch) => Promise<PoolSearchVariant[]>, mostPerPool: number) {
    this.#search = search;
    this.#mostPerPool = mostPerPool;
  }

  submit(search: QueuedSearch): Promise<PoolSearchVariant[]> {
    const key = keyOf(search);
    const known = this.#inFlight.get(key);
    if (known) return known;
    const lane = this.#lanes.get(search.slug) ?? { running: 0, waiting: [] };
    this.#lanes.set(search.slug, lane);
    const answer = new Promise<PoolSearchVariant[]>((resolve, reject) => {
      lane.waiting.push(async () => {
        const result = this.#search(search);
        await result.catch(() => undefined);
        this.#inFlight.delete(key);
        result.then(resolve, reject);
      });
    });
    this.#inFlight.set(key, answer);
    this.#pump(lane);
    return answer;
  }

  #pump(lane: Lane): void {
    while (lane.running < this.#mostPerPool) {
      const start = lane.waiting.shift();
      if (!start) return;
      lane.running += 1;
      void start().then(() => {
        lane.running -= 1;
        this.#pump(lane);
      });
    }
  }
}

function keyOf({ slug, track: { artist, title } }: QueuedSearch): string {
  const plain = (text: string) => text.toLowerCase().trim().replace(/\s+/g, ' ');
  return JSON.stringify([slug, plain(artist), plain(title)]);
}
