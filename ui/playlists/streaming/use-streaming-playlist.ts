import { useInfiniteQuery } from '@tanstack/react-query';
import { useEffect, useEffectEvent, useMemo } from 'react';
import { analytics } from '../../services/analytics';
import type { PlaylistAddress } from '../detail/playlist-address';
import { findSource } from '../sources';
import { toPlaylist } from '../store/from-response';
import { usePlaylistStore } from '../store/playlist-store';
import { joinPages, streamingResource } from './streaming-resources';

/** The services' own servers stand behind each page. */
const PAUSE_BETWEEN_PAGES_MS = 400;

/**
 * Opens a playlist of a streaming service with its first songs, and brings the others while it is shown. After a page that
 * did not come it waits for the user.
 */
export function useStreamingPlaylist(address: PlaylistAddress) {
  const { playlistId } = address;
  const query = useInfiniteQuery(streamingResource(address));
  const { data, hasNextPage, isFetching, error, fetchNextPage } = query;
  const resource = useMemo(() => data && joinPages(data.pages, playlistId), [data, playlistId]);

  useEffect(() => {
    if (!hasNextPage || isFetching || error) return;
    const timer = setTimeout(() => void fetchNextPage(), PAUSE_BETWEEN_PAGES_MS);
    return () => clearTimeout(timer);
  }, [hasNextPage, isFetching, error, fetchNextPage]);

  useEffect(() => {
    if (!resource) return;
    const { createPlaylist, createPlaylistFromResponse } = usePlaylistStore.getState();
    // Only the whole list tells which songs it no longer has.
    if (hasNextPage) createPlaylistFromResponse(resource);
    else createPlaylist(toPlaylist(resource));
  }, [resource, hasNextPage]);

  const received = resource?.tracks.length ?? 0;
  const announced = Math.max(resource?.data.total_tracks ?? resource?.pagination?.total ?? 0, received);
  const reportOpening = useEffectEvent(() => {
    const source = findSource(address.sourceType)?.shortName ?? address.sourceType;
    analytics.logPlaylistImport(source, announced);
    analytics.logPlaylistView(playlistId, announced, source);
  });
  const isOpened = resource !== undefined;
  useEffect(() => {
    if (isOpened) reportOpening();
  }, [isOpened]);

  const playlist = usePlaylistStore(({ getOrFindPlaylist }) => getOrFindPlaylist(playlistId));
  const handedOver = usePlaylistStore(({ handover }) => handover?.trackIds.length ?? 0);
  const removed = handedOver - (playlist?.tracks.length ?? 0);
  const failure = isFetching ? null : error;
  return {
    playlist,
    received,
    announced,
    /** Until the whole list is here. Services miscount, so their total says nothing of it then. */
    loading: hasNextPage && !failure ? { total: announced - removed, isAutoLoading: true } : undefined,
    failure,
    goOn: () => void fetchNextPage(),
  };
}
