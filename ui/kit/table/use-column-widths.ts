import { type RefObject, useCallback, useLayoutEffect, useRef, useState } from 'react';
import {
  areWidthsDeclared,
  type ColumnSizing,
  gridTemplate,
  isResizable,
  leastTableWidth,
  withWidth,
} from './column-widths';
import type { ColumnSettings } from './columns';
import { useTableStore } from './table-store';

/** The widths of the columns shown. While a handle is dragged they live here; they are saved when it is let go. */
export function useColumnWidths(
  tableId: string,
  columns: readonly ColumnSettings[],
  saved: ColumnSizing,
  frame: RefObject<HTMLElement | null>,
) {
  const [dragged, setDragged] = useState<ColumnSizing>();
  const latest = useRef<ColumnSizing>(undefined);
  const sizing = dragged ?? saved;
  const template = gridTemplate(columns, sizing);

  // Only the header works its widths out. The rows get them in pixels, which halves the time that they take to lay out.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new template can move columns within the same width
  useLayoutEffect(() => {
    const header = frame.current?.querySelector('thead tr');
    const scroller = header?.closest('table')?.parentElement;
    if (!header || !scroller) return;
    const observer = new ResizeObserver(() => {
      // Chromium's own unit for it, cqi, can miss a scroll bar that has come.
      frame.current?.style.setProperty('--table-frame-width', `${scroller.clientWidth}px`);
      frame.current?.style.setProperty('--table-row-columns', getComputedStyle(header).gridTemplateColumns);
    });
    observer.observe(scroller);
    observer.observe(header);
    return () => observer.disconnect();
  }, [frame, template]);

  const onResize = useCallback(
    (columnId: string, width: number) => {
      const before = latest.current ?? widthsOnScreen(columns, saved, frame.current);
      latest.current = withWidth(before, columnId, width);
      setDragged(latest.current);
    },
    [columns, saved, frame],
  );
  const onResized = useCallback(() => {
    if (latest.current) useTableStore.getState().setColumnSizing(tableId, latest.current);
    latest.current = undefined;
    setDragged(undefined);
  }, [tableId]);

  return {
    onResize,
    onResized,
    template,
    tableWidth: leastTableWidth(columns, sizing),
  };
}

/** Columns that a wide window has widened start from what the user sees, so that nothing but the dragged edge moves. */
function widthsOnScreen(columns: readonly ColumnSettings[], saved: ColumnSizing, frame: HTMLElement | null) {
  if (!frame || !areWidthsDeclared(columns, saved)) return saved;
  const headers = [...frame.querySelectorAll<HTMLElement>('[data-column]')];
  const shown = columns.flatMap((column, place) => {
    const header = headers[place];
    return isResizable(column) && header ? [[column.id, header.offsetWidth]] : [];
  });
  return { ...saved, ...Object.fromEntries(shown) };
}
