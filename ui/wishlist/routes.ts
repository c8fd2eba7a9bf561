/*
 * Registers the wishlist page at music/wishlist and imports it on demand.
 */
import type { RouteObject } from 'react-router';
import { ownHeader, page } from '../kit/page/page-route';

export const wishlistRoutes: RouteObject[] = [
  page('music/wishlist', 'wishlist', ownHeader(), () => import('./wishlist-page')),
];
