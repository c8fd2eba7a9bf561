/*
 * Draws its content beside a button that folds and unfolds it. Whether it is folded is kept in the
 * table store under the table's and the header's ids, so the state is read from there and clicks
 * are sent there, with nothing held locally.
 */
import UnfoldLessRounded from '@mui/icons-material/UnfoldLessRounded';
import UnfoldMoreRounded from '@mui/icons-material/UnfoldMoreRounded';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import type { ReactNode } from 'react';
import { useText } from '../../locales/use-text';
import { useTableStore } from './table-store';

interface FoldableProps {
  /** Whose saved state knows whether this is folded. */
  tableId: string;
  /** Names it there. */
  headerId: string;
  /**
   * Called in both states: what disappears when folded is for this function to decide, while the
   * button stays.
   */
  children: (isFolded: boolean) => ReactNode;
}

/** Stands above a table and can be folded away. */
export function Foldable({ tableId, headerId, children }: FoldableProps) {
  const text = useText();
  // A table or header that the store doesn't know yet counts as unfolded.
  const isFolded = useTableStore(({ tables }) => tables[tableId]?.collapsedHeaders[headerId] ?? false);
  return (
    <Stack direction="row" sx={{ flexShrink: 0, alignItems: 'flex-start', gap: 1, marginBottom: 1.5 }}>
      {children(isFolded)}
      <Tooltip title={text(isFolded ? 'filter.expand' : 'filter.collapse')}>
        <IconButton
          size="small"
          aria-expanded={!isFolded}
          onClick={() => useTableStore.getState().toggleHeaderVisibility(tableId, headerId)}
        >
          {isFolded ? <UnfoldMoreRounded fontSize="small" /> : <UnfoldLessRounded fontSize="small" />}
        </IconButton>
      </Tooltip>
    </Stack>
  );
}
