import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import { useEffect, useEffectEvent, useRef } from 'react';

/** How far below what is seen the next entries are fetched. */
const REACH_PX = 200;

interface InfiniteScrollSentinelProps {
  hasMore: boolean;
  isLoading: boolean;
  onLoadMore: () => void;
}

/** Stands below a list, and has more of it loaded whenever its end comes near. */
export function InfiniteScrollSentinel({ hasMore, isLoading, onLoadMore }: InfiniteScrollSentinelProps) {
  const place = useRef<HTMLDivElement>(null);
  const loadMore = useEffectEvent(onLoadMore);

  useEffect(() => {
    if (!hasMore || isLoading || !place.current) return;
    // Watching begins anew after each page, so short pages do not end it.
    const watcher = new IntersectionObserver(([entry]) => entry?.isIntersecting && loadMore(), {
      root: place.current.closest('main'),
      rootMargin: `${REACH_PX}px`,
    });
    watcher.observe(place.current);
    return () => watcher.disconnect();
  }, [hasMore, isLoading]);

  return (
    <Box ref={place} sx={{ display: 'grid', placeItems: 'center', minHeight: hasMore ? 64 : 0 }}>
      {isLoading && <CircularProgress size={32} />}
    </Box>
  );
}
