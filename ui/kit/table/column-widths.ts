import { type ColumnSettings, DEFAULT_COLUMN_SIZE } from './columns';

/** Nobody can make a column narrower than this. */
const MIN_COLUMN_SIZE = 70;

export type ColumnSizing = Record<string, number>;

export const isResizable = (column: ColumnSettings) => column.enableResizing !== false;
export const declaredWidth = (column: ColumnSettings) => column.size ?? DEFAULT_COLUMN_SIZE;

function columnWidth(column: ColumnSettings, sizing: ColumnSizing): number {
  const width = (isResizable(column) ? sizing[column.id] : undefined) ?? declaredWidth(column);
  return Math.max(width, column.minSize ?? 0);
}

/** Until the user sets a width, wide windows widen every column alike. */
export function areWidthsDeclared(columns: readonly ColumnSettings[], sizing: ColumnSizing): boolean {
  return columns.every((column) => (sizing[column.id] ?? declaredWidth(column)) === declaredWidth(column));
}

/** The grid of the header. Once the user has set widths they are kept to the pixel; the last column takes the rest. */
export function gridTemplate(columns: readonly ColumnSettings[], sizing: ColumnSizing): string {
  const stretchesAll = areWidthsDeclared(columns, sizing);
  const last = columns.findLast(isResizable);
  return columns
    .map((column) => {
      const width = columnWidth(column, sizing);
      const stretches = isResizable(column) && (stretchesAll || column === last);
      return stretches ? `minmax(${width}px, ${width}fr)` : `${width}px`;
    })
    .join(' ');
}

export function totalWidth(columns: readonly ColumnSettings[], sizing: ColumnSizing): number {
  return columns.reduce((sum, column) => sum + columnWidth(column, sizing), 0);
}

export function withWidth(sizing: ColumnSizing, columnId: string, width: number): ColumnSizing {
  const widths = Object.entries({ ...sizing, [columnId]: Math.round(width) });
  return Object.fromEntries(widths.map(([id, value]) => [id, Math.max(value, MIN_COLUMN_SIZE)]));
}
