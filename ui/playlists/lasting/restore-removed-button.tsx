import Button from '@mui/material/Button';
import { useText } from '../../locales/use-text';
import type { UniversalPlaylist } from '../playlist';
import { usePlaylistStore } from '../store/playlist-store';
import { findTrack } from '../store/track-list';
import { restoreRemoved } from './lasting-changes';

/** The way back for a song that the user took out by mistake. Not there while nothing is missing. */
export function RestoreRemovedButton({ source }: { source: UniversalPlaylist }) {
  const text = useText();
  const count = usePlaylistStore(
    ({ selectedPlaylist, handover }) =>
      handover?.trackIds.filter((id) => !findTrack(selectedPlaylist?.tracks, id)).length ?? 0,
  );
  if (count === 0) return null;
  return (
    <Button size="small" variant="outlined" onClick={() => restoreRemoved(source)}>
      {text('playlist.restore-removed', { count })}
    </Button>
  );
}
