import VisibilityOutlined from '@mui/icons-material/VisibilityOutlined';
import Alert from '@mui/material/Alert';
import Box from '@mui/material/Box';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import Fade from '@mui/material/Fade';
import Stack from '@mui/material/Stack';
import Typography from '@mui/material/Typography';
import { useCallback, useEffect, useMemo, useState } from 'react';
import type { ClusterFilterMetadata } from '../../common/duplicates';
import { MainCard } from '../kit/main-card';
import { ReadFailure } from '../kit/read-failure';
import { SearchField } from '../kit/search-field';
import { useText } from '../locales/use-text';
import { analytics } from '../services/analytics';
import { buildCards, countGenres, type DuplicateCard, estimateReclaimable } from './cards';
import { ClusterList } from './cluster-list';
import { reloadFromStart, useClusterCounts, useClusters, useNewestScan } from './clusters';
import { DuplicateFilters, type ListChoice } from './duplicate-filters';
import { useDuplicateActions } from './use-duplicate-actions';

const SEARCH_PAUSE_MS = 500;
const MEGABYTE = 1024 ** 2;

interface DuplicateReviewProps {
  choice: ListChoice;
  onChoose: (choice: ListChoice) => void;
}

/** What the newest scan has found, for the user to go through. */
export function DuplicateReview({ choice, onChoose }: DuplicateReviewProps) {
  const text = useText();
  const { status, genre, search, areVersionsTogether } = choice;
  const narrowing = { genre: genre || undefined, search: useSettled(search.trim()) || undefined };
  const clusters = useClusters({ ...narrowing, status: status === 'all' ? undefined : status });
  const counts = useClusterCounts(narrowing);
  const scan = useNewestScan();
  const { actions, crateQuestion } = useDuplicateActions();
  useFilterReports(choice);

  const { clusters: loaded, total = 0 } = clusters.data ?? {};
  const cards = useMemo(() => buildCards(loaded ?? [], areVersionsTogether), [loaded, areVersionsTogether]);
  const { fetchNextPage } = clusters;
  const canLoadMore = clusters.hasNextPage && !clusters.isFetching && !clusters.isError;
  const loadMore = useCallback(() => {
    if (canLoadMore) void fetchNextPage();
  }, [canLoadMore, fetchNextPage]);

  const clusterTotal = counts.data?.totalCount || total;
  const isNarrowed = genre !== '' || search.trim() !== '';
  const error = clusters.error ?? counts.error ?? scan.error;
  return (
    <Box sx={{ ...COLUMN, paddingBottom: 2 }}>
      <MainCard sx={COLUMN} contentSX={[COLUMN, { gap: 2 }]}>
        {error && <ReadFailure message={text('duplicates.loading-failed')} error={error} onRetry={reloadFromStart} />}
        {scan.data && (clusterTotal > 0 || isNarrowed) && (
          <>
            <Stack direction="row" sx={{ alignItems: 'center', columnGap: 3, rowGap: 1, flexWrap: 'wrap' }}>
              <span>{text('duplicates.tracks-scanned', { count: scan.data.totalTracks })}</span>
              <span>{text('duplicates.cluster-count', { count: total })}</span>
              <span>
                {text('duplicates.reclaimable', { count: Math.round(estimateReclaimable(cards) / MEGABYTE) })}
              </span>
              <SearchField
                className=""
                value={search}
                placeholder={text('duplicates.search')}
                analyticsContext="duplicates"
                analyticsDebounceMs={SEARCH_PAUSE_MS}
                onChange={({ target }) => onChoose({ ...choice, search: target.value })}
                onClear={() => onChoose({ ...choice, search: '' })}
                sx={{ width: 300, marginInlineStart: 'auto' }}
              />
            </Stack>
            <DuplicateFilters
              choice={choice}
              onChoose={onChoose}
              counts={counts.data}
              genres={genresOf(counts.data, choice, cards)}
            />
          </>
        )}
        {status === 'hidden' && cards.length > 0 && (
          <Button
            variant="outlined"
            startIcon={<VisibilityOutlined />}
            onClick={() => void actions.unhideAll(cards)}
            sx={{ alignSelf: 'flex-end' }}
          >
            {text('duplicates.unhide-all')}
          </Button>
        )}
        <ClusterList
          cards={cards}
          areHidden={status === 'hidden'}
          actions={actions}
          isLoadingMore={clusters.isFetchingNextPage}
          onEndNear={loadMore}
        />
        {(clusters.isPending || clusters.isPlaceholderData) && <Loading />}
        {loaded && cards.length === 0 && !clusters.isFetching && !clusters.hasNextPage && (
          <Alert severity="info">
            {text(
              loaded.length > 0
                ? 'duplicates.none-displayed'
                : clusterTotal > 0
                  ? 'duplicates.no-match'
                  : 'duplicates.none',
            )}
          </Alert>
        )}
        {crateQuestion}
      </MainCard>
    </Box>
  );
}

/** As tall as what is in it, at most as tall as the window has room: then the list scrolls. */
const COLUMN = { display: 'flex', flexDirection: 'column', minHeight: 0 };

/** Only when the wait is long enough to be noticed. */
function Loading() {
  const text = useText();
  return (
    <Fade in appear style={{ transitionDelay: '200ms' }}>
      <Stack spacing={1} sx={{ alignItems: 'center', padding: 4 }}>
        <CircularProgress size={48} />
        <Typography>{text('duplicates.loading')}</Typography>
        <Typography variant="caption" color="textSecondary">
          {text('duplicates.loading-hint')}
        </Typography>
      </Stack>
    </Fade>
  );
}

/** The text once nobody has typed for a moment. */
function useSettled(search: string): string {
  const [settled, setSettled] = useState(search);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(search), SEARCH_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [search]);
  return settled;
}

/** With versions together and a genre chosen, the figures are those of the cards on show. */
function genresOf(
  counts: ClusterFilterMetadata | undefined,
  { genre, areVersionsTogether }: ListChoice,
  cards: DuplicateCard[],
): ClusterFilterMetadata['genres'] {
  const genres = counts?.genres ?? [];
  if (!areVersionsTogether || genre === '') return genres;
  const shown = countGenres(cards);
  return genres.map((entry) => ({ ...entry, count: shown.get(entry.genre) ?? entry.count }));
}

function useFilterReports({ status, genre }: ListChoice): void {
  useEffect(() => {
    if (status !== 'all') analytics.logFilterApplied('status', status, 'duplicates');
  }, [status]);
  useEffect(() => {
    if (genre) analytics.logFilterApplied('genre', genre, 'duplicates');
  }, [genre]);
}
