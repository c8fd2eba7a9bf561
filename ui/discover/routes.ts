/*
 * Passes the Discover page as a dynamic import, so its code can load on demand.
 */
import type { RouteObject } from 'react-router';
import { ownHeader, page } from '../kit/page/page-route';

export const discoverRoutes: RouteObject[] = [
  page('discover', 'discover', ownHeader(), () => import('./discover-page')),
];
