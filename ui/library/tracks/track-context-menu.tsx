/*
 * Offers the actions for one track and passes their results to the owner through callbacks.
 * Opening the folder and deleting close the menu first, while a rescan and a search keep it open
 * to show that they are running. An action that is impossible now stays in the menu with its
 * reason, worked out from the track's flags and the name of its drive. The deletion dialog is
 * rendered beside the menu, not in it, so it can be seen after the menu has closed.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import FolderOpenRounded from '@mui/icons-material/FolderOpenRounded';
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import CircularProgress from '@mui/material/CircularProgress';
import Menu from '@mui/material/Menu';
import { useQuery } from '@tanstack/react-query';
import { type MouseEvent, useEffect } from 'react';
import type { SerializedTrack } from '../../../common/library';
import { askMain } from '../../kit/ask-main';
import { IS_MAC } from '../../kit/command-key';
import { showNotice } from '../../kit/notice';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { getDriveNameForTrack } from './drive-name';
import { FindSuggestionsAction } from './find-suggestions-action';
import { TrackAction } from './track-action';
import { useTrackActions } from './use-track-actions';
import { factsOfTrack, useTrackDeletion } from './use-track-deletion';

interface TrackContextMenuProps {
  anchorEl: HTMLElement | null;
  open: boolean;
  /**
   * May come later than `open`, for instance while it is being fetched; the menu appears once both
   * are there.
   */
  track: SerializedTrack | undefined;
  onClose: () => void;
  /** Without it the menu cannot read the tags again. */
  onRescannedTrack?: (track: SerializedTrack) => void;
  /**
   * Told when reading the tags throws. The menu shows no notice of its own for that, so the owner
   * has to.
   */
  onRescanError?: () => void;
  /** The track is deleted, and gone from the lists of the library. */
  onDelete?: (trackId: number) => void;
}

/** What can be done with one track, wherever it is shown. */
export function TrackContextMenu(props: TrackContextMenuProps) {
  const { anchorEl, open, track, onClose, onRescannedTrack, onRescanError, onDelete } = props;
  const text = useText();
  const { data: volumes } = useVolumes();
  const { isRescanning, handleOpenExplorer, handleRescanTrack } = useTrackActions(track);
  const { deleteTracks, deletionDialog } = useTrackDeletion();
  // Until the volumes are loaded, the name is taken from the path: `/Volumes/Gig SSD/a.mp3` gives
  // "Gig SSD". Where that yields nothing, the general text steps in.
  const drive = (track && getDriveNameForTrack(track, volumes)) ?? text('unknown-drive');
  // A flag that is absent counts as false: an action is refused only if the track says that its
  // drive or file is away.
  const isOffline = track?.isVolumeOffline ?? false;
  const isMissing = track?.isMissing ?? false;

  // An effect on `open` logs once for each opening, not for each render.
  useEffect(() => {
    if (open) analytics.logContextMenuOpen('my_music');
  }, [open]);

  const openExplorer = async () => {
    analytics.logContextMenuOpenExplorer('my_music');
    onClose();
    if (!(await handleOpenExplorer())) showNotice(text('open-file-explorer.failed'), 'error');
  };
  const rescan = async () => {
    analytics.logContextMenuRescanTags('my_music');
    try {
      // The menu is closed only after this, so the spinner stays visible. An empty result is
      // passed over without a word to the owner.
      const read = await handleRescanTrack();
      if (read) onRescannedTrack?.(read);
    } catch (error) {
      console.error('Failed to rescan track:', error);
      onRescanError?.();
    }
    onClose();
  };
  const remove = async () => {
    analytics.logContextMenuDeleteFile('my_music');
    onClose();
    // The handler holds on to the track it was made with, so it does not matter if the owner
    // clears its own on closing. `onDelete` is called only if the deletion reports success.
    if (track && (await deleteTracks([factsOfTrack(track)]))) onDelete?.(track.id);
  };

  return (
    <>
      <Menu
        anchorEl={anchorEl}
        open={open && track !== undefined}
        onClose={onClose}
        onContextMenu={(event) => {
          // Keeps the system's own menu away, on the list as well as beside it.
          event.preventDefault();
          // A right click on the menu's own list does nothing more; one beside it closes the menu
          // and goes to what lies beneath.
          if ((event.target as Element).closest('[role=menu]')) return;
          onClose();
          passOn(event);
        }}
        slotProps={{ list: { dense: true } }}
      >
        <TrackAction
          icon={<FolderOpenRounded fontSize="small" />}
          label={text(IS_MAC ? 'open-finder' : 'open-file-explorer')}
          refusal={
            isMissing ? text('file-is-missing') : isOffline ? text('open-file-explorer.offline', { drive }) : undefined
          }
          onClick={openExplorer}
        />
        {onRescannedTrack && (
          <TrackAction
            icon={isRescanning ? <CircularProgress size={16} /> : <RefreshRounded fontSize="small" />}
            label={text('rescan-tags')}
            aria-label={text(isRescanning ? 'rescan-tags.running' : 'rescan-tags.label')}
            refusal={isOffline ? text('rescan-tags.offline', { drive }) : undefined}
            disabled={isRescanning}
            onClick={rescan}
          />
        )}
        {track && isSearchable(track) && <FindSuggestionsAction track={track} onDone={onClose} />}
        <TrackAction
          icon={<DeleteOutlineRounded fontSize="small" />}
          label={text('delete-file')}
          refusal={isMissing ? text('delete-file.missing') : undefined}
          onClick={remove}
          sx={{ '&, & .MuiListItemIcon-root': { color: 'error.dark' } }}
        />
      </Menu>
      {deletionDialog}
    </>
  );
}

/** Nobody can look up a song without a title or an artist. */
const isSearchable = ({ tags }: SerializedTrack) =>
  Boolean(tags?.title?.trim() && tags.artist?.some((artist) => artist.trim()));

/** With the menu open, a click with the right button on another track is for that track. */
function passOn({ currentTarget, clientX, clientY }: MouseEvent): void {
  // The elements come from front to back. The menu and its backdrop are still in the page at this
  // point, so they are skipped, and the first one outside them is what the user sees under the
  // pointer.
  const below = document.elementsFromPoint(clientX, clientY).find((element) => !currentTarget.contains(element));
  // The event has to bubble, as the handler may sit on a parent such as the row. `window.` is
  // needed because `MouseEvent` alone is React's type here.
  below?.dispatchEvent(new window.MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY }));
}

/** The drives that the library knows, also those that are away. */
function useVolumes() {
  // All menus share this answer through its key, and `libraryAnswers` lists the change of a
  // volume's status as what makes it stale.
  return useQuery({ queryKey: ['volumes'], queryFn: () => askMain('volume:getAll') });
}
