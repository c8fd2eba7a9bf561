/*
 * Draws the page for one kind of tag: a table with edit and delete buttons, a button for a new
 * tag, and the dialogs. The caller provides the query, the columns and the dialog, while the state
 * of editing, saving and failing lives here. Saving from the dialog and deleting after
 * confirmation both run through one function, so they share the failure message and the saving
 * flag. The table's rows come from the query alone; nothing here changes them by hand.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import Alert from '@mui/material/Alert';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import type { UseQueryResult } from '@tanstack/react-query';
import { type ReactNode, useMemo, useState } from 'react';
import { Answer } from '../../kit/answers/answer';
import { ListMessage } from '../../kit/answers/list-message';
import { ConfirmDialog } from '../../kit/dialogs/confirm-dialog';
import { PageHeader } from '../../kit/page/page-header';
import { BaseTable } from '../../kit/table/base-table';
import { CellButton } from '../../kit/table/cell-button';
import { CONTROL_COLUMN, type TableColumn } from '../../kit/table/columns';
import { TableCard } from '../../kit/table/table-card';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';

/**
 * The least a tag must have: the id for deleting it, the name for the button titles and the
 * confirmation.
 */
interface Tag {
  id: number;
  name: string;
}

/** What the page gives the dialog in which one of its tags is made or changed. */
export interface TagEditor<Edited extends Tag> {
  /** Undefined when a new one is made. */
  tag: Edited | undefined;
  failure: string | undefined;
  isSaving: boolean;
  /** Closes the dialog when all went well, and else shows why not. */
  save: (change: () => Promise<unknown>) => Promise<void>;
  close: () => void;
}

interface TagPageProps<Edited extends Tag> {
  kind: 'venues' | 'event-types';
  query: UseQueryResult<Edited[]>;
  columns: TableColumn<Edited>[];
  onDelete: (id: number) => Promise<unknown>;
  dialog: (editor: TagEditor<Edited>) => ReactNode;
}

/** Keeps what a DJ can tag sets with: both kinds of it have the same page. */
export function TagPage<Edited extends Tag>({ kind, query, columns, onDelete, dialog }: TagPageProps<Edited>) {
  const text = useText();
  // Undefined means no dialog, "new" a dialog for a new tag, and a tag a dialog for changing that
  // one.
  const [edited, edit] = useState<Edited | 'new'>();
  const [toDelete, setToDelete] = useState<Edited>();
  const [failure, setFailure] = useState<string>();
  /** The next dialog does not begin with what went wrong in this one: that stays below the table. */
  const [hasDialogFailed, setDialogFailed] = useState(false);
  const [isSaving, setSaving] = useState(false);

  // Leaves the failure text alone, so the message below the table survives closing the dialog.
  const close = () => {
    edit(undefined);
    setDialogFailed(false);
  };
  // Catches the rejection itself, which is why callers can drop the promise with void.
  const attempt = async (change: () => Promise<unknown>) => {
    setSaving(true);
    try {
      await change();
      // A success clears an older message as well, even one left by another action.
      setFailure(undefined);
      // After a deletion no dialog is open, and closing changes nothing.
      close();
    } catch (error) {
      setFailure(explainFailure(error as Error, text));
      // Tells the two users of this function apart. A failed save has a dialog open, and the
      // message shows in it too; a failed deletion has none, and the message stays below the table
      // alone.
      setDialogFailed(edited !== undefined);
    } finally {
      // Runs after a failure too, or the dialog would stay in its saving state with no way to try
      // again.
      setSaving(false);
    }
  };

  // The state setters used in the cells are not listed as dependencies because React keeps them
  // the same for the life of the component.
  const allColumns = useMemo(
    (): TableColumn<Edited>[] => [
      ...columns,
      {
        ...CONTROL_COLUMN,
        id: 'actions',
        size: 90,
        pinned: 'right',
        cell: (tag) => (
          <>
            <CellButton title={text('set-tags.edit', { name: tag.name })} onClick={() => edit(tag)}>
              <EditOutlined className="cell-icon" />
            </CellButton>
            <CellButton title={text('set-tags.delete', { name: tag.name })} onClick={() => setToDelete(tag)}>
              <DeleteOutlineRounded className="cell-icon" color="error" />
            </CellButton>
          </>
        ),
      },
    ],
    [columns, text],
  );

  // The dialog exists only while something is being edited, so its fields start afresh on each
  // opening. The confirmation stays mounted and is steered by its open flag, which is why its
  // title needs a fallback name.
  return (
    <>
      <PageHeader description={text(`${kind}.description`)} />
      <Stack direction="row" sx={{ alignItems: 'center', justifyContent: 'space-between', gap: 2, marginBottom: 2 }}>
        <Typography sx={{ color: 'text.secondary' }}>{text(`${kind}.explanation`)}</Typography>
        <Button variant="contained" startIcon={<AddRounded />} onClick={() => edit('new')} sx={{ flex: 'none' }}>
          {text(`${kind}.new`)}
        </Button>
      </Stack>
      <Answer query={query} placeholder={300}>
        {(tags) => (
          <TableCard>
            {tags.length > 0 ? (
              <BaseTable id={`set-history-${kind}`} data={tags} columns={allColumns} />
            ) : (
              <ListMessage>{text(`${kind}.none`)}</ListMessage>
            )}
          </TableCard>
        )}
      </Answer>
      {failure && (
        <Alert severity="error" sx={{ marginTop: 2 }}>
          {failure}
        </Alert>
      )}
      {edited &&
        dialog({
          tag: edited === 'new' ? undefined : edited,
          failure: hasDialogFailed ? failure : undefined,
          isSaving,
          save: attempt,
          close,
        })}
      <ConfirmDialog
        open={toDelete !== undefined}
        title={text('set-tags.delete.title', { name: toDelete?.name ?? '' })}
        content={text(`${kind}.delete`)}
        confirmLabel={text('delete')}
        onClose={() => setToDelete(undefined)}
        onConfirm={() => {
          // Closes the confirmation before the deletion starts. The constant still holds the tag
          // from this render, so the next line can use its id.
          setToDelete(undefined);
          if (toDelete) void attempt(() => onDelete(toDelete.id));
        }}
      />
    </>
  );
}
