import { useVirtualizer, type Virtualizer } from '@tanstack/react-virtual';
import { type MouseEvent, memo, type ReactNode, useCallback, useEffect, useLayoutEffect, useRef } from 'react';
import type { ShownColumn, TableItem } from './columns';
import type { RowDrag } from './row-order/row-dragging';
import { isRowSelected, type RowSelection } from './row-selection';
import { Row } from './table-row';
import { HEADER_HEIGHT, TableScroller } from './table-style';
import { useRowCursor } from './use-row-cursor';

const ESTIMATED_ROW_HEIGHT = 45;
/** Rows drawn beyond each edge of the window. Few will do, since scrolling cannot outrun them; more cost frames. */
const ROW_OVERSCAN = 2;
/** A click on one of these is meant for it, not for its row. */
const CONTROLS = 'button,a,input,select,textarea,[role="menuitem"],[role="checkbox"],[data-no-row-click]';

interface TableGridProps<Item extends TableItem> {
  items: Item[];
  columns: readonly ShownColumn<Item>[];
  searchQuery: string;
  /** Shown below the header while the search finds nothing. */
  emptyMessage: string;
  /** False: rows are as high as their content. */
  rowHeight: number | false;
  header: ReactNode;
  className: string;
  expanded: ReadonlySet<string>;
  selected: RowSelection;
  highlightedId: string | undefined;
  drag: RowDrag | undefined;
  toggleExpanded: (id: string) => void;
  toggleSelected: (id: string) => void;
  expansionContent?: (item: Item) => ReactNode;
  onRowClick?: (item: Item) => void;
  onRowMenu: (item: Item, cell: HTMLElement) => void;
}

export const TableGrid = memo(function TableGrid<Item extends TableItem>(props: TableGridProps<Item>) {
  const { items, columns, searchQuery, rowHeight, onRowClick, onRowMenu } = props;
  const scroller = useRef<HTMLDivElement>(null);
  const virtualizer = useVirtualizer<HTMLDivElement, HTMLTableRowElement>({
    count: items.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => rowHeight || ESTIMATED_ROW_HEIGHT,
    getItemKey: useCallback((index: number) => items[index]?.id ?? index, [items]),
    overscan: ROW_OVERSCAN,
    scrollPaddingEnd: HEADER_HEIGHT,
  });
  useFreshHeights(virtualizer, props.expanded);
  useSteadyRows(virtualizer, props);
  const drawn = virtualizer.getVirtualItems();
  const body = useRowsInPlace(virtualizer, drawn[0]?.start ?? 0, searchQuery);

  const cursor = useRowCursor({
    rowCount: items.length,
    virtualizer,
    onEnter: onRowClick && ((index) => items[index] && onRowClick(items[index])),
  });
  const { setCursor } = cursor;
  // biome-ignore lint/correctness/useExhaustiveDependencies: who searches anew begins at the first answer
  useEffect(() => setCursor(undefined), [setCursor, searchQuery]);

  const onClick = (event: MouseEvent) => {
    const { index, item } = rowOf(event, items);
    if (!item) return;
    setCursor(index);
    if (!(event.target as Element).closest(CONTROLS)) onRowClick?.(item);
  };
  const onContextMenu = (event: MouseEvent<HTMLTableElement>) => {
    const { index, item, cell } = rowOf(event, items);
    if (!item || !cell || cell.matches('.expansion-panel')) return;
    event.preventDefault();
    setCursor(index);
    onRowMenu(item, cell);
  };

  const isMeasured = rowHeight === false || props.expansionContent !== undefined;
  return (
    <TableScroller ref={scroller} data-clickable={onRowClick && ''}>
      <table
        // biome-ignore lint/a11y/noNoninteractiveElementToInteractiveRole: a table whose rows have a cursor is a grid
        role="grid"
        aria-rowcount={items.length + 1}
        className={props.className}
        style={{ height: HEADER_HEIGHT + virtualizer.getTotalSize() }}
        tabIndex={0}
        aria-activedescendant={cursor.index === undefined ? undefined : cursor.rowId(cursor.index)}
        onFocus={cursor.onFocus}
        onKeyDown={cursor.onKeyDown}
        onClick={onClick}
        onContextMenu={onContextMenu}
        onMouseOver={tellCutText}
      >
        {props.header}
        <tbody ref={body}>
          {drawn.map(({ index }) => {
            const item = items[index];
            if (!item) return null;
            const id = String(item.id);
            return (
              <Row
                key={id}
                ref={isMeasured ? virtualizer.measureElement : undefined}
                domId={cursor.rowId(index)}
                item={item}
                index={index}
                columns={columns}
                isExpanded={props.expanded.has(id)}
                isSelected={isRowSelected(props.selected, id)}
                isHighlighted={props.highlightedId === id}
                isCurrent={cursor.index === index}
                dragState={dragStateOf(id, index, props.drag)}
                toggleExpanded={props.toggleExpanded}
                toggleSelected={props.toggleSelected}
                expansionContent={props.expansionContent}
              />
            );
          })}
        </tbody>
      </table>
      {items.length === 0 && <p role="status">{props.emptyMessage}</p>}
    </TableScroller>
  );
}) as <Item extends TableItem>(props: TableGridProps<Item>) => ReactNode;

/** Between which rows the dragged one would stand. */
function dragStateOf(id: string, index: number, drag: RowDrag | undefined) {
  if (drag?.id === id) return 'dragged';
  if (drag?.over !== index) return undefined;
  return index > drag.from ? 'below' : 'above';
}

/** Forgets how high rows were that closed out of sight: nobody measures them there, and the table would stay too long. */
function useFreshHeights(virtualizer: Virtualizer<HTMLDivElement, HTMLTableRowElement>, expanded: ReadonlySet<string>) {
  const before = useRef(expanded);
  useLayoutEffect(() => {
    const { itemSizeCache: heights } = virtualizer;
    const closed = [...heights.keys()].filter((id) => before.current.has(String(id)) && !expanded.has(String(id)));
    before.current = expanded;
    for (const id of closed) heights.delete(id);
    if (closed.length > 0) virtualizer.measure({ keepMeasured: true });
  }, [virtualizer, expanded]);
}

/**
 * Keeps the rows that the user looks at where they are when others come or go above them, as in a scan. Else a click would
 * meet another song. Rows of their own heights are left to the browser.
 */
function useSteadyRows<Item extends TableItem>(
  virtualizer: Virtualizer<HTMLDivElement, HTMLTableRowElement>,
  { items, searchQuery, rowHeight, expanded }: TableGridProps<Item>,
) {
  const before = useRef({ items, searchQuery });
  useLayoutEffect(() => {
    const earlier = before.current;
    before.current = { items, searchQuery };
    const { scrollElement: scroller, scrollOffset } = virtualizer;
    if (!scroller || !scrollOffset || !rowHeight || expanded.size > 0) return;
    if (earlier.items.length === items.length || earlier.searchQuery !== searchQuery) return;
    const first = Math.floor(scrollOffset / rowHeight);
    const id = earlier.items[first]?.id;
    const place = items.findIndex((item) => item.id === id);
    if (place >= 0 && place !== first) scroller.scrollTop = scrollOffset + (place - first) * rowHeight;
  }, [virtualizer, items, searchQuery, rowHeight, expanded]);
}

/** The rows stick to the top of the scroll box; this moves them to where the first of them belongs. */
function useRowsInPlace(
  virtualizer: Virtualizer<HTMLDivElement, HTMLTableRowElement>,
  firstStart: number,
  searchQuery: string,
) {
  const body = useRef<HTMLTableSectionElement>(null);
  const start = useRef(firstStart);
  const place = useCallback(() => {
    const offset = start.current - (virtualizer.scrollOffset ?? 0);
    if (body.current) body.current.style.transform = `translateY(${offset}px)`;
  }, [virtualizer]);

  useLayoutEffect(() => {
    start.current = firstStart;
    place();
  });
  useEffect(() => {
    const scroller = virtualizer.scrollElement;
    scroller?.addEventListener('scroll', place, { passive: true });
    return () => scroller?.removeEventListener('scroll', place);
  }, [virtualizer, place]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the answers to a new search are read from the first one on
  useLayoutEffect(() => {
    if (virtualizer.scrollOffset) virtualizer.scrollElement?.scrollTo(0, 0);
  }, [virtualizer, searchQuery]);
  const height = virtualizer.getTotalSize();
  // biome-ignore lint/correctness/useExhaustiveDependencies: where rows are gone, the browser scrolls by itself
  useLayoutEffect(() => {
    const scroller = virtualizer.scrollElement;
    if (!virtualizer.scrollOffset || scroller?.scrollTop === virtualizer.scrollOffset) return;
    // It would tell of it a frame late, with no rows in sight until then.
    queueMicrotask(() => scroller?.dispatchEvent(new Event('scroll')));
  }, [virtualizer, height, searchQuery]);
  return body;
}

/**
 * The cell and the row that an event happened on. A menu asked for by key, without a button, is for the cursor's row. What
 * happens in the table of an open row is that table's own.
 */
function rowOf<Item>({ target, currentTarget, button }: MouseEvent, items: readonly Item[]) {
  const pointed = (target as Element).closest('table') === currentTarget ? (target as Element) : undefined;
  const cell =
    button === -1 && target === currentTarget
      ? currentTarget.querySelector<HTMLElement>('[data-current] td')
      : pointed?.closest<HTMLElement>('td');
  const index = Number(cell?.closest<HTMLElement>('tr[data-index]')?.dataset.index ?? -1);
  return { cell, index, item: items[index] };
}

/** Gives the cell under the pointer its whole text as a tooltip, where it shows only a part. */
function tellCutText({ target }: MouseEvent): void {
  const cell = (target as Element).closest<HTMLElement>('td, .label > span');
  if (!cell) return;
  if (cell.scrollWidth > cell.clientWidth) cell.title = cell.textContent.trim();
  else cell.removeAttribute('title');
}
