/*
 * Shows the preview rows in the shared table, filtered by the search text from the layout. The
 * selection is kept in the store and not in the table, so the toolbar and the apply button count
 * the same array that the rows change.
 */
import { styled } from '@mui/material/styles';
import { useMemo } from 'react';
import { BaseTable } from '../kit/table/base-table';
import { ink } from '../kit/theme/components/ink';
import { useText } from '../locales/use-text';
import { buildPreviewColumns } from './preview-columns';
import { PREVIEW_TABLE, useTextToolsStore } from './text-tools-store';

/** Everything that the tool would change, a row for each value. */
export function TextToolPreviewTable({ searchQuery }: { searchQuery: string }) {
  const text = useText();
  // Keeps the same columns between renders, such as those that follow each click on a row.
  const columns = useMemo(() => buildPreviewColumns(text), [text]);
  const { previewResults, selectedItems, setSelectedItems } = useTextToolsStore();
  return (
    <Cells>
      <BaseTable
        id={PREVIEW_TABLE}
        data={previewResults}
        columns={columns}
        searchQuery={searchQuery}
        fixedRowHeight={false}
        rowSelection={selectedItems}
        onRowSelectionChange={setSelectedItems}
      />
    </Cells>
  );
}

/**
 * The wrapper only scopes the styles; display: contents leaves the table itself to take part in
 * the surrounding flex column. Preserved white space matters because a change may consist of
 * nothing but spaces, which would otherwise collapse and look alike.
 */
const Cells = styled('div')(({ theme }) => ({
  display: 'contents',
  '& tbody td': { paddingBlock: 6, whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' },
  '& tbody td:first-of-type': { paddingInline: '8px 0', whiteSpace: 'nowrap' },
  '& .quiet': { color: theme.palette.text.secondary },
  '& .before': { color: ink(theme, 'error') },
  '& .after': { color: ink(theme, 'success') },
}));
