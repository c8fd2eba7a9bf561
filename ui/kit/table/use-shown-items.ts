import { useDeferredValue, useEffect, useMemo } from 'react';
import { SEARCH_HELPER_ID, type TableColumn } from './columns';
import { matcher, searchTextOf } from './filtering';
import { naturalCompare, ValueOrder } from './sorting';
import type { ColumnSort } from './table-store';

/** So many rows are prepared at a time while the window has nothing else to do. */
const PREPARED_AT_ONCE = 4000;

/** The rows that the search leaves, in the order that the user asked for. */
export function useShownItems<Item extends object>(
  data: Item[],
  columns: readonly TableColumn<Item>[],
  sorting: readonly ColumnSort[],
  query: string,
): Item[] {
  const orders = useMemo(() => new Map(columns.flatMap(orderOf)), [columns]);
  const searchTexts = useMemo(() => remembered(searchTextOf(columns)), [columns]);
  const isWordWise = columns.some(({ id }) => id === SEARCH_HELPER_ID);
  useEffect(() => prepareWhileIdle(data, [...orders.values()], searchTexts), [data, orders, searchTexts]);

  // The arrow in the header turns at once, the rows follow.
  const sort = useDeferredValue(sorting)[0];
  const sorted = useMemo(() => {
    const order = sort && orders.get(sort.id);
    return order ? order.sort(data, sort.desc) : data;
  }, [data, orders, sort]);

  // Sorted first, so that a search only has to leave rows out.
  return useMemo(() => {
    if (query === '') return sorted;
    const matches = matcher(query, isWordWise);
    return sorted.filter((item) => matches(searchTexts(item)));
  }, [sorted, query, isWordWise, searchTexts]);
}

function orderOf<Item>({ id, value, sort, enableSorting }: TableColumn<Item>): [string, ValueOrder<Item>][] {
  return value && enableSorting !== false ? [[id, new ValueOrder(value, sort ?? naturalCompare)]] : [];
}

/** The first sort and the first search then answer as fast as the later ones. */
function prepareWhileIdle<Item>(data: Item[], orders: ValueOrder<Item>[], searchText: (item: Item) => string) {
  const steps = function* () {
    for (const prepare of [(items: Item[]) => items.forEach(searchText), ...orders.map((order) => order.learn)]) {
      for (let from = 0; from < data.length; from += PREPARED_AT_ONCE) {
        yield prepare(data.slice(from, from + PREPARED_AT_ONCE));
      }
    }
  };
  const work = steps();
  let request = requestIdleCallback(function go() {
    if (!work.next().done) request = requestIdleCallback(go);
  });
  return () => cancelIdleCallback(request);
}

function remembered<Item extends object>(compute: (item: Item) => string): (item: Item) => string {
  const results = new WeakMap<Item, string>();
  return (item) => {
    const known = results.get(item);
    if (known !== undefined) return known;
    const result = compute(item);
    results.set(item, result);
    return result;
  };
}
