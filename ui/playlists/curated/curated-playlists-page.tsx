/*
 * Shows the curated playlists as a grid that grows while scrolling, under a bar of filters. The
 * filters come from the view store and go into the query, and the bar writes back to the store, so
 * a change there leads to a new list. Favorites and viewed playlists are loaded apart from the
 * list and matched to it by id. Without a hosted cloud, a notice takes the place of all this.
 */
import CircularProgress from '@mui/material/CircularProgress';
import Stack from '@mui/material/Stack';
import { styled } from '@mui/material/styles';
import { hasHostedCloud } from '../../config/build-settings';
import { ErrorBoundary } from '../../kit/answers/error-boundary';
import { PageMessage } from '../../kit/answers/page-message';
import { Placeholder } from '../../kit/answers/placeholder';
import { ReadFailure } from '../../kit/answers/read-failure';
import { MainCard } from '../../kit/cards/main-card';
import { useFilterReport } from '../../kit/fields/use-filter-report';
import { PageHeader } from '../../kit/page/page-header';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { ImportsWithoutCloud } from '../imports-without-cloud';
import { CuratedPlaylistFilterBar } from './curated-filter-bar';
import { useCuratedPlaylistsViewStore } from './curated-filters';
import type { CuratedPlaylist } from './curated-playlist';
import { CuratedPlaylistCard } from './curated-playlist-card';
import { InfiniteScrollSentinel } from './infinite-scroll-sentinel';
import {
  useCuratedPlaylists,
  useFavoritePlaylistIds,
  usePlaylistGenres,
  useToggleFavoritePlaylist,
} from './use-curated-playlists';
import { useViewedPlaylists } from './viewed-playlists';

/**
 * Plain numbers that serve as keys for the eight placeholders.
 */
const PLACEHOLDERS = Array.from({ length: 8 }, (_, place) => place);
/**
 * One shared array for lists that have not loaded, so that they stay the same object from render
 * to render, which a fresh [] in each default would not.
 */
const NONE: string[] = [];
const CONTEXT = 'curated_playlists';

export default function CuratedPlaylistsPage() {
  // The list is a component of its own so that its hooks, and with them its requests, do not run
  // at all without a hosted cloud.
  if (hasHostedCloud) {
    return (
      <ErrorBoundary>
        <CuratedPlaylists />
      </ErrorBoundary>
    );
  }
  return (
    <>
      <PageHeader />
      <ImportsWithoutCloud needs="curated.needs-cloud" />
    </>
  );
}

function CuratedPlaylists() {
  const text = useText();
  const { filters, setFilters, resetFilters } = useCuratedPlaylistsViewStore();
  const { data: genres = NONE } = usePlaylistGenres();
  const { data: favoriteIds = NONE } = useFavoritePlaylistIds();
  const query = useCuratedPlaylists(filters);
  const { data: playlists, error, isFetching, isFetchingNextPage, refetch, fetchNextPage } = query;
  const { genres: chosenGenres, bpmRange, showFavoritesOnly } = filters;
  // The genres are given twice, joined into one text such as 'House,Techno' and as the list
  // itself.
  useFilterReport(CONTEXT, 'genre', chosenGenres.join(), chosenGenres);
  useFilterReport(CONTEXT, 'bpm_range', bpmRange && `${bpmRange.min}-${bpmRange.max}`);
  useFilterReport(CONTEXT, 'favorites_only', showFavoritesOnly ? 'true' : undefined);

  // `||` and not `??`, so that an empty explanation also falls back to the text for an unknown
  // failure.
  const explain = (failure: Error) =>
    text('curated.failed', { message: explainFailure(failure, text) || text('curated.failed.unknown') });

  // What shows depends on whether any playlists have loaded. A failure without them takes the
  // grid's place and retries the list; a failure with them stands below the grid and retries the
  // next page. In that second case the sentinel is gone, so reaching the end of the page does not
  // repeat a failing request by itself. It returns as soon as a fetch is running.
  return (
    <>
      <PageHeader titleActions={playlists && isFetching && <CircularProgress size={20} />} />
      <MainCard border={false} backgroundColor="transparent" content={false} sx={{ overflow: 'visible' }}>
        <CuratedPlaylistFilterBar
          filters={filters}
          onChange={setFilters}
          genres={genres}
          hasFavorites={favoriteIds.length > 0}
          onReset={resetFilters}
        />
        <Stack sx={{ containerType: 'inline-size', gap: 2, marginBlock: 2 }}>
          {error && !playlists && <ReadFailure message={explain(error)} onRetry={refetch} />}
          {query.isPending && (
            <Grid aria-busy aria-label={text('curated.loading')}>
              {PLACEHOLDERS.map((place) => (
                <Placeholder key={place} sx={{ height: 'auto', aspectRatio: '0.7' }} />
              ))}
            </Grid>
          )}
          {playlists && <PlaylistGrid playlists={playlists} favoriteIds={favoriteIds} />}
          {error && playlists && !isFetching ? (
            <ReadFailure message={text('curated.more-failed')} error={error} onRetry={fetchNextPage} />
          ) : (
            <InfiniteScrollSentinel
              hasMore={query.hasNextPage}
              isLoading={isFetchingNextPage}
              onLoadMore={() => void fetchNextPage()}
            />
          )}
        </Stack>
      </MainCard>
    </>
  );
}

function PlaylistGrid({ playlists, favoriteIds }: { playlists: CuratedPlaylist[]; favoriteIds: string[] }) {
  const text = useText();
  const { viewed, markViewed } = useViewedPlaylists();
  const { mutate: toggleFavorite } = useToggleFavoritePlaylist();
  // Must stay below the hooks, which React needs in the same order on every render, even when the
  // list turns from empty to filled.
  if (playlists.length === 0)
    return <PageMessage title={text('curated.none')} explanation={text('curated.none.hint')} />;
  return (
    <Grid>
      {playlists.map((playlist) => {
        const { id } = playlist;
        const isFavorite = favoriteIds.includes(id);
        return (
          <CuratedPlaylistCard
            key={id}
            playlist={playlist}
            isFavorite={isFavorite}
            isViewed={viewed.includes(id)}
            onOpen={() => markViewed(id)}
            onToggleFavorite={() => {
              // Both calls get the state from before the click: `isFavorite` is true when the
              // playlist is about to be removed.
              analytics.logPlaylistFavoriteToggle(id, isFavorite);
              toggleFavorite({ playlistId: id, isFavorite });
            }}
          />
        );
      })}
    </Grid>
  );
}

/**
 * The widths are those of the surrounding Stack, which sets `containerType`, and not of the
 * window; outside such a container the grid keeps one column. The steps must stay in rising order
 * because the last match wins: at 800px the first two match and give 4 columns, at 1100px all
 * three match and give 5. `minmax(0, 1fr)` stops long content from widening its column.
 */
const Grid = styled('div')({
  display: 'grid',
  gap: 16,
  gridTemplateColumns: 'repeat(var(--columns), minmax(0, 1fr))',
  '--columns': 1,
  '@container (width > 450px)': { '--columns': 2 },
  '@container (width > 750px)': { '--columns': 4 },
  '@container (width > 1050px)': { '--columns': 5 },
});
