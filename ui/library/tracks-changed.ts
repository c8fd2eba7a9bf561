import type { SerializedTrack, TrackTags } from '../../common/library';
import { queryClient } from '../services/query-client';

interface TracksChange {
  /** Tracks with new values, as they are now. */
  changed?: SerializedTrack[];
  /** Tags that tracks have got, by track id. All their others are as before. */
  newTags?: ReadonlyMap<number, TrackTags>;
  /** Tracks that have left the library. */
  removedIds?: number[];
}

const removalListeners = new Set<(trackIds: readonly number[]) => void>();

/** Hears of tracks that have left the library one by one. Returns the way to stop. */
export function onTracksRemoved(listener: (trackIds: readonly number[]) => void): () => void {
  removalListeners.add(listener);
  return () => void removalListeners.delete(listener);
}

/** The track as it is now: the very same one when nothing has changed. */
type TrackUpdate = (track: SerializedTrack) => SerializedTrack;
const changeListeners = new Set<(update: TrackUpdate) => void>();

/** For tracks that are kept elsewhere than in answers: hears how to bring them up to date. Returns the way to stop. */
export function onTracksChanged(listener: (update: TrackUpdate) => void): () => void {
  changeListeners.add(listener);
  return () => void changeListeners.delete(listener);
}

/**
 * Carries what happened to single tracks into every list of tracks in the window, so that none is loaded again for it.
 * Such a list is an answer whose key begins with "tracks".
 */
export async function tracksChanged({ changed = [], newTags, removedIds = [] }: TracksChange): Promise<void> {
  if (removedIds.length > 0) for (const listener of removalListeners) listener(removedIds);
  const metadataUpdatedAt = new Date().toISOString();
  const changes = new Map(changed.map((track) => [track.id, track]));
  const changeOne: TrackUpdate = (track) => {
    const tags = newTags?.get(track.id);
    if (!tags) return changes.get(track.id) ?? track;
    return { ...track, metadataUpdatedAt, tags: { ...track.tags, ...tags } };
  };
  for (const listener of changeListeners) listener(changeOne);

  const isLoading = queryClient.isFetching({ queryKey: ['tracks'] }) > 0;
  // What is on its way may not know of the change, which would then come undone.
  await queryClient.cancelQueries({ queryKey: ['tracks'] });
  for (const query of queryClient.getQueryCache().findAll({ queryKey: ['tracks'] })) {
    const tracks = query.state.data as SerializedTrack[] | undefined;
    // Nothing but single rows is newer than before. A list that is out of date stays so, which `setQueryData` would forget.
    if (tracks) query.setState({ data: tracks.filter(({ id }) => !removedIds.includes(id)).map(changeOne) });
  }
  if (isLoading) void queryClient.invalidateQueries({ queryKey: ['tracks'] });
}
