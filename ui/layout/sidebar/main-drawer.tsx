import Box from '@mui/material/Box';
import Drawer from '@mui/material/Drawer';
import List from '@mui/material/List';
import { DRAWER_WIDTH, MINI_DRAWER_WIDTH } from '../../config/layout-sizes';
import { useText } from '../../locales/use-text';
import { LogoSection } from '../logo-section';
import { useSideNav } from '../side-nav';
import { useIsLargeWindow } from '../use-is-large-window';
import { DrawerFooter, SidebarFooterLinks } from './drawer-footer';
import { menuItems } from './menu-items';
import { NavCollapse } from './nav-collapse';
import { NavItem } from './nav-item';

/** The window's navigation: beside the page in a large window, over it in a small one. */
export function MainDrawer() {
  const text = useText();
  const isLargeWindow = useIsLargeWindow();
  const { isOpen, toggle } = useSideNav();

  return (
    <Box component="nav" aria-label={text('main-navigation')} sx={{ flexShrink: 0 }}>
      {isLargeWindow ? (
        <Drawer
          variant="permanent"
          slotProps={{
            paper: {
              sx: ({ transitions, customShadows }) => ({
                position: 'relative',
                height: '100vh',
                width: isOpen ? DRAWER_WIDTH : MINI_DRAWER_WIDTH,
                overflow: 'hidden',
                backgroundColor: 'background.default',
                ...(!isOpen && { borderRight: 0, boxShadow: customShadows.z1 }),
                // Uncovered as the sidebar opens, rather than squeezed.
                '& > *': { minWidth: isOpen ? DRAWER_WIDTH - 1 : 0 },
                transition: transitions.create('width', {
                  easing: transitions.easing.sharp,
                  duration: isOpen ? transitions.duration.enteringScreen : transitions.duration.leavingScreen,
                }),
              }),
            },
          }}
        >
          <DrawerContent isWide={isOpen} />
        </Drawer>
      ) : (
        <Drawer
          variant="temporary"
          open={isOpen}
          onClose={() => toggle({ isOpen: false })}
          keepMounted
          slotProps={{ paper: { sx: { width: DRAWER_WIDTH, backgroundColor: 'background.default' } } }}
        >
          <DrawerContent isWide />
        </Drawer>
      )}
    </Box>
  );
}

function DrawerContent({ isWide }: { isWide: boolean }) {
  return (
    <>
      <LogoSection open={isWide} />
      <List sx={{ flexGrow: 1, overflow: 'hidden auto', scrollbarWidth: 'thin' }}>
        {menuItems.map((entry) =>
          entry.type === 'collapse' ? (
            <NavCollapse key={entry.id} menu={entry} isWide={isWide} />
          ) : (
            <NavItem key={entry.id} item={entry} level={1} isWide={isWide} />
          ),
        )}
      </List>
      {isWide && <SidebarFooterLinks />}
      <DrawerFooter isWide={isWide} />
    </>
  );
}
