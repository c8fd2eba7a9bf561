/*
 * Shows the download panel for one wish and ties it to the state around it: search results go to
 * the pool store, finds to the wishlist schedule. A finished download opens a question, and the
 * answer either removes the wish through onRemove or remembers its id as kept. While mounted, the
 * panel is registered through onOpen, whose return value takes it off again.
 */
import Typography from '@mui/material/Typography';
import { useEffect, useLayoutEffect, useState } from 'react';
import { PoolDownloadPanel } from '../../dj-pools/download-panel/pool-download-panel';
import { useDjPoolStore } from '../../dj-pools/store/dj-pool-store';
import { ConfirmDialog } from '../../kit/dialogs/confirm-dialog';
import { useText } from '../../locales/use-text';
import { keepWish } from '../kept-wishes';
import type { Wish } from '../use-wishes';
import { recordWishlistResult, useWishlistScheduleStore } from '../wishlist-schedule-store';
import { WishlistStatusLine } from './status-line';

interface WishlistItemDownloadPanelProps {
  item: Wish;
  onRemove: (wish: Wish) => Promise<void>;
  /** Told of the panel for as long as it is open. */
  onOpen: (id: number) => () => void;
}

/** What the pools have of one wish. */
export function WishlistItemDownloadPanel({ item, onRemove, onOpen }: WishlistItemDownloadPanelProps) {
  const { id, artist, title, label, notes, availability } = item;
  const text = useText();
  // Picked by id, so results for other wishes do not redraw the panel through this subscription.
  const cache = useDjPoolStore((store) => store.wishlistDownloadData[id]);
  const row = useWishlistScheduleStore((store) => store.schedule[id]);
  const clearFound = useWishlistScheduleStore((store) => store.clearFound);
  const [isAskingToRemove, setIsAskingToRemove] = useState(false);
  // Read without subscribing: only actions are called on it, while data that must redraw the panel
  // comes through the hooks above.
  const store = useDjPoolStore.getState();
  useEffect(() => clearFound(id), [clearFound, id]);
  // Before the search begins.
  useLayoutEffect(() => onOpen(id), [onOpen, id]);

  return (
    <>
      <PoolDownloadPanel
        surfaceId={`wishlist-item:${id}`}
        surfaceTitle={text('wishlist.download-track')}
        compactVariants
        artist={artist}
        title={title}
        cache={cache}
        onLoadingStart={() => store.setWishlistDownloadLoading(id)}
        onLoadingComplete={(results, epoch) => store.setWishlistDownloadResult(id, results, epoch)}
        onLoadingError={(message) => store.setWishlistDownloadError(id, message)}
        onVariantDownloadStatusChange={(key, status) => store.setWishlistDownloadStatus(id, key, status)}
        onClearCache={() => store.clearWishlistDownload(id)}
        onDownloadComplete={() => setIsAskingToRemove(true)}
        onSearchSettled={({ found, foundPoolSlug, confidence }) => {
          // Anything but 'high', a missing confidence included, counts as partial, the same split
          // that the background search makes. Without a find nothing is recorded from here.
          const outcome = confidence === 'high' ? 'found' : 'partial';
          if (found) void recordWishlistResult({ wishlistItemId: id, outcome, foundPoolSlug });
        }}
        statusSlot={
          <>
            <WishlistStatusLine availability={availability} row={row} />
            {label && (
              <Typography variant="caption" component="p">
                {text('wishlist.label', { label })}
              </Typography>
            )}
            {notes && (
              <Typography variant="caption" component="p" sx={{ fontStyle: 'italic' }}>
                📝 {notes}
              </Typography>
            )}
          </>
        }
      />
      <ConfirmDialog
        open={isAskingToRemove}
        title={text('wishlist.downloaded')}
        content={text('wishlist.remove-question', { title, artist })}
        confirmLabel={text('wishlist.remove')}
        cancelLabel={text('wishlist.keep')}
        confirmColor="primary"
        onClose={() => {
          // The kept list is stored without duplicates, so keeping the same wish twice stores its
          // id once.
          keepWish(id);
          setIsAskingToRemove(false);
        }}
        onConfirm={() => {
          setIsAskingToRemove(false);
          // The dialog does not wait for the removal, so a failure must be told elsewhere: the
          // card passes a callback that catches it and shows a notice.
          void onRemove(item);
        }}
      />
    </>
  );
}
