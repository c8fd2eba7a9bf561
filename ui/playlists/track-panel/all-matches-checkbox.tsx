/*
 * Shows whether all, some or none of a song's matches are selected, and switches them together
 * through the playlist store. The box keeps no state of its own; it follows the song's match data.
 */
import Checkbox from '@mui/material/Checkbox';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { usePlaylistStore } from '../store/playlist-store';
import { usePlaylistTrack } from '../store/use-playlist';

/** Takes all files that are listed for a song, or none of them. */
export function AllMatchesCheckbox({ trackId }: { trackId: string }) {
  const text = useText();
  // A song without match data counts as having no matches, which disables the box.
  const { matches = [], areAllSelected = false } = usePlaylistTrack(trackId)?.matchData ?? {};
  const isChecked = areAllSelected && matches.length > 0;
  const toggle = () => {
    if (isChecked) analytics.logTrackMatchDeselectAll();
    else analytics.logTrackMatchSelectAll();
    // From a partial selection this selects the rest; only a full one is cleared.
    usePlaylistStore.getState().toggleAllTrackMatches(trackId, !isChecked);
  };
  return (
    <Checkbox
      size="small"
      checked={isChecked}
      indeterminate={!isChecked && matches.some(({ isSelected }) => isSelected)}
      disabled={matches.length === 0}
      onChange={toggle}
      slotProps={{ input: { 'aria-label': text('matches.select-all') } }}
    />
  );
}
