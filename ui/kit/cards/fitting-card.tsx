import Box from '@mui/material/Box';
import type { ReactNode } from 'react';
import { MainCard } from './main-card';

/** What stands below one another, the last of which may scroll. */
export const COLUMN = { display: 'flex', flexDirection: 'column', minHeight: 0 };

/** A card as tall as what is in it, at most as tall as the window has room: then the list in it scrolls. */
export function FittingCard({ children }: { children: ReactNode }) {
  return (
    <Box sx={{ ...COLUMN, paddingBottom: 2 }}>
      <MainCard sx={COLUMN} contentSX={[COLUMN, { gap: 2 }]}>
        {children}
      </MainCard>
    </Box>
  );
}
