const listeners = new Set<() => void>();

/** New folders are in the library, and wait for their first scan. */
export function foldersAdded(): void {
  for (const listener of listeners) listener();
}

export function onFoldersAdded(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
