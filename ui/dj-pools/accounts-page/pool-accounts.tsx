/*
 * Loads the pools, the user's accounts and the download rules into the shared store when it
 * mounts, and draws a card for each pool that POOL_DIRECTORY knows. Cards appear only after the
 * accounts were read once, and until then there is a spinner or a failure with a retry. One
 * sign-in state serves all the cards and the notice above them.
 */
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useEffect, useMemo } from 'react';
import { FormattedMessage } from 'react-intl';
import type { PoolSummary } from '../../../common/dj-pool-recipes';
import { errorOf } from '../../../common/failures';
import { ReadFailure } from '../../kit/answers/read-failure';
import { useText } from '../../locales/use-text';
import { CaptchaNotice } from '../captcha-notice';
import { POOL_DIRECTORY } from '../pool-directory';
import { useDjPoolStore } from '../store/dj-pool-store';
import { LoginNotice } from './login-notice';
import { PoolCard } from './pool-card';
import { usePoolLogin } from './use-pool-login';

/** The pools that are recommended, each with the user's account at it. */
export function PoolAccounts() {
  const text = useText();
  // Without the bridge, Pools is not mounted at all, so none of its loading starts.
  return (
    <Stack spacing={2}>
      <div>
        <Typography variant="h4" component="h2" gutterBottom>
          {text('pools.heading')}
        </Typography>
        <Typography variant="body2" sx={{ maxWidth: '80ch', color: 'text.secondary' }}>
          <FormattedMessage id="pools.introduction" values={{ b: (words) => <strong>{words}</strong> }} />
        </Typography>
      </div>
      {globalThis.RendererBridge ? <Pools /> : <Alert severity="warning">{text('pools.desktop-only')}</Alert>}
    </Stack>
  );
}

function Pools() {
  const text = useText();
  // Created here and not in the cards, so that each card and the notice agree on which pool is
  // being signed in to.
  const login = usePoolLogin();
  const pools = useFeaturedPools();
  const store = useDjPoolStore();
  const { isLoadingSupported, loadError, isLoadingSubscriptions, hasLoadedSubscriptionsOnce, subscriptionsError } =
    store;
  useLoadedPools();

  // The pools are waited for only while the list is empty, the accounts until their first answer
  // or error. With ten pools read and the accounts still on their way, the spinner stays. If the
  // accounts then fail, it gives way to the failure, still without cards. A later refresh keeps
  // the cards and adds a line below them.
  const isWaiting = (isLoadingSupported && pools.length === 0) || (!hasLoadedSubscriptionsOnce && !subscriptionsError);
  // The key gives every pool a fresh LoginNotice. The notice remembers that its site was shown,
  // and with that memory carried over to another pool it would hide before that pool's site
  // appears.
  return (
    <>
      {loadError && (
        <ReadFailure message={text('pools.not-read')} error={errorOf(loadError)} onRetry={store.loadSupportedPools} />
      )}
      {subscriptionsError && (
        <ReadFailure
          message={text('pools.accounts-not-read')}
          error={errorOf(subscriptionsError)}
          onRetry={store.loadSubscriptions}
        />
      )}
      {login.openSlug && <LoginNotice key={login.openSlug} slug={login.openSlug} onClose={login.close} />}
      <CaptchaNotice />
      {isWaiting && (
        <CircularProgress aria-label={text('pools.loading-accounts')} sx={{ alignSelf: 'center', margin: 4 }} />
      )}
      {/* Without the accounts every pool would look as if the user had none. */}
      {!isWaiting && hasLoadedSubscriptionsOnce && (
        <Box sx={{ display: 'grid', gap: 2, gridTemplateColumns: { sm: 'repeat(2, 1fr)', md: 'repeat(3, 1fr)' } }}>
          {pools.map((pool) => (
            <PoolCard key={pool.slug} pool={pool} login={login} />
          ))}
        </Box>
      )}
      {!isWaiting && !loadError && pools.length === 0 && <Alert severity="info">{text('pools.none')}</Alert>}
      {isLoadingSubscriptions && hasLoadedSubscriptionsOnce && pools.length > 0 && (
        <Typography variant="caption">{text('pools.refreshing')}</Typography>
      )}
    </>
  );
}

/**
 * Starts the four loads side by side, once per mount. getState reads the actions without
 * subscribing to the store.
 */
function useLoadedPools(): void {
  useEffect(() => {
    const { loadSupportedPools, loadSubscriptions, loadCustomPools, loadRoutingRules } = useDjPoolStore.getState();
    void loadSupportedPools();
    void loadSubscriptions();
    void loadCustomPools();
    // Only the folders of the pools are missing then. Whoever changes one is told.
    loadRoutingRules().catch(() => {});
  }, []);
}

function useFeaturedPools(): PoolSummary[] {
  const supportedPools = useDjPoolStore((store) => store.supportedPools);
  return useMemo(() => {
    const { compare } = new Intl.Collator(undefined, { sensitivity: 'base' });
    // filter makes a new array, so sort does not reorder the one in the store. The collator
    // ignores case and accents, so "beat" and "Beat" count as equal.
    return supportedPools
      .filter(({ slug }) => POOL_DIRECTORY[slug])
      .sort((one, other) => compare(one.displayName, other.displayName));
  }, [supportedPools]);
}
