/*
 * Draws the controls above the bulk table: search, filter, selection buttons and the switch for
 * applying automatically. Search and filter only report their values upward, while the selection
 * buttons send a complete set of check marks to the reducer. During a run the search alone stays
 * usable; it changes what is shown, not what is being applied, since those rows were fixed at the
 * start.
 */
import Button from '@mui/material/Button';
import MenuItem from '@mui/material/MenuItem';
import Stack from '@mui/material/Stack';
import TextField from '@mui/material/TextField';
import Typography from '@mui/material/Typography';
import type { Dispatch } from 'react';
import { SearchField } from '../../kit/fields/search-field';
import { useText } from '../../locales/use-text';
import type { SuggestedField } from '../suggested-field';
import { AutoApplySwitch } from './auto-apply-switch';
import type { BulkReview, RowFilter, Step } from './bulk-review';

interface BulkToolsProps {
  field: SuggestedField;
  review: BulkReview;
  step: Dispatch<Step>;
  isRunning: boolean;
  filter: RowFilter;
  onFilterChange: (filter: RowFilter) => void;
  searchQuery: string;
  onSearchChange: (query: string) => void;
  /** How many rows are checked, whether they are shown or not. */
  checkedCount: number;
  /**
   * The panel answers by applying the checked rows of the whole review, whatever is shown.
   */
  onAutoApply: () => void;
}

/**
 * Keeps props whole, since Selection also needs review and step, which are not used here.
 */
export function BulkTools(props: BulkToolsProps) {
  const { field, isRunning, filter, onFilterChange, searchQuery, onSearchChange, checkedCount, onAutoApply } = props;
  const text = useText();
  return (
    <Stack direction="row" sx={{ flexWrap: 'wrap', alignItems: 'center', gap: 1, paddingTop: 1 }}>
      <SearchField
        label={text('search-tracks')}
        accessibleName={text('bulk-apply.search')}
        value={searchQuery}
        onChange={({ target }) => onSearchChange(target.value)}
        onClear={() => onSearchChange('')}
        // Stays open: whatever stands beside it would move with it.
        className=""
        sx={{ width: 240 }}
      />
      <TextField
        select
        size="small"
        value={filter}
        disabled={isRunning}
        onChange={({ target }) => onFilterChange(target.value as RowFilter)}
        slotProps={{ select: { 'aria-label': text('bulk-apply.filter') } }}
        sx={{ minWidth: 140 }}
      >
        <MenuItem value="all">{text('suggestions.filter.none')}</MenuItem>
        <MenuItem value="empty">{text('bulk-apply.filter.empty', { field })}</MenuItem>
        <MenuItem value="has_value">{text('bulk-apply.filter.value', { field })}</MenuItem>
        <MenuItem value="unchecked">{text('bulk-apply.filter.unchecked')}</MenuItem>
      </TextField>
      <Selection {...props} />
      <AutoApplySwitch field={field} disabled={isRunning} checkedCount={checkedCount} onSwitchedOn={onAutoApply} />
    </Stack>
  );
}

/** The buttons are for all rows, also those that the search and the filter hide. */
function Selection({ review: { checked, shown }, step, isRunning }: BulkToolsProps) {
  const text = useText();
  // Counts shown rows, applied ones included, so it can differ from the checkedCount prop, which
  // leaves applied rows out and takes hidden ones in.
  const checkedCount = shown.filter(({ id }) => checked[id]).length;
  // Mapping a Uint8Array gives a new one of the same length, so the reducer's state is not changed
  // in place. Inverting relies on bytes of 0 and 1: 1, 0, 1 becomes 0, 1, 0. Dismissed rows get a
  // byte too, but toApply skips them.
  const buttons = {
    'bulk-apply.all': () => checked.map(() => 1),
    'bulk-apply.none': () => checked.map(() => 0),
    'bulk-apply.invert': () => checked.map((isChecked) => 1 - isChecked),
  };
  return (
    <Stack direction="row" sx={{ flexGrow: 1, alignItems: 'center' }}>
      <Typography variant="body2" sx={{ color: 'text.secondary', marginInline: 1 }}>
        {text('bulk-apply.selected', { checked: checkedCount, total: shown.length })}
      </Typography>
      {!isRunning &&
        Object.entries(buttons).map(([label, check]) => (
          <Button
            key={label}
            size="small"
            onClick={() => step({ type: 'check', checked: check() })}
            sx={{ minWidth: 0 }}
          >
            {text(label as keyof typeof buttons)}
          </Button>
        ))}
    </Stack>
  );
}
