/*
 * Draws the header row of a table, whose headings can be dragged sideways into a new order.
 * Columns, sorting and widths come in as props, and what the user does goes out through callbacks
 * that name the column by id. The one state kept here is the column that last had the focus: an
 * arrow key moves the focus, the row's focus handler notes the column, and the tab stop follows.
 */
import {
  closestCenter,
  DndContext,
  type DragEndEvent,
  KeyboardSensor,
  MouseSensor,
  TouchSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { restrictToHorizontalAxis } from '@dnd-kit/modifiers';
import { horizontalListSortingStrategy, SortableContext, sortableKeyboardCoordinates } from '@dnd-kit/sortable';
import { type FocusEvent, type KeyboardEvent, type MouseEvent, memo, type ReactNode, useState } from 'react';
import { ColumnHeader } from './column-header';
import type { ShownColumn, TableHead } from './columns';
import type { ColumnSort } from './table-store';

interface TableHeaderProps<Item> {
  columns: readonly ShownColumn<Item>[];
  head: TableHead;
  sort: ColumnSort | undefined;
  onSort(columnId: string): void;
  onMove(columnId: string, targetId: string): void;
  onMenu(columnId: string, event: MouseEvent): void;
  onResize(columnId: string, width: number): void;
  onResized(): void;
}

/**
 * memo compares the props by identity, so a new columns array or callback draws the header again.
 * The cast at the end gives back the type parameter that memo drops.
 */
export const TableHeader = memo(function TableHeader<Item>(props: TableHeaderProps<Item>) {
  const { columns, head, sort, onSort, onMove, onMenu, onResize, onResized } = props;
  // A press becomes a drag only when held for 100 ms, or 250 ms by touch, without straying more
  // than 5 px. A shorter one stays a click or a scroll.
  const sensors = useSensors(
    useSensor(MouseSensor, { activationConstraint: { delay: 100, tolerance: 5 } }),
    useSensor(TouchSensor, { activationConstraint: { delay: 250, tolerance: 5 } }),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  );
  const [focused, setFocused] = useState<string>();
  // The remembered column may be hidden by now. Then, as before the first focus, the first column
  // with a label takes over, so that the tab key still finds a way in.
  const tabStop = columns.some(({ id }) => id === focused) ? focused : columns.find(hasLabel)?.id;

  // Without a target under the heading, `over` is null and nothing moves.
  const onDragEnd = ({ active, over }: DragEndEvent) => over && onMove(String(active.id), String(over.id));

  // Pinned columns are drawn with the others but left out of the sortable ids, so the sorting
  // strategy has no place for them.
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      modifiers={[restrictToHorizontalAxis]}
      autoScroll={false}
      // What is told of the dragging would stand inside the table, where it hides the rows from screen readers.
      accessibility={{ container: document.body }}
      onDragEnd={onDragEnd}
    >
      <SortableContext
        items={columns.filter(({ pinned }) => !pinned).map(({ id }) => id)}
        strategy={horizontalListSortingStrategy}
      >
        <thead>
          <tr onFocus={(event) => setFocused(columnOf(event))} onKeyDown={goToNeighbour}>
            {columns.map((column) => (
              <ColumnHeader
                key={column.id}
                column={column}
                head={head}
                sorted={sort?.id === column.id && (sort.desc ? 'descending' : 'ascending')}
                isTabStop={column.id === tabStop}
                onSort={onSort}
                onMenu={onMenu}
                onResize={onResize}
                onResized={onResized}
              />
            ))}
          </tr>
        </thead>
      </SortableContext>
    </DndContext>
  );
}) as <Item>(props: TableHeaderProps<Item>) => ReactNode;

const hasLabel = ({ header }: { header: unknown }) => header !== '';

const columnOf = ({ target }: FocusEvent) => target.closest<HTMLElement>('[data-column]')?.dataset.column;

/** The whole header is one stop of the tab key; its labels are reached with the arrows. */
function goToNeighbour(event: KeyboardEvent<HTMLTableRowElement>) {
  const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
  // Arrows pressed on another control of a heading, such as its resizer, are left to that control.
  if (!step || !(event.target as Element).matches('.label')) return;
  const labels = [...event.currentTarget.querySelectorAll<HTMLElement>('.label')];
  // No wrapping around: left of the first label is index -1, which finds nothing, and the focus
  // stays.
  labels[labels.indexOf(event.target as HTMLElement) + step]?.focus();
  // Also at either end, or the arrow would scroll the table sideways.
  event.preventDefault();
}
