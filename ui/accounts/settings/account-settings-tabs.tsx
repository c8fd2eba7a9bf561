/*
 * Draws the tab bar of the account pages and, through Outlet, the child route that matches the
 * address. The tabs are links, so the router's pathname is the one source for which tab is
 * selected and no state is kept here.
 */
import AccountCircleOutlined from '@mui/icons-material/AccountCircleOutlined';
import LanguageOutlined from '@mui/icons-material/LanguageOutlined';
import LockOutlined from '@mui/icons-material/LockOutlined';
import PersonOutlined from '@mui/icons-material/PersonOutlined';
import ShieldOutlined from '@mui/icons-material/ShieldOutlined';
import Box from '@mui/material/Box';
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import { Link, Outlet, useLocation } from 'react-router';
import { MainCard } from '../../kit/cards/main-card';
import { useText } from '../../locales/use-text';
import { useAuth } from '../use-auth';

/**
 * Each path has to equal the address of a route in accountRoutes, since it serves as link target,
 * React key and tab value. The presence of needsPassword is what counts, not its value.
 */
const TABS = [
  { label: 'edit-profile', path: '/settings/profile', icon: <PersonOutlined /> },
  { label: 'change-password', path: '/settings/password', icon: <LockOutlined />, needsPassword: true },
  { label: 'security-settings', path: '/settings/security', icon: <ShieldOutlined /> },
  { label: 'Language Settings', path: '/settings/account', icon: <LanguageOutlined /> },
  { label: 'My Profile', path: '/profile', icon: <AccountCircleOutlined /> },
] as const;

/** The frame of everything that belongs to the account: a bar of tabs over the screen of the current address. */
export function AccountSettingsTabs() {
  const { user } = useAuth();
  const { pathname } = useLocation();
  const text = useText();
  // Undefined without a user, which hides the password tab just as a missing 'password' provider
  // does. Four of the five tabs then remain.
  const hasPassword = user?.providers.includes('password');
  const tabs = TABS.filter((tab) => hasPassword || !('needsPassword' in tab));
  // Compares whole paths. An address without a tab selects the first one, because Tabs expects a
  // value that one of its children has.
  const selected = tabs.find(({ path }) => path === pathname) ?? tabs[0];

  return (
    <MainCard border={false}>
      <Tabs
        value={selected?.path}
        variant="scrollable"
        scrollButtons="auto"
        aria-label={text('account profile tabs')}
        sx={{ borderBottom: 1, borderColor: 'divider' }}
      >
        {tabs.map(({ label, path, icon }) => (
          <Tab
            key={path}
            value={path}
            component={Link}
            to={path}
            label={text(label)}
            icon={icon}
            iconPosition="start"
          />
        ))}
      </Tabs>
      <Box sx={{ mt: 2.5 }}>
        <Outlet />
      </Box>
    </MainCard>
  );
}
