/** The same order for the same list all day, and another one tomorrow. */
export function shuffleForToday<Item>(items: readonly Item[], today = new Date()): Item[] {
  const shuffled = [...items];
  let value = today.getFullYear() * 10_000 + (today.getMonth() + 1) * 100 + today.getDate();
  for (let last = shuffled.length - 1; last > 0; last--) {
    value = (value * 9301 + 49_297) % 233_280;
    const other = Math.floor((value / 233_280) * (last + 1));
    [shuffled[last], shuffled[other]] = [shuffled[other] as Item, shuffled[last] as Item];
  }
  return shuffled;
}
