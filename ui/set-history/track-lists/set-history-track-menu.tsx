import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useState } from 'react';
import { Link } from 'react-router';
import type { DjCrateMembership, DjCrateModification } from '../../../common/dj';
import type { NamedTrack, TrackMetaRow } from '../../../common/set-history';
import { CratePickerDialog } from '../../dj/crates/crate-picker-dialog';
import { modifyCrates } from '../../dj/crates/modify-crates';
import { askMain } from '../../kit/ask-main';
import { ConfirmDialog } from '../../kit/confirm-dialog';
import { showNotice } from '../../kit/notice';
import { tracksChanged } from '../../library/tracks-changed';
import { explainFailure } from '../../locales/explain-failure';
import { useText } from '../../locales/use-text';
import { useMediaPlayerStore } from '../../player/media-player-store';
import { trackLinks } from './track-links';

type MenuTrack = NamedTrack & Partial<Pick<TrackMetaRow, 'filePath' | 'isDeleted'>>;

/** What can be done with the track of a row. */
export function SetHistoryTrackMenu({ track }: { track: MenuTrack }) {
  const text = useText();
  const [anchorEl, setAnchorEl] = useState<HTMLElement>();
  const [shown, show] = useState<'menu' | 'question'>();
  /** Those that would keep an entry of the track. */
  const [crates, setCrates] = useState<DjCrateMembership[]>([]);
  const { trackId, title, artist, filePath = '', isDeleted } = track;
  const close = () => show(undefined);

  const askToDelete = async () => {
    close();
    try {
      const found = await askMain('dj:crates:get-for-track', trackId);
      // Nothing is ever changed in djay Pro.
      if (found.some(({ djAppSlug }) => djAppSlug !== 'djay')) setCrates(found);
      else show('question');
    } catch (error) {
      showNotice(`${text('crates.failed')} ${explainFailure((error as Error).message, text)}`, 'error');
    }
  };
  const removeFromCrates = async (modifications: DjCrateModification[]) => {
    await modifyCrates(trackId, modifications, text);
    try {
      await moveToDeleted(trackId);
    } catch (error) {
      console.error('[TrackTable] soft delete failed:', error);
      throw new Error(text(modifications.length > 0 ? 'crate-picker.file-stays' : 'delete-file.failed'));
    }
    setCrates([]);
  };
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
            <MenuItem disabled={isDeleted} onClick={() => void askToDelete()} sx={{ color: 'error.dark' }}>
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
          <CratePickerDialog
            open={crates.length > 0}
            onClose={() => setCrates([])}
            onConfirm={removeFromCrates}
            deletedTrack={{ id: trackId, title: title ?? undefined, artist: artist ?? undefined, filePath }}
            crates={crates}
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
  await tracksChanged({ removedIds: [trackId] });
}
