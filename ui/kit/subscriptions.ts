/** One way to stop for several subscriptions. */
export function joinSubscriptions(stops: readonly (() => void)[]): () => void {
  return () => {
    for (const stop of stops) stop();
  };
}

/** Something that happens in the window: whoever brings it about tells of it, and others hear. */
export function createNews<Report extends unknown[]>() {
  const listeners = new Set<(...report: Report) => void>();
  return {
    tell(...report: Report): void {
      for (const listener of listeners) listener(...report);
    },
    /** Returns the way to stop. */
    follow(listener: (...report: Report) => void): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
