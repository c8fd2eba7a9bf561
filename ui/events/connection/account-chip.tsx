/*
 * Shows a chip for the connected account, with a menu that opens the events page of the service or
 * ends the connection. The clicked chip is kept as the menu's anchor, and that one state also says
 * whether the menu is open.
 */
import Chip from '@mui/material/Chip';
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useState } from 'react';
import { BrivoraIcon } from '../../kit/icons/brand-icons';
import { openExternalUrl } from '../../kit/open-external-url';
import { useText } from '../../locales/use-text';
import { brivoraPage } from '../brivora-site';

/** Tells that the user's account is connected, and lets them end that. */
export function BrivoraAccountChip({ onDisconnect }: { onDisconnect: () => void }) {
  const text = useText();
  const [anchorEl, setAnchorEl] = useState<HTMLElement | null>(null);
  // Undefined in a build without the address of the service; the menu then holds the sign-out item
  // alone.
  const address = brivoraPage();
  // Wraps an action so that the menu closes before it runs, whatever comes of the action.
  const andClose = (action: () => void) => () => {
    setAnchorEl(null);
    action();
  };
  return (
    <>
      <Chip
        icon={<BrivoraIcon />}
        label={text('events.connected')}
        variant="outlined"
        aria-haspopup="menu"
        aria-expanded={anchorEl !== null}
        onClick={({ currentTarget }) => setAnchorEl(currentTarget)}
      />
      <Menu
        anchorEl={anchorEl}
        open={anchorEl !== null}
        onClose={() => setAnchorEl(null)}
        anchorOrigin={{ vertical: 'bottom', horizontal: 'right' }}
        transformOrigin={{ vertical: 'top', horizontal: 'right' }}
      >
        {address && (
          <MenuItem onClick={andClose(() => openExternalUrl(address))}>{text('events.open-in-brivora')}</MenuItem>
        )}
        <MenuItem onClick={andClose(onDisconnect)}>{text('events.sign-out')}</MenuItem>
      </Menu>
    </>
  );
}
