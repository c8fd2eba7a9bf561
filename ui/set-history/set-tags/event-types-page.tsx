/*
 * Fills the shared tag page with event types: it supplies the query, the columns, the deletion and
 * the dialog for making or renaming one. The dialog hands its change to the page's save function,
 * which runs it and deals with failure and closing.
 */
import Chip from '@mui/material/Chip';
import { useMemo, useState } from 'react';
import type { EventTypeInfo } from '../../../common/set-history';
import { NameDialog } from '../../kit/dialogs/name-dialog';
import type { TableColumn } from '../../kit/table/columns';
import { compareNumeric } from '../../kit/table/sorting';
import { useText } from '../../locales/use-text';
import { useEventTypeMutations } from '../set-history-changes';
import { useEventTypes } from '../set-history-queries';
import { type TagEditor, TagPage } from './tag-page';

export default function EventTypesPage() {
  const text = useText();
  const { remove } = useEventTypeMutations();
  const columns = useMemo(
    (): TableColumn<EventTypeInfo>[] => [
      { id: 'name', header: text('set-tags.name'), size: 300, value: ({ name }) => name },
      {
        id: 'type',
        header: text('event-types.type'),
        size: 200,
        sort: compareNumeric,
        // Sorting needs a number where the cell shows a chip: custom types count as 0 and default
        // ones as 1, so ascending order puts the custom ones first.
        value: ({ isDefault }) => Number(isDefault),
        cell: ({ isDefault }) => (
          <Chip
            size="small"
            variant="outlined"
            color={isDefault ? 'default' : 'primary'}
            label={text(isDefault ? 'event-types.default' : 'event-types.custom')}
          />
        ),
      },
    ],
    [text],
  );
  // The deletion is passed as mutateAsync because its promise rejects on failure, which is how the
  // page learns of it.
  return (
    <TagPage
      kind="event-types"
      query={useEventTypes()}
      columns={columns}
      onDelete={remove.mutateAsync}
      dialog={(editor) => <EventTypeDialog {...editor} />}
    />
  );
}

/**
 * What is left in the rest object, the failure and the saving flag, goes straight on to the name
 * dialog.
 */
function EventTypeDialog({ tag, save, close, ...state }: TagEditor<EventTypeInfo>) {
  const text = useText();
  const { findOrCreate, update } = useEventTypeMutations();
  // Read once, when the dialog mounts. The page mounts it anew for each opening, so an abandoned
  // name does not come back.
  const [name, setName] = useState(tag?.name ?? '');
  // Nothing is sent until save calls this. With a tag it renames by id, without one it finds or
  // creates by name; spaces around the name are cut off in both cases.
  const change = () =>
    tag ? update.mutateAsync({ id: tag.id, name: name.trim() }) : findOrCreate.mutateAsync(name.trim());
  return (
    <NameDialog
      {...state}
      title={text(tag ? 'event-types.edit' : 'event-types.new')}
      label={text('set-tags.name')}
      name={name}
      onNameChange={setName}
      onSave={() => void save(change)}
      onClose={close}
    />
  );
}
