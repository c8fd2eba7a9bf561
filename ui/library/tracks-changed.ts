import type { SerializedTrack, TrackTags } from '../../common/library';
import { createNews } from '../kit/subscriptions';
import { queryClient } from '../services/query-client';

interface TracksChange {
  /** Tracks with new values, as they are now. */
  changed?: SerializedTrack[];
  /** Tags that tracks have got, by track id. All their others are as before. */
  newTags?: ReadonlyMap<number, TrackTags>;
  /** Tracks that have left the library. */
  removedIds?: number[];
}

const removal = createNews<[trackIds: readonly number[]]>();

/** Hears of tracks that have left the library one by one. */
export const onTracksRemoved = removal.follow;

/** The track as it is now: the very same one when nothing has changed. */
type TrackUpdate = (track: SerializedTrack) => SerializedTrack;
const change = createNews<[update: TrackUpdate]>();

/** For tracks that are kept elsewhere than in answers: hears how to bring them up to date. */
export const onTracksChanged = change.follow;

/**
 * Carries what happened to single tracks into every list of tracks in the window, so that none is loaded again for it.
 * Such a list is an answer whose key begins with "tracks".
 */
export async function tracksChanged({ changed = [], newTags, removedIds = [] }: TracksChange): Promise<void> {
  if (removedIds.length > 0) removal.tell(removedIds);
  const metadataUpdatedAt = new Date().toISOString();
  const changes = new Map(changed.map((track) => [track.id, track]));
  const changeOne: TrackUpdate = (track) => {
    const tags = newTags?.get(track.id);
    if (!tags) return changes.get(track.id) ?? track;
    return { ...track, metadataUpdatedAt, tags: { ...track.tags, ...tags } };
  };
  change.tell(changeOne);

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
