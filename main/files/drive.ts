import { statfs } from 'node:fs/promises';
import { setTimeout as delay } from 'node:timers/promises';
import { Refusal } from '../../common/refusal';
import { isNotFound } from './not-found';

/** The files of all drives share these. Node.js makes four of them, unless the process was started with more. */
const FILE_THREADS = Number(process.env.UV_THREADPOOL_SIZE) || 4;
/** Each call holds a thread, and a network drive may never answer it. Enough of them must be left for the others. */
const CALLS_AT_A_TIME = Math.max(2, Math.floor(FILE_THREADS / 4));
const PATIENCE_MS = 3000;

interface DriveManners {
  patienceMs?: number;
  /** Systems never remember how much room a drive has: they ask the drive itself. */
  giveSign?: (mountPath: string) => Promise<unknown>;
  /** Comes before those who wait learn of it. */
  onSilence?: () => void;
}

/** The calls to a drive that may stop answering. It then counts as away until it gives a sign of life. */
export class Drive {
  isSilent = false;
  readonly #mountPath: string;
  readonly #patienceMs: number;
  readonly #giveSign: (mountPath: string) => Promise<unknown>;
  readonly #onSilence: () => void;
  /** Rejects the call of everybody who waits for an answer. */
  readonly #waiting = new Set<(error: Error) => void>();
  #queue: (() => void)[] = [];
  #open = 0;
  #hasAnswered = false;
  #isWatched = false;

  constructor(mountPath: string, manners: DriveManners = {}) {
    const { patienceMs = PATIENCE_MS, giveSign = (path) => statfs(path), onSilence = () => {} } = manners;
    this.#mountPath = mountPath;
    this.#patienceMs = patienceMs;
    this.#giveSign = giveSign;
    this.#onSilence = onSilence;
  }

  /** A short call, when it has its turn. Within it, nothing else may be asked in this way. */
  ask<Answer>(call: () => Promise<Answer>): Promise<Answer> {
    return this.unlessSilent(() => this.#inTurn(call));
  }

  /** Work of any length. Fails as soon as the drive stops answering; the work itself may still go on then. */
  unlessSilent<Outcome>(work: () => Promise<Outcome>): Promise<Outcome> {
    return new Promise((resolve, reject) => {
      if (this.isSilent) throw new Refusal('drive-silent', { path: this.#mountPath });
      this.#waiting.add(reject);
      const end = () => {
        this.#waiting.delete(reject);
        this.#hasAnswered = true;
      };
      work().finally(end).then(resolve, reject);
      if (!this.#isWatched) void this.#watch();
    });
  }

  async #inTurn<Answer>(call: () => Promise<Answer>): Promise<Answer> {
    if (this.#open < CALLS_AT_A_TIME) this.#open += 1;
    else await new Promise<void>((resolve) => this.#queue.push(resolve));
    try {
      return await call();
    } finally {
      const next = this.#queue.shift();
      if (next) next();
      else this.#open -= 1;
    }
  }

  /** Never fails. */
  async #watch(): Promise<void> {
    this.#isWatched = true;
    while (this.#waiting.size > 0) {
      this.#hasAnswered = false;
      await this.#pause();
      if (this.#hasAnswered) continue;
      // One call can take long, such as a copy. The drive is still there when it answers another.
      const sign = this.#signOfLife();
      if (await Promise.race([sign, this.#pause()])) continue;
      this.#fallSilent();
      await sign;
      this.isSilent = false;
    }
    this.#isWatched = false;
  }

  #fallSilent(): void {
    this.isSilent = true;
    this.#onSilence();
    this.#queue = [];
    for (const reject of this.#waiting) reject(new Refusal('drive-silent', { path: this.#mountPath }));
    this.#waiting.clear();
  }

  async #signOfLife(): Promise<true> {
    for (;;) {
      try {
        await this.#giveSign(this.#mountPath);
        return true;
      } catch (error) {
        // It was unmounted, which the mount table tells.
        if (isNotFound(error)) return true;
        await this.#pause();
      }
    }
  }

  #pause(): Promise<void> {
    return delay(this.#patienceMs, undefined, { ref: false });
  }
}
