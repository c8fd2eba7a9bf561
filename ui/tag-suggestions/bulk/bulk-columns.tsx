/*
 * Builds the columns of the bulk review table for one field. Helpers inside buildBulkColumns
 * decide how a value is shown and sorted, and the cells report clicks through onToggle,
 * onAlternatives and onDismiss, so nothing here changes a row. A row that was applied can no
 * longer be toggled, dismissed or given another value, and during a run these controls are
 * disabled in the other rows as well. At the end, columns that the field or the state of the
 * review does not need are dropped.
 */
import Checkbox from '@mui/material/Checkbox';
import type { MouseEvent } from 'react';
import { CellButton } from '../../kit/table/cell-button';
import { CONTROL_COLUMN, createSearchHelperColumn, type TableColumn } from '../../kit/table/columns';
import { createSelectionColumn } from '../../kit/table/selection-column';
import { compareNumeric } from '../../kit/table/sorting';
import { explainFailure } from '../../locales/explain-failure';
import type { Text } from '../../locales/use-text';
import { valueKey } from '../review/alternatives';
import { shownValue } from '../review/shown-value';
import type { SuggestedField, SuggestedValue } from '../suggested-field';
import { type BulkRow, knownValues } from './bulk-review';

interface BulkTable {
  field: SuggestedField;
  text: Text;
  isRunning: boolean;
  hasOutcomes: boolean;
  /**
   * asRange is true when shift was held during the click.
   */
  onToggle: (row: BulkRow, asRange: boolean) => void;
  /**
   * chip is the clicked button itself, so a menu can be anchored to it.
   */
  onAlternatives: (row: BulkRow, chip: HTMLElement) => void;
  onDismiss: (row: BulkRow) => void;
}

/** The widths of the names, the current value and the new one. */
const WIDTHS: Record<SuggestedField, [names: number, current: number, value: number]> = {
  artist: [200, 200, 220],
  album: [120, 190, 210],
  year: [260, 80, 100],
  genre: [140, 170, 190],
  rating: [260, 90, 110],
};
const MIN_WIDTH = 60;

/**
 * isRunning and hasOutcomes are captured when the columns are built, so the columns have to be
 * built anew when either changes.
 */
export function buildBulkColumns(table: BulkTable): TableColumn<BulkRow>[] {
  const { field, text, isRunning, hasOutcomes, onToggle, onAlternatives, onDismiss } = table;
  // For genre, artist and title get 140 each, the current value 170 and the new one 190.
  const [names, current, value] = WIDTHS[field];
  /** Cut off, stars would tell another rating. */
  const leastWidth = (width: number) => (field === 'rating' ? width : MIN_WIDTH);
  // An empty list of artists joins to an empty string, which || replaces with the text for an
  // unknown tag and ?? would not.
  const artistOf = ({ track }: BulkRow) => track.tags?.artist?.join(', ') || text('unknown-tag');
  const titleOf = ({ track }: BulkRow) => track.tags?.title || text('unknown-tag');
  // A rating of 0 is shown as a dash. For other fields shownValue decides what an empty value
  // looks like.
  const show = (value: SuggestedValue) => (field === 'rating' && !value ? '-' : shownValue(text, field, value));
  /** As texts, five stars would come before one. */
  const sortable = (value: SuggestedValue) => (field === 'rating' ? Number(value) : show(value));
  const isApplied = ({ outcome }: BulkRow) => outcome === 'applied';

  const columns: TableColumn<BulkRow>[] = [
    createSearchHelperColumn((row) =>
      [artistOf(row), titleOf(row), show(row.current), show(row.value), row.track.filePath].join(' '),
    ),
    {
      ...createSelectionColumn<BulkRow>(text('bulk-apply.select-all')),
      // An applied row stays ticked whether or not it is still selected. The input is read-only: a
      // click just calls onToggle, and the tick follows from the selection that comes back. The
      // click event is used because it carries the shift key.
      cell: (row, { isSelected }) => (
        <Checkbox
          checked={isSelected || isApplied(row)}
          disabled={isRunning || isApplied(row)}
          onClick={(event: MouseEvent) => onToggle(row, event.shiftKey)}
          slotProps={{ input: { 'aria-label': text('bulk-apply.select'), tabIndex: -1, readOnly: true } }}
        />
      ),
    },
    { id: 'artist', header: text('artist'), size: names, minSize: MIN_WIDTH, value: artistOf },
    { id: 'title', header: text('title'), size: names, minSize: MIN_WIDTH, value: titleOf },
    {
      id: 'current',
      header: text('bulk-apply.current'),
      size: current,
      minSize: leastWidth(current),
      // Sorting and drawing part ways for ratings: a 0 sorts as the number 0 but reads as a dash.
      value: (row) => sortable(row.current),
      cell: (row) => <span className="current">{show(row.current)}</span>,
    },
    {
      id: 'new',
      header: text('bulk-apply.new'),
      size: value,
      minSize: leastWidth(value),
      value: (row) => sortable(row.value),
      cell: (row) => {
        // An applied row gets an empty list, which removes the button, since its value can no
        // longer be exchanged.
        const known = isApplied(row) ? [] : knownValues(row, field);
        // The row's own value is not counted: with three known values, one of them the row's, the
        // button says +2. If the row's value is the only known one, the button shows ℹ and still
        // opens the menu, where the source can be read. A value that is not among the three leaves
        // them all, and the button says +3.
        const others = known.filter((other) => valueKey(other.value) !== valueKey(row.value));
        return (
          <span className="label" data-own-choice={row.isOwnChoice}>
            <span>→ {show(row.value)}</span>
            {known.length > 0 && (
              <button
                type="button"
                className="more"
                tabIndex={-1}
                title={text('bulk-apply.alternatives')}
                disabled={isRunning}
                onClick={({ currentTarget }) => onAlternatives(row, currentTarget)}
              >
                {others.length > 0 ? `+${others.length}` : 'ℹ'}
              </button>
            )}
          </span>
        );
      },
    },
    {
      id: 'path',
      header: text('bulk-apply.path'),
      size: 260,
      minSize: MIN_WIDTH,
      value: ({ track }) => track.filePath,
    },
    {
      id: 'status',
      header: text('bulk-apply.status'),
      size: 70,
      enableResizing: false,
      sort: compareNumeric,
      // What was not tried stands between them.
      value: ({ outcome }) => (outcome ? { failed: 0, applied: 2 }[outcome] : 1),
      // Empty until the row has an outcome. The tooltip appears only with a failure, and for a
      // missing track it names the missing file instead of explaining the failure.
      cell: ({ outcome, failure, track }) =>
        outcome && (
          <span
            data-outcome={outcome}
            title={failure && (track.isMissing ? text('file-missing') : explainFailure(failure, text))}
          >
            {text(`bulk-apply.status.${outcome}`)}
          </span>
        ),
    },
    {
      ...CONTROL_COLUMN,
      id: 'dismiss',
      size: 44,
      align: 'center',
      pinned: 'right',
      // An applied row gets no button at all, while during a run the button keeps its place and is
      // only disabled.
      cell: (row) =>
        !isApplied(row) && (
          <CellButton title={text('bulk-apply.dismiss')} disabled={isRunning} onClick={() => onDismiss(row)}>
            ✕
          </CellButton>
        ),
    },
  ];
  // Each condition concerns one column. When the field is artist, the current and new columns
  // already show the artist, so the separate column would repeat it. The status column comes in
  // once there are outcomes to show. For artist before any run, title, current, new and path
  // remain, along with the search helper, the checkboxes and the dismiss button.
  return columns.filter(({ id }) => (id !== 'artist' || field !== 'artist') && (id !== 'status' || hasOutcomes));
}
