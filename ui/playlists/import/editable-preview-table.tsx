/*
 * Shows the parsed songs in a table whose artist and title cells can be typed over, with buttons
 * to swap the two columns and to start the import. The rows belong to the caller: every correction
 * goes up through `onChange` as a function from the old rows to the new ones, and comes back as
 * `rows`.
 */
import SwapHorizRounded from '@mui/icons-material/SwapHorizRounded';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import { styled } from '@mui/material/styles';
import Typography from '@mui/material/Typography';
import { useMemo } from 'react';
import { BaseTable } from '../../kit/table/base-table';
import type { TableColumn } from '../../kit/table/columns';
import { useText } from '../../locales/use-text';
import { EditableField } from './editable-field';
import { swapped } from './keep-corrections';
import type { PreviewRow } from './use-playlist-import';

interface EditablePreviewTableProps {
  rows: PreviewRow[];
  /**
   * Takes a function instead of finished rows, since fields report after a pause and the rows may
   * have changed by then.
   */
  onChange: (change: (rows: PreviewRow[]) => PreviewRow[]) => void;
  onImport: () => void;
  isImporting: boolean;
}

/** The songs that were read, for the user to correct before they become a playlist. */
export function EditablePreviewTable({ rows, onChange, onImport, isImporting }: EditablePreviewTableProps) {
  const text = useText();
  // The columns are built anew when `onChange` changes, so the caller should pass one that stays
  // the same between renders.
  const columns = useMemo((): TableColumn<PreviewRow>[] => {
    // Rows are found by `id`, not by place, and the others stay the same objects.
    const edit = (id: number, changes: Partial<PreviewRow>) =>
      onChange((before) => before.map((row) => (row.id === id ? { ...row, ...changes } : row)));
    // Ids count from 0, so the row with id 0 is shown as number 1.
    return [
      { id: 'number', header: '#', size: 60, enableResizing: false, align: 'end', cell: ({ id }) => id + 1 },
      {
        id: 'artist',
        header: text('artist'),
        size: 300,
        cell: ({ id, artist }) => (
          <EditableField
            value={artist}
            label={text('import.artist-of', { row: id + 1 })}
            placeholder={text('unknown-artist')}
            onEdit={(value) => edit(id, { artist: value })}
          />
        ),
      },
      {
        id: 'title',
        header: text('title'),
        size: 400,
        cell: ({ id, title }) => (
          <EditableField
            value={title}
            label={text('import.title-of', { row: id + 1 })}
            placeholder={text('untitled')}
            onEdit={(value) => edit(id, { title: value })}
          />
        ),
      },
    ];
  }, [text, onChange]);
  // A field that is being typed in loses focus before the click and reports its text then, so the
  // swap includes it.
  const swap = () => onChange((before) => before.map(swapped));

  return (
    <Fields>
      <Stack direction="row" sx={{ flexWrap: 'wrap', alignItems: 'center', gap: 1, marginBottom: 1.5 }}>
        <Typography sx={{ flexGrow: 1 }}>{text('import.count', { count: rows.length })}</Typography>
        <Button variant="outlined" startIcon={<SwapHorizRounded />} onClick={swap}>
          {text('import.swap')}
        </Button>
        <Button variant="contained" loading={isImporting} loadingPosition="start" onClick={onImport}>
          {text(isImporting ? 'import.running' : 'import.start')}
        </Button>
      </Stack>
      <BaseTable id="editable-preview-table" data={rows} columns={columns} fixedRowHeight={36} />
    </Fields>
  );
}

/**
 * The field's border of 1px and padding of 7px make up the 8px by which it is pulled out on either
 * side; the width grows by 16px to match.
 */
const Fields = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 auto',
  minHeight: 200,
  '& .cell-field': {
    // Its text stands below that of the column's head.
    width: 'calc(100% + 16px)',
    marginInline: -8,
    padding: '5px 7px',
    border: '1px solid transparent',
    borderRadius: 4,
    background: 'none',
    font: 'inherit',
    color: 'inherit',
    '&::placeholder': { color: palette.text.disabled },
    '&:hover': { borderColor: palette.divider },
    '&:focus': { borderColor: palette.primary.main, outline: 'none', backgroundColor: palette.background.paper },
  },
}));
