import GlobalStyles from '@mui/material/GlobalStyles';
import Paper, { type PaperProps } from '@mui/material/Paper';
import Stack from '@mui/material/Stack';
import { type ReactNode, useCallback } from 'react';
import { createPortal } from 'react-dom';
import { create } from 'zustand';

/** A card above the pages that tells of something going on in the background. Its edges stay where they are meanwhile. */
export function FloatingCard({ sx, ...card }: PaperProps) {
  return (
    <Paper
      role="status"
      variant="outlined"
      sx={[
        { width: 400, padding: 2, boxShadow: '0 8px 24px rgb(0 0 0 / 16%)', fontVariantNumeric: 'tabular-nums' },
        ...(Array.isArray(sx) ? sx : [sx]),
      ]}
      {...card}
    />
  );
}

const GAP = 12;
const CORNER_HEIGHT = '--floating-cards-height';
const NOTICES_ABOVE_THE_CARDS = { '.notistack-SnackbarContainer': { paddingBottom: `var(${CORNER_HEIGHT})` } };

const useCorner = create((): { element: HTMLElement | null } => ({ element: null }));

/** Puts what a page or the player has to tell among the cards of the corner, where nothing covers it. */
export function InCardCorner({ children }: { children: ReactNode }) {
  const corner = useCorner(({ element }) => element);
  return corner && createPortal(children, corner);
}

/** The lower right corner of the window, where such cards stand above one another. Notices appear above them. */
export function FloatingCardCorner({ children }: { children: ReactNode }) {
  const followHeight = useCallback((corner: HTMLElement | null) => {
    if (!corner) return;
    const observer = new ResizeObserver(() => {
      const height = corner.offsetHeight && corner.offsetHeight + GAP;
      document.documentElement.style.setProperty(CORNER_HEIGHT, `${height}px`);
    });
    observer.observe(corner);
    useCorner.setState({ element: corner });
    return () => {
      observer.disconnect();
      useCorner.setState({ element: null });
    };
  }, []);

  return (
    <Stack
      component="aside"
      ref={followHeight}
      spacing={`${GAP}px`}
      sx={{
        position: 'fixed',
        right: 24,
        bottom: 'calc(24px + var(--media-player-height, 0px))',
        // Below dialogs, whose buttons it would hide, and below what the player opens above itself, such as the volume.
        zIndex: ({ zIndex }) => zIndex.modal - 2,
        alignItems: 'flex-end',
        transition: 'bottom 0.3s',
      }}
    >
      <GlobalStyles styles={NOTICES_ABOVE_THE_CARDS} />
      {children}
    </Stack>
  );
}
