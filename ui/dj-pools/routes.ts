/*
 * Ties two paths to their screens, importing each screen's module only when its loader is called.
 */
import type { RouteObject } from 'react-router';
import { ownHeader, page } from '../kit/page/page-route';

export const djPoolRoutes: RouteObject[] = [
  page('dj-pools', 'dj-pools', ownHeader(), () => import('./accounts-page/dj-pools-page')),
  page('preferences', 'preferences', ownHeader(), () => import('./rules/preferences-page')),
];
