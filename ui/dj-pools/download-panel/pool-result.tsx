/*
 * Draws what one pool answered for the wanted song as a bordered section: a header with the pool's
 * name, its file type if there is one, and a button to the pool's site, then a body with a message
 * or the versions found. PoolResult holds the site actions, and ResultBody picks what to show by
 * testing its cases in a fixed order and returning at the first that fits. The order of those
 * tests matters, since one result can meet several of them.
 */
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import Chip from '@mui/material/Chip';
import CircularProgress from '@mui/material/CircularProgress';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { hasHostedCloud } from '../../config/build-settings';
import { TryAgain } from '../../kit/answers/try-again';
import { useText } from '../../locales/use-text';
import { explainPoolFailure } from '../explain-pool-failure';
import { poolFileType } from '../pool-directory';
import { isSignInFailure, usePoolState } from '../pool-state';
import type { PoolSearchResult } from '../track-downloads';
import type { PoolDownloadPanelProps } from './pool-download-panel';
import { usePoolSite } from './use-pool-site';
import { VariantList } from './variant-list';

export interface PoolResultProps extends PoolDownloadPanelProps {
  result: PoolSearchResult;
  /**
   * Called by the retry button after a failure, and by a preview that turns out to have expired.
   */
  onRefresh: () => void;
}

/** What one pool has of the wanted song, and the way to its site. */
export function PoolResult(props: PoolResultProps) {
  const { result, artist, title } = props;
  const { poolSlug, poolDisplayName: pool } = result;
  const text = useText();
  const site = usePoolSite(poolSlug, pool, { artist, title });
  // The button only gets aria-disabled, which does not stop clicks, so its handler has to test
  // this value as well.
  const isOpening = site.busyWith === 'opening';
  const fileType = poolFileType(poolSlug);
  return (
    <Box
      component="section"
      aria-label={pool}
      data-testid={`pool-result-${poolSlug}`}
      sx={{
        border: 1,
        borderColor: 'divider',
        borderRadius: 1,
        paddingInline: 1.5,
        paddingBlock: 1,
        backgroundColor: 'background.paper',
      }}
    >
      <Stack direction="row" spacing={1} sx={{ alignItems: 'center', minHeight: 32, marginBottom: 0.5 }}>
        <Typography variant="subtitle2" component="p">
          {pool}
        </Typography>
        {fileType && <Chip size="small" variant="outlined" label={fileType} />}
        <Box sx={{ flexGrow: 1 }} />
        {result.searching ? (
          <Busy>{text('pools.searching')}</Busy>
        ) : (
          // The keyboard comes back to it from the site.
          <Button
            size="small"
            aria-disabled={isOpening}
            startIcon={isOpening && <CircularProgress size={14} />}
            onClick={() => !isOpening && void site.openWebsite()}
          >
            {text(isOpening ? 'pools.opening' : 'pools.open-website')}
          </Button>
        )}
      </Stack>
      <ResultBody {...props} site={site} />
    </Box>
  );
}

/**
 * The site actions come from the parent, because a second call of usePoolSite here would keep a
 * busy mark of its own.
 */
function ResultBody({ site, ...props }: PoolResultProps & { site: ReturnType<typeof usePoolSite> }) {
  const { result, artist, title } = props;
  const { poolDisplayName: pool, variants, failure, noRecipe, searching } = result;
  const text = useText();
  const state = usePoolState(result.poolSlug);
  // MUI disables a button that is loading, so the report button takes no press while this is true.
  const isReporting = site.busyWith === 'reporting';

  // Has to come first: a pool that has not answered yet carries an empty variants list and would
  // otherwise fall through to the no-matches text.
  if (searching) return <Quiet>{text('pools.searching-pool', { pool, artist, title })}</Quiet>;
  // The state alone is not enough. A pool that asks for a person but answered without a failure
  // still shows its versions.
  const needsPerson = failure !== undefined && state === 'asks-for-person';
  // Both cases lead to the same window and differ only in wording. When both hold, the text about
  // the person wins.
  if (needsPerson || isSignInFailure(failure)) {
    const showSite = (
      <Button size="small" color="inherit" onClick={() => void site.show()}>
        {text(needsPerson ? 'pools.show-window' : 'pools.sign-in')}
      </Button>
    );
    return (
      <Alert severity="warning" action={showSite}>
        {text(needsPerson ? 'pools.wants-person' : 'pools.sign-in-to-search', { pool })}
      </Alert>
    );
  }
  // When a search fails while older versions are in sight, runPoolSearch keeps those and drops the
  // failure, so such a pool reaches the list below instead.
  if (failure) {
    const message = explainPoolFailure(failure, text);
    const retry = <TryAgain onClick={props.onRefresh} />;
    return (
      <Alert severity="warning" action={retry}>
        {text('pools.pool-failed', { pool, message })}
      </Alert>
    );
  }
  if (variants.length > 0) return <VariantList {...props} />;
  // An empty list has two readings. With noRecipe set it gets its own hint and no report button;
  // otherwise it counts as no matches.
  if (noRecipe) {
    return (
      <>
        <Quiet>{text('pools.no-recipe', { pool })}</Quiet>
        <Quiet>{text('pools.no-recipe-hint')}</Quiet>
      </>
    );
  }
  return (
    <>
      <Quiet>{text('pools.no-matches', { pool })}</Quiet>
      <Quiet>{text('pools.no-matches-hint')}</Quiet>
      {/* The makers read reports in their cloud. */}
      {hasHostedCloud && (
        <Button size="small" loading={isReporting} loadingPosition="start" onClick={() => void site.report()}>
          {text(isReporting ? 'pools.reporting' : 'pools.report')}
        </Button>
      )}
    </>
  );
}

function Quiet({ children }: { children: string }) {
  return (
    <Typography variant="body2" sx={{ color: 'text.secondary' }}>
      {children}
    </Typography>
  );
}

function Busy({ children }: { children: string }) {
  return (
    <Stack direction="row" spacing={1} sx={{ alignItems: 'center', paddingInline: 1 }}>
      <CircularProgress size={14} />
      <Typography variant="caption">{children}</Typography>
    </Stack>
  );
}
