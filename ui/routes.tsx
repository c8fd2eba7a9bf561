/*
 * Joins the route lists of the features into the one router of the app. Sign-in routes stand in a
 * branch of their own behind AuthLayoutGuard; all other pages are children of MainLayout. The bare
 * address has no page and is forwarded by a loader.
 */
import { createBrowserRouter, Outlet, type RouteObject, replace } from 'react-router';
import { AuthLayoutGuard } from './accounts/route-guards';
import { accountRoutes, signInRoutes } from './accounts/routes';
import { aiDiscoveryRoutes } from './ai-discovery/routes';
import { changelogRoutes } from './changelog/routes';
import { chartRoutes } from './charts/routes';
import { useUserPreferencesStore } from './config/user-preferences';
import { isDiscoverSeen } from './discover/discover-seen';
import { discoverRoutes } from './discover/routes';
import { djPoolRoutes } from './dj-pools/routes';
import { duplicateRoutes } from './duplicates/routes';
import { eventRoutes } from './events/routes';
import { genreRoutes } from './genres/routes';
import { homeRoutes } from './home/routes';
import { MainLayout } from './layout/main-layout';
import { RouteErrorPage } from './layout/route-error-page';
import { libraryRoutes } from './library/routes';
import { playlistRoutes } from './playlists/routes';
import { setHistoryRoutes } from './set-history/routes';
import { supportRoutes } from './support/routes';
import { textToolRoutes } from './text-tools/routes';
import { wishlistRoutes } from './wishlist/routes';

/**
 * The loader picks the target at each visit, so it follows what has been seen by then. replace()
 * puts the target in place of "/" in the history; otherwise going back would land on "/" and be
 * forwarded again.
 */
const pages: RouteObject[] = [
  { index: true, loader: () => replace(startPage()) },
  ...discoverRoutes,
  ...homeRoutes,
  ...libraryRoutes,
  ...duplicateRoutes,
  ...textToolRoutes,
  ...genreRoutes,
  ...setHistoryRoutes,
  ...chartRoutes,
  ...djPoolRoutes,
  ...wishlistRoutes,
  ...playlistRoutes,
  ...aiDiscoveryRoutes,
  ...eventRoutes,
  ...supportRoutes,
  ...changelogRoutes,
  ...accountRoutes,
];

/** Where the bare address leads: to what the user has not seen yet, else home. */
function startPage(): string {
  // The onboarding comes first, even when discover is unseen too. getState() reads the store
  // outside a component, where a hook cannot run.
  if (!useUserPreferencesStore.getState().djPoolOnboardingSeen) return '/dj-pools?onboarding=1';
  return isDiscoverSeen() ? '/home' : '/discover';
}

export const appRouter = createBrowserRouter([
  {
    element: (
      <AuthLayoutGuard>
        <Outlet />
      </AuthLayoutGuard>
    ),
    // An address that leads nowhere is looked for here first.
    ErrorBoundary: RouteErrorPage,
    children: signInRoutes,
  },
  {
    path: '/',
    Component: MainLayout,
    ErrorBoundary: RouteErrorPage,
    // Shown while the first loaders run, such as the redirect from "/", so nothing flashes up
    // before the target page.
    HydrateFallback: () => null,
    children: pages,
  },
]);
