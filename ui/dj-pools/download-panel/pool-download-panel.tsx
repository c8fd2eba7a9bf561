/*
 * Shows what the user's record pools have of one song, or the reason why nothing can be shown yet.
 * PoolDownloadPanel hands its props to usePoolSearch and gets back the pools and a way to refresh.
 * The results do not come from that hook's return value but from the cache property, which the
 * surrounding screen holds. PanelContent goes through the states in a fixed order, accounts,
 * pools, error, waiting, and draws one PoolResult per pool after that.
 */
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import Stack from '@mui/material/Stack';
import Tooltip from '@mui/material/Tooltip';
import Typography from '@mui/material/Typography';
import { type ReactNode, useEffect } from 'react';
import { Link } from 'react-router';
import type { PoolSearchVariant } from '../../../common/dj-pool-recipes';
import type { VariantDownload } from '../../../common/dj-pools';
import { ReadFailure } from '../../kit/answers/read-failure';
import { Waiting } from '../../kit/answers/waiting';
import { TURNING } from '../../kit/icons/turning';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { useDjPoolStore } from '../store/dj-pool-store';
import type { TrackDownloadCache, VariantDownloadStatus } from '../track-downloads';
import { PoolResult } from './pool-result';
import type { PoolSearchHost } from './pool-search-run';
import { usePoolSearch } from './use-pool-search';

/**
 * The callbacks of PoolSearchHost are part of the properties, so the screen that owns the cache is
 * also the one told about the search.
 */
export interface PoolDownloadPanelProps extends PoolSearchHost {
  /** Names the place where the panel stands, such as "wishlist-item:12". Its previews go by it in the player. */
  surfaceId: string;
  surfaceTitle?: string;
  showHeader?: boolean;
  compactVariants?: boolean;
  /** Stands at the head of the results. */
  statusSlot?: ReactNode;
  /** The wanted song. */
  artist: string;
  title: string;
  /** The screen that lists the song keeps what was found, so that it is there when the panel is opened again. */
  cache: TrackDownloadCache | undefined;
  onClearCache: () => void;
  onVariantDownloadStatusChange: (variantKey: string, status: VariantDownloadStatus) => void;
  onDownloadComplete?: (variant: PoolSearchVariant, download: VariantDownload) => void;
}

/** Finds one wanted song in the user's record pools, plays what they have of it and downloads it. */
export function PoolDownloadPanel(props: PoolDownloadPanelProps) {
  const { surfaceTitle, showHeader = false, artist, title, cache } = props;
  useFreshAccounts();
  // The wanted object is built anew at each render, so its identity says nothing about whether the
  // song has changed; artist and title do.
  const { pools, refresh } = usePoolSearch({ ...props, wanted: { artist, title } });
  return (
    <Stack spacing={1.5} sx={{ padding: 2, cursor: 'auto' }}>
      {showHeader && surfaceTitle && (
        <Typography variant="subtitle1" component="p">
          {surfaceTitle}
        </Typography>
      )}
      <PanelContent {...props} cache={cache} hasPools={pools.length > 0} onRefresh={refresh} />
    </Stack>
  );
}

interface PanelContentProps extends PoolDownloadPanelProps {
  hasPools: boolean;
  onRefresh: () => void;
}

/**
 * Gets the panel's properties unchanged, without the default for showHeader. Left out, it is
 * undefined here, which hides the caption just as false does.
 */
function PanelContent({ hasPools, onRefresh, ...props }: PanelContentProps) {
  const { artist, title, cache, showHeader, statusSlot } = props;
  const text = useText();
  const hasLoadedAccounts = useDjPoolStore((store) => store.hasLoadedSubscriptionsOnce);
  const accountsError = useDjPoolStore((store) => store.subscriptionsError);
  const loadSubscriptions = useDjPoolStore((store) => store.loadSubscriptions);

  // Has to come before the check for pools: until the accounts are loaded, an empty list would
  // wrongly tell the user to connect one.
  if (!hasLoadedAccounts) {
    // An account error is shown only as long as no load has succeeded. Later ones do not cover
    // results that are already there.
    if (!accountsError) return <Waiting>{text('pools.loading-accounts')}</Waiting>;
    const message = explainFailure(accountsError, text);
    return <ReadFailure message={text('pools.accounts-failed', { message })} onRetry={loadSubscriptions} />;
  }
  if (!hasPools) return <NoConnectedPool />;
  // This is the failure of the search as a whole, and it wins over isLoading.
  if (cache?.error)
    return <ReadFailure message={text('pools.search-failed', { message: cache.error })} onRetry={onRefresh} />;
  // An undefined cache ends up here too, so the panel shows that it is waiting before the screen
  // has stored anything.
  if (!cache?.candidates || cache.isLoading) {
    return (
      <Waiting>
        {text('pools.searching-pools')}
        {showHeader && <Typography variant="caption">{text('pools.searching-track', { artist, title })}</Typography>}
      </Waiting>
    );
  }

  // One pool without an answer is enough to turn the icon and lock the button, while the results
  // of the others are already listed below.
  const isSearching = cache.candidates.some(({ searching }) => searching);
  // toSorted makes a copy, since the array belongs to the screen's cache. Sorting by name keeps
  // the places steady: if "Zeta" answers before "Alpha", Alpha still stands first.
  const results = cache.candidates.toSorted((one, other) => one.poolDisplayName.localeCompare(other.poolDisplayName));
  // The span around the button is for the tooltip: a disabled button sends no pointer events, so
  // the hint would not appear while a search runs.
  return (
    <>
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center' }}>
        <Box sx={{ flexGrow: 1, minWidth: 0 }}>{statusSlot}</Box>
        <Tooltip title={text(isSearching ? 'pools.searching' : 'pools.refresh')}>
          <span>
            <IconButton
              size="small"
              aria-label={text('pools.refresh-results')}
              disabled={isSearching}
              onClick={onRefresh}
              data-testid="pool-results-refresh"
            >
              <RefreshRounded fontSize="small" sx={isSearching ? TURNING : undefined} />
            </IconButton>
          </span>
        </Tooltip>
      </Stack>
      {results.map((result) => (
        <PoolResult key={result.poolSlug} {...props} result={result} onRefresh={onRefresh} />
      ))}
    </>
  );
}

/** Sign-ins can have ended since they were last looked at. */
function useFreshAccounts(): void {
  // Reads the store once with getState instead of subscribing, and runs when the panel is mounted,
  // not at each redraw. The sign-ins are checked each time, but accounts and supported pools are
  // loaded only if they are not there yet.
  useEffect(() => {
    const store = useDjPoolStore.getState();
    store.requestSessionVerify();
    if (!store.hasLoadedSubscriptionsOnce) void store.loadSubscriptions();
    if (store.supportedPools.length === 0) void store.loadSupportedPools();
  }, []);
}

function NoConnectedPool() {
  const text = useText();
  // Tells two cases apart: with an enabled account the user only has to sign in, otherwise a pool
  // has to be connected. A single account with isEnabled false counts as none. Both lead to the
  // same page.
  const hasAccount = useDjPoolStore(({ subscriptions }) => subscriptions.some(({ isEnabled }) => isEnabled));
  return (
    <Stack direction="row" sx={{ alignItems: 'center', columnGap: 2, rowGap: 1, flexWrap: 'wrap' }}>
      <Typography variant="body2">{text(hasAccount ? 'pools.sign-in-first' : 'pools.connect-first')}</Typography>
      <Button size="small" variant="outlined" component={Link} to="/dj-pools">
        {text('pools.open-page')}
      </Button>
    </Stack>
  );
}
