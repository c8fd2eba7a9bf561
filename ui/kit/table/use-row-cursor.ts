import type { Virtualizer } from '@tanstack/react-virtual';
import { type FocusEvent, type KeyboardEvent, useId, useLayoutEffect, useRef, useState } from 'react';

const CONTROLS = 'button:not(:disabled), a[href], input:not(:disabled), [role="button"]';
const TYPED_INTO = 'input:not([type=checkbox]), textarea, select';

interface RowCursorOptions {
  rowCount: number;
  virtualizer: Virtualizer<HTMLDivElement, HTMLTableRowElement>;
  /** Without it, Enter presses the control in the row's first cell. */
  onEnter?: (index: number) => void;
}

/**
 * The keys of a table. The table itself holds the focus, so that no scrolling can lose it, and tells which row is meant:
 * up and down go from row to row, right goes on to the controls in the row and left comes back. Ctrl or Cmd with A
 * selects all rows, where rows can be selected.
 */
export function useRowCursor({ rowCount, virtualizer, onEnter }: RowCursorOptions) {
  const gridId = useId();
  const [cursor, setCursor] = useState<number>();
  const last = rowCount - 1;
  const index = cursor === undefined ? undefined : Math.min(cursor, last);
  const rowId = (row: number) => `${gridId}-${row}`;

  const firstInView = () => virtualizer.range?.startIndex ?? 0;
  const pageSize = () => Math.max(1, (virtualizer.range?.endIndex ?? 0) - firstInView() - 2);
  const moves: Record<string, (from: number) => number> = {
    ArrowDown: (from) => from + 1,
    ArrowUp: (from) => from - 1,
    PageDown: (from) => from + pageSize(),
    PageUp: (from) => from - pageSize(),
    Home: () => 0,
    End: () => last,
  };

  const onKeyDown = (event: KeyboardEvent<HTMLTableElement>) => {
    const grid = event.currentTarget;
    const target = event.target as HTMLElement;
    const isInBody = target.closest('table') === grid && target.closest('tbody') !== null;
    if ((target !== grid && !isInBody) || target.matches(TYPED_INTO)) return;

    // The browser would mark the texts of the whole page.
    if (event.key === 'a' && (event.ctrlKey || event.metaKey)) {
      grid.querySelector<HTMLElement>(':scope > thead input[type=checkbox]:not(:checked)')?.click();
      event.preventDefault();
      return;
    }
    const move = moves[event.key];
    const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
    if (move) {
      const next = Math.max(0, Math.min(index === undefined ? firstInView() : move(index), last));
      grid.focus({ preventScroll: true });
      setCursor(next);
      virtualizer.scrollToIndex(next);
    } else if (step && index !== undefined) {
      const controls = controlsOf(grid, index);
      const next = controls[controls.indexOf(target) + step] ?? (step < 0 ? grid : target);
      next.focus({ preventScroll: true });
    } else if (target === grid && index !== undefined && (event.key === 'Enter' || event.key === ' ')) {
      if (onEnter) onEnter(index);
      else controlsOf(grid, index, 'td:is(:first-child, :has(> .row-grip) + td)')[0]?.click();
    } else {
      return;
    }
    event.preventDefault();
  };

  const latestFocus = useRef<{ grid: HTMLElement; control: HTMLElement }>(undefined);
  // A control goes with its row, such as the one that removes it. The next key is for the table all the same.
  useLayoutEffect(() => {
    const { grid, control } = latestFocus.current ?? {};
    if (control?.isConnected === false && document.activeElement === document.body)
      grid?.focus({ preventScroll: true });
  });

  const onFocus = ({ target, currentTarget }: FocusEvent<HTMLElement>) => {
    latestFocus.current = { grid: currentTarget, control: target };
    if (target === currentTarget && index === undefined && target.matches(':focus-visible')) setCursor(firstInView());
  };

  return { index, rowId, setCursor, onKeyDown, onFocus };
}

const controlsOf = (grid: HTMLElement, row: number, cell = 'td') => [
  ...grid.querySelectorAll<HTMLElement>(`[data-index="${row}"] > ${cell} :is(${CONTROLS})`),
];
