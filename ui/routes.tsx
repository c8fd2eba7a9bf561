import { createBrowserRouter, matchRoutes, Outlet, type RouteObject, replace } from 'react-router';
import { AuthLayoutGuard } from './accounts/route-guards';
import { AccountSettingsTabs } from './accounts/settings/account-settings-tabs';
import { useUserPreferencesStore } from './config/user-preferences';
import { withPageLoader } from './kit/page-loader';
import { MainLayout } from './layout/main-layout';
import { PlainPage } from './layout/plain-page';
import { RouteErrorPage } from './layout/route-error-page';
import type { Crumb, RouteHandle } from './layout/route-handle';
import { isDiscoverSeen, startPage } from './layout/start-page';
import type { MessageKey } from './locales/locale';

/** The module of a screen, which exports it as its default. */
type Screen = Parameters<typeof withPageLoader>[0];

/** The place of a screen that does not exist yet: put `() => import('./…')` here when it does. */
const noScreen = undefined;

function page(path: string, titleKey: MessageKey, screen: Screen | undefined, handle?: RouteHandle): RouteObject {
  const Component = screen ? withPageLoader(screen) : PlainPage;
  return { path, Component, handle: { titleKey, ...handle } satisfies RouteHandle };
}

/** A page that goes by the title of the one above it, until it has a screen. */
const plainPage = (path: string): RouteObject => ({ path, Component: PlainPage });

/** A page whose screen draws its own header, below the given pages. */
const ownHeader = (...above: Crumb[]): RouteHandle => ({
  hideDefaultBreadcrumb: true,
  ...(above.length > 0 && { breadcrumbs: above }),
});

const crumb = (titleKey: MessageKey, path: string): Crumb => ({ titleKey, path });
const CURATED_PLAYLISTS = ownHeader(
  crumb('playlists', '/playlists'),
  crumb('curated-playlists', '/playlists/curated-playlists'),
);
const setHistory = (titleKey: MessageKey, path: string) =>
  ownHeader(crumb('set-history', '/music/set-history'), crumb(titleKey, `/music/set-history/${path}`));

/** Leads on before the address is ever shown, so that the way back does not end here. */
const leadTo = (target: string | (() => string)): RouteObject => ({
  index: true,
  loader: () => replace(typeof target === 'string' ? target : target()),
});

const importPage = (id: MessageKey): RouteObject => ({
  path: id,
  handle: { titleKey: id } satisfies RouteHandle,
  children: [plainPage(''), plainPage(':playlist')],
});

const pages: RouteObject[] = [
  leadTo(() =>
    startPage(
      { djPoolOnboardingSeen: useUserPreferencesStore.getState().djPoolOnboardingSeen, discoverSeen: isDiscoverSeen() },
      hasScreen,
    ),
  ),
  page('home', 'home', noScreen, ownHeader()),
  page('discover', 'discover', noScreen, ownHeader()),
  {
    path: 'playlists',
    handle: { titleKey: 'playlists' } satisfies RouteHandle,
    children: [
      leadTo('/playlists/curated-playlists'),
      page('my-playlists', 'my-playlists', noScreen),
      page('curated-playlists', 'curated-playlists', noScreen, CURATED_PLAYLISTS),
      page('curated-playlists/:playlistId', 'curated-playlists', noScreen, CURATED_PLAYLISTS),
      importPage('import-spotify'),
      importPage('import-apple'),
      importPage('import-tidal'),
      importPage('import-file'),
      importPage('import-text'),
    ],
  },
  page('brivora-events', 'brivora-events', noScreen, ownHeader()),
  page('brivora-events/:eventId', 'event-detail', noScreen, ownHeader()),
  {
    path: 'ai-agents',
    handle: { titleKey: 'ai-agent' } satisfies RouteHandle,
    children: [plainPage(''), plainPage('new'), plainPage(':playlistId')],
  },
  {
    path: 'music',
    children: [
      leadTo('/music/my-music'),
      page('my-music', 'my-music', () => import('./library/my-music/my-music-page'), ownHeader()),
      page(
        'deleted-files',
        'deleted-tracks',
        () => import('./library/deleted-tracks/deleted-tracks-page'),
        ownHeader(crumb('my-music', '/music/my-music'), crumb('deleted-tracks', '/music/deleted-files')),
      ),
      page(
        'manage-folders',
        'manage-folders',
        () => import('./library/manage-folders/manage-folders-page'),
        ownHeader(),
      ),
      page('duplicates', 'duplicates', noScreen, ownHeader()),
      page('wishlist', 'wishlist', noScreen, ownHeader()),
      page('set-history', 'set-history', noScreen, ownHeader()),
      page('set-history/venues', 'venues', noScreen, setHistory('venues', 'venues')),
      page('set-history/track/:trackId', 'track-detail', noScreen, setHistory('track-detail', 'track')),
      page('set-history/set/:setId', 'set-detail', noScreen, setHistory('set-detail', 'set')),
      page('set-history/forgotten', 'forgotten-songs', noScreen, setHistory('forgotten-songs', 'forgotten')),
      page('set-history/rotation', 'track-rotation', noScreen, setHistory('track-rotation', 'rotation')),
      page('set-history/event-types', 'event-types', noScreen, setHistory('event-types', 'event-types')),
      page('genres', 'genre-fixer', noScreen, ownHeader()),
      {
        path: 'text-tools',
        children: [
          leadTo('/music/text-tools/find-replace'),
          page('find-replace', 'find-replace', noScreen, ownHeader()),
          page('change-case', 'change-case', noScreen, ownHeader()),
          page('convert-characters', 'convert-characters', noScreen, ownHeader()),
          page('strip-urls', 'strip-urls', noScreen, ownHeader()),
        ],
      },
    ],
  },
  page('test/track-matcher', 'Track Matcher Test', noScreen),
  {
    path: 'settings',
    Component: AccountSettingsTabs,
    handle: { titleKey: 'account-settings' } satisfies RouteHandle,
    children: [
      leadTo('/settings/profile'),
      page('profile', 'edit-profile', () => import('./accounts/settings/tab-profile')),
      page('password', 'change-password', () => import('./accounts/settings/tab-password')),
      page('account', 'settings', () => import('./accounts/settings/tab-settings')),
      page('security', 'security-settings', () => import('./accounts/settings/security-settings'), ownHeader()),
    ],
  },
  page('preferences', 'preferences', noScreen, ownHeader()),
  page('dj-pools', 'dj-pools', noScreen, ownHeader()),
  page('charts', 'charts', noScreen, ownHeader()),
  page('changelog', 'changelog', noScreen, ownHeader()),
  page('support', 'support', noScreen, ownHeader()),
  { path: 'profile', Component: withPageLoader(() => import('./accounts/settings/my-profile-page')) },
  page('shared-playlist/:userSlug/:playlistSlug', 'playlists', noScreen, ownHeader()),
];

function hasScreen(path: string): boolean {
  return matchRoutes(pages, path)?.at(-1)?.route.Component !== PlainPage;
}

const signInPage = (path: string, screen: Screen): RouteObject => ({ path, Component: withPageLoader(screen) });

const signInPages: RouteObject[] = [
  signInPage('login', () => import('./accounts/login-page')),
  signInPage('register', () => import('./accounts/register-page')),
  // A new password is chosen on the page that the e-mail links to, so whoever comes here needs that e-mail first.
  { path: 'reset-password', loader: () => replace('/forgot-password') },
  signInPage('forgot-password', () => import('./accounts/forgot-password-page')),
  signInPage('code-verification', () => import('./accounts/code-verification-page')),
  signInPage('check-mail', () => import('./accounts/check-mail-page')),
  signInPage('verify-email', () => import('./accounts/verify-email')),
];

export const appRouter = createBrowserRouter([
  {
    element: (
      <AuthLayoutGuard>
        <Outlet />
      </AuthLayoutGuard>
    ),
    // An address that leads nowhere is looked for here first.
    ErrorBoundary: RouteErrorPage,
    children: signInPages,
  },
  {
    path: '/',
    Component: MainLayout,
    ErrorBoundary: RouteErrorPage,
    HydrateFallback: () => null,
    children: pages,
  },
]);
