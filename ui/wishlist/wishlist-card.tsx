/*
 * Lays out the wishlist with its toolbar, filters, table and bulk download. The wishes pass
 * through one chain: they are put in order, narrowed by the filters, and then matched with the row
 * selection. Opened rows feed back into this chain: they hold the order still and stay visible
 * even when a search changes their status. The table gets the whole ordered list and a separate
 * set of ids to show.
 */
import Alert from '@mui/material/Alert';
import LinearProgress from '@mui/material/LinearProgress';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useCallback, useMemo, useRef, useState } from 'react';
import { useDjPoolStore } from '../dj-pools/store/dj-pool-store';
import { FittingCard } from '../kit/cards/fitting-card';
import type { TableHandle } from '../kit/table/base-table';
import { isRowSelected } from '../kit/table/row-selection';
import { useText } from '../locales/use-text';
import { BulkDownloadDialog } from './bulk/bulk-download-dialog';
import { FilterBar } from './filter-bar';
import { WishlistItemDownloadPanel } from './item/wishlist-item-panel';
import { useRemoval } from './use-removal';
import { useOrderedWishes, type Wish } from './use-wishes';
import { filterWishes, isFiltered, NO_FILTERS, type WishFilters } from './wish-filters';
import { useWishlistStore } from './wishlist-store';
import { WishlistTable } from './wishlist-table';
import { BULK_DOWNLOAD_MAX_ITEMS, WishlistToolbar } from './wishlist-toolbar';

interface WishlistCardProps {
  wishes: Wish[];
  /** Many were downloaded at once, and the user has seen how that went. */
  onDownloaded: () => void;
}

/** The wishes with everything that can be done with them. */
export function WishlistCard({ wishes: unordered, onDownloaded }: WishlistCardProps) {
  const text = useText();
  const isCheckingLibrary = useWishlistStore((store) => store.isCheckingLibrary);
  const rowSelection = useWishlistStore((store) => store.rowSelection);
  const setRowSelection = useWishlistStore((store) => store.setRowSelection);
  const [searchQuery, setSearchQuery] = useState('');
  const [filters, setFilters] = useState(NO_FILTERS);
  // The selection as it was when the download was asked for; undefined means that the dialog is
  // closed. Later changes of filters or selection leave it alone.
  const [bulkItems, setBulkItems] = useState<Wish[]>();
  const table = useRef<TableHandle>(null);
  const remove = useRemoval();
  const closeBulk = () => {
    setBulkItems(undefined);
    // The count is read at the moment of closing, so the card does not redraw with the job's
    // progress.
    if (useDjPoolStore.getState().wishlistBulkJob.downloadedCount > 0) onDownloaded();
  };
  const { openIds, onOpen } = useOpenPanels(filters);

  // With a row open the order is held: wishes keep their last places, and one that was just added
  // has none and goes to the top.
  const wishes = useOrderedWishes(unordered, openIds.size > 0);
  const { shown, counts } = useMemo(() => filterWishes(wishes, filters, openIds), [wishes, filters, openIds]);
  const hasFilters = isFiltered(filters);
  // Undefined stands for no narrowing, which differs from an empty set, where the filters leave
  // nothing.
  const shownIds = useMemo(() => (hasFilters ? new Set(shown.map(({ id }) => id)) : undefined), [hasFilters, shown]);
  // Selected rows that the filters hide are left out, so download and removal get only rows that
  // are in shown.
  const selected = useMemo(() => shown.filter(({ id }) => isRowSelected(rowSelection, id)), [shown, rowSelection]);
  const expansionContent = useCallback(
    (wish: Wish) => <WishlistItemDownloadPanel item={wish} onRemove={remove.downloaded} onOpen={onOpen} />,
    [remove.downloaded, onOpen],
  );

  return (
    <FittingCard>
      <WishlistToolbar
        wishes={wishes}
        selected={selected}
        searchQuery={searchQuery}
        onSearchChange={setSearchQuery}
        filters={filters}
        onFilter={setFilters}
        onDownload={() => setBulkItems(selected)}
        onRemove={() => void remove.selected(selected)}
      />
      <FilterBar
        filters={filters}
        onFilter={setFilters}
        counts={counts}
        shownCount={shown.length}
        totalCount={wishes.length}
        onExpandAll={() => table.current?.expandAll()}
        onCollapse={() => table.current?.collapseAll()}
      />
      {selected.length > BULK_DOWNLOAD_MAX_ITEMS && (
        <Alert severity="warning">{text('wishlist.too-many', { max: BULK_DOWNLOAD_MAX_ITEMS })}</Alert>
      )}
      {isCheckingLibrary && (
        <Stack spacing={0.5}>
          <LinearProgress aria-label={text('wishlist.checking-library')} />
          <Typography variant="caption">{text('wishlist.checking-library')}</Typography>
        </Stack>
      )}
      <WishlistTable
        items={wishes}
        shownIds={shownIds}
        searchQuery={searchQuery}
        rowSelection={rowSelection}
        onRowSelectionChange={setRowSelection}
        onRemove={remove.one}
        tableRef={table}
        expansionContent={expansionContent}
      />
      {bulkItems && <BulkDownloadDialog items={bulkItems} onClose={closeBulk} />}
    </FittingCard>
  );
}

/** The rows that the user has opened among those shown, as far as they are in sight. Another choice of rows lets them go. */
function useOpenPanels(filters: WishFilters) {
  const [open, setOpen] = useState<ReadonlyMap<number, WishFilters>>(new Map());
  const latest = useRef(filters);
  // Kept current on each render so that onOpen can read the filters without depending on them.
  // Were onOpen to change with the filters, mounted panels would run their layout effect again and
  // register under the new choice.
  latest.current = filters;
  const onOpen = useCallback((id: number) => {
    setOpen((others) => new Map(others).set(id, latest.current));
    // Both updates build a new map from the current one, so several panels that open or close
    // together do not overwrite each other.
    return () => setOpen((all) => new Map([...all].filter(([other]) => other !== id)));
  }, []);
  // Filters are compared by identity, not content. If row 7 was opened under choice A and the
  // filters become choice B, 7 drops out of the set, though its entry remains until the panel
  // unmounts.
  const openIds = useMemo(
    () => new Set([...open].flatMap(([id, choice]) => (choice === filters ? id : []))),
    [open, filters],
  );
  return { openIds, onOpen };
}
