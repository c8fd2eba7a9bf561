/*
 * Declares the support route, whose page is loaded by a dynamic import.
 */
import type { RouteObject } from 'react-router';
import { ownHeader, page } from '../kit/page/page-route';

export const supportRoutes: RouteObject[] = [page('support', 'support', ownHeader(), () => import('./support-page'))];
