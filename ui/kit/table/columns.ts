import type { ReactNode } from 'react';
import type { Comparison } from './sorting';

export const DEFAULT_COLUMN_SIZE = 80;
export const SEARCH_HELPER_ID = 'search-helper';

export interface TableItem {
  id: string | number;
}

export type CellValue = string | number | null | undefined;

/** What a cell may know of its row and do with it. */
export interface TableRow {
  /** The row's place among those shown, from 0. */
  index: number;
  isExpanded: boolean;
  toggleExpanded(): void;
  isSelected: boolean;
  toggleSelected(): void;
}

/** What a header may know of the rows shown and do with them. */
export interface TableHead {
  isEverySelected: boolean;
  isSomeSelected: boolean;
  toggleEverySelected(): void;
}

/** What the saved state of a table needs to know of a column. */
export interface ColumnSettings {
  /** Names the column in the saved state. */
  id: string;
  /** Width in pixels. */
  size?: number;
  minSize?: number;
  /** False: the column keeps its declared width, and none is saved. */
  enableResizing?: boolean;
  /** False: hidden until the user shows it. */
  defaultVisible?: boolean;
}

export interface TableColumn<Item> extends ColumnSettings {
  header: string | ((head: TableHead) => ReactNode);
  /** The value that is shown, searched and sorted by. An empty one is shown as "-". */
  value?: (item: Item) => CellValue;
  /** Called as a plain function, so it uses no hooks. Controls in it take `tabIndex={-1}`: arrow keys reach them. */
  cell?: (item: Item, row: TableRow) => ReactNode;
  align?: 'center' | 'end';
  /** Texts in natural order unless the column says otherwise. */
  sort?: Comparison;
  /** False: cannot be sorted by, as a column without a value. */
  enableSorting?: boolean;
  /** Stays at this end of the table. It cannot be moved, and no other column can be put at its place. */
  pinned?: 'left' | 'right';
  disableHide?: boolean;
}

export interface ShownColumn<Item> extends TableColumn<Item> {
  /** How far from the right end of the window it stays, where others do beside it. */
  inset?: number;
}

/** For a column of controls: nothing stands above them, and they stay as they are. */
export const CONTROL_COLUMN = { header: '', enableResizing: false, disableHide: true } as const;

/** A hidden column with the text that the search looks through, in place of every column's value. */
export function createSearchHelperColumn<Item>(searchText: (item: Item) => string): TableColumn<Item> {
  return {
    id: SEARCH_HELPER_ID,
    header: '',
    value: searchText,
    size: 0,
    enableSorting: false,
    enableResizing: false,
    defaultVisible: false,
    disableHide: true,
  };
}
