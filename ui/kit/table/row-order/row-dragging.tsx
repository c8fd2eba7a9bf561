import {
  type CollisionDetection,
  DndContext,
  type DragMoveEvent,
  DragOverlay,
  type DragStartEvent,
  type Modifier,
  PointerSensor,
  useDraggable,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { type ReactNode, type RefObject, useCallback, useRef, useState } from 'react';
import { CellIcon } from '../cell-icon';
import { CONTROL_COLUMN, type TableColumn, type TableItem } from '../columns';

/** A row on its way to another place. Places count among the rows shown, from 0. */
export interface RowDrag {
  id: string;
  from: number;
  /** The row that it is over. */
  over?: number;
}

/** A row that was let go over another one. */
export interface Drop<Item> {
  moved: Item;
  target: Item;
  isDownwards: boolean;
}

interface RowDraggingProps<Item extends TableItem> {
  items: readonly Item[];
  /** Holds the table. */
  frame: RefObject<HTMLElement | null>;
  onStart: (id: string) => void;
  onDrop: (drop: Drop<Item>) => void;
  /** What follows the pointer. */
  drawCopy: (item: Item, index: number) => ReactNode;
  children: (drag: RowDrag | undefined) => ReactNode;
}

/**
 * Lets rows be dragged by their grips. Which row the pointer is over is read from the page: rows that announce themselves
 * as targets would draw the table anew whenever one of them scrolls into sight.
 */
export function RowDragging<Item extends TableItem>(props: RowDraggingProps<Item>) {
  const { items, frame, onStart, onDrop, drawCopy, children } = props;
  const [drag, setDrag] = useState<Omit<RowDrag, 'from'>>();
  const latest = useRef<typeof drag>(undefined);
  const follow = (next: typeof drag) => {
    latest.current = next;
    setDrag(next);
  };
  // Rows that are sorted by something that changes can change places meanwhile.
  const from = drag ? items.findIndex((item) => String(item.id) === drag.id) : -1;
  const sensors = useSensors(useSensor(PointerSensor, { activationConstraint: { delay: 100, tolerance: 5 } }));

  const start = ({ active }: DragStartEvent) => {
    const id = String(active.id);
    onStart(id);
    follow({ id });
  };
  const move = ({ collisions }: DragMoveEvent) => {
    const { current } = latest;
    const over = rowAt(frame.current, collisions?.[0]?.data?.pointerY);
    if (current && over !== current.over) follow({ ...current, over });
  };
  const end = () => {
    const { over = -1 } = latest.current ?? {};
    follow(undefined);
    const moved = items[from];
    const target = items[over];
    if (moved && target) onDrop({ moved, target, isDownwards: over > from });
  };
  const dragged = items[from];
  /** The columns can be wider than the window, and scrolled. */
  const keepInFrame: Modifier = ({ transform, activeNodeRect }) => {
    const left = frame.current?.getBoundingClientRect().left ?? 0;
    return { ...transform, x: activeNodeRect ? left - activeNodeRect.left : 0 };
  };

  return (
    <DndContext
      sensors={sensors}
      modifiers={[keepInFrame]}
      autoScroll={{ threshold: { x: 0, y: 0.15 }, acceleration: 30 }}
      collisionDetection={tellPointer}
      onDragStart={start}
      onDragMove={move}
      onDragEnd={end}
      onDragCancel={() => follow(undefined)}
    >
      {children(drag && { ...drag, from })}
      <DragOverlay
        dropAnimation={null}
        style={{ width: frame.current?.querySelector('table')?.parentElement?.clientWidth }}
      >
        {dragged && drawCopy(dragged, from)}
      </DragOverlay>
    </DndContext>
  );
}

const tellPointer: CollisionDetection = ({ pointerCoordinates }) =>
  pointerCoordinates ? [{ id: 'pointer', data: { pointerY: pointerCoordinates.y } }] : [];

/** The row at this height of the window. */
function rowAt(frame: HTMLElement | null, y: number | undefined): number | undefined {
  const table = frame?.querySelector('table');
  if (!frame || !table || y === undefined) return undefined;
  const { left, width } = frame.getBoundingClientRect();
  const elements = document.elementsFromPoint(left + width / 2, y) as HTMLElement[];
  const index = elements.find(
    ({ tagName, parentElement }) => tagName === 'TR' && parentElement?.parentElement === table,
  )?.dataset.index;
  return index === undefined ? undefined : Number(index);
}

/** Stands before the screen's own columns where rows can be dragged. */
export const GRIP_COLUMN: TableColumn<TableItem> = {
  ...CONTROL_COLUMN,
  id: 'reOrder',
  size: 20,
  pinned: 'left',
  cell: ({ id }) => <RowGrip id={String(id)} />,
};

/** Only for the pointer: keys move a row by its menu. */
function RowGrip({ id }: { id: string }) {
  const { setNodeRef, listeners } = useDraggable({ id });
  const setRow = useCallback((grip: HTMLElement | null) => setNodeRef(grip?.closest('tr') ?? null), [setNodeRef]);
  return (
    <span ref={setRow} className="row-grip" aria-hidden {...listeners}>
      <CellIcon name="grip" />
    </span>
  );
}
