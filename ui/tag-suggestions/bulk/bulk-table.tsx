/*
 * Sets up the shared table for the rows of a bulk review. Clicks in the cells, the menu of other
 * values and the table's own selection become steps for the reducer, which hands back new rows and
 * check marks. In the other direction the table reports the rows it shows, and the Apply button
 * and shift ranges work from that list.
 */
import { styled } from '@mui/material/styles';
import { type Dispatch, useCallback, useLayoutEffect, useMemo, useState } from 'react';
import { BaseTable } from '../../kit/table/base-table';
import type { RowSelection } from '../../kit/table/row-selection';
import { useTableStore } from '../../kit/table/table-store';
import { ink } from '../../kit/theme/components/ink';
import { useText } from '../../locales/use-text';
import type { SuggestedField } from '../suggested-field';
import { useMetadataSuggestionsStore } from '../suggestions-store';
import { AlternativesMenu, type OpenAlternatives } from './alternatives-menu';
import { buildBulkColumns } from './bulk-columns';
import type { BulkRow, Step } from './bulk-review';

/**
 * BaseTable and the table store must share this id, or showFailedFirst would not reach this table.
 */
const TABLE_ID = 'bulk-apply';

/** Among thousands of rows nobody would find the few. */
export const showFailedFirst = () => useTableStore.getState().setSorting(TABLE_ID, [{ id: 'status', desc: false }]);

interface BulkTableProps {
  field: SuggestedField;
  rows: BulkRow[];
  /**
   * Belongs to the whole review and is indexed by row id, so it can be longer than rows when a
   * filter is on.
   */
  checked: Uint8Array;
  step: Dispatch<Step>;
  searchQuery: string;
  isRunning: boolean;
  /** Something came of an attempt. */
  hasOutcomes: boolean;
}

export function BulkTable({ field, rows, checked, step, searchQuery, isRunning, hasOutcomes }: BulkTableProps) {
  const text = useText();
  const [alternatives, setAlternatives] = useState<OpenAlternatives>();
  const columns = useMemo(
    () =>
      buildBulkColumns({
        field,
        text,
        isRunning,
        hasOutcomes,
        onToggle: ({ id }, asRange) => step({ type: 'toggle', id, asRange }),
        onAlternatives: (row, anchorEl) => setAlternatives({ row, anchorEl }),
        // The store drops the suggestion by track id, and the step takes out the row by row id.
        // Both are needed, because the rows were built when the review began and do not follow the
        // store.
        onDismiss: ({ id, track }) => {
          useMetadataSuggestionsStore.getState().rejectSuggestion(track.id, field);
          step({ type: 'dismiss', id });
        },
      }),
    [field, text, isRunning, hasOutcomes, step],
  );
  // Each field has widths of its own, and every review begins with them.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when the dialog opens
  useLayoutEffect(() => useTableStore.getState().resetToDefaults(TABLE_ID, columns), []);

  // The hooks inside this JSX must run on each render, so no early return may come before it.
  return (
    <Cells>
      <BaseTable
        id={TABLE_ID}
        data={rows}
        columns={columns}
        searchQuery={searchQuery}
        emptyStateMessage={text(searchQuery ? 'bulk-apply.no-match' : 'bulk-apply.no-tracks')}
        rowSelection={checked}
        onRowSelectionChange={useCallback(
          (selection: RowSelection) => step({ type: 'check', checked: selection as Uint8Array }),
          [step],
        )}
        onRowsShown={useCallback((shown: BulkRow[]) => step({ type: 'show', rows: shown }), [step])}
      />
      <AlternativesMenu
        field={field}
        open={alternatives}
        onClose={() => setAlternatives(undefined)}
        onChoose={({ id }, value) => step({ type: 'choose', id, value })}
      />
    </Cells>
  );
}

/**
 * A row is dimmed when it lacks aria-selected altogether; the value false would not dim it.
 * Applied rows are exempt from that rule and take an opacity of 0.8 instead of 0.5.
 */
const Cells = styled('div')(({ theme }) => ({
  display: 'flex',
  flexDirection: 'column',
  flexGrow: 1,
  minHeight: 0,
  '& tbody tr:not([aria-selected]):not(:has([data-outcome=applied]))': { opacity: 0.5 },
  '& tr:has([data-outcome=applied])': { backgroundColor: theme.palette.success.lighter, opacity: 0.8 },
  '& tr:has([data-outcome=failed])': { backgroundColor: theme.palette.error.lighter },
  '& .current': { color: theme.palette.text.secondary },
  '& [data-own-choice]': { color: ink(theme, 'warning') },
  '& .more': {
    flex: 'none',
    marginInlineStart: 4,
    padding: '1px 6px',
    border: 0,
    borderRadius: 8,
    background: theme.palette.action.selected,
    color: 'inherit',
    font: 'inherit',
    cursor: 'pointer',
    '&:hover': { background: theme.palette.action.focus },
  },
}));
