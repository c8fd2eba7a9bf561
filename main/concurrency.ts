import { setImmediate } from 'node:timers/promises';

/** Lets the window's requests be answered between two pieces of long work. */
export const giveWay = () => setImmediate();

/** Works on all items, in order and with so many under way at a time. The results keep the order of the items. */
export async function runWithConcurrency<Item, Result>(
  items: readonly Item[],
  work: (item: Item) => Promise<Result>,
  limit: number,
): Promise<Result[]> {
  const results: Result[] = [];
  const entries = items.entries();
  const workThrough = async () => {
    for (const [index, item] of entries) results[index] = await work(item);
  };
  await Promise.all(Array.from({ length: Math.min(limit, items.length) }, workThrough));
  return results;
}

/** Fails when the work takes longer. The work itself goes on; nobody waits for it. */
export async function withTimeLimit<Result>(work: Promise<Result>, milliseconds: number, message: string) {
  let timer: NodeJS.Timeout | undefined;
  const limit = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error(message)), milliseconds);
  });
  try {
    return await Promise.race([work, limit]);
  } finally {
    clearTimeout(timer);
  }
}

export function* inGroups<Item>(items: readonly Item[], size: number): Generator<Item[]> {
  for (let start = 0; start < items.length; start += size) yield items.slice(start, start + size);
}
