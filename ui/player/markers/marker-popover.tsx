import ClickAwayListener from '@mui/material/ClickAwayListener';
import Paper from '@mui/material/Paper';
import Popover from '@mui/material/Popover';
import Popper from '@mui/material/Popper';
import { type MouseEvent, type ReactNode, useEffect, useEffectEvent } from 'react';

/** An element of the page, or a place in the window where the pointer was. */
export type MarkerAnchor = HTMLElement | { left: number; top: number };

interface MarkerPopoverProps {
  label: string;
  anchor: MarkerAnchor;
  /** Nobody asked for it: it takes no focus, and whatever is clicked beside it is clicked. */
  isUnasked?: boolean;
  onClose: () => void;
  children: ReactNode;
}

const ARROW_PX = 8;
const PAPER = { width: 280, padding: 2 };
const ARROW = {
  overflow: 'visible',
  marginTop: `-${ARROW_PX}px`,
  '&::after': {
    content: '""',
    position: 'absolute',
    bottom: -ARROW_PX / 2 - 1,
    left: `calc(50% - ${ARROW_PX / 2}px)`,
    width: ARROW_PX,
    height: ARROW_PX,
    rotate: '45deg',
    border: 'inherit',
    borderWidth: '0 1px 1px 0',
    background: 'inherit',
  },
};

/** Stands above its element, since the player lies at the bottom of the window, and points at it. */
export function MarkerPopover({ label, anchor, isUnasked, onClose, children }: MarkerPopoverProps) {
  const isAtElement = anchor instanceof HTMLElement;
  if (isUnasked && isAtElement) {
    return (
      <UnaskedPopover label={label} anchor={anchor} onClose={onClose}>
        {children}
      </UnaskedPopover>
    );
  }
  return (
    <Popover
      open
      onClose={onClose}
      anchorReference={isAtElement ? 'anchorEl' : 'anchorPosition'}
      anchorEl={isAtElement ? anchor : undefined}
      anchorPosition={isAtElement ? undefined : anchor}
      anchorOrigin={{ vertical: 'top', horizontal: 'center' }}
      transformOrigin={{ vertical: 'bottom', horizontal: 'center' }}
      slotProps={{ paper: { role: 'dialog', 'aria-label': label, sx: { ...PAPER, ...(isAtElement && ARROW) } } }}
    >
      {children}
    </Popover>
  );
}

function UnaskedPopover({ label, anchor, onClose, children }: MarkerPopoverProps & { anchor: HTMLElement }) {
  const closeByKey = useEffectEvent(({ key }: KeyboardEvent) => key === 'Escape' && onClose());
  useEffect(() => {
    const listener = (event: KeyboardEvent) => void closeByKey(event);
    document.addEventListener('keydown', listener);
    return () => document.removeEventListener('keydown', listener);
  }, []);
  return (
    <ClickAwayListener onClickAway={onClose}>
      <Popper open anchorEl={anchor} placement="top" sx={{ zIndex: 'modal' }}>
        <Paper
          role="group"
          aria-label={label}
          variant="outlined"
          onMouseDown={keepFocus}
          sx={{ ...PAPER, ...ARROW, position: 'relative', marginTop: 0, marginBottom: `${ARROW_PX}px`, boxShadow: 8 }}
        >
          {children}
        </Paper>
      </Popper>
    </ClickAwayListener>
  );
}

/** Who has chosen a colour and then presses Space wants to hear the music. Only the name's field takes the keys. */
function keepFocus(event: MouseEvent): void {
  if (!(event.target as Element).closest('input')) event.preventDefault();
}
