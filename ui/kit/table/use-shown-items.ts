import { useDeferredValue, useEffect, useMemo } from 'react';
import { SEARCH_HELPER_ID, type TableColumn, type TableItem } from './columns';
import { SearchIndex, searchTextOf } from './search-index';
import { naturalCompare, ValueOrder } from './sorting';
import type { TableState } from './table-store';

/** So many rows are prepared at a time while the window has nothing else to do. */
const PREPARED_AT_ONCE = 4000;
/** Time without work ahead. Between two frames of a scrolling table there is less. */
const REST_MS = 20;

/**
 * The rows that the filter and the search leave, in the order that the user asked for.
 *
 * This is a row model of our own because the library at hand for it (TanStack Table) makes an object for each row and
 * compares the texts anew at each sort: with 100,000 tracks every sort took it more than a second, and the edit of a
 * single row several. Here both take a tenth of a second.
 */
export function useShownItems<Item extends TableItem>(
  data: Item[],
  columns: readonly TableColumn<Item>[],
  { sorting, columnVisibility }: Pick<TableState, 'sorting' | 'columnVisibility'>,
  query: string,
  shownIds: ReadonlySet<Item['id']> | undefined,
): Item[] {
  const orders = useMemo(() => new Map(columns.flatMap(orderOf)), [columns]);
  const index = useMemo(() => new SearchIndex(data, searchTextOf(columns)), [data, columns]);
  const isWordWise = columns.some(({ id }) => id === SEARCH_HELPER_ID);
  useEffect(() => {
    const sortable = [...orders].flatMap(([id, order]) => (columnVisibility[id] === false ? [] : order));
    return prepareWhileIdle(data, index, sortable);
  }, [data, index, orders, columnVisibility]);

  // The arrow in the header turns at once, the rows follow.
  const sort = useDeferredValue(sorting)[0];
  const places = useMemo(() => (sort ? orders.get(sort.id)?.sort(data, sort.desc) : undefined), [data, orders, sort]);
  const found = useMemo(
    () => (query === '' ? undefined : index.find(isWordWise ? query.split(' ') : [query])),
    [index, query, isWordWise],
  );

  return useMemo(() => {
    const sorted = places ? places.map((place) => data[place] as Item) : data;
    if (!found && !shownIds) return sorted;
    return sorted.filter(
      ({ id }, rank) => (!shownIds || shownIds.has(id)) && (!found || found[places?.[rank] ?? rank] === 1),
    );
  }, [data, places, found, shownIds]);
}

function orderOf<Item>({ id, value, sort, enableSorting }: TableColumn<Item>): [string, ValueOrder<Item>][] {
  return value && enableSorting !== false ? [[id, new ValueOrder(value, sort ?? naturalCompare)]] : [];
}

/** The first search and the first sort then answer as fast as the later ones. */
function prepareWhileIdle<Item>(data: Item[], index: SearchIndex<Item>, orders: ValueOrder<Item>[]): () => void {
  const steps = (function* () {
    while (index.prepare(PREPARED_AT_ONCE)) yield;
    for (const order of orders) while (order.prepare(data, PREPARED_AT_ONCE)) yield;
  })();
  let request = requestIdleCallback(function go(deadline) {
    let isDone = false;
    while (!isDone && deadline.timeRemaining() > REST_MS) isDone = steps.next().done ?? false;
    if (!isDone) request = requestIdleCallback(go);
  });
  return () => cancelIdleCallback(request);
}
