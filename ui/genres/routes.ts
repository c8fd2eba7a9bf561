/*
 * Declares the genre page's route, with its module behind a dynamic import.
 */
import type { RouteObject } from 'react-router';
import { ownHeader, page } from '../kit/page/page-route';

export const genreRoutes: RouteObject[] = [
  page('music/genres', 'genre-fixer', ownHeader(), () => import('./genre-fixer-page')),
];
