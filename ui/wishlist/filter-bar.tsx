/*
 * Shows the status filter, how many wishes are in view, and the buttons that open or close them
 * all. It keeps no state: filters and counts come in as props and each change goes out through a
 * callback.
 */
import UnfoldLessRounded from '@mui/icons-material/UnfoldLessRounded';
import UnfoldMoreRounded from '@mui/icons-material/UnfoldMoreRounded';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { OneOf } from '../kit/fields/one-of';
import { useText } from '../locales/use-text';
import { isFiltered, NO_FILTERS, STATUS_FILTERS, type StatusFilter, type WishFilters } from './wish-filters';

interface FilterBarProps {
  filters: WishFilters;
  /**
   * Receives the whole new set of filters, not a change to it. Picking a status copies the other
   * filters along, while clearing passes `NO_FILTERS` and resets them together.
   */
  onFilter: (filters: WishFilters) => void;
  counts: Record<StatusFilter, number>;
  /**
   * With a filter set, 12 of 80 wishes are told as both numbers; without one only the total
   * appears. At 0 there is nothing to expand, so that button is disabled.
   */
  shownCount: number;
  totalCount: number;
  onExpandAll: () => void;
  onCollapse: () => void;
}

export function FilterBar(props: FilterBarProps) {
  const { filters, onFilter, counts, shownCount, totalCount, onExpandAll, onCollapse } = props;
  const text = useText();
  return (
    <Stack direction="row" sx={{ alignItems: 'center', columnGap: 1.5, rowGap: 1, flexWrap: 'wrap' }}>
      <OneOf
        label={text('wishlist.status')}
        value={filters.status}
        choices={STATUS_FILTERS.map((status) => [status, text(`wishlist.filter.${status}`, { count: counts[status] })])}
        onChange={(status) => onFilter({ ...filters, status })}
      />
      <Typography variant="body2" role="status">
        {isFiltered(filters)
          ? text('wishlist.shown', { shown: shownCount, total: totalCount })
          : text('wishlist.tracks', { count: totalCount })}
      </Typography>
      {isFiltered(filters) && (
        <Button size="small" onClick={() => onFilter(NO_FILTERS)}>
          {text('wishlist.clear-filters')}
        </Button>
      )}
      <Box sx={{ marginInlineStart: 'auto', whiteSpace: 'nowrap' }}>
        <Button size="small" startIcon={<UnfoldMoreRounded />} disabled={shownCount === 0} onClick={onExpandAll}>
          {text('wishlist.expand-all')}
        </Button>
        <Button size="small" startIcon={<UnfoldLessRounded />} onClick={onCollapse}>
          {text('wishlist.collapse')}
        </Button>
      </Box>
    </Stack>
  );
}
