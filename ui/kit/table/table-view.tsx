/*
 * Draws a whole table from its rows, its column definitions and the state given for it. The rows
 * pass through useShownItems, which filters, searches and sorts them, and that one list then feeds
 * the grid, the expansion, the selection and the row menus. Sorting, column order and visibility
 * are changed by writing to the table store under the table's id and are read from the state prop,
 * while open menus, expanded rows and the busy bar are local. The selection belongs to the caller,
 * who is told of a change and passes the new value back in.
 */
import Box from '@mui/material/Box';
import LinearProgress from '@mui/material/LinearProgress';
import { type MouseEvent, useCallback, useEffect, useImperativeHandle, useMemo, useRef, useState } from 'react';
import { useText } from '../../locales/use-text';
import type { BaseTableProps } from './base-table';
import { ColumnMenu, type ColumnMenuPlace } from './column-menu';
import { declaredWidth } from './column-widths';
import type { ShownColumn, TableColumn, TableHead, TableItem } from './columns';
import { type RowDrag, RowDragging } from './row-order/row-dragging';
import { useRowOrder } from './row-order/use-row-order';
import { isRowSelected, type RowSelection, selectRows } from './row-selection';
import { TableGrid } from './table-grid';
import { TableHeader } from './table-header';
import { RowCopy } from './table-row';
import { type ColumnSort, type TableState, useTableStore } from './table-store';
import { useColumnWidths } from './use-column-widths';
import { useShownItems } from './use-shown-items';

const DEFAULT_ROW_HEIGHT = 35;
/** From this many rows on, a sort tells that it is at work. */
const LARGE_TABLE_ROW_COUNT = 2000;
const BUSY_MS = 200;
/**
 * One shared object, so that a table without a selection gets the same value at each render and
 * the memo in useSelection holds.
 */
const NONE: RowSelection = {};

/**
 * Taken from the store once, when the module loads, so the callbacks below need not list them as
 * dependencies.
 */
const { setSorting, setColumnOrder, setColumnVisibility, resetToDefaults } = useTableStore.getState();

export function TableView<Item extends TableItem>(props: BaseTableProps<Item> & { state: TableState }) {
  const { id, data, columns, state, searchQuery = '', filterName = '', fixedRowHeight = DEFAULT_ROW_HEIGHT } = props;
  const { actionsMenu, emptyStateMessage, onRowsShown, onReOrderRows } = props;
  const text = useText();
  const frame = useRef<HTMLDivElement>(null);
  const shownColumns = useShownColumns(columns, state);
  const items = useShownItems(data, columns, state, searchQuery, props.shownIds);
  // Runs after the render, and again whenever the list or the callback is a new one. A callback
  // that the caller creates anew at each render is therefore called after each render.
  useEffect(() => onRowsShown?.(items), [items, onRowsShown]);
  const widths = useColumnWidths(id, shownColumns, state.columnSizing, frame);
  const { expanded, toggleExpanded, collapse } = useExpansion(items, props.ref);
  const { selected, toggleSelected, head } = useSelection(props, items);
  const [isBusy, showBusy] = useBusy();

  const [selectedRow, setSelectedRow] = useState<Item>();
  const [menuAnchorEl, setMenuAnchorEl] = useState<HTMLElement | null>(null);
  // The row stays in selectedRow after the menu closes. Whether a menu is open is told by the
  // anchor alone.
  const onRowMenu = useCallback((item: Item, cell: HTMLElement) => {
    setSelectedRow(item);
    setMenuAnchorEl(cell);
  }, []);

  const [columnMenu, setColumnMenu] = useState<ColumnMenuPlace>();
  const onColumnMenu = useCallback((columnId: string, event: MouseEvent) => {
    event.preventDefault();
    setColumnMenu({ columnId, left: event.clientX + 2, top: event.clientY - 6 });
  }, []);
  const onSort = useCallback(
    (columnId: string) => {
      // The sort runs over all of data, before filter and search take rows out, so data.length
      // counts here and not items.length.
      if (data.length >= LARGE_TABLE_ROW_COUNT) showBusy();
      setSorting(id, nextSorting(state.sorting, columnId));
    },
    [id, state.sorting, data.length, showBusy],
  );
  const onMoveColumn = useCallback(
    (columnId: string, targetId: string) => {
      // The moved column takes the place that the target had before the move, because indexOf
      // reads the old order. From a, b, c, d, moving a onto c leaves b, c, d and inserts at 2,
      // which gives b, c, a, d. Moving d onto b inserts at 1, which gives a, d, b, c.
      const order = state.columnOrder.filter((other) => other !== columnId);
      order.splice(state.columnOrder.indexOf(targetId), 0, columnId);
      setColumnOrder(id, order);
    },
    [id, state.columnOrder],
  );

  const rowOrder = useRowOrder(props, state);
  // An open menu marks its own row. Otherwise a row that has just been moved goes before the
  // caller's active row.
  const highlighted = menuAnchorEl ? selectedRow?.id : (rowOrder.movedId ?? props.activeRowId);
  // React skips an element that is identical to the one before, so expanding a row or opening a
  // menu does not draw the header again.
  const header = useMemo(
    () => (
      <TableHeader
        columns={shownColumns}
        head={head}
        sort={state.sorting[0]}
        onSort={onSort}
        onMove={onMoveColumn}
        onMenu={onColumnMenu}
        onResize={widths.onResize}
        onResized={widths.onResized}
      />
    ),
    [shownColumns, head, state.sorting, onSort, onMoveColumn, onColumnMenu, widths.onResize, widths.onResized],
  );
  // A function, because RowDragging calls it with the state of the drag, while a table without
  // reordering calls it with nothing.
  const grid = (drag?: RowDrag) => (
    <TableGrid
      items={items}
      columns={shownColumns}
      searchQuery={filterName + searchQuery}
      emptyMessage={typeof emptyStateMessage === 'string' ? emptyStateMessage : text('nothing-found')}
      rowHeight={fixedRowHeight}
      className={`main-table ${props.className ?? ''}`}
      expanded={expanded}
      selected={selected}
      highlightedId={highlighted === undefined ? undefined : String(highlighted)}
      drag={drag}
      toggleExpanded={toggleExpanded}
      toggleSelected={toggleSelected}
      expansionContent={props.expansionContent}
      onRowClick={props.onRowClick}
      onRowMenu={onRowMenu}
      header={header}
    />
  );
  // The sizes go down to the grid as CSS variables: a fixedRowHeight of 40 becomes 40px, while
  // false becomes minmax(35px, auto), so that a row can grow with its content. ColumnMenu gets all
  // columns rather than the shown ones, since a hidden one has to be listed to be brought back.
  // The move menu gives way to the caller's actionsMenu, as both would open at the same anchor.
  return (
    <Box
      ref={frame}
      sx={{ position: 'relative', display: 'flex', flexDirection: 'column', flex: '1 1 auto', minHeight: 0 }}
      style={{
        ['--table-columns' as string]: widths.template,
        ['--table-width' as string]: widths.tableWidth,
        ['--table-row-height' as string]:
          fixedRowHeight === false ? `minmax(${DEFAULT_ROW_HEIGHT}px, auto)` : `${fixedRowHeight}px`,
      }}
    >
      {isBusy && (
        <LinearProgress aria-hidden sx={{ position: 'absolute', insetInline: 0, top: 0, height: 2, zIndex: 2 }} />
      )}
      {onReOrderRows ? (
        <RowDragging
          items={items}
          frame={frame}
          onStart={collapse}
          onDrop={rowOrder.onDrop}
          drawCopy={(item, index) => <RowCopy item={item} index={index} columns={shownColumns} />}
        >
          {grid}
        </RowDragging>
      ) : (
        grid()
      )}
      <ColumnMenu
        place={columnMenu}
        columns={columns}
        visibility={state.columnVisibility}
        onClose={() => setColumnMenu(undefined)}
        onShow={(columnId, visible) => setColumnVisibility(id, columnId, visible)}
        onReset={() => resetToDefaults(id, columns)}
      />
      {actionsMenu?.({ selectedRow, setSelectedRow, menuAnchorEl, setMenuAnchorEl, rows: items })}
      {onReOrderRows &&
        !actionsMenu &&
        rowOrder.moveMenu({ row: selectedRow, anchorEl: menuAnchorEl, close: () => setMenuAnchorEl(null) })}
      {onReOrderRows && rowOrder.warning}
    </Box>
  );
}

/** The visible columns, in one order for the header and the rows: those pinned left, the movable ones, those pinned right. */
function useShownColumns<Item>(columns: TableColumn<Item>[], state: TableState): ShownColumn<Item>[] {
  const { columnOrder, columnVisibility } = state;
  return useMemo(() => {
    const rank = ({ pinned }: TableColumn<Item>) => (pinned === 'left' ? 0 : pinned === 'right' ? 2 : 1);
    // An id in the saved order that has no column any more is dropped, and a column that the order
    // lacks is not shown. A column without an entry in columnVisibility is visible. The sort is
    // stable, so within each of the three groups the user's order remains.
    const shown = columnOrder
      .flatMap((id) => columns.find((column) => column.id === id) ?? [])
      .filter(({ id }) => columnVisibility[id] !== false)
      .sort((one, other) => rank(one) - rank(other));
    return withInsets(shown);
  }, [columns, columnOrder, columnVisibility]);
}

/** Columns that stay in sight at the right end stand beside one another. */
function withInsets<Item>(columns: TableColumn<Item>[]): ShownColumn<Item>[] {
  // Going from the right, inset sums the declared widths of the right-pinned columns already
  // passed. If the last two are pinned and declared at 80 and 40, the last one stays as it is and
  // the one before it gets an inset of 40.
  let inset = 0;
  return columns.reduceRight<ShownColumn<Item>[]>((shown, column) => {
    shown.unshift(column.pinned === 'right' && inset > 0 ? { ...column, inset } : column);
    if (column.pinned === 'right') inset += declaredWidth(column);
    return shown;
  }, []);
}

/** A click sorts upwards, the next one downwards, the third not at all. */
function nextSorting([current]: readonly ColumnSort[], columnId: string): ColumnSort[] {
  // A click on another column starts again with ascending order, and the result replaces the old
  // sort, so there is at most one entry.
  if (current?.id !== columnId) return [{ id: columnId, desc: false }];
  return current.desc ? [] : [{ id: columnId, desc: true }];
}

function useBusy() {
  const [isBusy, setBusy] = useState(false);
  const timer = useRef<number>(undefined);
  useEffect(() => () => window.clearTimeout(timer.current), []);
  const showBusy = useCallback(() => {
    // A further call restarts the time: after calls at 0 and 150 ms the bar goes at 350 ms.
    setBusy(true);
    window.clearTimeout(timer.current);
    timer.current = window.setTimeout(() => setBusy(false), BUSY_MS);
  }, []);
  return [isBusy, showBusy] as const;
}

function useExpansion<Item extends TableItem>(items: Item[], ref: BaseTableProps<Item>['ref']) {
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(new Set());
  const toggleExpanded = useCallback((id: string) => setExpanded((ids) => toggled(ids, id)), []);
  // Returns the same set when the row is not expanded, so that React has no change to draw.
  const collapse = useCallback((id: string) => setExpanded((ids) => (ids.has(id) ? toggled(ids, id) : ids)), []);
  // Without a dependency list the handle is renewed at each render, so expandAll works on the
  // current items. Ids are turned into strings, as the set holds strings.
  useImperativeHandle(ref, () => ({
    expandAll: () => setExpanded(new Set(items.map(({ id }) => String(id)))),
    collapseAll: () => setExpanded(new Set()),
  }));
  return { expanded, toggleExpanded, collapse };
}

function useSelection<Item extends TableItem>(
  { rowSelection = NONE, onRowSelectionChange }: BaseTableProps<Item>,
  items: Item[],
) {
  // Holds the newest selection for toggleSelected, which can then stay the same function while the
  // selection changes.
  const latest = useRef(rowSelection);
  latest.current = rowSelection;
  const toggleSelected = useCallback(
    (id: string) => onRowSelectionChange?.(selectRows(latest.current, [id], !isRowSelected(latest.current, id))),
    [onRowSelectionChange],
  );
  const head = useMemo((): TableHead => {
    if (!onRowSelectionChange) return NO_SELECTION;
    const isSomeSelected = items.some(({ id }) => isRowSelected(rowSelection, id));
    // The check for some comes first because every is true for an empty list, which would tick the
    // header of an empty table.
    const isEverySelected = isSomeSelected && items.every(({ id }) => isRowSelected(rowSelection, id));
    return {
      isEverySelected,
      isSomeSelected: isSomeSelected && !isEverySelected,
      // Takes in the rows shown, not all of data. From a partial selection it selects the rest,
      // from a full one it clears them.
      toggleEverySelected: () => {
        const ids = items.map(({ id }) => id);
        onRowSelectionChange(selectRows(rowSelection, ids, !isEverySelected));
      },
    };
  }, [items, rowSelection, onRowSelectionChange]);
  return { selected: rowSelection, toggleSelected, head };
}

const NO_SELECTION: TableHead = { isEverySelected: false, isSomeSelected: false, toggleEverySelected() {} };

function toggled(ids: ReadonlySet<string>, id: string): ReadonlySet<string> {
  // Works on a copy, since React compares sets by identity. delete returns false for an id that
  // was absent, which is then added: toggling a in {a, b} gives {b}, toggling c gives {a, b, c}.
  const result = new Set(ids);
  if (!result.delete(id)) result.add(id);
  return result;
}
