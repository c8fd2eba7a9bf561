/*
 * Builds the columns for a table of library files matched to one song: a tick box, a preview, the
 * shared file columns, bitrate, file name and a menu button. It holds no state. Each cell draws
 * from the match it is given, and ticks and menu clicks go back to the caller through the
 * callbacks in the options.
 */
import Checkbox from '@mui/material/Checkbox';
import { CellButton } from '../../kit/table/cell-button';
import { CellIcon } from '../../kit/table/cell-icon';
import { CONTROL_COLUMN, type TableColumn } from '../../kit/table/columns';
import { compareNumeric } from '../../kit/table/sorting';
import { playLibraryTrack } from '../../library/tracks/player-track';
import type { Text } from '../../locales/use-text';
import { TrackPreviewCell } from '../../player/track-preview-cell';
import type { TrackMatch } from '../playlist';
import { AllMatchesCheckbox } from './all-matches-checkbox';
import { fileColumns, fileNameColumn } from './file-columns';

interface MatchColumns {
  text: Text;
  playlistTrackId: string;
  /**
   * The tick box shows the match's own selected flag, so a tick becomes visible only after the
   * caller has changed that flag and handed in new data.
   */
  onToggle: (match: TrackMatch) => void;
  onMenu: (match: TrackMatch, button: HTMLElement) => void;
  /** Lists what the user searches for, not the song's own files: none of them is ticked unseen. */
  isSearch: boolean;
}

export function matchColumns(options: MatchColumns): TableColumn<TrackMatch>[] {
  const { text, playlistTrackId, onToggle, onMenu, isSearch } = options;
  return [
    {
      ...CONTROL_COLUMN,
      id: 'selection',
      header: isSearch ? '' : () => <AllMatchesCheckbox trackId={playlistTrackId} />,
      size: 44,
      pinned: 'left',
      // The negative tab index takes the box out of the Tab order, so a long list does not add a
      // stop per row.
      cell: (match) => (
        <Checkbox
          size="small"
          checked={match.isSelected}
          onChange={() => onToggle(match)}
          slotProps={{ input: { 'aria-label': text('matches.select'), tabIndex: -1 } }}
        />
      ),
    },
    {
      ...CONTROL_COLUMN,
      id: 'preview',
      size: 44,
      pinned: 'left',
      // A file on an absent drive gets a warning sign in place of the player.
      cell: (match) =>
        match.isVolumeOffline ? (
          <span role="img" className="cell-warning" title={text('matches.offline')}>
            <CellIcon name="warning" />
          </span>
        ) : (
          <TrackPreviewCell track={match} onPlay={playLibraryTrack} />
        ),
    },
    ...fileColumns<TrackMatch>(text),
    {
      id: 'bitrate',
      header: text('matches.bitrate'),
      size: 70,
      align: 'end',
      sort: compareNumeric,
      // A file without tags gives undefined here, not 0.
      value: ({ tags }) => tags?.bitrate,
    },
    fileNameColumn(text),
    {
      ...CONTROL_COLUMN,
      id: 'actions',
      size: 52,
      pinned: 'right',
      // The button element goes along with the match, read while the click is still being handled,
      // because React clears the current target afterwards.
      cell: (match) => (
        <CellButton title={text('track-actions')} onClick={({ currentTarget }) => onMenu(match, currentTarget)}>
          <CellIcon name="menu" />
        </CellButton>
      ),
    },
  ];
}
