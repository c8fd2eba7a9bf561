/*
 * Routes the charts page, its module fetched through a dynamic import.
 */
import type { RouteObject } from 'react-router';
import { ownHeader, page } from '../kit/page/page-route';

export const chartRoutes: RouteObject[] = [page('charts', 'charts', ownHeader(), () => import('./charts-page'))];
