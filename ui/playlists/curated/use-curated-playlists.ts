import { queryOptions, useInfiniteQuery, useMutation, useQuery } from '@tanstack/react-query';
import { useDeferredValue } from 'react';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { FIRST_PLACE, itemsOf, nextPlace } from '../../services/cloud-pages';
import { queryClient } from '../../services/query-client';
import {
  favoriteCuratedPlaylist,
  fetchCuratedPlaylist,
  fetchCuratedPlaylists,
  fetchFavoritePlaylistIds,
  fetchPlaylistGenres,
  unfavoriteCuratedPlaylist,
} from './curated-cloud';
import type { CuratedPlaylistFilters } from './curated-filters';

const MINUTE = 60_000;

/** The playlists that pass the filters, more with each page. Every visit asks anew. */
export function useCuratedPlaylists(filters: CuratedPlaylistFilters) {
  const settled = useDeferredValue(filters);
  return useInfiniteQuery({
    queryKey: ['curated-playlists', settled],
    queryFn: ({ pageParam, signal }) => fetchCuratedPlaylists(settled, pageParam, signal),
    initialPageParam: FIRST_PLACE,
    getNextPageParam: (_last, pages) => nextPlace(pages),
    select: ({ pages }) => itemsOf(pages),
    gcTime: 0,
    refetchOnWindowFocus: false,
  });
}

export const curatedPlaylistQuery = (id: string) =>
  queryOptions({
    queryKey: ['curated-playlist', id],
    queryFn: ({ signal }) => fetchCuratedPlaylist(id, signal),
    gcTime: 0,
    refetchOnWindowFocus: false,
  });

export const usePlaylistGenres = () =>
  useQuery({
    queryKey: ['playlist-genres'],
    queryFn: fetchPlaylistGenres,
    staleTime: 60 * MINUTE,
    gcTime: 120 * MINUTE,
  });

const favoriteIds = queryOptions({
  queryKey: ['favorite-playlist-ids'],
  queryFn: fetchFavoritePlaylistIds,
  staleTime: 2 * MINUTE,
  gcTime: 10 * MINUTE,
});

export const useFavoritePlaylistIds = () => useQuery(favoriteIds);

interface FavoriteToggle {
  playlistId: string;
  /** As it was before the click. */
  isFavorite: boolean;
}

const TOGGLE = ['toggle-favorite-playlist'];

/** Shows the change at once, and takes it back when the cloud refuses. */
export function useToggleFavoritePlaylist() {
  const text = useText();
  return useMutation({
    mutationKey: TOGGLE,
    // One after the other: a second click on a heart must not reach the cloud before the first.
    scope: { id: TOGGLE.join() },
    mutationFn: ({ playlistId, isFavorite }: FavoriteToggle) =>
      isFavorite ? unfavoriteCuratedPlaylist(playlistId) : favoriteCuratedPlaylist(playlistId),
    onMutate: async (toggle) => {
      await queryClient.cancelQueries({ queryKey: favoriteIds.queryKey });
      showFavorite(toggle.playlistId, !toggle.isFavorite);
    },
    onError: (error, { playlistId, isFavorite }) => {
      showFavorite(playlistId, isFavorite);
      showNotice(text('curated.favorite.failed', { message: explainFailure(error, text) }), 'error');
    },
    // The list of before the last click would undo what is shown.
    onSettled: () =>
      queryClient.isMutating({ mutationKey: TOGGLE }) === 1
        ? queryClient.invalidateQueries({ queryKey: favoriteIds.queryKey })
        : undefined,
  });
}

function showFavorite(playlistId: string, isFavorite: boolean): void {
  queryClient.setQueryData(favoriteIds.queryKey, (ids = []) => {
    const others = ids.filter((id) => id !== playlistId);
    return isFavorite ? [...others, playlistId] : others;
  });
}
