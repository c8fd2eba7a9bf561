/*
 * Brings the filters, the loaded clusters and the actions on them together into one reviewable
 * list. The user's choice becomes the queries for clusters and counts, the loaded clusters become
 * cards, and the list asks for the next page when its end comes near. While a new choice loads,
 * the old cards stay mounted under a loading layer, and the list starts over once the new answer
 * is there.
 */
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
import { ReadFailure } from '../kit/answers/read-failure';
import { COLUMN, FittingCard } from '../kit/cards/fitting-card';
import { useFilterReport } from '../kit/fields/use-filter-report';
import { useSettled } from '../kit/use-settled';
import type { MessageKey } from '../locales/locale';
import { useText } from '../locales/use-text';
import { buildCards, countGenres, type DuplicateCard } from './cards';
import { ClusterList } from './cluster-list';
import { followDeletedTracks, reloadFromStart, useClusterCounts, useClusters, useNewestScan } from './clusters';
import { DuplicateFilters, type ListChoice } from './duplicate-filters';
import { DuplicateSummary, SEARCH_PAUSE_MS } from './duplicate-summary';
import { useDuplicateActions } from './use-duplicate-actions';

interface DuplicateReviewProps {
  choice: ListChoice;
  onChoose: (choice: ListChoice) => void;
}

/** What the newest scan has found, for the user to go through. */
export function DuplicateReview({ choice, onChoose }: DuplicateReviewProps) {
  const text = useText();
  const { status, genre, search, areVersionsTogether } = choice;
  // Trimmed before it settles, so a space typed at the end gives the same string and no new query.
  // Empty values become undefined, which stands for no narrowing.
  const narrowing = { genre: genre || undefined, search: useSettled(search.trim(), SEARCH_PAUSE_MS) || undefined };
  const clusters = useClusters({ ...narrowing, status: status === 'all' ? undefined : status });
  // Asked without the status, so the figures for pending and hidden are both at hand whichever of
  // them is on show.
  const counts = useClusterCounts(narrowing);
  const scan = useNewestScan();
  const { actions, deletionDialog } = useDuplicateActions();
  useFilterReport('duplicates', 'status', status === 'all' ? undefined : status);
  useFilterReport('duplicates', 'genre', genre);
  // The function returns its own unsubscribe, which React calls as the cleanup. With no
  // dependencies it subscribes once for each mount.
  useEffect(followDeletedTracks, []);

  const { clusters: loaded, total = 0 } = clusters.data ?? {};
  // The fallback array is made inside the callback. As a default outside it would be a new
  // dependency on each render and defeat the memo.
  const cards = useMemo(() => buildCards(loaded ?? [], areVersionsTogether), [loaded, areVersionsTogether]);
  const list = JSON.stringify({ ...narrowing, status });
  const [shownList, setShownList] = useState(list);
  // Set during render, and only when the two differ, so it settles after one more pass. From
  // pending to hidden, the key keeps the pending list until the hidden clusters are real data and
  // not the placeholder. Changing the key sooner would throw the old list back to its top.
  if (!clusters.isPlaceholderData && shownList !== list) setShownList(list);
  const { fetchNextPage } = clusters;
  // Any fetch blocks the next page, not just that of a page, since both write the same cached
  // list. An error blocks it too, or the end of the list would keep asking after each failure.
  const canLoadMore = clusters.hasNextPage && !clusters.isFetching && !clusters.isError;
  const loadMore = useCallback(() => {
    if (canLoadMore) void fetchNextPage();
  }, [canLoadMore, fetchNextPage]);

  // A total of 0 from the counts falls back to the total of the list, as does one that has not
  // come yet.
  const clusterTotal = counts.data?.totalCount || total;
  // The search field stays while its text changes, also from one that finds nothing.
  const isNarrowed = genre !== '' || search.trim() !== '' || !!narrowing.search || clusters.isPlaceholderData;
  // One message stands for the three queries. The retry resets all keys that begin with
  // 'duplicates', which covers each of them.
  const error = clusters.error ?? counts.error ?? scan.error;
  return (
    <FittingCard>
      {error && <ReadFailure message={text('duplicates.loading-failed')} error={error} onRetry={reloadFromStart} />}
      {scan.data && (clusterTotal > 0 || isNarrowed) && (
        <>
          <DuplicateSummary
            trackCount={scan.data.totalTracks}
            // The total of a search has the settled ones in it as well.
            clusterCount={(status === 'all' ? undefined : counts.data?.statusCounts[status]) ?? total}
            reclaimableBytes={reclaimableIn(counts.data, status)}
            search={search}
            onSearchChange={(next) => onChoose({ ...choice, search: next })}
          />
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
      <Box sx={{ ...COLUMN, position: 'relative' }}>
        <ClusterList
          // Another list begins at its top.
          key={shownList}
          cards={cards}
          areHidden={status === 'hidden'}
          actions={actions}
          isLoadingMore={clusters.isFetchingNextPage}
          onEndNear={loadMore}
        />
        {(clusters.isPending || clusters.isPlaceholderData) && <Loading isOverList={cards.length > 0} />}
        {loaded && cards.length === 0 && !clusters.isFetching && !clusters.hasNextPage && (
          <Alert severity="info">{text(emptyText(loaded.length > 0, clusterTotal > 0 || isNarrowed))}</Alert>
        )}
      </Box>
      {deletionDialog}
    </FittingCard>
  );
}

/**
 * Undefined until the counts are there, so that the summary leaves the figure out instead of
 * showing 0. With 300 bytes pending and 100 hidden, 'pending' gives 300 and 'all' gives 400.
 */
function reclaimableIn(counts: ClusterFilterMetadata | undefined, status: ListChoice['status']): number | undefined {
  if (!counts) return undefined;
  const { pending = 0, hidden = 0 } = counts.reclaimableBytes;
  return { pending, hidden, all: pending + hidden }[status];
}

/**
 * The first case is clusters that came but made no card. The other two tell a choice that finds
 * nothing from there being no duplicates at all.
 */
function emptyText(hasLoaded: boolean, areThereOthers: boolean): MessageKey {
  if (hasLoaded) return 'duplicates.none-displayed';
  return areThereOthers ? 'duplicates.no-match' : 'duplicates.none';
}

/**
 * Fills the box around the list, which is positioned for this. Without cards the loading text
 * stays in the normal flow, as it would have no height to fill.
 */
const OVER_LIST = { position: 'absolute', inset: 0, justifyContent: 'center', bgcolor: 'background.paper' };

/** Only when the wait is long enough to be noticed. Until then the list before does not move. */
function Loading({ isOverList }: { isOverList: boolean }) {
  const text = useText();
  return (
    <Fade in appear style={{ transitionDelay: '200ms' }}>
      <Stack spacing={1} sx={[{ alignItems: 'center', padding: 4 }, isOverList && OVER_LIST]}>
        <CircularProgress size={48} />
        <Typography>{text('duplicates.loading')}</Typography>
        <Typography variant="caption" color="textSecondary">
          {text('duplicates.loading-hint')}
        </Typography>
      </Stack>
    </Fade>
  );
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
  // A genre that the cards do not have keeps the figure of the main process: with 12 counted there
  // and 7 on the cards it shows 7, and with none on the cards it stays at 12.
  return genres.map((entry) => ({ ...entry, count: shown.get(entry.genre) ?? entry.count }));
}
