import { type PlainReasonKey, Refusal } from '../common/refusal';

/** What a job is stopped with. Who catches it leaves things as they are and tells no one of a failure. */
export class StoppedError extends Refusal<PlainReasonKey> {
  constructor(key: PlainReasonKey = 'stopped') {
    super(key);
    this.name = 'AbortError';
  }
}

/**
 * All long work of the main process. Quitting and "Reset Library" have to stop it and to wait until it has ended,
 * whatever it is, so each piece of it runs through here.
 */
export class Jobs {
  readonly #running = new Map<AbortController, Promise<unknown>>();
  /** How many callers keep new work from starting. */
  #holds = 0;

  /**
   * Runs long work, which looks at the signal between its steps. It is also stopped by the given signal, that of a
   * "Cancel" button for example. Rejects at once while everything has to stand still.
   */
  async run<Result>(work: (signal: AbortSignal) => Promise<Result>, signal?: AbortSignal): Promise<Result> {
    if (this.#holds > 0) throw new StoppedError('not-now');
    const controller = new AbortController();
    const job = work(signal ? AbortSignal.any([controller.signal, signal]) : controller.signal);
    this.#running.set(controller, job);
    try {
      return await job;
    } finally {
      this.#running.delete(controller);
    }
  }

  /** Stops every job, and keeps others from starting until the work is done. */
  async whileStopped<Result>(work: () => Result | Promise<Result>): Promise<Result> {
    this.#holds += 1;
    try {
      await this.#stopAll();
      return await work();
    } finally {
      this.#holds -= 1;
    }
  }

  /** For good: the application quits. */
  async close(): Promise<void> {
    this.#holds += 1;
    await this.#stopAll();
  }

  async #stopAll(): Promise<void> {
    for (const controller of this.#running.keys()) controller.abort(new StoppedError());
    await Promise.allSettled(this.#running.values());
  }
}

export const jobs = new Jobs();

/** For a piece of work that can hang, such as reading a file. Once the job is stopped, nobody waits for it any more. */
export async function unlessStopped<Result>(work: Promise<Result>, signal: AbortSignal): Promise<Result> {
  let stop = () => {};
  const stopped = new Promise<never>((_resolve, reject) => {
    stop = () => reject(signal.reason);
  });
  signal.addEventListener('abort', stop);
  if (signal.aborted) stop();
  try {
    return await Promise.race([work, stopped]);
  } finally {
    signal.removeEventListener('abort', stop);
  }
}

interface ThrottledProgress<Progress> {
  /** Sends now, when the last one is long enough ago, or else with the next that is due. */
  (progress: Progress): void;
  /** Sends what is still waiting: the last word on a job must arrive. */
  flush(): void;
}

/** Passes on no more than one report in each interval, and always the last one. */
export function throttled<Progress>(send: (progress: Progress) => void, intervalMs = 100): ThrottledProgress<Progress> {
  let waiting: { progress: Progress } | undefined;
  let timer: NodeJS.Timeout | undefined;
  let lastMs = Number.NEGATIVE_INFINITY;
  const flush = () => {
    clearTimeout(timer);
    timer = undefined;
    if (!waiting) return;
    const { progress } = waiting;
    waiting = undefined;
    lastMs = performance.now();
    send(progress);
  };
  const report = (progress: Progress) => {
    waiting = { progress };
    const rest = lastMs + intervalMs - performance.now();
    if (rest <= 0) flush();
    else timer ??= setTimeout(flush, rest).unref();
  };
  return Object.assign(report, { flush });
}
