import LockOutlined from '@mui/icons-material/LockOutlined';
import PersonOutlined from '@mui/icons-material/PersonOutlined';
import { Box, Tab, Tabs } from '@mui/material';
import { Link, Outlet, useLocation } from 'react-router';
import { MainCard } from '../../kit/main-card';
import { useText } from '../../locales/use-text';
import { useAuth } from '../use-auth';

const PROFILE = { label: 'edit-profile', path: '/settings/profile', icon: <PersonOutlined /> } as const;
const PASSWORD = { label: 'change-password', path: '/settings/password', icon: <LockOutlined /> } as const;

/** The frame of the account's settings: a bar of tabs over the screen of the current address. */
export function AccountSettingsTabs() {
  const { user } = useAuth();
  const { pathname } = useLocation();
  const text = useText();
  const tabs = user?.providers.includes('password') ? [PROFILE, PASSWORD] : [PROFILE];
  const selected = Math.max(
    0,
    tabs.findIndex(({ path }) => path === pathname),
  );

  return (
    <MainCard border={false}>
      <Tabs
        value={selected}
        variant="scrollable"
        scrollButtons="auto"
        aria-label={text('account profile tabs')}
        sx={{ borderBottom: 1, borderColor: 'divider' }}
      >
        {tabs.map(({ label, path, icon }) => (
          <Tab key={path} component={Link} to={path} label={text(label)} icon={icon} iconPosition="start" />
        ))}
      </Tabs>
      <Box sx={{ mt: 2.5 }}>
        <Outlet />
      </Box>
    </MainCard>
  );
}
