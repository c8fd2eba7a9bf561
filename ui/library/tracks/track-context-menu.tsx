import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import FolderOpenRounded from '@mui/icons-material/FolderOpenRounded';
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import CircularProgress from '@mui/material/CircularProgress';
import Menu from '@mui/material/Menu';
import Typography from '@mui/material/Typography';
import { type MouseEvent, useEffect, useState } from 'react';
import type { DjCrateMembership, DjCrateModification } from '../../../common/dj';
import type { SerializedTrack } from '../../../common/library';
import { CratePickerDialog } from '../../dj/crates/crate-picker-dialog';
import { modifyCrates } from '../../dj/crates/modify-crates';
import { ConfirmDialog } from '../../kit/confirm-dialog';
import { showNotice } from '../../kit/notice';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { analytics } from '../../services/analytics';
import { getDriveNameForTrack } from './drive-name';
import { FindSuggestionsAction } from './find-suggestions-action';
import { TrackAction } from './track-action';
import { useTrackActions } from './use-track-actions';
import { useVolumes } from './use-volumes';

interface TrackContextMenuProps {
  anchorEl: HTMLElement | null;
  open: boolean;
  track: SerializedTrack | undefined;
  onClose: () => void;
  /** Without it the menu cannot read the tags again. */
  onRescannedTrack?: (track: SerializedTrack) => void;
  onRescanError?: () => void;
  /** Without it the menu cannot delete. */
  onDelete?: (trackId: number) => void;
}

/** What can be done with one track, wherever it is shown. */
export function TrackContextMenu(props: TrackContextMenuProps) {
  const { anchorEl, open, track, onClose, onRescannedTrack, onRescanError, onDelete } = props;
  const text = useText();
  const { data: volumes } = useVolumes();
  const { isRescanning, handleOpenExplorer, handleRescanTrack, findCrates, handleDelete } = useTrackActions(track);
  const [isAskingToDelete, setAskingToDelete] = useState(false);
  const [crates, setCrates] = useState<DjCrateMembership[]>([]);
  const drive = (track && getDriveNameForTrack(track, volumes)) ?? text('unknown-drive');
  const isOffline = track?.isVolumeOffline ?? false;
  const isMissing = track?.isMissing ?? false;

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
      const read = await handleRescanTrack();
      if (read) onRescannedTrack?.(read);
    } catch (error) {
      console.error('Failed to rescan track:', error);
      onRescanError?.();
    }
    onClose();
  };
  const askToDelete = async () => {
    analytics.logContextMenuDeleteFile('my_music');
    onClose();
    try {
      const found = await findCrates();
      setCrates(found);
      setAskingToDelete(found.length === 0);
    } catch (error) {
      showNotice(`${text('crates.failed')} ${explainFailure((error as Error).message, text)}`, 'error');
    }
  };
  const remove = async () => {
    setAskingToDelete(false);
    if (track && (await handleDelete())) onDelete?.(track.id);
    else showNotice(text('delete-file.failed'), 'error');
  };
  const removeFromCrates = async (modifications: DjCrateModification[]) => {
    if (!track) return;
    await modifyCrates(track.id, modifications, text);
    if (!(await handleDelete()))
      throw new Error(text(modifications.length > 0 ? 'crate-picker.file-stays' : 'delete-file.failed'));
    setCrates([]);
    onDelete?.(track.id);
  };

  return (
    <>
      <Menu
        anchorEl={anchorEl}
        open={open && track !== undefined}
        onClose={onClose}
        onContextMenu={(event) => {
          event.preventDefault();
          if ((event.target as Element).closest('[role=menu]')) return;
          onClose();
          passOn(event);
        }}
        slotProps={{ list: { dense: true } }}
      >
        <TrackAction
          icon={<FolderOpenRounded fontSize="small" />}
          label={text('open-file-explorer')}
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
        {onDelete && (
          <TrackAction
            icon={<DeleteOutlineRounded fontSize="small" />}
            label={text('delete-file')}
            refusal={isMissing ? text('delete-file.missing') : undefined}
            onClick={askToDelete}
            sx={{ '&, & .MuiListItemIcon-root': { color: 'error.dark' } }}
          />
        )}
      </Menu>
      <ConfirmDialog
        open={isAskingToDelete}
        title={text('delete-file.title')}
        content={
          <>
            {text('delete-file.moves')}
            <Typography color="primary" sx={{ fontWeight: 'bold', overflowWrap: 'anywhere', marginBlock: 1 }}>
              {track?.filePath}
            </Typography>
            {text('delete-file.restore')}
          </>
        }
        onClose={() => setAskingToDelete(false)}
        onConfirm={() => void remove()}
      />
      {track && (
        <CratePickerDialog
          open={crates.length > 0}
          onClose={() => setCrates([])}
          onConfirm={removeFromCrates}
          deletedTrack={{
            ...track.tags,
            id: track.id,
            filePath: track.filePath,
            artist: track.tags?.artist?.join(', '),
          }}
          crates={crates}
        />
      )}
    </>
  );
}

/** Nobody can look up a song without a title or an artist. */
const isSearchable = ({ tags }: SerializedTrack) =>
  Boolean(tags?.title?.trim() && tags.artist?.some((artist) => artist.trim()));

/** With the menu open, a click with the right button on another track is for that track. */
function passOn({ currentTarget, clientX, clientY }: MouseEvent): void {
  const below = document.elementsFromPoint(clientX, clientY).find((element) => !currentTarget.contains(element));
  below?.dispatchEvent(new window.MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY }));
}
