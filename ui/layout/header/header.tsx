/*
 * Lays the window's controls in a fixed box above the page. The box itself lets clicks through,
 * and only its direct children take them, so its empty stretch does not block the page beneath. On
 * small screens it spans the width, which leaves room for the sidebar toggle at the left.
 */
import Box from '@mui/material/Box';
import Stack from '@mui/material/Stack';
import { HistoryImportIndicator } from '../../startup/history-import-indicator';
import { DrawerToggle } from '../drawer-toggle';
import { useIsLargeWindow } from '../use-is-large-window';
import { DjAppSelector } from './dj-app-selector';
import { ProfileMenu } from './profile-menu';

/** The window's own controls. They lie over the page, at the right end of its first line. */
export function Header({ hasSidebar = true }) {
  // With hasSidebar false the toggle is left out at every width.
  const isLargeWindow = useIsLargeWindow();
  return (
    <Box
      component="header"
      sx={{
        position: 'fixed',
        top: { xs: 8, lg: 16 },
        left: { xs: 0, lg: 'auto' },
        right: { xs: 8, lg: 16 },
        zIndex: 1200,
        display: 'flex',
        pointerEvents: 'none',
        '& > *': { pointerEvents: 'auto' },
      }}
    >
      {!isLargeWindow && hasSidebar && <DrawerToggle />}
      <Stack direction="row" spacing={1.5} sx={{ alignItems: 'center', marginLeft: 'auto' }}>
        <HistoryImportIndicator />
        <DjAppSelector />
        <ProfileMenu />
      </Stack>
    </Box>
  );
}
