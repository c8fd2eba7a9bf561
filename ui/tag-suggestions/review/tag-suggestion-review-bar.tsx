/*
 * Draws a foldable bar that counts the open suggestions, filters the table by them and starts
 * applying a whole field at once. The open suggestions come from the store and are tallied by
 * field once; the dropdown and the chips both read that tally. The filter itself belongs to the
 * parent and goes back through `onFilterTypeChange`. Progress of a bulk run and the fields applied
 * without review come from two further stores.
 */
import AutoFixHighRounded from '@mui/icons-material/AutoFixHighRounded';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import CircularProgress from '@mui/material/CircularProgress';
import MenuItem from '@mui/material/MenuItem';
import Select from '@mui/material/Select';
import Stack from '@mui/material/Stack';
import { styled } from '@mui/material/styles';
import Typography from '@mui/material/Typography';
import { useMemo } from 'react';
import { hasHostedCloud } from '../../config/build-settings';
import { Foldable } from '../../kit/table/foldable';
import { useText } from '../../locales/use-text';
import { useAutoApplySettingsStore } from '../auto-apply-settings';
import { useBulkApplyProgressStore } from '../bulk/bulk-apply-progress-store';
import type { OpenSuggestions } from '../open-suggestions';
import { SUGGESTED_FIELDS, type SuggestedField } from '../suggested-field';
import { useMetadataSuggestionsStore } from '../suggestions-store';

/** All tracks, those with any suggestion, or those with one for this field. */
export type SuggestionFilter = 'none' | 'all' | SuggestedField;

interface TagSuggestionReviewBarProps {
  /** Whose saved state knows whether the bar is folded. */
  tableId: string;
  filterType: SuggestionFilter;
  onFilterTypeChange: (filter: SuggestionFilter) => void;
  onBulkApply: (field: SuggestedField) => void;
}

/**
 * Holds a number for each field, zero included, so readers need no fallback.
 */
type FieldCounts = Record<SuggestedField, number>;
type CountedProps = TagSuggestionReviewBarProps & { counts: FieldCounts };

/** Tells above a table of tracks how many suggestions are open, and leads to them. */
export function TagSuggestionReviewBar(props: TagSuggestionReviewBarProps) {
  const { tableId, filterType, onFilterTypeChange } = props;
  const text = useText();
  const suggestions = useMetadataSuggestionsStore((state) => state.suggestions);
  // Recounted when the map itself is replaced. A change made inside the same map would leave the
  // old figures standing.
  const counts = useMemo(() => countFields(suggestions), [suggestions]);
  const isSearching = useMetadataSuggestionsStore(({ searchStatus }) => searchStatus === 'searching');
  // An active filter keeps the bar in place even with no suggestions left; otherwise the button
  // that clears the filter would vanish with it.
  const isFiltering = filterType !== 'none';
  // Without a cloud to search, nobody waits for suggestions.
  if (!hasHostedCloud && suggestions.size === 0 && !isFiltering) return null;

  // Folded, the bar keeps the count and, while a filter is active, the button to clear it. The
  // icon, the dropdown and the chips go away, and so does the coloured border.
  return (
    <Foldable tableId={tableId} headerId="SUGGESTIONS">
      {(isFolded) => (
        <Bar data-filtering={(isFiltering && !isFolded) || undefined}>
          {!isFolded && (isSearching ? <Searching /> : <AutoFixHighRounded color="primary" fontSize="small" />)}
          <Typography variant="body2" sx={{ color: isFolded ? 'text.secondary' : undefined }}>
            {text('suggestions.count', { count: suggestions.size })}
          </Typography>
          {!isFolded && <TracksSelect {...props} counts={counts} />}
          {isFiltering && (
            <Button size="small" onClick={() => onFilterTypeChange('none')}>
              {text('suggestions.filter.clear')}
            </Button>
          )}
          {!isFolded && <Fields {...props} counts={counts} />}
        </Bar>
      )}
    </Foldable>
  );
}

/**
 * The spinner has no words beside it, so one label serves both screen readers and the tooltip.
 */
function Searching() {
  const text = useText();
  const label = text('suggestions.searching');
  return <CircularProgress size={18} aria-label={label} title={label} />;
}

/**
 * Fields without suggestions are greyed out rather than removed, so the list keeps its order and
 * length as counts change. The field being filtered by may drop to zero and still has an entry to
 * match the value of the select.
 */
function TracksSelect({ filterType, onFilterTypeChange, counts }: CountedProps) {
  const text = useText();
  return (
    <Select
      size="small"
      value={filterType}
      aria-label={text('suggestions.filter')}
      onChange={({ target }) => onFilterTypeChange(target.value)}
      sx={{ '& .MuiSelect-select': { paddingBlock: '4px', fontSize: '0.75rem' } }}
    >
      <MenuItem value="none">{text('suggestions.filter.none')}</MenuItem>
      <MenuItem value="all">{text('suggestions.filter.all')}</MenuItem>
      {SUGGESTED_FIELDS.map((field) => (
        <MenuItem key={field} value={field} disabled={counts[field] === 0}>
          {text('suggestions.filter.field', { field: text(field), count: counts[field] })}
        </MenuItem>
      ))}
    </Select>
  );
}

/** The fields that need no review, then those with something to review. */
function Fields({ onBulkApply, counts }: CountedProps) {
  const text = useText();
  // While a bulk run is going, the review chips are disabled together, so no second run can be
  // started from here. The spinner marks the one field that is being applied.
  const isApplying = useBulkApplyProgressStore(({ isRunning }) => isRunning);
  const appliedField = useBulkApplyProgressStore((state) => state.field);
  const { autoApplyFields, disableAutoApply } = useAutoApplySettingsStore();
  // A field applied without review is left out even if it has open suggestions, as it already has
  // a chip of its own. With artist 2, year 0 and genre 3, and genre applied automatically, only
  // artist is left to review.
  const open = SUGGESTED_FIELDS.filter((field) => counts[field] > 0 && !autoApplyFields.includes(field));
  return (
    <Stack direction="row" sx={{ flexWrap: 'wrap', gap: 0.75, marginInlineStart: 'auto' }}>
      {autoApplyFields.map((field) => (
        <Chip
          key={field}
          size="small"
          variant="light"
          color="success"
          label={text('suggestions.auto-apply', { field })}
          onDelete={() => disableAutoApply(field)}
        />
      ))}
      {open.map((field) => (
        <Chip
          key={field}
          size="small"
          variant="outlined"
          color="primary"
          label={text('suggestions.review', { field, count: counts[field] })}
          disabled={isApplying}
          icon={isApplying && field === appliedField ? <CircularProgress size={12} /> : undefined}
          onClick={() => onBulkApply(field)}
        />
      ))}
    </Stack>
  );
}

/**
 * Counts tracks per field. A track with suggestions for artist and year adds one to both, so the
 * figures can add up to more than the number of tracks shown in the bar: two such tracks give
 * artist 2 and year 2, but a count of 2.
 */
function countFields(suggestions: OpenSuggestions['suggestions']): FieldCounts {
  // A new field needs its zero here, since adding to a missing entry would give NaN.
  const counts = { artist: 0, album: 0, year: 0, genre: 0, rating: 0 };
  for (const { fields } of suggestions.values())
    for (const field of SUGGESTED_FIELDS) if (fields[field]) counts[field] += 1;
  return counts;
}

/**
 * The border is there from the start, only transparent, so that colouring it for a filter does not
 * change the height. The minimum height keeps the folded bar from shrinking below 30 pixels when
 * its taller controls are gone.
 */
const Bar = styled('div')(({ theme: { palette } }) => ({
  flexGrow: 1,
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: '6px 12px',
  minHeight: 30,
  paddingBlock: 2,
  border: '1px solid transparent',
  borderRadius: 4,
  '&[data-filtering]': { paddingInline: 8, borderColor: palette.primary.main },
}));
