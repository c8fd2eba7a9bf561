import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import CircularProgress from '@mui/material/CircularProgress';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useEffect, useMemo } from 'react';
import { FormattedMessage } from 'react-intl';
import type { PoolSummary } from '../../../common/dj-pool-recipes';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { POOL_DIRECTORY } from '../pool-directory';
import { useDjPoolStore } from '../store/dj-pool-store';
import { CaptchaNotice } from './captcha-notice';
import { LoginNotice } from './login-notice';
import { PoolCard } from './pool-card';
import { usePoolLogin } from './use-pool-login';

export function PoolAccounts() {
  const text = useText();
  const login = usePoolLogin();
  const pools = useFeaturedPools();
  const { isLoadingSupported, loadError, isLoadingSubscriptions, hasLoadedSubscriptionsOnce, subscriptionsError } =
    useDjPoolStore();
  useLoadedPools();

  const hasDesktop = globalThis.RendererBridge !== undefined;
  const isWaiting = (isLoadingSupported && pools.length === 0) || (!hasLoadedSubscriptionsOnce && !subscriptionsError);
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
      {!hasDesktop && <Alert severity="warning">{text('pools.desktop-only')}</Alert>}
      {hasDesktop && loadError && <Alert severity="error">{explainFailure(loadError, text)}</Alert>}
      {hasDesktop && subscriptionsError && <Alert severity="error">{explainFailure(subscriptionsError, text)}</Alert>}
      {login.openSlug && <LoginNotice slug={login.openSlug} onClose={login.close} />}
      <CaptchaNotice />
      {hasDesktop && isWaiting ? (
        <CircularProgress aria-label={text('pools.loading-accounts')} sx={{ alignSelf: 'center', margin: 4 }} />
      ) : (
        <Box sx={{ display: 'grid', gap: 2, gridTemplateColumns: { sm: 'repeat(2, 1fr)', md: 'repeat(3, 1fr)' } }}>
          {pools.map((pool) => (
            <PoolCard key={pool.slug} pool={pool} login={login} />
          ))}
        </Box>
      )}
      {hasDesktop && !isWaiting && !loadError && pools.length === 0 && (
        <Alert severity="info">{text('pools.none')}</Alert>
      )}
      {isLoadingSubscriptions && hasLoadedSubscriptionsOnce && pools.length > 0 && (
        <Typography variant="caption">{text('pools.refreshing')}</Typography>
      )}
    </Stack>
  );
}

function useLoadedPools(): void {
  useEffect(() => {
    if (!globalThis.RendererBridge) return;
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
    return supportedPools
      .filter(({ slug }) => POOL_DIRECTORY[slug])
      .sort((one, other) => compare(one.displayName, other.displayName));
  }, [supportedPools]);
}
