const listeners = new Set<() => void>();

/** Tracks were changed elsewhere than in the list that shows them: whoever shows tracks loads them again. */
export function notifyTracksChanged(): void {
  for (const listener of listeners) listener();
}

export function onTracksChanged(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
