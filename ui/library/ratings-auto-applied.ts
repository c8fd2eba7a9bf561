const listeners = new Set<() => void>();

/** Tag suggestions have changed tracks by themselves: whoever shows tracks loads them again. */
export function notifyRatingsAutoApplied(): void {
  for (const listener of listeners) listener();
}

export function onRatingsAutoApplied(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
