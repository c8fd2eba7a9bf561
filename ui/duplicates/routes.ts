/*
 * Declares the duplicates route; its page module is imported through a function, not up front.
 */
import type { RouteObject } from 'react-router';
import { ownHeader, page } from '../kit/page/page-route';

export const duplicateRoutes: RouteObject[] = [
  page('music/duplicates', 'duplicates', ownHeader(), () => import('./duplicate-detection-page')),
];
