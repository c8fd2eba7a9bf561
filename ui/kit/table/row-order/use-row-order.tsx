import Popover from '@mui/material/Popover';
import { type ReactNode, useEffect, useState } from 'react';
import { useUserPreferencesStore } from '../../../config/user-preferences';
import { useText } from '../../../locales/use-text';
import type { BaseTableProps } from '../base-table';
import type { TableItem } from '../columns';
import { type TableState, useTableStore } from '../table-store';
import { MoveRowForm } from './move-row-form';
import { ReorderWarningDialog } from './reorder-warning-dialog';
import type { Drop } from './row-dragging';
import { droppedBeside, movedTo } from './row-order';

const MARKED_MS = 500;

/** A menu that stands open on a row. */
interface OpenMenu<Item> {
  row: Item | undefined;
  anchorEl: HTMLElement | null;
  close: () => void;
}

/** What is done with rows that were dropped elsewhere or sent to a place. Afterwards the table shows their order. */
export function useRowOrder<Item extends TableItem>(
  { id: tableId, data, onReOrderRows }: Pick<BaseTableProps<Item>, 'id' | 'data' | 'onReOrderRows'>,
  { sorting }: Pick<TableState, 'sorting'>,
) {
  const text = useText();
  /** A drop that waits for the user's word. Meanwhile other rows may come. */
  const [held, setHeld] = useState<Drop<Item>>();
  const isSorted = sorting.length > 0;
  /** Marked for a moment, so that the eye can follow it. */
  const [movedId, setMovedId] = useState<Item['id']>();
  useEffect(() => {
    if (movedId === undefined) return;
    const timer = setTimeout(() => setMovedId(undefined), MARKED_MS);
    return () => clearTimeout(timer);
  }, [movedId]);

  const apply = (moved: Item, order: Item['id'][]) => {
    setMovedId(moved.id);
    onReOrderRows?.(moved.id, order);
    if (isSorted) useTableStore.getState().setSorting(tableId, []);
  };
  const move = ({ moved, target, isDownwards }: Drop<Item>) =>
    apply(moved, droppedBeside(data, moved.id, target.id, isDownwards));
  const onDrop = (drop: Drop<Item>) => {
    const { shouldShowReorderWarning } = useUserPreferencesStore.getState();
    if (isSorted && shouldShowReorderWarning()) setHeld(drop);
    else move(drop);
  };

  const warning = (
    <ReorderWarningDialog
      open={held !== undefined}
      onClose={() => setHeld(undefined)}
      onProceed={(isLastReminder) => {
        setHeld(undefined);
        if (held) move(held);
        if (isLastReminder) endReminders();
      }}
    />
  );
  const moveMenu = ({ row, anchorEl, close }: OpenMenu<Item>): ReactNode => (
    <Popover
      open={anchorEl !== null && row !== undefined}
      anchorEl={anchorEl}
      onClose={close}
      anchorOrigin={{ vertical: 'bottom', horizontal: 'left' }}
      slotProps={{ paper: { role: 'dialog', 'aria-label': text('move-row') } }}
    >
      <MoveRowForm
        rowCount={data.length}
        onSubmit={(place) => {
          if (row) apply(row, movedTo(data, row.id, place));
          close();
        }}
      />
    </Popover>
  );
  return { onDrop, movedId, warning, moveMenu };
}

function endReminders(): void {
  try {
    useUserPreferencesStore.getState().dismissReorderWarningFor30Days();
  } catch (error) {
    // Where there is no room for it, the table asks again after the next start.
    console.error('Error saving user preference:', error);
  }
}
