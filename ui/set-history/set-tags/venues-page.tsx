/*
 * Shows the venues as a table of name, city and notes within the page that TagPage builds for a
 * kind of tag. The list comes from a query and the deletion from a mutation, while the editor
 * state that TagPage hands out is spread into the venue dialog.
 */
import { useMemo } from 'react';
import type { VenueInfo } from '../../../common/set-history';
import type { TableColumn } from '../../kit/table/columns';
import { useText } from '../../locales/use-text';
import { useVenueMutations } from '../set-history-changes';
import { useVenues } from '../set-history-queries';
import { TagPage } from './tag-page';
import { VenueDialog } from './venue-dialog';

export default function VenuesPage() {
  const text = useText();
  const { remove } = useVenueMutations();
  // Only a new text function rebuilds the columns, so other renders hand on the same array.
  const columns = useMemo(
    (): TableColumn<VenueInfo>[] => [
      { id: 'name', header: text('set-tags.name'), size: 220, value: ({ name }) => name },
      {
        id: 'city',
        header: text('venues.city'),
        size: 160,
        value: ({ city }) => city,
        cell: ({ city }) => city ?? '—',
      },
      {
        id: 'notes',
        header: text('venues.notes'),
        size: 300,
        value: ({ notes }) => notes,
        // Empty notes also show as a dash, whereas an empty city would stay blank.
        cell: ({ notes }) => notes || '—',
      },
    ],
    [text],
  );
  return (
    <TagPage
      kind="venues"
      query={useVenues()}
      columns={columns}
      onDelete={remove.mutateAsync}
      dialog={(editor) => <VenueDialog {...editor} />}
    />
  );
}
