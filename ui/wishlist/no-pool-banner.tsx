/*
 * Shows a notice that invites the user to connect a pool, with a link to the pools page and a
 * button that dismisses it. It appears once subscriptions have loaded, if no pool is enabled and
 * the user has not dismissed it. The dismissal lives in the user preferences store, not in this
 * component.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import Alert from '@mui/material/Alert';
import AlertTitle from '@mui/material/AlertTitle';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { Link } from 'react-router';
import { useUserPreferencesStore } from '../config/user-preferences';
import { useHasEnabledPool } from '../dj-pools/pool-state';
import { useDjPoolStore } from '../dj-pools/store/dj-pool-store';
import { useText } from '../locales/use-text';

/** Without a pool nobody searches for the wishes. */
export function NoPoolBanner() {
  const text = useText();
  const hasLoaded = useDjPoolStore((store) => store.hasLoadedSubscriptionsOnce);
  const hasPool = useHasEnabledPool();
  const isDismissed = useUserPreferencesStore((state) => state.wishlistNoPoolBannerDismissed);
  const dismiss = useUserPreferencesStore((state) => state.dismissWishlistNoPoolBanner);
  // The hooks all run above this return, as React needs them in the same order on each render.
  // Without hasLoaded, the banner could flash up before the subscriptions are known.
  if (!hasLoaded || hasPool || isDismissed) return null;
  return (
    <Alert
      severity="info"
      variant="border"
      action={
        <>
          <Button size="small" color="inherit" component={Link} to="/dj-pools" sx={{ whiteSpace: 'nowrap' }}>
            {text('wishlist.set-up-pools')}
          </Button>
          <IconButton size="small" color="inherit" aria-label={text('pools.dismiss')} onClick={dismiss}>
            <CloseRounded fontSize="small" />
          </IconButton>
        </>
      }
      sx={{ flexShrink: 0, marginBottom: 2 }}
    >
      <AlertTitle>{text('pools.connect')}</AlertTitle>
      {text('wishlist.connect-reason')}
    </Alert>
  );
}
