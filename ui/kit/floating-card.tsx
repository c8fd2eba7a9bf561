import Paper, { type PaperProps } from '@mui/material/Paper';
import Stack from '@mui/material/Stack';
import type { ReactNode } from 'react';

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

/** The lower right corner of the window, where such cards stand above one another. */
export function FloatingCardCorner({ children }: { children: ReactNode }) {
  return (
    <Stack
      spacing={1.5}
      sx={{
        position: 'fixed',
        right: 24,
        bottom: 'calc(24px + var(--media-player-height, 0px))',
        zIndex: 'snackbar',
        alignItems: 'flex-end',
      }}
    >
      {children}
    </Stack>
  );
}
