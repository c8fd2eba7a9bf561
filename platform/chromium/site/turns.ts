/** More browsers would take too much memory beside the library. */
const MOST_AT_ONCE = 4;

export interface TurnTaker {
  /** Undefined while it is at work. */
  readonly idleSince: number | undefined;
  /** Ends its browser, unless somebody needs it after all. */
  endIdle(): Promise<void>;
}

/** Says which sites' browsers may run. One that waits ends the one that has been idle longest. */
export class Turns {
  readonly #running = new Set<TurnTaker>();
  readonly #waiting = new Set<() => void>();

  async take(site: TurnTaker, signal: AbortSignal): Promise<void> {
    while (this.#running.size >= MOST_AT_ONCE) {
      signal.throwIfAborted();
      const idle = [...this.#running].filter(({ idleSince }) => idleSince !== undefined);
      const [longest] = idle.sort((one, other) => (one.idleSince ?? 0) - (other.idleSince ?? 0));
      if (longest) await longest.endIdle();
      else await this.#waitForChange(signal);
    }
    signal.throwIfAborted();
    this.#running.add(site);
  }

  /** What the user opens does not wait. */
  takeAtOnce(site: TurnTaker): void {
    this.#running.add(site);
  }

  giveBack(site: TurnTaker): void {
    this.#running.delete(site);
    this.tellChange();
  }

  /** A site has become idle, or has ended. */
  tellChange(): void {
    for (const wake of this.#waiting) wake();
  }

  async #waitForChange(signal: AbortSignal): Promise<void> {
    await new Promise<void>((resolve) => {
      const wake = () => {
        this.#waiting.delete(wake);
        signal.removeEventListener('abort', wake);
        resolve();
      };
      this.#waiting.add(wake);
      signal.addEventListener('abort', wake);
    });
  }
}
