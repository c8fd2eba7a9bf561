/*
 * Draws the heading cell of one column with its label, its grip for moving and its handle for
 * resizing. It keeps no table state: clicks, drags and keys are reported with the column's id, and
 * the outcome returns as props. ResizeHandle finds the cell through its data-column attribute, so
 * the two have to agree on it.
 */
import { useSortable } from '@dnd-kit/sortable';
import { CSS } from '@dnd-kit/utilities';
import ArrowDownward from '@mui/icons-material/ArrowDownward';
import ArrowUpward from '@mui/icons-material/ArrowUpward';
import DragIndicator from '@mui/icons-material/DragIndicator';
import { type KeyboardEvent, type MouseEvent, type PointerEvent, useRef } from 'react';
import { useText } from '../../locales/use-text';
import { isResizable } from './column-widths';
import type { ShownColumn, TableHead } from './columns';

const KEY_STEP = 10;

interface ColumnHeaderProps<Item> {
  column: ShownColumn<Item>;
  head: TableHead;
  sorted: 'ascending' | 'descending' | false;
  /**
   * Makes label, grip and resize handle reachable by Tab together, or takes all three out of the
   * tab order.
   */
  isTabStop: boolean;
  onSort(columnId: string): void;
  onMenu(columnId: string, event: MouseEvent): void;
  /**
   * Told at each step of a drag. The width is not limited here: a 100 pixel column pulled 150 to
   * the left reports -50.
   */
  onResize(columnId: string, width: number): void;
  /**
   * Follows the end of a drag and each key step.
   */
  onResized(): void;
}

export function ColumnHeader<Item>(props: ColumnHeaderProps<Item>) {
  const { column, head, sorted, isTabStop, onSort, onMenu, onResize, onResized } = props;
  const { id, header, align, pinned, inset, value, enableSorting = true } = column;
  const text = useText();
  const isFixed = pinned !== undefined;
  const sortable = useSortable({ id, disabled: { draggable: isFixed, droppable: isFixed } });
  const tabIndex = isTabStop ? 0 : -1;
  const label = typeof header === 'string' ? header : header(head);
  // Above buttons that speak for themselves stands nothing, which would be an odd thing to read out as their heading.
  const Cell = header === '' ? 'td' : 'th';

  // The whole cell moves, but only the grip has the drag listeners, so the label can still be
  // clicked and the handle pulled. CSS.Translate leaves out scaling, which would distort columns
  // of unequal width.
  return (
    <Cell
      ref={sortable.setNodeRef}
      data-column={id}
      data-align={align}
      data-pinned={pinned}
      data-dragged={sortable.isDragging || undefined}
      aria-sort={sorted || undefined}
      style={{ transform: CSS.Translate.toString(sortable.transform), transition: sortable.transition, right: inset }}
      onContextMenu={(event) => onMenu(id, event)}
    >
      {value && enableSorting ? (
        <button type="button" className="label" tabIndex={tabIndex} onClick={() => onSort(id)}>
          <span>{label}</span>
          {sorted === 'ascending' && <ArrowUpward />}
          {sorted === 'descending' && <ArrowDownward />}
        </button>
      ) : (
        <span className="label" tabIndex={header === '' ? undefined : tabIndex}>
          {label}
        </span>
      )}
      {!isFixed && (
        <button
          type="button"
          ref={sortable.setActivatorNodeRef}
          className="grip"
          {...sortable.attributes}
          {...sortable.listeners}
          tabIndex={tabIndex}
          aria-label={text('move-column', { column: String(label) })}
        >
          <DragIndicator />
        </button>
      )}
      {isResizable(column) && (
        <ResizeHandle
          label={text('resize-column', { column: String(label) })}
          tabIndex={tabIndex}
          onResize={(width) => onResize(id, width)}
          onResized={onResized}
        />
      )}
    </Cell>
  );
}

interface ResizeHandleProps {
  label: string;
  tabIndex: number;
  onResize(width: number): void;
  onResized(): void;
}

function ResizeHandle({ label, tabIndex, onResize, onResized }: ResizeHandleProps) {
  const grabbed = useRef<{ pointerAt: number; width: number }>(undefined);
  // The width on screen, which can differ from the declared one where the grid stretches columns.
  const widthOf = (handle: HTMLElement) => handle.closest<HTMLElement>('[data-column]')?.offsetWidth ?? 0;

  const onPointerDown = ({ currentTarget, pointerId, clientX, button }: PointerEvent<HTMLElement>) => {
    if (button !== 0) return;
    // With the capture, moves keep arriving after the pointer has left the handle, and its loss
    // ends the drag even when the browser cancels the pointer.
    currentTarget.setPointerCapture(pointerId);
    grabbed.current = { pointerAt: clientX, width: widthOf(currentTarget) };
  };
  const onPointerMove = ({ clientX }: PointerEvent) => {
    // Counted from where the drag began: grabbed at 300 with a width of 120, a pointer at 340
    // gives 160.
    if (grabbed.current) onResize(grabbed.current.width + clientX - grabbed.current.pointerAt);
  };
  const onRelease = () => {
    grabbed.current = undefined;
    onResized();
  };
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    // Other keys find no step and keep their usual effect.
    const step = { ArrowRight: KEY_STEP, ArrowLeft: -KEY_STEP }[event.key];
    if (!step) return;
    event.preventDefault();
    onResize(widthOf(event.currentTarget) + step);
    onResized();
  };

  return (
    <button
      type="button"
      className="resizer"
      aria-label={label}
      tabIndex={tabIndex}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onLostPointerCapture={onRelease}
      onKeyDown={onKeyDown}
    />
  );
}
