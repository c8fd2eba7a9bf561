import { useQuery } from '@tanstack/react-query';
import { askMain } from '../../kit/ask-main';
import { type PlayerTrackMenuProps, useMediaPlayerStore } from '../../player/media-player-store';
import { tracksChanged } from '../tracks-changed';
import { TrackContextMenu } from './track-context-menu';

/** The menu of the track that is in the player. */
export function PlayerTrackMenu({ trackId, anchorEl, onClose }: PlayerTrackMenuProps) {
  const { data: track } = useQuery({
    queryKey: ['player-track-actions', trackId],
    queryFn: () => askMain('track:getById', trackId),
    enabled: anchorEl !== null,
  });
  return (
    <TrackContextMenu
      anchorEl={anchorEl}
      open={anchorEl !== null}
      track={track ?? undefined}
      onClose={onClose}
      onRescannedTrack={(read) => void tracksChanged({ changed: [read] })}
      onDelete={(id) => {
        useMediaPlayerStore.getState().hide();
        void tracksChanged({ removedIds: [id] });
      }}
    />
  );
}
