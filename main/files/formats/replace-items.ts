/** Puts items of a tag in the place of others, or at the end where there were none. */
export function replaceItems<Item>(
  items: readonly Item[],
  isReplaced: (item: Item) => boolean,
  replacements: Item[],
): Item[] {
  const first = items.findIndex(isReplaced);
  const place = first < 0 ? items.length : first;
  return [...items.slice(0, place), ...replacements, ...items.slice(place).filter((item) => !isReplaced(item))];
}
