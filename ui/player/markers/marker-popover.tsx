import Popover from '@mui/material/Popover';
import type { ReactNode } from 'react';

/** An element of the page, or a place in the window where the pointer was. */
export type MarkerAnchor = HTMLElement | { left: number; top: number };

interface MarkerPopoverProps {
  label: string;
  anchor: MarkerAnchor;
  onClose: () => void;
  children: ReactNode;
}

const ARROW_PX = 8;

/** Stands above its element, since the player lies at the bottom of the window, and points at it. */
export function MarkerPopover({ label, anchor, onClose, children }: MarkerPopoverProps) {
  const isAtElement = anchor instanceof HTMLElement;
  return (
    <Popover
      open
      onClose={onClose}
      anchorReference={isAtElement ? 'anchorEl' : 'anchorPosition'}
      anchorEl={isAtElement ? anchor : undefined}
      anchorPosition={isAtElement ? undefined : anchor}
      anchorOrigin={{ vertical: 'top', horizontal: 'center' }}
      transformOrigin={{ vertical: 'bottom', horizontal: 'center' }}
      slotProps={{
        paper: {
          role: 'dialog',
          'aria-label': label,
          sx: {
            width: 280,
            padding: 2,
            ...(isAtElement && {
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
            }),
          },
        },
      }}
    >
      {children}
    </Popover>
  );
}
