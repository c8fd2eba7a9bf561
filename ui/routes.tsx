import { createBrowserRouter, matchRoutes, Outlet, type RouteObject, replace } from 'react-router';
import { AuthLayoutGuard } from './accounts/route-guards';
import { accountRoutes, signInRoutes } from './accounts/routes';
import { aiDiscoveryRoutes } from './ai-discovery/routes';
import { chartRoutes } from './charts/routes';
import { useUserPreferencesStore } from './config/user-preferences';
import { djPoolRoutes } from './dj-pools/routes';
import { duplicateRoutes } from './duplicates/routes';
import { genreRoutes } from './genres/routes';
import { homeRoutes } from './home/routes';
import { PlainPage } from './kit/page/plain-page';
import { MainLayout } from './layout/main-layout';
import { RouteErrorPage } from './layout/route-error-page';
import { isDiscoverSeen, startPage } from './layout/start-page';
import { libraryRoutes } from './library/routes';
import { plainRoutes } from './plain-routes';
import { playlistRoutes } from './playlists/routes';
import { setHistoryRoutes } from './set-history/routes';
import { textToolRoutes } from './text-tools/routes';
import { wishlistRoutes } from './wishlist/routes';

const pages: RouteObject[] = [
  { index: true, loader: () => replace(findStartPage()) },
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
  ...accountRoutes,
  ...plainRoutes,
];

function findStartPage(): string {
  const { djPoolOnboardingSeen } = useUserPreferencesStore.getState();
  return startPage({ djPoolOnboardingSeen, discoverSeen: isDiscoverSeen() }, hasScreen);
}

function hasScreen(path: string): boolean {
  return matchRoutes(pages, path)?.at(-1)?.route.Component !== PlainPage;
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
    HydrateFallback: () => null,
    children: pages,
  },
]);
