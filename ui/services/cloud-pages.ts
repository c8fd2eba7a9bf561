/** A page of a list that the cloud gives in pieces. */
export interface CloudPage<Item> {
  items: Item[];
  /** How many more entries the page has that the service has taken back. Nothing is known of them. */
  gaps?: number;
  /** The service says that nothing follows. */
  isLast?: boolean;
  /** What the next page is asked by, where the service gives such a mark. */
  cursor?: string;
}

export interface PagePlace {
  /** How many entries have come so far. */
  offset: number;
  /** The page's number, from 1. */
  page: number;
  cursor?: string;
}

interface Listed {
  id?: string | number | null;
}

export const FIRST_PLACE: PagePlace = { offset: 0, page: 1 };

const lengthOf = ({ items, gaps = 0 }: CloudPage<unknown>) => items.length + gaps;

/**
 * Where the next page begins, or nothing at the end of the list: when the service says so, at an empty page, or when two
 * in a row brought nothing new, ten if they are all gaps. Totals do not count, services miscount. Made for
 * `getNextPageParam` of a query.
 */
export function nextPlace<Item extends Listed>(pages: readonly CloudPage<Item>[]): PagePlace | undefined {
  const last = pages.at(-1);
  if (!last) return FIRST_PLACE;
  const patience = last.items.length > 0 ? 2 : 10;
  const hasNews = pages.length < patience || itemsOf(pages).length > itemsOf(pages.slice(0, -patience)).length;
  if (last.isLast || lengthOf(last) === 0 || !hasNews) return undefined;
  return {
    offset: pages.reduce((sum, page) => sum + lengthOf(page), 0),
    page: pages.length + 1,
    cursor: last.cursor,
  };
}

/** The entries of all pages, each once: pages overlap when the list changes between two of them. */
export function itemsOf<Item extends Listed>(pages: readonly CloudPage<Item>[]): Item[] {
  const items = pages.flatMap((page) => page.items);
  return [...new Map(items.map((item) => [item.id ?? JSON.stringify(item), item])).values()];
}

/**
 * Reads a list to its end and hands out all pages so far after each. When one fails, those that the caller holds take it
 * up again from there: `readPages(readPage, pages)`.
 */
export async function* readPages<Item extends Listed>(
  readPage: (place: PagePlace) => Promise<CloudPage<Item>>,
  earlier: readonly CloudPage<Item>[] = [],
): AsyncGenerator<readonly CloudPage<Item>[], void> {
  let pages = earlier;
  for (let place = nextPlace(pages); place; place = nextPlace(pages)) {
    pages = [...pages, await readPage(place)];
    yield pages;
  }
}

/** The whole of a list, for what needs all of it at once. */
export async function readWholeList<Item extends Listed>(
  readPage: (place: PagePlace) => Promise<CloudPage<Item>>,
): Promise<Item[]> {
  let all: Item[] = [];
  for await (const pages of readPages(readPage)) all = itemsOf(pages);
  return all;
}
