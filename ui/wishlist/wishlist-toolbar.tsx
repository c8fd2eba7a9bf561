/*
 * Shows the search field, the genre and source filters, and the buttons for the selected wishes.
 * It holds no state: the query, the filters and the selection come in as props, and changes go out
 * through the callbacks. The running state of the bulk job is read from the pool store, and it
 * blocks the download button but not the removal.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import DownloadRounded from '@mui/icons-material/DownloadRounded';
import Button from '@mui/material/Button';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import { useMemo } from 'react';
import { useDjPoolStore } from '../dj-pools/store/dj-pool-store';
import { FilterSelect } from '../kit/fields/filter-select';
import { SearchField } from '../kit/fields/search-field';
import { useText } from '../locales/use-text';
import type { Wish } from './use-wishes';
import { choicesOf, type WishFilters } from './wish-filters';

/** The most that one bulk download takes. */
export const BULK_DOWNLOAD_MAX_ITEMS = 50;

interface WishlistToolbarProps {
  wishes: Wish[];
  /**
   * With none selected, both the download and the remove button are left out.
   */
  selected: Wish[];
  searchQuery: string;
  onSearchChange: (query: string) => void;
  filters: WishFilters;
  onFilter: (filters: WishFilters) => void;
  onDownload: () => void;
  onRemove: () => void;
}

export function WishlistToolbar(props: WishlistToolbarProps) {
  const { wishes, selected, searchQuery, onSearchChange, filters, onFilter, onDownload, onRemove } = props;
  const text = useText();
  // The choices come from the wishes handed in, and are worked out again only when that array is a
  // new one. A select stays in place without choices while its filter is set, so that the filter
  // can still be taken off.
  const { genres, sources } = useMemo(() => choicesOf(wishes), [wishes]);
  // The selector answers a plain boolean, so progress within a running job does not render the
  // toolbar again; only a start or an end does.
  const isJobRunning = useDjPoolStore(({ wishlistBulkJob: { status } }) =>
    ['searching', 'downloading'].includes(status),
  );
  // Exactly 50 selected wishes still pass; 51 disable the button.
  const isTooMuch = selected.length > BULK_DOWNLOAD_MAX_ITEMS;
  // A running job is named before a selection that is too large, as both can hold at once. The
  // hint has to show on a disabled button too, which fires no mouse events; that is why a span
  // stands between the tooltip and the button.
  const downloadHint = isJobRunning
    ? text('wishlist.job-running')
    : text(isTooMuch ? 'wishlist.too-many-hint' : 'wishlist.open-bulk', { max: BULK_DOWNLOAD_MAX_ITEMS });

  return (
    <Stack direction="row" sx={{ alignItems: 'center', columnGap: 1.5, rowGap: 1.5, flexWrap: 'wrap' }}>
      <SearchField
        label={text('wishlist.search')}
        value={searchQuery}
        onChange={({ target }) => onSearchChange(target.value)}
        onClear={() => onSearchChange('')}
        analyticsContext="wishlist"
      />
      {(genres.length > 0 || filters.genre) && (
        <FilterSelect
          label={text('genre')}
          everything={text('wishlist.all-genres')}
          value={filters.genre}
          choices={genres.map((genre) => [genre, genre])}
          onChange={(genre = '') => onFilter({ ...filters, genre })}
          width={170}
        />
      )}
      {(sources.length > 0 || filters.source) && (
        <FilterSelect
          label={text('wishlist.source')}
          everything={text('wishlist.all-sources')}
          value={filters.source}
          choices={sources.map((source) => [source, source])}
          onChange={(source = '') => onFilter({ ...filters, source })}
          width={170}
        />
      )}
      {selected.length > 0 && (
        <>
          <Tooltip title={downloadHint}>
            <span>
              <Button
                size="small"
                variant="contained"
                startIcon={<DownloadRounded />}
                disabled={isTooMuch || isJobRunning}
                onClick={onDownload}
              >
                {text('wishlist.download', { count: selected.length })}
              </Button>
            </span>
          </Tooltip>
          <Button size="small" variant="outlined" color="error" startIcon={<DeleteOutlineRounded />} onClick={onRemove}>
            {text('wishlist.remove-selected', { count: selected.length })}
          </Button>
        </>
      )}
    </Stack>
  );
}
