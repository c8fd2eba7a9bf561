/*
 * Lists the set-history screens with their paths, title keys and headers. Each screen is given as
 * a function that imports it, so building this list loads none of them.
 */
import type { RouteObject } from 'react-router';
import { crumb, ownHeader, page } from '../kit/page/page-route';
import type { MessageKey } from '../locales/locale';

/**
 * Builds a header with two crumbs, the dashboard and the page itself: below('venues', 'venues')
 * leads to /music/set-history and then /music/set-history/venues. The dashboard has no crumbs
 * above it, so its route calls ownHeader with nothing.
 */
const below = (titleKey: MessageKey, path: string) =>
  ownHeader(crumb('set-history', '/music/set-history'), crumb(titleKey, `/music/set-history/${path}`));

export const setHistoryRoutes: RouteObject[] = [
  page('music/set-history', 'set-history', ownHeader(), () => import('./dashboard/set-history-dashboard')),
  page(
    'music/set-history/set/:setId',
    'set-detail',
    below('set-detail', 'set'),
    () => import('./set-detail/set-detail-page'),
  ),
  page(
    'music/set-history/track/:trackId',
    'track-detail',
    below('track-detail', 'track'),
    () => import('./track-history/track-history-page'),
  ),
  page(
    'music/set-history/rotation',
    'track-rotation',
    below('track-rotation', 'rotation'),
    () => import('./rotation/track-rotation-page'),
  ),
  page(
    'music/set-history/forgotten',
    'forgotten-songs',
    below('forgotten-songs', 'forgotten'),
    () => import('./forgotten/forgotten-songs-page'),
  ),
  page('music/set-history/venues', 'venues', below('venues', 'venues'), () => import('./set-tags/venues-page')),
  page(
    'music/set-history/event-types',
    'event-types',
    below('event-types', 'event-types'),
    () => import('./set-tags/event-types-page'),
  ),
];
