/*
 * Keeps what the user made of each table's columns, by table id, and saves it in the browser. On
 * loading, merge fills the gaps in every saved table; when a table is shown, initialize fits its
 * state to the columns of today or makes a new one. The setters do nothing for a table that has no
 * state yet, so initialize has to come first. States are replaced and not altered in place, which
 * lets an unchanged one be known by identity.
 */
import { create } from 'zustand';
import { persist } from 'zustand/middleware';
import { browserStorage } from '../../config/browser-storage';
import { withDefaults } from '../../config/with-defaults';
import { type ColumnSizing, declaredWidth, isResizable } from './column-widths';
import { type ColumnSettings, DEFAULT_COLUMN_SIZE } from './columns';

export interface ColumnSort {
  id: string;
  desc: boolean;
}

/** What the user made of a table's columns. */
export interface TableState {
  /**
   * After initialize it has an entry for each declared column, false for the hidden ones.
   */
  columnVisibility: Record<string, boolean>;
  /** All columns, the hidden ones too, from left to right. */
  columnOrder: string[];
  /**
   * Holds no columns that cannot be resized, once fitted, and may lack others, such as one that
   * was added after the state was saved.
   */
  columnSizing: ColumnSizing;
  /** At most one. */
  sorting: ColumnSort[];
  /** The bars above the table that are folded away. */
  collapsedHeaders: Record<string, boolean>;
}

/** What a saved state of an earlier version lacks is filled in when its table is shown. */
const NOTHING_SAVED: TableState = {
  columnVisibility: {},
  columnOrder: [],
  columnSizing: {},
  sorting: [],
  collapsedHeaders: {},
};

interface TableStore {
  tables: Record<string, TableState>;
  /** Makes the state of a table that is shown for the first time, or fits a saved one to today's columns. */
  initialize(tableId: string, columns: readonly ColumnSettings[]): void;
  setColumnVisibility(tableId: string, columnId: string, visible: boolean): void;
  setColumnOrder(tableId: string, order: string[]): void;
  setColumnSizing(tableId: string, sizing: ColumnSizing): void;
  setSorting(tableId: string, sorting: ColumnSort[]): void;
  toggleHeaderVisibility(tableId: string, headerId: string): void;
  resetToDefaults(tableId: string, columns: readonly ColumnSettings[]): void;
}

export const useTableStore = create<TableStore>()(
  persist(
    (set, get) => {
      // Lays the change over the state one level deep. A setter for a single entry of a record
      // must therefore spread the old record itself, or the other entries are lost.
      const change = (tableId: string, changed: (state: TableState) => Partial<TableState>) =>
        set(({ tables }) => {
          const state = tables[tableId];
          return state ? { tables: { ...tables, [tableId]: { ...state, ...changed(state) } } } : {};
        });
      return {
        tables: {},
        initialize(tableId, columns) {
          const saved = get().tables[tableId];
          const state = saved ? fitToColumns(saved, columns) : freshState(columns);
          // fitToColumns hands back the saved object itself when nothing had to change. Skipping
          // `set` then spares a write to the storage and a new draw.
          if (state !== saved) set(({ tables }) => ({ tables: { ...tables, [tableId]: state } }));
        },
        setColumnVisibility: (tableId, columnId, visible) =>
          change(tableId, (state) => ({ columnVisibility: { ...state.columnVisibility, [columnId]: visible } })),
        // Replaces the whole order, so hidden columns must be in it too. One left out returns at
        // its declared place with the next initialize.
        setColumnOrder: (tableId, columnOrder) => change(tableId, () => ({ columnOrder })),
        setColumnSizing: (tableId, columnSizing) => change(tableId, () => ({ columnSizing })),
        setSorting: (tableId, sorting) => change(tableId, () => ({ sorting })),
        // A bar without an entry counts as open, so its first toggle stores true.
        toggleHeaderVisibility: (tableId, headerId) =>
          change(tableId, ({ collapsedHeaders }) => ({
            collapsedHeaders: { ...collapsedHeaders, [headerId]: !collapsedHeaders[headerId] },
          })),
        // Works without an earlier initialize, and drops sorting and folded bars as well.
        resetToDefaults: (tableId, columns) =>
          set(({ tables }) => ({ tables: { ...tables, [tableId]: freshState(columns) } })),
      };
    },
    {
      name: 'table-store',
      storage: browserStorage(),
      version: 1,
      partialize: ({ tables }) => ({ tables }),
      // Runs when the saved version number differs from the one above. Raising that number thus
      // resets all tables of every user.
      migrate: () => ({ tables: {} }),
      // Only the tables are taken from the storage; the actions are those of the running store.
      merge: (stored, current) => {
        const { tables } = withDefaults(current, stored);
        const whole = Object.entries(tables).map(([id, table]) => [id, withDefaults(NOTHING_SAVED, table)]);
        return { ...current, tables: Object.fromEntries(whole) };
      },
    },
  ),
);

const startsVisible = (column: ColumnSettings) => column.defaultVisible !== false;

function freshState(columns: readonly ColumnSettings[]): TableState {
  return {
    columnVisibility: Object.fromEntries(columns.map((column) => [column.id, startsVisible(column)])),
    columnOrder: columns.map(({ id }) => id),
    columnSizing: Object.fromEntries(columns.filter(isResizable).map((column) => [column.id, declaredWidth(column)])),
    sorting: [],
    collapsedHeaders: {},
  };
}

/** The saved state itself when it fits as it is. */
function fitToColumns(saved: TableState, columns: readonly ColumnSettings[]): TableState {
  const known = new Map(columns.map((column) => [column.id, column]));
  // filter makes a new array, so the splice below leaves the saved order alone.
  const order = saved.columnOrder.filter((id) => known.has(id));
  // Runs from left to right, so that each new column lands at its declared index. With bpm,
  // preview saved and preview, title, bpm declared, title goes to index 1: bpm, title, preview. An
  // index past the end appends.
  columns.forEach(({ id }, place) => {
    if (!order.includes(id)) order.splice(place, 0, id);
  });

  // `??` lets a saved false win over the default.
  const visibility = Object.fromEntries(
    columns.map((column) => [column.id, saved.columnVisibility[column.id] ?? startsVisible(column)]),
  );
  const sizing = Object.fromEntries(
    Object.entries(saved.columnSizing).flatMap(([id, width]) => {
      const column = known.get(id);
      if (!column || !isResizable(column)) return [];
      // A width equal to the default counts as never chosen and grows to a larger declared one: 80
      // becomes 120 where 120 is declared, but 81 stays 81.
      return [[id, width === DEFAULT_COLUMN_SIZE ? Math.max(width, declaredWidth(column)) : width]];
    }),
  );

  // The sequence matters for the order only; the two records are compared whatever the sequence of
  // their keys.
  const fits =
    order.join('\n') === saved.columnOrder.join('\n') &&
    isSameRecord(visibility, saved.columnVisibility) &&
    isSameRecord(sizing, saved.columnSizing);
  if (fits) return saved;
  // Sorting is kept, but folded bars open again as soon as the columns had to be fitted.
  return {
    ...saved,
    columnOrder: order,
    columnVisibility: visibility,
    columnSizing: sizing,
    collapsedHeaders: {},
  };
}

function isSameRecord(one: Record<string, unknown>, other: Record<string, unknown>): boolean {
  const keys = Object.keys(one);
  // The equal count rules out keys that only `other` has, which the loop over `one` would not
  // notice.
  return keys.length === Object.keys(other).length && keys.every((key) => one[key] === other[key]);
}
