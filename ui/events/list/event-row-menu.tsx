/*
 * Offers to hide or show one event and, where it has a page address, to open that. The parent
 * steers it by the event and by the element the menu hangs from, whose absence closes it. Each
 * choice acts and then asks the parent to close.
 */
import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { openExternalUrl } from '../../kit/open-external-url';
import { useText } from '../../locales/use-text';
import type { BrivoraEvent } from '../brivora-records';
import { brivoraPage } from '../brivora-site';
import { useBrivoraStore } from './brivora-store';

interface EventRowMenuProps {
  event: BrivoraEvent | undefined;
  anchorEl: HTMLElement | null;
  onClose: () => void;
}

/** What can be done with one event of the list. */
export function EventRowMenu({ event, anchorEl, onClose }: EventRowMenuProps) {
  const text = useText();
  const { hiddenEventIds, toggleHideEvent } = useBrivoraStore();
  // Stands after the hooks, which React needs called in the same order on each render.
  if (!event) return null;
  const address = brivoraPage(event.id);
  // Makes a handler for a menu item instead of running the action at once.
  const andClose = (action: () => void) => () => {
    action();
    onClose();
  };
  return (
    <Menu anchorEl={anchorEl} open={anchorEl !== null} onClose={onClose} slotProps={{ list: { dense: true } }}>
      <MenuItem onClick={andClose(() => toggleHideEvent(event.id))}>
        {text(hiddenEventIds.includes(event.id) ? 'events.show' : 'events.hide')}
      </MenuItem>
      {address && (
        <MenuItem onClick={andClose(() => openExternalUrl(address))}>{text('events.open-in-brivora')}</MenuItem>
      )}
    </Menu>
  );
}
