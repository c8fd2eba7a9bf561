import type { SerializedTrack } from '../../common/library';
import { queryClient } from '../services/query-client';

interface TracksChange {
  /** Tracks with new values, as they are now. */
  changed?: SerializedTrack[];
  /** Tracks that have left the library. */
  removedIds?: number[];
}

/**
 * Carries what happened to single tracks into every list of tracks in the window, so that none is loaded again for it.
 * Such a list is an answer whose key begins with "tracks".
 */
export async function tracksChanged({ changed = [], removedIds = [] }: TracksChange): Promise<void> {
  const isLoading = queryClient.isFetching({ queryKey: ['tracks'] }) > 0;
  // What is on its way may not know of the change, which would then come undone.
  await queryClient.cancelQueries({ queryKey: ['tracks'] });

  const changes = new Map(changed.map((track) => [track.id, track]));
  for (const { queryKey, state } of queryClient.getQueryCache().findAll({ queryKey: ['tracks'] })) {
    queryClient.setQueryData<SerializedTrack[]>(
      queryKey,
      (tracks) => tracks?.filter(({ id }) => !removedIds.includes(id)).map((track) => changes.get(track.id) ?? track),
      // The list is no newer than before: only single rows of it are.
      { updatedAt: state.dataUpdatedAt },
    );
  }
  if (isLoading) void queryClient.invalidateQueries({ queryKey: ['tracks'] });
}
