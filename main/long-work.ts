import { setImmediate } from 'node:timers/promises';

/** Lets the window's requests be answered between two pieces of long work. */
export const giveWay = () => setImmediate();

export function* inGroups<Item>(items: readonly Item[], size: number): Generator<Item[]> {
  for (let start = 0; start < items.length; start += size) yield items.slice(start, start + size);
}
