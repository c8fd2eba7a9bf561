/*
 * Gives a track row a button with a menu of links to other screens and an item that deletes the
 * track. Deleting closes the menu first and then hands over to the shared deletion hook. The
 * hook's dialog is rendered beside the menu and not inside it, so it does not depend on the menu
 * being open.
 */
import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useState } from 'react';
import { Link } from 'react-router';
import type { NamedTrack, TrackMetaRow } from '../../../common/played-tracks';
import { CellButton } from '../../kit/table/cell-button';
import { useTrackDeletion } from '../../library/tracks/use-track-deletion';
import { useText } from '../../locales/use-text';
import { trackLinks } from './track-links';

/**
 * The path and the deleted mark are optional because a row has its menu before its details are
 * fetched.
 */
type MenuTrack = NamedTrack & Partial<Pick<TrackMetaRow, 'filePath' | 'isDeleted'>>;

/** What can be done with the track of a row. */
export function SetHistoryTrackMenu({ track }: { track: MenuTrack }) {
  const text = useText();
  // The anchor is kept after closing, so the menu stays mounted while isOpen alone turns false.
  const [anchorEl, setAnchorEl] = useState<HTMLElement>();
  const [isOpen, setOpen] = useState(false);
  const { deleteTracks, deletionDialog } = useTrackDeletion();
  const { trackId: id, title, artist, filePath = '', isDeleted } = track;
  const close = () => setOpen(false);

  const remove = async () => {
    close();
    // The question names a track by its title, failing that by its path, and by its id when it has
    // neither.
    const name = title || filePath || text('track-menu.track', { trackId: id });
    const question = {
      title: text('track-menu.delete.title', { name }),
      content: text('track-menu.delete.explanation'),
    };
    await deleteTracks([{ id, title: title ?? undefined, artist: artist ?? undefined, filePath }], { question });
  };

  return (
    <>
      <CellButton
        title={text('track-actions')}
        aria-haspopup="menu"
        onClick={({ currentTarget }) => {
          setAnchorEl(currentTarget);
          setOpen(true);
        }}
      >
        <MoreVertRounded className="cell-icon" />
      </CellButton>
      {anchorEl && (
        <Menu open={isOpen} anchorEl={anchorEl} onClose={close}>
          {trackLinks(track).map(({ label, address }) => (
            <MenuItem key={address} component={Link} to={address}>
              {text(label)}
            </MenuItem>
          ))}
          <MenuItem disabled={isDeleted} onClick={() => void remove()} sx={{ color: 'error.dark' }}>
            {text('track-menu.delete')}
          </MenuItem>
        </Menu>
      )}
      {deletionDialog}
    </>
  );
}
