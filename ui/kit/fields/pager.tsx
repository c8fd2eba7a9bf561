import Pagination from '@mui/material/Pagination';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useContext, useEffect, useState } from 'react';
import { useText } from '../../locales/use-text';
import { CardHeading } from '../cards/titled-card';

/** A list of which the main process gives more when it is asked. */
export interface PagedSource {
  hasNextPage: boolean;
  isFetching: boolean;
  isFetchingNextPage: boolean;
  isError: boolean;
  /** The list is that of other filters, until its own comes. */
  isPlaceholderData: boolean;
  fetchNextPage(): Promise<unknown>;
}

interface Pager<Item> {
  page: number;
  pageCount: number;
  setPage(page: number): void;
  /** What the page shows. */
  items: Item[];
  /** The place of the first of them, from 0. */
  start: number;
  /** How many there are; unknown while the source has more. */
  total: number | undefined;
  isLoadingMore: boolean;
}

/**
 * Shows a list in pages of `size` items, and has the next ones fetched before the user comes to them. It begins with the
 * page on which the item at the place `first` stands.
 */
export function usePager<Item>(all: Item[], size: number, source?: PagedSource, first = 0): Pager<Item> {
  const [page, setPage] = useState(Math.floor(first / size) + 1);
  const hasMore = source?.hasNextPage ?? false;
  const heldPages = Math.max(1, Math.ceil(all.length / size));
  const pageCount = heldPages + (hasMore ? 1 : 0);
  if (page > pageCount) setPage(source ? pageCount : 1);
  if (source?.isPlaceholderData && page > 1) setPage(1);

  // What failed waits for the user, who would else see it fail for ever.
  const isMoreDue = hasMore && page >= heldPages && !source?.isFetching && !source?.isError;
  const fetchNextPage = source?.fetchNextPage;
  useEffect(() => {
    if (isMoreDue) void fetchNextPage?.();
  }, [isMoreDue, fetchNextPage]);

  const start = (page - 1) * size;
  return {
    page,
    pageCount,
    setPage,
    items: all.slice(start, start + size),
    start,
    total: hasMore ? undefined : all.length,
    isLoadingMore: source?.isFetchingNextPage ?? false,
  };
}

/** Tells which part of the list is shown, and leads to the others. */
export function PagerBar({ pager }: { pager: Pager<unknown> }) {
  const text = useText();
  const cardHeading = useContext(CardHeading);
  const { page, pageCount, setPage, items, start, total, isLoadingMore } = pager;
  const place = { first: start + 1, last: start + items.length };
  return (
    <Stack
      direction="row"
      sx={{ alignItems: 'center', justifyContent: 'space-between', flexWrap: 'wrap', gap: 1, minHeight: 40 }}
    >
      <Typography variant="caption" sx={{ color: 'text.secondary' }}>
        {items.length > 0 &&
          (total === undefined ? text('pager.shown', place) : text('pager.shown-of', { ...place, total }))}
        {isLoadingMore && text('pager.loading')}
      </Typography>
      {pageCount > 1 && (
        <Pagination
          aria-labelledby={cardHeading}
          size="small"
          count={pageCount}
          page={page}
          siblingCount={1}
          boundaryCount={1}
          onChange={(_event, chosen) => setPage(chosen)}
        />
      )}
    </Stack>
  );
}
