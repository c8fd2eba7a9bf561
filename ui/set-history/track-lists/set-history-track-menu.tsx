import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useState } from 'react';
import { Link } from 'react-router';
import type { NamedTrack, TrackMetaRow } from '../../../common/set-history';
import { askMain } from '../../kit/ask-main';
import { ConfirmDialog } from '../../kit/confirm-dialog';
import { showNotice } from '../../kit/notice';
import { useText } from '../../locales/use-text';
import { useMediaPlayerStore } from '../../player/media-player-store';
import { trackLinks } from './track-links';

type MenuTrack = NamedTrack & Partial<Pick<TrackMetaRow, 'filePath' | 'isDeleted'>>;

/** What can be done with the track of a row. */
export function SetHistoryTrackMenu({ track }: { track: MenuTrack }) {
  const text = useText();
  const [anchorEl, setAnchorEl] = useState<HTMLElement>();
  const [shown, show] = useState<'menu' | 'question'>();
  const { trackId, title, filePath, isDeleted } = track;
  const close = () => show(undefined);

  const remove = async () => {
    close();
    try {
      await moveToDeleted(trackId);
    } catch (error) {
      console.error('[TrackTable] soft delete failed:', error);
      showNotice(text('delete-file.failed'), 'error');
    }
  };

  return (
    <>
      <button
        type="button"
        className="cell-button"
        tabIndex={-1}
        aria-haspopup="menu"
        aria-label={text('track-actions')}
        onClick={({ currentTarget }) => {
          setAnchorEl(currentTarget);
          show('menu');
        }}
      >
        <MoreVertRounded className="cell-icon" />
      </button>
      {anchorEl && (
        <>
          <Menu open={shown === 'menu'} anchorEl={anchorEl} onClose={close}>
            {trackLinks(track).map(({ label, address }) => (
              <MenuItem key={address} component={Link} to={address}>
                {text(label)}
              </MenuItem>
            ))}
            <MenuItem disabled={isDeleted} onClick={() => show('question')} sx={{ color: 'error.dark' }}>
              {text('track-menu.delete')}
            </MenuItem>
          </Menu>
          <ConfirmDialog
            open={shown === 'question'}
            title={text('track-menu.delete.title', {
              name: title || filePath || text('track-menu.track', { trackId }),
            })}
            content={text('track-menu.delete.explanation')}
            onClose={close}
            onConfirm={() => void remove()}
          />
        </>
      )}
    </>
  );
}

async function moveToDeleted(trackId: number): Promise<void> {
  const { currentTrack, cleanup } = useMediaPlayerStore.getState();
  // Some systems do not let go of a file that is being played.
  if (currentTrack?.dbTrackId === trackId) cleanup();
  const answer = await askMain('track:soft-delete', { trackId, deletionSource: 'my_music' });
  if (!answer.success) throw new Error(answer.error);
}
