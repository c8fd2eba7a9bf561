import { type ColumnSettings, DEFAULT_COLUMN_SIZE } from './columns';

/** Nobody can make a column narrower than this. */
const MIN_COLUMN_SIZE = 70;
/** The part of its declared width that a column keeps at least where it gives way. */
const LEAST_SHARE = 0.6;

export type ColumnSizing = Record<string, number>;

export const isResizable = (column: ColumnSettings) => column.enableResizing !== false;
export const declaredWidth = (column: ColumnSettings) => column.size ?? DEFAULT_COLUMN_SIZE;

function columnWidth(column: ColumnSettings, sizing: ColumnSizing): number {
  const width = (isResizable(column) ? sizing[column.id] : undefined) ?? declaredWidth(column);
  return Math.max(width, column.minSize ?? 0);
}

/** Columns that declare how narrow they can be give way before the table has to be scrolled sideways. */
function leastWidth(column: ColumnSettings, sizing: ColumnSizing): number {
  const width = columnWidth(column, sizing);
  return isResizable(column) ? Math.min(width, Math.max(column.minSize ?? width, LEAST_SHARE * width)) : width;
}

/** Until the user sets a width, the window widens and narrows every column alike. */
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
      if (!isResizable(column) || !(stretchesAll || column === last)) return `${width}px`;
      return `minmax(${stretchesAll ? leastWidth(column, sizing) : width}px, ${width}fr)`;
    })
    .join(' ');
}

/** How wide the table is at least. Columns give way only where that shows all of them: else they keep their widths. */
export function leastTableWidth(columns: readonly ColumnSettings[], sizing: ColumnSizing): string {
  const sum = (width: typeof columnWidth) => columns.reduce((total, column) => total + width(column, sizing), 0);
  const total = sum(columnWidth);
  if (!areWidthsDeclared(columns, sizing)) return `${total}px`;
  // Nothing while the narrowest columns fit into the table's frame, else everything.
  return `clamp(0px, (${sum(leastWidth)}px - var(--table-frame-width)) * 10000, ${total}px)`;
}

export function withWidth(sizing: ColumnSizing, columnId: string, width: number): ColumnSizing {
  const widths = Object.entries({ ...sizing, [columnId]: Math.round(width) });
  return Object.fromEntries(widths.map(([id, value]) => [id, Math.max(value, MIN_COLUMN_SIZE)]));
}
