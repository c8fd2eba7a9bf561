import { keepInBrowser, keptList } from '../config/browser-storage';

const KEY = 'wishlist-kept-items';

/** The wishes that the user keeps although the library has the song. */
export const keptWishes = (): ReadonlySet<number> => new Set(keptList<number>(KEY));

export const keepWish = (id: number) => store([...keptWishes(), id]);

export function forgetKeptWishes(isGone: (id: number) => boolean): void {
  const kept = [...keptWishes()];
  const left = kept.filter((id) => !isGone(id));
  if (left.length < kept.length) store(left);
}

const store = (ids: number[]) => keepInBrowser(KEY, JSON.stringify([...new Set(ids)]));
