import Drawer from '@mui/material/Drawer';
import List from '@mui/material/List';
import Stack from '@mui/material/Stack';
import { useEffect, useState } from 'react';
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
  return useIsLargeWindow() ? <DrawerBesidePage /> : <DrawerOverPage />;
}

function DrawerBesidePage() {
  const isOpen = useSideNav((state) => state.isOpen);
  return (
    <Drawer
      variant="permanent"
      sx={{ flexShrink: 0 }}
      slotProps={{
        paper: {
          sx: ({ transitions, customShadows }) => ({
            position: 'relative',
            height: '100vh',
            width: isOpen ? DRAWER_WIDTH : MINI_DRAWER_WIDTH,
            overflow: 'hidden',
            backgroundColor: 'background.default',
            ...(!isOpen && { borderRight: 0, boxShadow: customShadows.z1 }),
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
  );
}

/** A sidebar that stood open beside the page does not come to lie over it when the window shrinks. */
function DrawerOverPage() {
  const { isOpen, toggle } = useSideNav();
  // Closed from its first moment: a drawer that closes while it appears stays over the page, unseen, and takes every click.
  const [hasAppeared, setHasAppeared] = useState(false);
  useEffect(() => {
    toggle({ isOpen: false });
    setHasAppeared(true);
  }, [toggle]);

  return (
    <Drawer
      variant="temporary"
      open={isOpen && hasAppeared}
      onClose={() => toggle({ isOpen: false })}
      keepMounted
      slotProps={{
        paper: {
          sx: {
            width: DRAWER_WIDTH,
            backgroundColor: 'background.default',
            // The player lies over it.
            paddingBottom: 'var(--media-player-height, 0px)',
          },
        },
      }}
    >
      <DrawerContent isWide />
    </Drawer>
  );
}

function DrawerContent({ isWide }: { isWide: boolean }) {
  const text = useText();
  return (
    <Stack
      component="nav"
      aria-label={text('main-navigation')}
      // An opening sidebar uncovers its texts instead of squeezing them.
      sx={{ height: '100%', minWidth: isWide ? DRAWER_WIDTH - 1 : 0 }}
    >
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
    </Stack>
  );
}
