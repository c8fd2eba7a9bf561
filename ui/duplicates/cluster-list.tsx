/*
 * Draws a long list of cards in a scrolling box by placing those near the visible part at computed
 * offsets. An inner box has the height of the whole list, so the scrollbar is right although few
 * cards exist. When the last card is among those drawn, the caller is told and can load more.
 */
import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import { useVirtualizer } from '@tanstack/react-virtual';
import { useCallback, useEffect, useRef } from 'react';
import type { DuplicateCard } from './cards';
import { DuplicateClusterCard } from './duplicate-cluster-card';
import type { DuplicateActions } from './use-duplicate-actions';

/** A card of two files in a window of usual width. */
const USUAL_HEIGHT = 280;
const GAP = 16;

interface ClusterListProps {
  cards: DuplicateCard[];
  areHidden: boolean;
  actions: DuplicateActions;
  isLoadingMore: boolean;
  /** The end of the list is near. */
  onEndNear: () => void;
}

/** Draws only the cards that are in sight. */
export function ClusterList({ cards, areHidden, actions, isLoadingMore, onEndNear }: ClusterListProps) {
  const scroller = useRef<HTMLDivElement>(null);
  // Measured heights are kept by key. With the card's id as key, a height stays with its card when
  // cards before it go. A new key function makes the virtualizer lay out the list again, hence the
  // useCallback.
  const virtualizer = useVirtualizer({
    count: cards.length,
    getScrollElement: () => scroller.current,
    getItemKey: useCallback((index: number) => cards[index]?.id ?? index, [cards]),
    estimateSize: () => USUAL_HEIGHT,
    gap: GAP,
    overscan: 1,
  });
  const drawn = virtualizer.getVirtualItems();
  // An empty list is not near its end: undefined is compared with -1.
  const isEndNear = drawn.at(-1)?.index === cards.length - 1;
  useEffect(() => {
    if (isEndNear) onEndNear();
  }, [isEndNear, onEndNear]);

  return (
    <Box ref={scroller} sx={{ overflow: 'auto', minHeight: 0 }}>
      <Box sx={{ position: 'relative', height: virtualizer.getTotalSize() }}>
        {drawn.map(({ index, key, start }) => {
          const card = cards[index];
          // measureElement reads data-index to learn which card it has measured. The offset is in
          // style, since sx would make a class for each value.
          return (
            card && (
              <Box
                key={key}
                ref={virtualizer.measureElement}
                data-index={index}
                sx={{ position: 'absolute', insetInline: 0, top: 0 }}
                style={{ transform: `translateY(${start}px)` }}
              >
                <DuplicateClusterCard card={card} position={index} isHidden={areHidden} actions={actions} />
              </Box>
            )
          );
        })}
      </Box>
      {isLoadingMore && (
        <Box sx={{ display: 'grid', placeItems: 'center', padding: 2 }}>
          <CircularProgress size={24} />
        </Box>
      )}
    </Box>
  );
}
