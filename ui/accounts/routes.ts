import type { RouteObject } from 'react-router';
import { withPageLoader } from '../kit/answers/page-loader';
import { leadOn, page, type Screen } from '../kit/page/page-route';
import type { RouteHandle } from '../kit/page/route-handle';
import { AccountSettingsTabs } from './settings/account-settings-tabs';

export const accountRoutes: RouteObject[] = [
  {
    Component: AccountSettingsTabs,
    children: [
      {
        path: 'settings',
        handle: { titleKey: 'account-settings' } satisfies RouteHandle,
        children: [
          leadOn('', '/settings/profile'),
          page('profile', 'edit-profile', {}, () => import('./settings/tab-profile')),
          page('password', 'change-password', {}, () => import('./settings/tab-password')),
          page('account', 'settings', {}, () => import('./settings/tab-settings')),
          page('security', 'security-settings', {}, () => import('./settings/security-settings')),
        ],
      },
      page('profile', 'My Profile', {}, () => import('./settings/my-profile-page')),
    ],
  },
];

const signInPage = (path: string, screen: Screen): RouteObject => ({ path, Component: withPageLoader(screen) });

/** The pages of those who are not signed in, or are about to leave, outside the window's frame. */
export const signInRoutes: RouteObject[] = [
  signInPage('login', () => import('./login-page')),
  signInPage('register', () => import('./register-page')),
  // A new password is chosen on the page that the e-mail links to, so whoever comes here needs that e-mail first.
  leadOn('reset-password', '/forgot-password'),
  signInPage('forgot-password', () => import('./forgot-password-page')),
  signInPage('code-verification', () => import('./code-verification-page')),
  signInPage('check-mail', () => import('./check-mail-page')),
  signInPage('verify-email', () => import('./verify-email')),
  signInPage('sign-out', () => import('./sign-out-page')),
];
