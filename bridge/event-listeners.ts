export type Callback = (...payload: never[]) => void;
type Wrapper = (...payload: unknown[]) => void;

/** The page's subscriptions: which of its callbacks wait for which event. */
export class EventListeners {
  readonly #wrappers = new Map<string, Wrapper[]>();
  /** The wrapper that `off` takes away: the last one of a callback and channel. Forgets callbacks that the page drops. */
  readonly #latest = new WeakMap<Callback, Map<string, Wrapper>>();

  on(channel: string, callback: Callback): void {
    this.#add(channel, callback, (...payload) => callback(...(payload as never[])));
  }

  once(channel: string, callback: Callback): void {
    const wrapper: Wrapper = (...payload) => {
      this.#remove(channel, wrapper);
      try {
        callback(...(payload as never[]));
      } finally {
        if (this.#latest.get(callback)?.get(channel) === wrapper) this.#latest.get(callback)?.delete(channel);
      }
    };
    this.#add(channel, callback, wrapper);
  }

  off(channel: string, callback: Callback): void {
    const wrapper = this.#latest.get(callback)?.get(channel);
    if (!wrapper) return;
    this.#remove(channel, wrapper);
    this.#latest.get(callback)?.delete(channel);
  }

  removeAll(channel: string): void {
    this.#wrappers.delete(channel);
  }

  emit(channel: string, payload: unknown[]): void {
    for (const wrapper of this.#wrappers.get(channel) ?? []) {
      try {
        wrapper(...payload);
      } catch (error) {
        // One listener's failure must not cost the others their event; the page's own error handling sees it.
        reportError(error);
      }
    }
  }

  #add(channel: string, callback: Callback, wrapper: Wrapper): void {
    this.#wrappers.set(channel, [...(this.#wrappers.get(channel) ?? []), wrapper]);
    const channels = this.#latest.get(callback) ?? new Map<string, Wrapper>();
    this.#latest.set(callback, channels.set(channel, wrapper));
  }

  #remove(channel: string, wrapper: Wrapper): void {
    const left = this.#wrappers.get(channel)?.filter((other) => other !== wrapper);
    if (left) this.#wrappers.set(channel, left);
  }
}
