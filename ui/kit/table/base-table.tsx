import Box from '@mui/material/Box';
import { type Dispatch, type ReactNode, type Ref, type SetStateAction, useLayoutEffect, useMemo } from 'react';
import { useText } from '../../locales/use-text';
import type { TableColumn, TableItem } from './columns';
import { GRIP_COLUMN } from './row-order/row-dragging';
import type { RowSelection } from './row-selection';
import { useTableStore } from './table-store';
import { TableView } from './table-view';

export interface TableHandle {
  /** Opens the rows that the filter and the search leave. */
  expandAll(): void;
  collapseAll(): void;
}

/** The row that was clicked with the right button, for the menu that the screen opens on it. */
interface RowMenu<Item> {
  selectedRow: Item | undefined;
  setSelectedRow: Dispatch<SetStateAction<Item | undefined>>;
  menuAnchorEl: HTMLElement | null;
  setMenuAnchorEl: Dispatch<SetStateAction<HTMLElement | null>>;
  /** The rows as shown: filtered and sorted. */
  rows: Item[];
}

export interface BaseTableProps<Item extends TableItem> {
  /** Tables of one id share what the user made of their columns. */
  id: string;
  data: Item[];
  /**
   * Only these of the data are shown. What a filter leaves is quick to show in this way: other data would have to be read
   * anew for the next search and sort.
   */
  shownIds?: ReadonlySet<Item['id']>;
  /** What they were chosen by. With another filter the table begins at its first row again, as with another search. */
  filterName?: string;
  /** Give the same list again as long as the columns are the same. */
  columns: TableColumn<Item>[];
  searchQuery?: string;
  /** Shown in place of the table when there are no data. A text also tells that a search found nothing. */
  emptyStateMessage?: ReactNode;
  expansionContent?: (item: Item) => ReactNode;
  className?: string;
  /** The screen holds it; a selection column changes it. */
  rowSelection?: RowSelection;
  onRowSelectionChange?: (selection: RowSelection) => void;
  actionsMenu?: (menu: RowMenu<Item>) => ReactNode;
  activeRowId?: Item['id'];
  /** Told the rows in the order in which they are shown, each time that they are others. */
  onRowsShown?: (rows: Item[]) => void;
  onRowClick?: (item: Item) => void;
  /**
   * With it rows can be dragged, and sent to a place by their menu. Told the row that was moved and the new order of all
   * the data, also of what a filter hides: the screen keeps it and hands the data over in it.
   */
  onReOrderRows?: (movedId: Item['id'], ids: Item['id'][]) => void;
  /** False: rows are as high as their content. */
  fixedRowHeight?: number | false;
  ref?: Ref<TableHandle>;
}

/** The table of every list screen. It scrolls in itself when its parent, a flex column, leaves it less height. */
export function BaseTable<Item extends TableItem>(props: BaseTableProps<Item>) {
  const { id, data, emptyStateMessage } = props;
  const canReOrderRows = props.onReOrderRows !== undefined;
  const columns = useMemo(
    () => (canReOrderRows ? [GRIP_COLUMN, ...props.columns] : props.columns),
    [canReOrderRows, props.columns],
  );
  const state = useTableStore(({ tables }) => tables[id]);
  const initialize = useTableStore((store) => store.initialize);
  useLayoutEffect(() => initialize(id, columns), [initialize, id, columns]);

  if (data.length === 0) return <EmptyState message={emptyStateMessage} />;
  return state && <TableView key={id} {...props} columns={columns} state={state} />;
}

function EmptyState({ message }: { message: ReactNode }) {
  const text = useText();
  if (message !== undefined && typeof message !== 'string') return <div className="main-table">{message}</div>;
  return (
    <Box
      className="main-table"
      sx={{ display: 'grid', placeItems: 'center', minHeight: 400, p: 2, color: 'text.secondary' }}
    >
      {message ?? text('no-data-available')}
    </Box>
  );
}
