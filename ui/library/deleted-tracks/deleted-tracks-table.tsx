/*
 * Shows the deleted files in a BaseTable, or a delayed loading text as long as there are no files
 * to hand over.
 */
import Fade from '@mui/material/Fade';
import Typography from '@mui/material/Typography';
import { useMemo } from 'react';
import type { DeletedFileItem } from '../../../common/library';
import { BaseTable } from '../../kit/table/base-table';
import { useText } from '../../locales/use-text';
import { buildDeletedTrackColumns } from './deleted-track-columns';

interface DeletedTracksTableProps {
  /** Missing until the first page has come. */
  files: DeletedFileItem[] | undefined;
  /**
   * Chooses between the two messages for an empty table: nothing matches the filters, or there is
   * nothing to list.
   */
  isFiltered: boolean;
  onRestore: (id: number) => void;
}

export function DeletedTracksTable({ files, isFiltered, onRestore }: DeletedTracksTableProps) {
  const text = useText();
  // Memoised so that the columns keep their identity between renders, until the text function or
  // the handler changes.
  const columns = useMemo(() => buildDeletedTrackColumns({ text, onRestore }), [text, onRestore]);
  if (!files) {
    return (
      // Only when the wait is long enough to be noticed.
      <Fade in appear style={{ transitionDelay: '200ms' }}>
        <Typography color="text.secondary">{text('deleted-tracks.loading')}</Typography>
      </Fade>
    );
  }
  return (
    <BaseTable
      id="deleted-tracks"
      data={files}
      columns={columns}
      emptyStateMessage={text(isFiltered ? 'deleted-tracks.no-match' : 'deleted-tracks.none')}
    />
  );
}
