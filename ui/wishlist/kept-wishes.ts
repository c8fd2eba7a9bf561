const KEY = 'wishlist-kept-items';

/** The wishes that the user keeps although the library has the song. */
export function keptWishes(): ReadonlySet<number> {
  try {
    const ids: unknown = JSON.parse(localStorage.getItem(KEY) ?? '[]');
    return new Set(Array.isArray(ids) ? ids : []);
  } catch {
    // What cannot be read keeps nothing.
    return new Set();
  }
}

export function keepWish(id: number): void {
  store([...keptWishes(), id]);
}

export function forgetKeptWishes(isGone: (id: number) => boolean): void {
  const kept = [...keptWishes()];
  const left = kept.filter((id) => !isGone(id));
  if (left.length < kept.length) store(left);
}

function store(ids: number[]): void {
  try {
    localStorage.setItem(KEY, JSON.stringify([...new Set(ids)]));
  } catch {
    // A full storage only means that the user is told again.
  }
}
