/*
 * Routes the changelog page, its module fetched through a dynamic import.
 */
import type { RouteObject } from 'react-router';
import { ownHeader, page } from '../kit/page/page-route';

export const changelogRoutes: RouteObject[] = [
  page('changelog', 'changelog', ownHeader(), () => import('./changelog-page')),
];
