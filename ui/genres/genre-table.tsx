/*
 * Shows a table of genres whose first column is the genre with a button that opens the list of its
 * tracks; the caller supplies the other columns. The id of a row is the genre, and serves the
 * display, the counts and the dialog alike.
 */
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import { styled } from '@mui/material/styles';
import { useMemo, useState } from 'react';
import { BaseTable } from '../kit/table/base-table';
import type { TableColumn } from '../kit/table/columns';
import { useText } from '../locales/use-text';
import { GenreTracksDialog } from './genre-tracks-dialog';
import { useGenreCounts } from './use-genre-counts';

interface GenreTableProps<Row> {
  id: string;
  header: string;
  /** Each has its genre for an id. */
  rows: Row[];
  /** All but the first, which shows the genre and opens the list of its tracks. */
  columns: TableColumn<Row>[];
}

export function GenreTable<Row extends { id: string }>({ id, header, rows, columns }: GenreTableProps<Row>) {
  const text = useText();
  // The genre whose tracks are shown. Setting it back to undefined unmounts the dialog.
  const [previewed, setPreviewed] = useState<string>();
  // The ids are memoised so that useGenreCounts gets the same array until the rows change.
  const countOf = useGenreCounts(useMemo(() => rows.map((row) => row.id), [rows]));
  const allColumns = useMemo(
    (): TableColumn<Row>[] => [
      {
        id: 'genre',
        header,
        size: 300,
        disableHide: true,
        value: (row) => row.id,
        // The button is kept out of the tab order. What countOf returns is joined to its text with
        // nothing in between.
        cell: (row) => (
          <>
            {row.id}
            <Button size="small" tabIndex={-1} onClick={() => setPreviewed(row.id)}>
              {text('genres.preview') + countOf(row.id)}
            </Button>
          </>
        ),
      },
      ...columns,
    ],
    [header, columns, countOf, text],
  );
  return (
    <Frame>
      <BaseTable id={id} data={rows} columns={allColumns} fixedRowHeight={44} />
      {previewed !== undefined && <GenreTracksDialog genre={previewed} onClose={() => setPreviewed(undefined)} />}
    </Frame>
  );
}

/** Long lists scroll in themselves, so that the other panels stay near. */
const Frame = styled(Stack)({
  maxHeight: 480,
  '& .main-table.main-table': { marginBottom: 0 },
  '& td .MuiChip-root': { marginInlineEnd: 4 },
});
