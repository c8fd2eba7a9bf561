/*
 * Links the profile and security settings as tabs and marks the current one from the address.
 * Paths below /settings/security count as security, any other path as profile, and the numbers 1
 * and 0 follow the order of the tabs.
 */
import { Tab, Tabs } from '@mui/material';
import { Link, useLocation } from 'react-router';
import { useText } from '../../locales/use-text';

export function SettingsNavigation() {
  const { pathname } = useLocation();
  const text = useText();
  return (
    <Tabs value={pathname.includes('/settings/security') ? 1 : 0} aria-label={text('Settings navigation')}>
      <Tab
        component={Link}
        to="/settings/profile"
        label={text('Profile Settings')}
        aria-label={text('Navigate to Profile Settings')}
      />
      <Tab
        component={Link}
        to="/settings/security"
        label={text('security-settings')}
        aria-label={text('Navigate to Security Settings')}
      />
    </Tabs>
  );
}
