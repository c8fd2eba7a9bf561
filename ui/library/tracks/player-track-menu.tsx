import { type Query, useQuery } from '@tanstack/react-query';
import type { SerializedTrack } from '../../../common/library';
import { askMain } from '../../kit/ask-main';
import { type PlayerTrackMenuProps, useMediaPlayerStore } from '../../player/media-player-store';
import { queryClient } from '../../services/query-client';
import { tracksChanged } from '../tracks-changed';
import { TrackContextMenu } from './track-context-menu';

/** The menu of the track that is in the player. */
export function PlayerTrackMenu({ trackId, anchorEl, onClose }: PlayerTrackMenuProps) {
  const { data: track } = useQuery({
    queryKey: ['player-track-actions', trackId],
    queryFn: () => findShownTrack(trackId) ?? askMain('track:getById', trackId),
    enabled: anchorEl !== null,
  });
  return (
    <TrackContextMenu
      anchorEl={anchorEl}
      open={anchorEl !== null}
      track={track ?? undefined}
      onClose={onClose}
      onRescannedTrack={(read) => void tracksChanged({ changed: [read] })}
      onDelete={() => useMediaPlayerStore.getState().hide()}
    />
  );
}

/** The row that a list shows also knows the track's cue points and whether its drive is there. */
function findShownTrack(trackId: number): SerializedTrack | undefined {
  const isList = ({ queryKey }: Query) => queryKey[1] !== 'player';
  const lists = queryClient.getQueriesData<SerializedTrack[]>({
    queryKey: ['tracks'],
    type: 'active',
    predicate: isList,
  });
  return lists.flatMap(([, tracks]) => tracks?.find(({ id }) => id === trackId) ?? [])[0];
}
