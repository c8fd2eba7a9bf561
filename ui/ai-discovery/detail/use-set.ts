/*
 * Gives one set in one shape, whether the conversation store still holds it or it has to be
 * fetched. The store wins when its active id equals the requested one, and the query is then
 * switched off. Name, brief and tracks follow that same choice and together make up the playlist
 * in source.
 */
import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { useText } from '../../locales/use-text';
import { lastingChangesOf } from '../../playlists/lasting/lasting-changes';
import { usePlaylistStore } from '../../playlists/store/playlist-store';
import { useAIAgentsStore } from '../ai-agents-store';
import { briefDisplayName } from '../brief-words';
import type { AIGeneratedTrack } from '../discovery-records';
import { storedSet } from '../stored-sets';
import { toPlaylist } from './to-playlist';

/**
 * One shared array, since a new [] at each render would count as changed tracks and run the memo
 * again.
 */
const NO_TRACKS: AIGeneratedTrack[] = [];

/** A set as the service gave it. The one that the last conversation led to is here already. */
export function useSet(id: string) {
  const text = useText();
  const isActive = useAIAgentsStore(({ activePlaylistId }) => activePlaylistId === id);
  const active = useAIAgentsStore();
  const { data, isPending, error, refetch } = useQuery({ ...storedSet(id), enabled: !isActive });

  const name = isActive ? active.activePlaylistName : data?.name;
  const brief = isActive ? active.brief : data?.parsed_query;
  const tracks = (isActive ? active.tracks : data?.tracks) ?? NO_TRACKS;
  const title = briefDisplayName(name, brief, text('ai.title'));
  const source = useMemo(() => {
    // Read without subscribing, so a later change in this store alone does not build source anew.
    const { selectedPlaylist, handover } = usePlaylistStore.getState();
    const { order = [], removedIds = [] } = lastingChangesOf(id) ?? {};
    // The handover counts while this set is the selected playlist. Otherwise an order of [b, a]
    // and removed [c] give [b, a, c].
    const earlierIds = selectedPlaylist?.id === id ? handover?.trackIds : [...order, ...removedIds];
    return tracks.length > 0 ? toPlaylist(id, title, tracks, earlierIds) : undefined;
  }, [id, title, tracks]);
  return {
    brief,
    source,
    isReading: !isActive && isPending,
    /** Only where there is nothing to show. */
    error: isActive || data ? null : error,
    refetch,
  };
}
