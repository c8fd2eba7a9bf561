/*
 * Declares the home route, whose page code is imported on demand.
 */
import type { RouteObject } from 'react-router';
import { ownHeader, page } from '../kit/page/page-route';

export const homeRoutes: RouteObject[] = [page('home', 'home', ownHeader(), () => import('./dashboard-page'))];
