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

/** Those of the items that are wanted, in their order. So many are asked about at a time. */
export async function filterWithConcurrency<Item>(
  items: readonly Item[],
  isWanted: (item: Item) => Promise<boolean>,
  limit: number,
): Promise<Item[]> {
  const answers = await runWithConcurrency(items, isWanted, limit);
  return items.filter((_item, index) => answers[index]);
}
