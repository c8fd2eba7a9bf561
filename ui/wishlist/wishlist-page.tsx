/*
 * Puts the wishlist page together from the stores: notices on top, then the card with the wishes,
 * or one that says the list is loading or empty. A failed read shows its message with a retry.
 * Wishes read earlier stay in sight below it, but with none at all the empty card is held back,
 * because a list that could not be read is not known to be empty. The reads themselves start once,
 * when the page mounts.
 */
import FavoriteBorderRounded from '@mui/icons-material/FavoriteBorderRounded';
import Button from '@mui/material/Button';
import Typography from '@mui/material/Typography';
import { useEffect } from 'react';
import { Link } from 'react-router';
import { errorOf } from '../../common/failures';
import { CaptchaNotice } from '../dj-pools/captcha-notice';
import { useDjPoolStore } from '../dj-pools/store/dj-pool-store';
import { PageMessage } from '../kit/answers/page-message';
import { ReadFailure } from '../kit/answers/read-failure';
import { MainCard } from '../kit/cards/main-card';
import { PageHeader } from '../kit/page/page-header';
import { useText } from '../locales/use-text';
import { NoPoolBanner } from './no-pool-banner';
import { useLibraryCheck } from './use-library-check';
import { useWishes } from './use-wishes';
import { WishlistCard } from './wishlist-card';
import { useWishlistScheduleStore } from './wishlist-schedule-store';
import { useWishlistStore } from './wishlist-store';

/** The tracks that the user wants, and how they stand in the record pools. */
export default function WishlistPage() {
  const text = useText();
  const isLoading = useWishlistStore((store) => store.isLoading);
  const loadFailure = useWishlistStore((store) => store.loadFailure);
  const fetchItems = useWishlistStore((store) => store.fetchItems);
  const wishes = useWishes();
  useLoadedWishlist();
  // Handed to the card as onDownloaded, so the check against the library can follow a download
  // made there.
  const checkLibrary = useLibraryCheck();

  return (
    <>
      <PageHeader description={text('wishlist.description')} />
      <NoPoolBanner />
      <CaptchaNotice sx={{ flexShrink: 0, marginBottom: 2 }} />
      {loadFailure && (
        <ReadFailure message={text('wishlist.not-read')} error={errorOf(loadFailure)} onRetry={fetchItems} />
      )}
      {wishes.length > 0 && <WishlistCard wishes={wishes} onDownloaded={checkLibrary} />}
      {wishes.length === 0 && !loadFailure && (
        <MainCard>
          {isLoading ? (
            <Typography role="status" sx={{ padding: 3, textAlign: 'center' }}>
              {text('wishlist.loading')}
            </Typography>
          ) : (
            <PageMessage icon={<FavoriteBorderRounded />} explanation={text('wishlist.empty')}>
              <Button variant="outlined" component={Link} to="/playlists/import-text">
                {text('import-text')}
              </Button>
            </PageMessage>
          )}
        </MainCard>
      )}
    </>
  );
}

/**
 * Starts the reads without waiting for them; what they bring reaches the page through the stores.
 * The wishes and the schedule are read anew at each mount, the pool data only if it is not there
 * yet.
 */
function useLoadedWishlist(): void {
  useEffect(() => {
    void useWishlistStore.getState().fetchItems();
    void useWishlistScheduleStore.getState().loadSchedule();
    // Taken through getState, so the effect needs no dependencies and a later change in the pool
    // store does not run it again.
    const pools = useDjPoolStore.getState();
    if (!pools.hasLoadedSubscriptionsOnce) void pools.loadSubscriptions();
    if (pools.supportedPools.length === 0) void pools.loadSupportedPools();
  }, []);
}
